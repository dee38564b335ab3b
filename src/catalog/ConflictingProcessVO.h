#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "catalog/BaseProduct.h"
#include "core/base/Signal.h"

namespace velto::ProductsPanel {

struct ETSInfoVO;
class ProductSessionData;
class SingleUpdateSession;

// The applications that an operation would disturb, what the service knows about their processes,
// and where the answer goes. Rows and sessions embed one; it is copied whole. Bodies are borrowed.
class ConflictingProcessVO {
 public:
  // One version of a product, as the service knows it.
  struct _singleAppData {
    _singleAppData() = default;
    // The row needs a language set.
    explicit _singleAppData(const ProductSessionData* row);
    bool operator==(const _singleAppData&) const = default;
    // What the service's answers are told apart by.
    ProductKey key() const { return {sapCode, version}; }

    std::string sapCode;
    std::string version;
    std::string platform;
    std::string languageSet;
    // The name of the package type, such as "zvPackage".
    std::string buildType;
  };

  // A process that has to end first. The names to look for are patterns.
  struct _conflictingProcessData {
    bool operator==(const _conflictingProcessData&) const = default;

    bool headless = false;
    bool forceKillAllowed = false;
    bool veltoOwned = false;
    std::string parentRegularExpression;
    std::string parentDisplayName;
    std::string regularExpression;
    std::string processDisplayName;
    std::string relativePath;
  };

  // Empties the notifications, the title and `listOnlyBody`; the service's answer stays.
  void reset();

  // The service has answered before: the processes are looked for again, without asking it.
  bool isRecheck = false;
  // The answer, in its order.
  std::vector<std::pair<_singleAppData, std::vector<_conflictingProcessData>>> conflictsByApp;
  std::vector<_singleAppData> appsToCheck;
  // Filled when the dialog shows, sent with its answer or at the next check. May be null.
  std::shared_ptr<ETSInfoVO> dialogAnalyticsEvent;
  // The session, or the run of "update all", that waits for the answer.
  SessionNumber owner = SessionNumber::NONE;
  // Nothing is in the way, or the user goes on.
  PendingNotification successNotification;
  PendingNotification cancelNotification;
  PendingNotification linkClickNotification;
  // The dialog's title; empty for the general one.
  std::string dialogMessage;
  // The dialog's text is the list of processes alone.
  bool listOnlyBody = false;
};

// The body of the update sessions' notifications.
struct UpdateSessionDataVo {
  SingleUpdateSession* session = nullptr;
  // The interface layer's `<output/>` document, where there is one.
  std::string text;
};

}  // namespace velto::ProductsPanel
