#pragma once

#include <map>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/RowClaim.h"
#include "catalog/UpdateDialogData.h"
#include "core/base/SessionNumber.h"
#include "operations/BlockingInstallVO.h"

namespace velto::ProductsPanel {

class PopupVo;
class ProductSessionData;

// One "update all": the rows to update, and what the user has chosen. The buttons of its dialogs
// send it as the body of their notifications. It ends when it has started its sessions or the user
// cancels. Rows are borrowed.
class UpdateAllSessionData {
 public:
  // Finds the "update all" with this number. Null when it has ended.
  static UpdateAllSessionData* find(SessionNumber number);

  const SessionNumber number = newSessionNumber();
  // Whether this updates the current versions. Otherwise it updates the previous ones.
  bool isCurrentVersion = false;
  // The rows to update. Those of previous versions with updates for what is installed are in
  // `patchProducts`.
  std::vector<ProductSessionData*> products;
  // The rows of previous versions that have updates for what is installed.
  std::vector<ProductSessionData*> patchProducts;
  // The installed older versions that will be removed. For usage events.
  std::vector<ConflictingProcessVO::_singleAppData> olderVersionApps;
  // The dialog that asks the user to confirm the "update all". The popup queue owns it. Null once
  // its answer has been read, since it is deleted soon after that.
  PopupVo* confirmationPopup = nullptr;
  // What the check boxes of the dialog are about, in their order.
  std::vector<DialogOption> dialogBoxes;
  // What the user has chosen in the dialog. Without a dialog, what the catalogue says.
  DialogAnswers dialogOptions;
  ConflictingProcessVO conflictingProcessVo;
  // Whether one of the updates installs another version, and doesn't only change the installed one.
  bool hasNonUpdateModeProduct = false;
  // The user has confirmed the "update all" in its dialog.
  bool isConfirmed = false;
  // Keep the rows busy until the sessions for them start.
  std::map<const ProductSessionData*, RowClaim> claims;
  // The body of the dialog that tells the user about a product whose installed version is too old
  // to be updated.
  BlockingInstallVO blockingInstall;
};

}  // namespace velto::ProductsPanel
