#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
class SingleUpdateSession;

// A usage event, as its sender describes it. The sender sets the name, the members that only this
// kind of event has, and usually a session or a row, which aren't owned. What these know, such as
// the product code, is filled in when the event is sent.
struct ETSInfoVO {
  // Where the user was when he said what he wants done with older versions: in the panel, or in the
  // preferences tab. The panel only reports choices in the tab.
  enum class PreferenceLocation { PANEL = 0, PREFERENCES_VIEW = 1 };

  std::string eventName;
  std::string eventSubCode;
  std::string productId;  // the product code, such as "AAAA"
  std::string productVersion;
  std::string productLanguage;
  // The key of the native session for the panel's general work, which isn't for a product. Events
  // about a product have this key, too. `sequenceId` is the key of the product's own native
  // session. Set when the event is sent, whatever it was before.
  std::string sessionId;
  // The key of the native session of `productSession`, which has one even if "Setup" does its work.
  // Empty for an event without a `productSession`, such as one with an `updateSession`.
  std::string sequenceId;
  // "VORQ", the desktop client, for an event with a `productSession` or `productSessionData`. Empty
  // for all others, also for one with an `updateSession`.
  std::string acquisitionChannel;
  std::string updateId;
  // "Feature" for an update with new features, or "Regular". Filled in when the event is sent.
  std::string updateKind;
  std::string installLocationOption;  // "Modified" when the user has chosen a folder, or "Default"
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

// Sends the usage event, and waits for the host's reply. Before that, fills in the members that
// follow from its session or row, such as the product code. The same event can be sent again under
// another name.
//
// When an update that has succeeded is installed again before the next full run, its start and its
// success aren't reported again. This is only so for events with an `updateSession`.
void sendAnalyticsEvent(ETSInfoVO& event);
// Sends a usage event with this name, such as "VORQ_INSTALL_END", and waits for the host's reply.
// Adds what is known about the session, which may be null, and the attributes in `extraAttributes`,
// by their names. They don't replace attributes of the same name: the event then has both.
void sendAnalyticsEvent(const std::string& name, SingleProductSession* session,
                        const std::map<std::string, std::string>& extraAttributes = {});

namespace Analytics {

// A usage event in the form that the host's analytics component takes.
struct ETSEvent {
  // Adds an attribute. When the name or the value is null, returns false and adds nothing.
  bool addEventAttribute(const char* name, const char* value);
  // Sets `xml` to the event as an XML text, whether the event is complete or not. Returns false
  // when that fails.
  bool toXMLString(std::string& xml) const;

  std::vector<std::pair<std::string, std::string>> attributes;  // name and value; names may repeat
  std::string eventCode;
  std::string eventSubCode;
  std::string userGuid;
  std::string eventReqActionCode;
  std::string userTID;
  std::string blob;
};

}  // namespace Analytics

}  // namespace velto::ProductsPanel
