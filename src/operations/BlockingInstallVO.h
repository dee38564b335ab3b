#pragma once

#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// The question whether an installed older version is too old for the update of a row, and the body
// of the dialog that then blocks the update. The product session or the update-all run that asks
// owns it; everything it names is borrowed.
struct BlockingInstallVO {
  bool isUpdateAll = false;
  bool removeOldVersions = false;
  // Always false.
  bool isPerpetualVersion = false;
  ProductSessionData* productSessionData = nullptr;
  // Null in an update-all run.
  SingleProductSession* productSession = nullptr;
  // Null for a single update.
  UpdateAllSessionData* updateAllData = nullptr;
  DialogChoice removeOldChoice = DialogChoice::NOT_ANSWERED;
  DialogChoice importSettingsChoice = DialogChoice::NOT_ANSWERED;
};

}  // namespace velto::ProductsPanel
