#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// Says which update is refused if the installed version is too old for it. It is the body of the
// notification that shows the user a dialog about that, and of those that follow his click there.
//
// It belongs to the session or the "update all" that wants the update, and borrows what its
// pointers lead to.
struct BlockingInstallVO {
  // The row with the update that is refused if the installed version is too old for it.
  ProductSessionData* productSessionData = nullptr;
  // The session that wants the update. Null when an "update all" wants it (`updateAllData`).
  SingleProductSession* productSession = nullptr;
  // The "update all" that wants the update. Null when a session wants it (`productSession`).
  UpdateAllSessionData* updateAllData = nullptr;
};

}  // namespace velto::ProductsPanel
