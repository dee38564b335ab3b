#include "catalog/UpdateInfo.h"

#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "UpdatesInfo";

// The element has a child for each language. Its attribute names the language to take when there is
// no text for the locale.
std::string textForLocale(XmlNode element, const std::string& locale) {
  const std::string text = element.descendant(locale).text();
  return text.empty() ? element.descendant(element.attribute("default")).text() : text;
}

}  // namespace

bool UpdateInfo::initUpdateInfoFromTrackerXmlNode(XmlNode updateRef,
                                                  const GlobalSessionProxy* sessionProxy) {
  refID = updateRef.attribute("RefID");
  if (refID.empty()) {
    PANEL_LOG(Warning, kComponent, "No RefId specified in XJUTracker for the update");
    return false;
  }
  if (updateRef.attribute("Hide") == "1") {
    PANEL_LOG(Warning, kComponent, "RefID : %s is set to hide in XJUTracker", refID.c_str());
    return false;
  }
  if (updateRef.attribute("WaitingForNewChannel") == "1") {
    PANEL_LOG(Warning, kComponent,
              "%s has WaitingForNewChannel attribute set in tracker xml. Quitting processing of "
              "this update.",
              refID.c_str());
    return false;
  }
  if (updateRef.attribute("WaitingForProductEvent") == "1") {
    PANEL_LOG(Warning, kComponent,
              "%s  has WaitingForProductEvent attribute set in tracker xml. Quitting processing of "
              "this update.",
              refID.c_str());
    return false;
  }

  const std::string locale = sessionProxy->getCurrentOSLocale();
  displayName = textForLocale(updateRef.child("DisplayName"), locale);
  description = textForLocale(updateRef.child("Description"), locale);
  if (displayName.empty() || description.empty()) {
    PANEL_LOG(Warning, kComponent, "Could not fetch name and description for update %s",
              refID.c_str());
    return false;
  }
  // The sizes come from outside: their sum may not fit.
  std::uint64_t size = 0;
  for (const XmlNode file : updateRef.items("InstallFiles", "File")) {
    for (const XmlNode element : file.children("Size")) {
      size += static_cast<std::uint64_t>(StringUtils::NativeStringToLong(element.text()));
    }
  }
  totalInstallSize = static_cast<std::int64_t>(size);
  needsReboot = updateRef.descendant("NeedsReboot").text() == "1";
  for (const XmlNode recommendation : updateRef.items("RecommendationList", "Recommendation")) {
    const std::string id = recommendation.child("ChannelID").text();
    if (!id.empty()) recommendingChannelIDs.insert(id);
  }
  return true;
}

}  // namespace velto::ProductsPanel
