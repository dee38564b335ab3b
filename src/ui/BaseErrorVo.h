#pragma once

#include <map>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"

namespace velto::ProductsPanel {

// A failure as the user gets to see it: what to say, where to read more, and by its category what
// can still be done. Texts are localisation ids without the common prefix; the user interface looks
// them up. A handler makes one, fills it and shows it; rows and popups keep copies.
class BaseErrorVo {
 public:
  // The categories. None yet is an empty text, and counts as recoverable.
  static constexpr char errFatalCategory[] = "FatalErrCategory";
  static constexpr char errFatalWithRetryCategory[] = "FatalWithRetryErrCategory";
  static constexpr char errFatalWithoutCancelCategory[] = "FatalWithoutCancelErrCategory";
  static constexpr char errRecoverableCategory[] = "RecoverableErrCategory";
  static constexpr char errAutoRecoverableCategory[] = "AutoRecoverableErrCategory";

  BaseErrorVo();
  // A copy of one of the kinds keeps these members only.
  BaseErrorVo(const BaseErrorVo&) = default;
  BaseErrorVo& operator=(const BaseErrorVo&) = default;
  virtual ~BaseErrorVo() = default;

  // Empties title and description with their parameters, and what the row's button does. The other
  // members stay.
  virtual void resetVO();
  // Always false; the category tells.
  bool isErrorRecoverable() const { return false; }
  void setTitleZstrID(const std::string& id) { errTitle = id; }
  static descriptionParameter createDescriptionParamer(std::string text,
                                                       descriptionParameter::textType type);

  std::string errTitle;
  std::map<std::string, std::string> extraErrorData;
  std::vector<descriptionParameter> errTitleParameters;
  std::string subTitleZstrID;
  std::string errDesc;
  std::vector<descriptionParameter> errDescParameters;
  std::vector<ErrorDescription> errorDescList;
  // The `viewContext` of the row that it belongs to.
  std::string productContext;
  // The network is gone: the panel is covered.
  bool showScrim = false;
  std::string errType;
  std::string errCategory;
  std::string errCode;
  // Plain text behind the description, as a rule the code in parentheses.
  std::string errorDescSuffix;
  linkParameter errorLink;
  std::string inlineButtonZstrID;
  LearnMore learnMoreType = LearnMore::ERROR_DIALOG;
  std::string learnMoreURL;
  bool hideInlineButton = false;
  // An address, already localised; each kind has its own.
  std::string customerSupportLink;

 protected:
  // The localisation id of the kind's own address.
  explicit BaseErrorVo(const std::string& supportLinkID);
};

namespace QZMGlobalCommonUtils {

// Adds the names to the error's description, one in a line.
void setConflictingProcessList(const std::vector<std::string>& first,
                               const std::vector<std::string>& second, BaseErrorVo* error);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
