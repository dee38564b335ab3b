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

// A search for processes in the way of an install, an update or a removal: which products the work
// affects, which processes the maker's service has named for them, and what is sent as the result.
// Sessions and install requests have one as a member. The bodies of the notifications are borrowed.
class ConflictingProcessVO {
 public:
  // Names one version of a product in a question to the maker's service that knows which processes
  // are in the way.
  struct _singleAppData {
    _singleAppData() = default;
    // Fills all members with the row's values, such as its product code. The row must have a
    // language set.
    explicit _singleAppData(const ProductSessionData* row);
    bool operator==(const _singleAppData&) const = default;
    // Returns the product's code and version. By these, `conflictsByApp` is searched for the
    // processes that may be in the way of work on the product.
    ProductKey key() const { return {sapCode, version}; }

    std::string sapCode;
    std::string version;
    std::string platform;
    // The catalogue's name for the language set, such as "en_US".
    std::string languageSet;
    // How the version is installed, by its name in the catalogue, such as "zvPackage".
    std::string buildType;
  };

  // A process that must not run during the operation, as the maker's service describes it. The
  // regular expressions are compared with the names of running processes.
  struct _conflictingProcessData {
    bool operator==(const _conflictingProcessData&) const = default;

    // Whether the process has no window, as the maker's service says. The panel can end such a
    // process without asking the user, but only if `forceKillAllowed` permits it.
    bool headless = false;
    // Whether the maker's service allows the panel to end the process without asking the user. The
    // panel does so only if `headless` and `veltoOwned` are set, too, and `relativePath` names a
    // place.
    bool forceKillAllowed = false;
    bool veltoOwned = false;  // the process belongs to the maker
    // Matches the name of the application that a process without a window belongs to. While the
    // application runs, the user is asked to close that instead, by the name `parentDisplayName`.
    std::string parentRegularExpression;
    std::string parentDisplayName;
    std::string regularExpression;
    std::string processDisplayName;
    // A part of the path from which the process must have been started to count. Empty or "*" for
    // any path.
    std::string relativePath;
  };

  // Clears the notifications, `dialogMessage` and `listOnlyBody`. The answer of the maker's service
  // stays. The panel doesn't call this.
  void reset();

  // Whether the answer of the maker's service was known already when the search began. Then the
  // service isn't asked again. The search sets this itself.
  bool isRecheck = false;
  // The answer of the maker's service: for each product version the processes that may be in the
  // way of work on it. Empty until the service was asked.
  std::vector<std::pair<_singleAppData, std::vector<_conflictingProcessData>>> conflictsByApp;
  // The product versions that the work affects. The maker's service is asked which processes may be
  // in the way of work on them.
  std::vector<_singleAppData> appsToCheck;
  // The usage event about the dialog that asks the user to close applications. It is made when the
  // search is prepared, filled when the dialog shows, and sent when the user answers. Null before
  // the first search.
  std::shared_ptr<ETSInfoVO> dialogAnalyticsEvent;
  // The session, or the "update all", that the search is for. When it has ended, the dialog about
  // the processes goes away, too.
  SessionNumber owner = SessionNumber::NONE;
  // Sent when no process is in the way, or when that can't be found out.
  PendingNotification successNotification;
  // Sent when the work has to be given up, such as when the user cancels, or when the panel doesn't
  // get the administrator rights to look.
  PendingNotification cancelNotification;
  // Sent when the user clicks the dialog's link to more information. The dialog stays open.
  PendingNotification linkClickNotification;
  // In spite of the name, the title of the dialog that asks the user to close applications, in the
  // user's language. Empty for the usual one.
  std::string dialogMessage;
  // Whether the dialog has only the list of processes, without a sentence above it.
  bool listOnlyBody = false;
};

// The body of a notification about an update session, such as that a download has ended. Holds the
// session, and the interface layer's result if there is one.
struct UpdateSessionDataVo {
  SingleUpdateSession* session = nullptr;
  // The interface layer's result, an `<output/>` document. Empty when the notification has none.
  std::string text;
};

}  // namespace velto::ProductsPanel
