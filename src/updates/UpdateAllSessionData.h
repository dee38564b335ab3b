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

// One "update all": the rows to update, and what the user has chosen. It ends when it has started a
// session for each row, or earlier if it is cancelled or can't begin. The rows aren't owned. Most
// notifications about it have it as their body.
class UpdateAllSessionData {
 public:
  // Finds the "update all" with this number. Null when it has ended.
  static UpdateAllSessionData* find(SessionNumber number);

  const SessionNumber number = newSessionNumber();
  // Whether this updates the current versions. Otherwise it updates the previous ones.
  bool isCurrentVersion = false;
  // The rows to update. An "update all" of the current versions has all of them here. An "update
  // all" of the previous versions has here only the rows that install another version. Those that
  // update the installed version itself are in `patchProducts`.
  std::vector<ProductSessionData*> products;
  // The rows of previous versions whose update changes the installed version. Rows whose update
  // installs another version, beside the installed one or in place of it, are in `products`. Empty
  // in an "update all" of the current versions, where `products` has all rows.
  std::vector<ProductSessionData*> patchProducts;
  // The installed older versions that the updates will remove. For usage events. Empty in an
  // "update all" of the previous versions.
  std::vector<ConflictingProcessVO::_singleAppData> olderVersionApps;
  // The dialog that asks the user to confirm the "update all". The popup queue owns it. Null once
  // its answer has been read, since it is deleted soon after that.
  PopupVo* confirmationPopup = nullptr;
  // The options that the check boxes of the dialog stand for, in the order of the boxes.
  std::vector<DialogOption> dialogBoxes;
  // What the user has chosen in the dialog for all products at once, such as to remove older
  // versions: true for a checked box, false for an unchecked one. For an option that is missing
  // here, the catalogue decides about each product.
  //
  // If an "update all" of the current versions has no dialog, `takeCatalogueOptions` sets this. In
  // an "update all" of the previous versions this is always empty: there each session asks the user
  // itself.
  DialogAnswers dialogOptions;
  // The search for processes in the way of all these updates. It keeps the list from the maker's
  // service, which names all processes that mustn't run, not only those that do.
  ConflictingProcessVO conflictingProcessVo;
  // Whether one of the rows offers a newer version beside the installed one or in place of it. All
  // other updates only change the installed version. Not set in an "update all" of the previous
  // versions.
  bool hasNonUpdateModeProduct = false;
  // Whether the user has confirmed the "update all" in its dialog.
  bool isConfirmed = false;
  // Keeps each row busy until its session starts. Empty until the user has answered everything, so
  // before that others may begin to work on the rows.
  std::map<const ProductSessionData*, RowClaim> claims;
  // The data of the dialog which says that the installed version is too old for one of the updates.
  // It is the body of the dialog's notifications.
  BlockingInstallVO blockingInstall;
};

}  // namespace velto::ProductsPanel
