#pragma once

#include <map>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"

namespace velto::ProductsPanel {

// An error as the user gets to see it: what has failed, where he can read more, and whether he can
// try again. Its texts are localisation keys without "$$$/VORQ/AppsPanel/"; the user interface
// looks them up. Rows and dialogs keep copies.
class BaseErrorVo {
 public:
  // A value of `errCategory`: trying again doesn't help, for instance because the client is
  // damaged.
  static constexpr char errFatalCategory[] = "FatalErrCategory";
  // A value of `errCategory`: the work has stopped. When the user chooses Retry, it begins again,
  // or goes on at the step that has failed.
  static constexpr char errFatalWithRetryCategory[] = "FatalWithRetryErrCategory";
  // A value of `errCategory`: an update has stopped, because the updater isn't running. In spite of
  // the name, the user can choose Cancel or Retry, as with `errFatalWithRetryCategory`.
  static constexpr char errFatalWithoutCancelCategory[] = "FatalWithoutCancelErrCategory";
  // A value of `errCategory`: the cause may pass, such as a lost network. When the user chooses
  // Retry, the work goes on where it has stopped. Only an update begins again.
  static constexpr char errRecoverableCategory[] = "RecoverableErrCategory";
  // A value of `errCategory`: the work waits, and the panel tries to go on by itself for a while.
  // Nothing sets it yet.
  static constexpr char errAutoRecoverableCategory[] = "AutoRecoverableErrCategory";

  BaseErrorVo();
  // Copies only the members of `BaseErrorVo`, even if the other object is of a derived class.
  BaseErrorVo(const BaseErrorVo&) = default;
  BaseErrorVo& operator=(const BaseErrorVo&) = default;
  virtual ~BaseErrorVo() = default;

  // Clears the title and the description with their parameters, and resets `hideInlineButton` and
  // `learnMoreType`. All else stays, such as the subtitle and the button's label. The panel doesn't
  // call this.
  virtual void resetVO();
  // Always false. `errCategory` says whether the error is recoverable. The panel doesn't call this.
  bool isErrorRecoverable() const { return false; }

  void setTitleZstrID(const std::string& id) { errTitle = id; }
  static descriptionParameter createDescriptionParamer(std::string text,
                                                       descriptionParameter::textType type);

  std::string errTitle;
  // Further texts that the user interface gets with the error, by their names. The panel adds none.
  std::map<std::string, std::string> extraErrorData;
  // What replaces "{0}", "{1}" and so on in the title. The panel sets none.
  std::vector<descriptionParameter> errTitleParameters;
  std::string subTitleZstrID;
  std::string errDesc;
  // What replaces "{0}", "{1}" and so on in the description.
  std::vector<descriptionParameter> errDescParameters;
  // Lines below the description, such as the names of processes.
  std::vector<ErrorDescription> errorDescList;
  // The name of the row that shows the error, such as "BBBB_1.0". Nothing reads it.
  std::string productContext;
  // Whether the container also covers the panel with its alert about a lost network. The alert
  // stays until the user closes it, even when the network is back.
  bool showScrim = false;
  // What went wrong, as the interface layer calls it, such as "DiskFullError". For an error of
  // "Setup" this is the error's code.
  std::string errType;
  // How the work can go on: a constant of `BaseErrorVo`, such as `errFatalCategory`. When it is
  // empty, the user interface offers Retry.
  std::string errCategory;
  std::string errCode;
  // What follows the description, usually the error's code in parentheses. Shown as it is.
  std::string errorDescSuffix;
  linkParameter errorLink;
  // The localisation key for the label of the button in the row. Empty for the usual label.
  std::string inlineButtonZstrID;
  LearnMore learnMoreType = LearnMore::ERROR_DIALOG;
  std::string learnMoreURL;
  // Whether the row shows the error without a button. The panel never sets this.
  bool hideInlineButton = false;
  // The web address of the customer support, and not a localisation key. Each kind of error has its
  // own.
  std::string customerSupportLink;

 protected:
  // Takes the localisation key for the address of the customer support, without
  // "$$$/VORQ/AppsPanel/".
  explicit BaseErrorVo(const std::string& supportLinkID);
};

namespace QZMGlobalCommonUtils {

// Appends lines with the names of processes to `errorDescList`: first an empty one, even if there
// are no names, then the names in `first`, then those in `second`.
void setConflictingProcessList(const std::vector<std::string>& first,
                               const std::vector<std::string>& second, BaseErrorVo* error);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
