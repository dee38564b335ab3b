#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// The question whether an installed older version is too old for the update of a row, and the body
// of the dialog that then blocks the update. The product session or the update-all run that asks
// owns it; everything it names is borrowed.
struct BlockingInstallVO {
  ProductSessionData* productSessionData = nullptr;
  // Null in an update-all run.
  SingleProductSession* productSession = nullptr;
  // Null for a single update.
  UpdateAllSessionData* updateAllData = nullptr;
};

}  // namespace velto::ProductsPanel
