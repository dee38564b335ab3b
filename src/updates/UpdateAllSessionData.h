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

// One "update all": the rows to update and what the user chose. It travels through the dialogs as
// their buttons' body, and ends when its sessions are started or the user cancels. Rows are
// borrowed.
class UpdateAllSessionData {
 public:
  // Null when it has ended.
  static UpdateAllSessionData* find(SessionNumber number);

  const SessionNumber number = newSessionNumber();
  bool isCurrentVersion = false;
  // Of the previous versions only those that replace an older one or stand beside it.
  std::vector<ProductSessionData*> products;
  // The previous versions with a plain update.
  std::vector<ProductSessionData*> patchProducts;
  // The installed older versions that will be removed, for analytics.
  std::vector<ConflictingProcessVO::_singleAppData> olderVersionApps;
  // Belongs to the popup queue. Null once its answer is read: it is gone when that is handled.
  PopupVo* confirmationPopup = nullptr;
  // The check boxes, in the dialog's order.
  std::vector<DialogOption> dialogBoxes;
  DialogAnswers dialogOptions;
  ConflictingProcessVO conflictingProcessVo;
  bool hasNonUpdateModeProduct = false;
  // The user has answered the run's own dialog.
  bool isConfirmed = false;
  // The rows that the run keeps until it starts their sessions.
  std::map<const ProductSessionData*, RowClaim> claims;
  // The question that is open about one of the products.
  BlockingInstallVO blockingInstall;
};

}  // namespace velto::ProductsPanel
