#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class UpdateAllSessionData;

// An update that is refused if the installed version is too old for it. A dialog then tells the
// user. When he has answered, the notification's body is this object, which says what update the
// dialog was about. It doesn't contain the answer.
//
// It belongs to the session or the "update all" that wants the update, and borrows what its
// pointers lead to.
struct BlockingInstallVO {
  // The row with the update that is refused if the installed version is too old for it.
  ProductSessionData* productSessionData = nullptr;
  // The session whose update is refused if the installed version is too old. Null for an update
  // that belongs to an "update all".
  SingleProductSession* productSession = nullptr;
  // The "update all" with the update that is refused if the installed version is too old. Null for
  // an update that a session does by itself.
  UpdateAllSessionData* updateAllData = nullptr;
};

}  // namespace velto::ProductsPanel
