#pragma once

#include <map>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "operations/BlockingInstallVO.h"

namespace velto::ProductsPanel {

class PopupVo;
class ProductSessionData;

// One "update all": the rows to update and what the user chose. It travels through the dialogs as
// their buttons' body, and ends when its sessions are started or the user cancels. Rows are
// borrowed.
class UpdateAllSessionData {
 public:
  // The places of the two options, in `dialogOptions` as in a row's `presetOptions`.
  enum DialogOption { IMPORT_PREFERENCES = 0, REMOVE_OLD = 1 };
  enum DialogChoice { NOT_ANSWERED = 0, CHECKED = 1, UNCHECKED = 2 };

  bool isCurrentVersion = false;
  // Of the previous versions only those that replace an older one or stand beside it.
  std::vector<ProductSessionData*> products;
  // The previous versions with a plain update.
  std::vector<ProductSessionData*> patchProducts;
  // The installed older versions that will be removed, for analytics.
  std::vector<ConflictingProcessVO::_singleAppData> olderVersionApps;
  // Belongs to the popup queue. Null once its answer is read: it is gone when that is handled.
  PopupVo* confirmationPopup = nullptr;
  // The `DialogOption` of each check box, in the dialog's order.
  std::vector<int> dialogBoxes;
  // `DialogOption` to "1" or "0".
  std::map<int, std::string> dialogOptions;
  ConflictingProcessVO conflictingProcessVo;
  // Each a `DialogChoice`, so that a dialog shown again looks as the user left it.
  int removeOldChoice = NOT_ANSWERED;
  int importSettingsChoice = NOT_ANSWERED;
  bool hasNonUpdateModeProduct = false;
  // The question that is open about one of the products.
  BlockingInstallVO blockingInstall;
};

}  // namespace velto::ProductsPanel
