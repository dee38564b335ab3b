#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// An update for which the installed version may be too old. If it is, a dialog tells the user and
// has this as the body of its notifications. The product session or the "update all" that wants the
// update owns it. What the pointers lead to is borrowed.
struct BlockingInstallVO {
  ProductSessionData* productSessionData = nullptr;
  // The session that does the update. Null when the update belongs to an "update all".
  SingleProductSession* productSession = nullptr;
  // The "update all" that the update belongs to. Null when it belongs to none.
  UpdateAllSessionData* updateAllData = nullptr;
};

}  // namespace velto::ProductsPanel
