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

// The open sessions of one kind, by their native session's key and by their row's `viewContext`. It
// owns them. Only the worker may use a session that it hands out.
template <typename Session>
class SessionRegistry : public PanelMVC::Patterns::Proxy {
 public:
  // Null when there is none.
  Session* getAppropriateSessionProxyForSessId(const std::string& sessionId) const;
  // The one that has the row.
  Session* getAppropriateSessionProxyForViewVo(const std::string& viewContext) const;
  Session* find(SessionNumber number) const;
  // Only compares addresses, so the session may have ended.
  bool isRegistered(const void* session) const;
  // By their keys.
  std::vector<Session*> getAllSessions() const;
  // Does it for each session that still has its row when its turn comes: what is done to one can
  // end others.
  void forEachActive(const std::function<void(Session&)>& action) const;
  // Deletes the session, whose jobs leave their queues: the next ones may start inside. Nothing
  // else: use `retireSession` or `retireUpdateSession`.
  void removeSessionWithSessionId(const std::string& sessionId);

  // Whether a workflow runs that isn't in an error; whether none runs at all. For any thread.
  bool anyNonErrorSessionOpen() const;
  bool areAllSessionsClosed() const;

  // Part of the reset of all data.
  void resetProxyData();

  // All sessions are told to end, and no new one may start, up to the reset of all data.
  std::atomic<bool> isQuittingAll = false;
  // For whoever would begin one, with a line in the log.
  bool isTooLateToBegin(const char* component) const;

 protected:
  explicit SessionRegistry(const char* name);
  ~SessionRegistry() override;

  // The session, or null, and the session gone, for an empty key.
  Session* add(const std::string& sessionId, std::unique_ptr<Session> session);
  void addView(const std::string& viewContext, Session* session);

 private:
  mutable PlatformLock lock;  // never held while a session is deleted
  std::map<std::string, std::unique_ptr<Session>> sessions;
  std::map<std::string, Session*> viewSessions;
};

class ProductsSessionProxy : public SessionRegistry<SingleProductSession> {
 public:
  static constexpr char NAME[] = "ProductsSessionProxy";

  ProductsSessionProxy();
  ~ProductsSessionProxy() override;

  SingleProductSession* addProductSessionAndProductProxy(
      const std::string& sessionId, std::unique_ptr<SingleProductSession> session);
  void addProductViewVoAndProductProxy(const std::string& viewContext,
                                       SingleProductSession* session);
  // Appends the `viewContext` of each session that isn't cancelled, joined by commas, and answers
  // how many there are.
  int getAllWaitingToDLProductsName(std::string& names) const;
};

class AllUpdateSessionsProxy : public SessionRegistry<SingleUpdateSession> {
 public:
  static constexpr char NAME[] = "AllUpdateSessionsProxy";

  AllUpdateSessionsProxy();
  ~AllUpdateSessionsProxy() override;

  SingleUpdateSession* addUpdateSessionAndUpdateProxy(const std::string& sessionId,
                                                      std::unique_ptr<SingleUpdateSession> session);
  void addProductViewVoAndUpdateProxy(const std::string& viewContext, SingleUpdateSession* session);
};

// What the rest of the panel asks about all sessions together. A running "update all" counts as an
// open one. For any thread.
class AllSessionsDataProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "AllSessionsDataProxy";

  AllSessionsDataProxy();
  ~AllSessionsDataProxy() override;

  bool anyNonErrorSessionOpen() const;
  bool areAllSessionsClosed() const;

  void setCurrentVersionUpdateAllSessionActive(bool active) { isCurrentVersionActive = active; }
  void setPreviousVersionUpdateAllSessionActive(bool active) { isPreviousVersionActive = active; }
  bool isCurrentVersionUpdateAllSessionActiveRunning() const { return isCurrentVersionActive; }
  bool isPreviousVersionUpdateAllSessionActiveRunning() const { return isPreviousVersionActive; }

  // Part of the reset of all data, which takes the questions of an "update all" away.
  void resetProxyData();

  // Those that wait for an answer. Only `UpdateAllCommand` uses them.
  std::vector<std::unique_ptr<UpdateAllSessionData>> updateAllRuns;

 private:
  std::atomic<bool> isCurrentVersionActive = false;
  std::atomic<bool> isPreviousVersionActive = false;
};

// The user or the panel goes, and all sessions with it. The worker may have waited for an
// administrator meanwhile, and the next user be here: nothing begins any more, nobody is asked, and
// no program is ended.
bool areAllEnding();

// The user goes, and his run ends with him. What the worker was doing for him meanwhile must
// neither ask nor store anything more.
bool isUserLeaving();

// The one question for late answers, of dialogs and others: whether the session, or the run of
// "update all", that asked is still open and wasn't cancelled. Nobody's questions are awaited.
bool isAnswerAwaited(SessionNumber asker);

// The session at that address, null when it has ended. A command asks this before it reads its
// body: who sent it may have ended the session before.
SingleProductSession* findOpenSession(const void* address);

// The session that a result of the interface layer belongs to. Null when it names none, or one that
// has ended.
SingleProductSession* findSessionOfResult(const std::string& result);

namespace QZMGlobalCommonUtils {

// The key of that session; empty when the result names none.
std::string getSessionKeyFromNativeAsyncXml(const std::string& result);
// Null when there is none, or no registry.
SingleProductSession* getProdSessFromSessId(const std::string& sessionId,
                                            ProductsSessionProxy* sessions);

}  // namespace QZMGlobalCommonUtils

// Opens the native session and enters this one in the registry. Null when that fails.
SingleProductSession* openProductSession(std::unique_ptr<SingleProductSession> session);

// Ends the session: it gives back its row, nothing that is queued, shown or asked names it any
// more, and the registry deletes it. An install that waits for the session's removal goes on
// inside.
void retireSession(SingleProductSession* session);
// For whoever has given back the row. Unless somebody else has it, the header bar no longer speaks
// of the product.
void endWorkOn(ProductSessionData* row);

// Whoever works on the row was told to stop or is done, and hasn't given it back yet.
bool isBeingFreed(const ProductSessionData* row);

// Begins the removals that installs have ordered, where the row has become free.
void beginPostponedRemovals();

// Lets the install go on for whose sake an older version was to be removed, if it waits for that.
void tellParentSession(const std::string& parentSessionId);

}  // namespace velto::ProductsPanel
