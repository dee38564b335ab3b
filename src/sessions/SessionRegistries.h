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
  // Returns the session with this native session's key. Null when there is none.
  Session* getAppropriateSessionProxyForSessId(const std::string& sessionId) const;
  // Returns the session that works on the row with this `viewContext`. Null when there is none.
  Session* getAppropriateSessionProxyForViewVo(const std::string& viewContext) const;
  // Returns the session with this number. Null when it has ended.
  Session* find(SessionNumber number) const;
  // Whether an open session has this address. Since only addresses are compared, the session that
  // is meant may have ended.
  bool isRegistered(const void* session) const;
  // Returns all open sessions, also those that have given back their rows.
  std::vector<Session*> getAllSessions() const;
  // Calls the action for each session that works on a row. The action may end sessions: one that
  // has ended before its turn is left out.
  void forEachActive(const std::function<void(Session&)>& action) const;
  // Deletes the session and does nothing else for its end: call `retireSession` or
  // `retireUpdateSession` instead. The session's jobs leave their queues, and the next ones may
  // start before this returns.
  void removeSessionWithSessionId(const std::string& sessionId);

  // Whether a session is open that hasn't stopped with an error. Any thread may ask.
  bool anyNonErrorSessionOpen() const;
  // Whether no session is open. One that has given back its row counts as closed. Any thread may
  // ask.
  bool areAllSessionsClosed() const;

  // Part of the reset of all data: closes and deletes all sessions.
  void resetProxyData();

  // All sessions have to end, and no new one may start, until the next reset of all data.
  std::atomic<bool> isQuittingAll = false;
  // Whether no session may start any more, since all have to end or the client is quitting. If so,
  // logs that in the name of this component.
  bool isTooLateToBegin(const char* component) const;

 protected:
  explicit SessionRegistry(const char* name);
  ~SessionRegistry() override;

  // Takes over the session under the key of its native session, and returns it. If the key is
  // empty, deletes the session and returns null.
  Session* add(const std::string& sessionId, std::unique_ptr<Session> session);
  // Lets the session be found by this `viewContext`, which is that of its row.
  void addView(const std::string& viewContext, Session* session);

 private:
  mutable PlatformLock lock;  // never held while a session is deleted
  std::map<std::string, std::unique_ptr<Session>> sessions;
  std::map<std::string, Session*> viewSessions;
};

// The open sessions that install or remove a product, or update it with "Setup".
class ProductsSessionProxy : public SessionRegistry<SingleProductSession> {
 public:
  static constexpr char NAME[] = "ProductsSessionProxy";

  ProductsSessionProxy();
  ~ProductsSessionProxy() override;

  SingleProductSession* addProductSessionAndProductProxy(
      const std::string& sessionId, std::unique_ptr<SingleProductSession> session);
  void addProductViewVoAndProductProxy(const std::string& viewContext,
                                       SingleProductSession* session);
  // Appends the `viewContext` of each session's row to the text, with commas between them. Leaves
  // out sessions that were cancelled. Returns how many there are.
  int getAllWaitingToDLProductsName(std::string& names) const;
};

// The open sessions that install updates through the interface layer.
class AllUpdateSessionsProxy : public SessionRegistry<SingleUpdateSession> {
 public:
  static constexpr char NAME[] = "AllUpdateSessionsProxy";

  AllUpdateSessionsProxy();
  ~AllUpdateSessionsProxy() override;

  SingleUpdateSession* addUpdateSessionAndUpdateProxy(const std::string& sessionId,
                                                      std::unique_ptr<SingleUpdateSession> session);
  void addProductViewVoAndUpdateProxy(const std::string& viewContext, SingleUpdateSession* session);
};

// Answers questions about all sessions together. A running "update all" counts as an open session.
// Any thread may ask.
class AllSessionsDataProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "AllSessionsDataProxy";

  AllSessionsDataProxy();
  ~AllSessionsDataProxy() override;

  // Whether a session is open that hasn't stopped with an error, or an "update all" is running.
  bool anyNonErrorSessionOpen() const;
  // Whether no session is open, and no "update all" is running.
  bool areAllSessionsClosed() const;

  void setCurrentVersionUpdateAllSessionActive(bool active) { isCurrentVersionActive = active; }
  void setPreviousVersionUpdateAllSessionActive(bool active) { isPreviousVersionActive = active; }
  bool isCurrentVersionUpdateAllSessionActiveRunning() const { return isCurrentVersionActive; }
  bool isPreviousVersionUpdateAllSessionActiveRunning() const { return isPreviousVersionActive; }

  // Part of the reset of all data: ends each "update all". The reset also removes its questions to
  // the user.
  void resetProxyData();

  // Each "update all" that has begun and still waits for an answer. Only `UpdateAllCommand` changes
  // them.
  std::vector<std::unique_ptr<UpdateAllSessionData>> updateAllRuns;

 private:
  std::atomic<bool> isCurrentVersionActive = false;
  std::atomic<bool> isPreviousVersionActive = false;
};

// Whether all sessions have to end, since the user is signing out or the client is quitting. Then
// nothing may begin any more, nobody may be asked, and no program may be closed. Ask again after
// each wait for a password: the next user may have signed in meanwhile.
bool areAllEnding();

// Whether the user is signing out, so that his run has to end. What the worker still does for him
// must neither ask nor store anything more.
bool isUserLeaving();

// Whether a late answer still counts, such as that of a dialog: the session or the "update all"
// that has asked for it is still open, and wasn't cancelled. An answer that no session has asked
// for always counts (`SessionNumber::NONE`).
bool isAnswerAwaited(SessionNumber asker);

// Returns the open session at this address. Null when it has ended. A command calls this before it
// uses the session in its notification's body, since the session may have ended before.
SingleProductSession* findOpenSession(const void* address);

// Returns the session that this result of the interface layer belongs to. Null when the result
// names none, or one that has ended.
SingleProductSession* findSessionOfResult(const std::string& result);

namespace QZMGlobalCommonUtils {

// Returns the key of the native session that this result of the interface layer names. Empty when
// it names none.
std::string getSessionKeyFromNativeAsyncXml(const std::string& result);
// Returns the session with this native session's key. Null when there is none, or no registry.
SingleProductSession* getProdSessFromSessId(const std::string& sessionId,
                                            ProductsSessionProxy* sessions);

}  // namespace QZMGlobalCommonUtils

// Opens a native session for the new session, and hands both over to `ProductsSessionProxy`.
// Returns the session, which is then ready to run. If there is no native session, deletes the new
// session and returns null.
SingleProductSession* openProductSession(std::unique_ptr<SingleProductSession> session);

// Ends the session and deletes it. Before that it gives back its row, and leaves all queues; its
// popups and requests are dropped. If an install waits for this removal, the install goes on before
// this returns.
void retireSession(SingleProductSession* session);
// Removes the product's progress from the header bar, unless somebody still works on the row. Call
// it after giving back the row.
void endWorkOn(ProductSessionData* row);

// Whether the work on the row is done or was cancelled, but the row wasn't given back yet.
bool isBeingFreed(const ProductSessionData* row);

// Starts the removals of older versions that installs have asked for and that had to wait, if
// nobody works on those versions any more.
void beginPostponedRemovals();

// Tells the install with this native session's key that the removal of an older version has ended.
// The install then goes on, if it waits for that.
void tellParentSession(const std::string& parentSessionId);

}  // namespace velto::ProductsPanel
