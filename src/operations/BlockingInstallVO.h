#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// An update that is refused if the installed version is too old for it. A dialog then tells the
// user, and the notification about his answer has this object as its body. It belongs to the
// session or the "update all" that wants the update, and borrows what its pointers lead to.
struct BlockingInstallVO {
  // The row that offers the update.
  ProductSessionData* productSessionData = nullptr;
  // The session that does the update. Null when the update belongs to an "update all".
  SingleProductSession* productSession = nullptr;
  // The "update all" that the update belongs to. Null when it belongs to none.
  UpdateAllSessionData* updateAllData = nullptr;
};

}  // namespace velto::ProductsPanel
