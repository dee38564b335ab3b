#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/base/PlatformLock.h"
#include "core/base/SessionNumber.h"
#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;
class UpdateAllSessionData;

// Owns the open sessions of one kind. It finds a session by its number, by the key of its native
// session, or by the `viewContext` of its row. Only the worker may use the sessions that it
// returns.
template <typename Session>
class SessionRegistry : public PanelMVC::Patterns::Proxy {
 public:
  // Returns the session whose native session has this key. Null when there is none.
  Session* getAppropriateSessionProxyForSessId(const std::string& sessionId) const;
  // Returns the session that works on the row with this `viewContext`, such as "BBBB_1.0". Null
  // when there is none.
  Session* getAppropriateSessionProxyForViewVo(const std::string& viewContext) const;
  // Returns the session with this number. Null when it has ended.
  Session* find(SessionNumber number) const;
  // Whether an open session has this address. That may be another session than the one you mean: a
  // new session can get the address of one that has ended.
  bool isRegistered(const void* session) const;
  // Returns all sessions in this registry, also those that have given back their rows.
  std::vector<Session*> getAllSessions() const;
  // Calls the action for each session that still claims its row (`rowClaim`). Despite the name,
  // these can be sessions that have failed or were cancelled. The action may end sessions: one that
  // has ended before its turn is left out.
  void forEachActive(const std::function<void(Session&)>& action) const;
  // Deletes the session whose native session has this key. That is only the last step of its end:
  // call `retireSession` or `retireUpdateSession` instead, which do the others first. The session's
  // jobs leave their queues, and the next jobs may start before this returns.
  void removeSessionWithSessionId(const std::string& sessionId);

  // Whether at least one session in this registry works on a row without an error. A session that
  // has stopped with an error doesn't count. Any thread may ask.
  bool anyNonErrorSessionOpen() const;
  // Whether no session in this registry is open. A session counts as open as long as it has its
  // row, even if it has failed or was cancelled, and also while it is being deleted.
  // `AllSessionsDataProxy` has a function with this name for the sessions of all kinds. Any thread
  // may ask.
  bool areAllSessionsClosed() const;

  // Part of the reset of all data: closes and deletes all sessions in this registry.
  void resetProxyData();

  // Whether all sessions have to end and no new one may start, since the user is signing out or the
  // client is quitting. False again once the user is signed out. The registry refuses no session by
  // itself: call isTooLateToBegin() before you open one.
  std::atomic<bool> isQuittingAll = false;
  // Whether it is too late to start a session, since the user is signing out or the client is
  // quitting. If so, writes a line to the log, in which `component` names the caller.
  bool isTooLateToBegin(const char* component) const;

 protected:
  explicit SessionRegistry(const char* name);
  ~SessionRegistry() override;

  // Takes over the session under the key of its native session, and returns it. If the key is
  // empty, deletes the session and returns null.
  Session* add(const std::string& sessionId, std::unique_ptr<Session> session);
  // Lets getAppropriateSessionProxyForViewVo() find the session by this `viewContext`, which is
  // that of its row.
  void addView(const std::string& viewContext, Session* session);

 private:
  mutable PlatformLock lock;  // protects the maps; never held while a session is deleted
  std::map<std::string, std::unique_ptr<Session>> sessions;
  std::map<std::string, Session*> viewSessions;
};

// The open sessions that install or remove a product, or update it with "Setup".
class ProductsSessionProxy : public SessionRegistry<SingleProductSession> {
 public:
  static constexpr char NAME[] = "ProductsSessionProxy";

  ProductsSessionProxy();
  ~ProductsSessionProxy() override;

  // Takes over the session under the key of its native session, and returns it. If the key is
  // empty, deletes the session and returns null.
  SingleProductSession* addProductSessionAndProductProxy(
      const std::string& sessionId, std::unique_ptr<SingleProductSession> session);
  // Lets getAppropriateSessionProxyForViewVo() find the session by this `viewContext`, which is
  // that of its row.
  void addProductViewVoAndProductProxy(const std::string& viewContext,
                                       SingleProductSession* session);
  // Appends the names of the rows with an open product session to `names`, as in
  // "AAAA_1.0,BBBB_1.0", and returns how many these are. Despite the function's name, the sessions
  // needn't wait for a download. Those whose `userAction` is CANCEL are left out. Only for usage
  // events.
  int getAllWaitingToDLProductsName(std::string& names) const;
};

// The open sessions that install updates through the interface layer.
class AllUpdateSessionsProxy : public SessionRegistry<SingleUpdateSession> {
 public:
  static constexpr char NAME[] = "AllUpdateSessionsProxy";

  AllUpdateSessionsProxy();
  ~AllUpdateSessionsProxy() override;

