#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// One usage event, as its sender describes it. The sessions and the row aren't owned; from them the
// event gets most of its other fields when it is sent.
struct ETSInfoVO {
  // Where the user chose what becomes of older versions.
  enum class PreferenceLocation { PANEL = 0, PREFERENCES_VIEW = 1 };

  std::string eventName;
  std::string eventSubCode;
  std::string productId;  // the catalogue's code
  std::string productVersion;
  std::string productLanguage;
  std::string sessionId;  // always replaced by the general global session's key
  std::string sequenceId;
  std::string acquisitionChannel;
  std::string updateId;
  std::string updateKind;             // "Feature" or "Regular"
  std::string installLocationOption;  // "Default" or "Modified"
  std::string conflictingProcesses;
  std::string installCompleteStatus;
  bool isUpdateAfterInstall = false;
  std::string errorType;
  std::string errorCode;
  std::string errorSubcode;
  std::string errorInfo;
  PreferenceLocation preferenceLocation = PreferenceLocation::PANEL;
  bool retainOldVersions = false;
  std::string launchSource;
  std::string oldMacMessageAction;
  std::string bannerAction;
  std::string searchAction;
  std::string searchText;
  std::string updateAllAction;
  std::string filterValue;
  std::string filterOrigin;
  std::string conflictDialogAction;
  SingleProductSession* productSession = nullptr;
  SingleUpdateSession* updateSession = nullptr;
  ProductSessionData* productSessionData = nullptr;
  std::map<std::string, std::string> extraAttributes;
};

// Sends the event, which gets its other fields on the way: it can be sent again under another name.
void sendAnalyticsEvent(ETSInfoVO& event);
// Sends one that says no more than these attributes, and whatever is known of the session.
void sendAnalyticsEvent(const std::string& name, SingleProductSession* session,
                        const std::map<std::string, std::string>& extraAttributes = {});

namespace Analytics {

// The event as the host's analytics extension takes it.
struct ETSEvent {
  // False, and nothing added, for a null.
  bool addEventAttribute(const char* name, const char* value);
  bool toXMLString(std::string& xml) const;

  std::vector<std::pair<std::string, std::string>> attributes;  // names may repeat
  std::string eventCode;
  std::string eventSubCode;
  std::string userGuid;
  std::string eventReqActionCode;
  std::string userTID;
  std::string blob;
};

}  // namespace Analytics

}  // namespace velto::ProductsPanel
