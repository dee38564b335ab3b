#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/base/PlatformLock.h"
#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

class SingleProductSession;
class SingleUpdateSession;

// The open sessions of one kind, by their native session's key and by their row's `viewContext`. It
// owns them. Only the worker may use a session that it hands out.
template <typename Session>
class SessionRegistry : public PanelMVC::Patterns::Proxy {
 public:
  // Null when there is none.
  Session* getAppropriateSessionProxyForSessId(const std::string& sessionId) const;
  Session* getAppropriateSessionProxyForViewVo(const std::string& viewContext) const;
  // Only compares addresses, so the session may have ended.
  bool isRegistered(const void* session) const;
  // By their keys. Whoever does something with one asks `isRegistered` before the next.
  std::vector<Session*> getAllSessions() const;
  // Deletes the session and takes its jobs out of the queues, nothing else: use `retireSession` or
  // `retireUpdateSession`.
  void removeSessionWithSessionId(const std::string& sessionId);

  // Whether a workflow runs that isn't in an error; whether none runs at all. For any thread.
  bool anyNonErrorSessionOpen() const;
  bool areAllSessionsClosed() const;

  // Part of the reset of all data.
  void resetProxyData();

  // All sessions are told to end, and no new one may start.
  bool isQuittingAll = false;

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

  AllSessionsDataProxy() : Proxy(NAME, nullptr) {}

  bool anyNonErrorSessionOpen() const;
  bool areAllSessionsClosed() const;

  void setCurrentVersionUpdateAllSessionActive(bool active) { isCurrentVersionActive = active; }
  void setPreviousVersionUpdateAllSessionActive(bool active) { isPreviousVersionActive = active; }
  bool isCurrentVersionUpdateAllSessionActiveRunning() const { return isCurrentVersionActive; }
  bool isPreviousVersionUpdateAllSessionActiveRunning() const { return isPreviousVersionActive; }

  // Part of the reset of all data, which takes the questions of an "update all" away.
  void resetProxyData() { isCurrentVersionActive = isPreviousVersionActive = false; }

 private:
  std::atomic<bool> isCurrentVersionActive = false;
  std::atomic<bool> isPreviousVersionActive = false;
};

// The session at that address, null when it has ended. Popups, queued jobs and packets outlive the
// session that they name, so a command asks this before it reads its body.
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

// Ends the session: nothing that is queued, shown or asked names it any more, and the registry
// deletes it.
void retireSession(SingleProductSession* session);

// Lets the install go on for whose sake an older version was to be removed. Does nothing once that
// install has ended.
void tellParentSession(const std::string& parentSessionId);

}  // namespace velto::ProductsPanel
