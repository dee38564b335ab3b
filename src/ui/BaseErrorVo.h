#pragma once

#include <map>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"

namespace velto::ProductsPanel {

// An error as the user gets to see it: what has failed, where he can read more, and whether he can
// try again. Its texts are localisation ids without "$$$/VORQ/AppsPanel/"; the user interface looks
// them up. Rows and dialogs keep copies.
class BaseErrorVo {
 public:
  // Values of `errCategory`, which says how the work can go on. An empty one counts as recoverable.

  // Trying again doesn't help, for instance because the client is damaged.
  static constexpr char errFatalCategory[] = "FatalErrCategory";
  // The work has stopped. It begins again when the user chooses Retry.
  static constexpr char errFatalWithRetryCategory[] = "FatalWithRetryErrCategory";
  static constexpr char errFatalWithoutCancelCategory[] = "FatalWithoutCancelErrCategory";
  // The work waits, and goes on when the user chooses Retry.
  static constexpr char errRecoverableCategory[] = "RecoverableErrCategory";
  // The work waits, and the panel tries to go on by itself for a while.
  static constexpr char errAutoRecoverableCategory[] = "AutoRecoverableErrCategory";

  BaseErrorVo();
  // Copies only the members of `BaseErrorVo`, even if the other object is of a derived class.
  BaseErrorVo(const BaseErrorVo&) = default;
  BaseErrorVo& operator=(const BaseErrorVo&) = default;
  virtual ~BaseErrorVo() = default;

  // Clears title and description with their parameters, and resets what the button in the row does.
  // The other members stay.
  virtual void resetVO();
  // Always false. `errCategory` says whether the error is recoverable.
  bool isErrorRecoverable() const { return false; }
  void setTitleZstrID(const std::string& id) { errTitle = id; }
  static descriptionParameter createDescriptionParamer(std::string text,
                                                       descriptionParameter::textType type);

  std::string errTitle;
  // Further values for the user interface, by their names.
  std::map<std::string, std::string> extraErrorData;
  std::vector<descriptionParameter> errTitleParameters;
  std::string subTitleZstrID;
  std::string errDesc;
  std::vector<descriptionParameter> errDescParameters;
  // Lines below the description, such as the names of processes.
  std::vector<ErrorDescription> errorDescList;
  // The `viewContext` of the row that shows the error.
  std::string productContext;
  // The panel is covered, because the network is gone.
  bool showScrim = false;
  // What went wrong, as the interface layer calls it, such as "DiskFullError".
  std::string errType;
  std::string errCategory;
  std::string errCode;
  // Text that follows the description as it is, usually the code in parentheses.
  std::string errorDescSuffix;
  linkParameter errorLink;
  std::string inlineButtonZstrID;
  LearnMore learnMoreType = LearnMore::ERROR_DIALOG;
  std::string learnMoreURL;
  // The row shows the error without a button.
  bool hideInlineButton = false;
  // The address of the customer support, already localised. Each kind of error has its own.
  std::string customerSupportLink;

 protected:
  // Takes the localisation id of the customer support's address.
  explicit BaseErrorVo(const std::string& supportLinkID);
};

namespace QZMGlobalCommonUtils {

// Adds the names of processes to the error's description, each on a line of its own: those in
// `first`, then those in `second`.
void setConflictingProcessList(const std::vector<std::string>& first,
                               const std::vector<std::string>& second, BaseErrorVo* error);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