  // Takes over the session under the key of its native session, and returns it. If the key is
  // empty, deletes the session and returns null.
  SingleUpdateSession* addUpdateSessionAndUpdateProxy(const std::string& sessionId,
                                                      std::unique_ptr<SingleUpdateSession> session);
  // Lets getAppropriateSessionProxyForViewVo() find the session by this `viewContext`, which is
  // that of its row.
  void addProductViewVoAndUpdateProxy(const std::string& viewContext, SingleUpdateSession* session);
};

// Answers questions about the sessions of all kinds together: installs, updates and removals. A
// running "update all" counts as an open session. Any thread may ask.
class AllSessionsDataProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "AllSessionsDataProxy";

  AllSessionsDataProxy();
  ~AllSessionsDataProxy() override;

  // Whether an install, an update or a removal is open and has no error, or an "update all" is
  // running.
  bool anyNonErrorSessionOpen() const;
  // Whether no install, update or removal is open, and no "update all" is running. A session that
  // has stopped with an error is still open.
  bool areAllSessionsClosed() const;

  void setCurrentVersionUpdateAllSessionActive(bool active) { isCurrentVersionActive = active; }
  void setPreviousVersionUpdateAllSessionActive(bool active) { isPreviousVersionActive = active; }
  // Whether an "update all" of the current versions is being prepared: from the click until it has
  // started all its sessions. False while these sessions work.
  bool isCurrentVersionUpdateAllSessionActiveRunning() const { return isCurrentVersionActive; }

  // Whether an "update all" of the previous versions is running. It ends when it has started all
  // its sessions, and these may go on for longer.
  bool isPreviousVersionUpdateAllSessionActiveRunning() const { return isPreviousVersionActive; }

  // Part of the reset of all data: ends each "update all". The reset also removes its questions to
  // the user.
  void resetProxyData();

  // Each "update all" that is running: it has been clicked, and hasn't started all its sessions
  // yet. There are two of one kind only for the moment in which the user goes back from a dialog.
  // `UpdateAllCommand` adds and removes them, and a reset of all data removes them all.
  std::vector<std::unique_ptr<UpdateAllSessionData>> updateAllRuns;

 private:
  std::atomic<bool> isCurrentVersionActive = false;
  std::atomic<bool> isPreviousVersionActive = false;
};

// Whether all sessions have to end, since the user is signing out or the client is quitting. Then
// nothing may begin any more, nobody may be asked, and no program may be closed. Ask again after
// each wait for a password: the user may have begun to sign out meanwhile.
bool areAllEnding();

// Whether the user is signing out. The run that loads the panel for him has to end then, and
// whatever the worker still does for him must neither ask him anything nor store anything.
bool isUserLeaving();

// Whether an answer, such as that of a dialog, still counts. `asker` is the session or the "update
// all" that has asked for it. True while that goes on, and false once it has ended or was
// cancelled. Always true for `SessionNumber::NONE`, since then no session has asked.
bool isAnswerAwaited(SessionNumber asker);

// Returns the open session at this address. Null when it has ended. A command calls this before it
// uses the session in its notification's body, since the session may have ended before.
SingleProductSession* findOpenSession(const void* address);

// Returns the product session that this result of the interface layer is for. Null when the result
// names none, or one that has ended.
SingleProductSession* findSessionOfResult(const std::string& result);

namespace QZMGlobalCommonUtils {

// Returns the key of the native session that this result of the interface layer names. Empty when
// it names none.
std::string getSessionKeyFromNativeAsyncXml(const std::string& result);
// Returns the session whose native session has this key. Null when there is none, or when
// `sessions` is null.
SingleProductSession* getProdSessFromSessId(const std::string& sessionId,
                                            ProductsSessionProxy* sessions);

}  // namespace QZMGlobalCommonUtils

// Opens a native session for the new session, and gives the new session to `ProductsSessionProxy`.
// Returns it, ready to run: the caller has to start its work. If the native session can't be
// opened, deletes the new session and returns null.
SingleProductSession* openProductSession(std::unique_ptr<SingleProductSession> session);

// Ends the session and deletes it. Before that it gives back its row, and leaves all queues; its
// popups and requests are dropped. If an install waits for this removal, the install goes on before
// this returns.
void retireSession(SingleProductSession* session);
// Removes the product's progress from the header bar, the bar at the top of the client's window,
// unless somebody still works on the row. Call it after giving back the row.
void endWorkOn(ProductSessionData* row);

// Whether the row will soon be free. A session still works on it, but its product is installed
// already, or the session was cancelled. A new request for the row then waits until the session has
// ended.
bool isBeingFreed(const ProductSessionData* row);

// Starts removals of older versions that installs have asked for, and that had to wait. An install
// can't remove a version while somebody else works on it. Where that work still goes on, the
// removal isn't started yet.
void beginPostponedRemovals();

// Tells the install with this native session's key that the removal of an older version has ended,
// or that it can't begin. The install then goes on, if it waits for that.
void tellParentSession(const std::string& parentSessionId);

}  // namespace velto::ProductsPanel
