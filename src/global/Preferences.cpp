#include "global/Preferences.h"

#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlNode;

struct SavedText {
  const char* element;
  YELMUtils::SharedText GlobalPreference::*text;
  const char* standard;  // null for a text that is written but never read
};

constexpr SavedText kSavedTexts[] = {
    {"qzmVersion", &GlobalPreference::qzmVersion, nullptr},
    {"wasQZ2016BannerCancelClicked", &GlobalPreference::wasQZ2016BannerCancelClicked, "0"},
    {"wasQZ2015_1_BannerCancelClicked", &GlobalPreference::wasQZ2015_1_BannerCancelClicked, "0"},
    {"wasCurVersionUnApplicableBannerCancelClicked",
     &GlobalPreference::wasCurVersionUnApplicableBannerCancelClicked, "0"},
    {"wasUpdateAllHidden", &GlobalPreference::wasUpdateAllHidden, "0"},
    {"lastVisitedCreativeField", &GlobalPreference::lastVisitedCreativeField, ""},
};

// What is saved for each OldVersionPreferenceEnum.
constexpr const char* kRemoval[] = {"true", "false", ""};

// Stands for nothing when the text is no document of preferences.
XmlNode preferencesOf(YELMUtils::XMLParser& document, const std::string& text) {
  document.initWithXMLString(text);
  return XmlNode(document, "qzmPreferences");
}

}  // namespace

bool GlobalPreference::serializePrefIntoXml(std::string& out) const {
  YELMUtils::XmlFields fields;
  for (const SavedText& saved : kSavedTexts) {
    fields.emplace_back(saved.element, (this->*saved.text).get());
  }
  out = YELMUtils::buildXml("globalPref", fields);
  return true;
}

bool GlobalPreference::deserializePrefFromString(const std::string& document) {
  YELMUtils::XMLParser xml;
  const XmlNode preferences = preferencesOf(xml, document);
  if (!preferences) return false;
  for (const SavedText& saved : kSavedTexts) {
    if (saved.standard == nullptr) continue;
    const std::string value = preferences.child("globalPref").child(saved.element).text();
    (this->*saved.text).set(value.empty() ? saved.standard : value);
  }
  return true;
}

void GlobalPreference::setDefaults() {
  showTrayNotifications.set("1");
  showTimelineNotifications.set("1");
  for (const SavedText& saved : kSavedTexts) {
    if (saved.standard != nullptr) (this->*saved.text).set(saved.standard);
  }
}

void GlobalPreference::completeFrom(const GlobalPreference& stored) {
  for (const SavedText& saved : kSavedTexts) {
    if (saved.standard == nullptr) continue;
    const std::string value = (this->*saved.text).get();
    if (value.empty() || value == saved.standard) this->*saved.text = stored.*saved.text;
  }
}

AppsProductSessionPreferences& AppsProductSessionPreferences::operator=(
    const AppsProductSessionPreferences& other) {
  initPref(other);
  isLoaded = other.isLoaded.load();
  defaultLanguage = other.defaultLanguage;
  return *this;
}

bool AppsProductSessionPreferences::serializePrefIntoXml(std::string& out) const {
  out = YELMUtils::buildXml("prodPref", {{"installLanguage", installLanguage.get()},
                                         {"installLocation", installLocation.get()},
                                         {"removeOldVersions", kRemoval[oldVersionPreference]}});
  return true;
}

bool AppsProductSessionPreferences::deserializePrefFromString(const std::string& document) {
  YELMUtils::XMLParser xml;
  const XmlNode preferences = preferencesOf(xml, document);
  if (!preferences) return false;
  const XmlNode saved = preferences.child("prodPref");
  const XmlNode savedLanguage = saved.child("installLanguage");
  const std::string language = savedLanguage ? savedLanguage.text() : installLanguage.get();
  installLanguage.set(language.empty() ? "en_US" : language);
  if (const XmlNode location = saved.child("installLocation")) installLocation.set(location.text());
  oldVersionPreference = saved.child("removeOldVersions").text() == "true" ? REMOVE : RETAIN;
  return true;
}

void AppsProductSessionPreferences::resetPref() {
  isLoaded = false;
  setDefaultLanguage("");
  installLocation.set("");
  oldVersionPreference = RETAIN;
}

void AppsProductSessionPreferences::initPref(const AppsProductSessionPreferences& other) {
  installLanguage = other.installLanguage;
  installLocation = other.installLocation;
  oldVersionPreference = other.oldVersionPreference.load();
}

void AppsProductSessionPreferences::setDefaultLanguage(const std::string& language) {
  defaultLanguage.set(language);
  installLanguage.set(language);
}

void AppsProductSessionPreferences::completeFrom(const AppsProductSessionPreferences& stored) {
  if (installLanguage.get() == defaultLanguage.get()) installLanguage = stored.installLanguage;
  if (installLocation.get().empty()) installLocation = stored.installLocation;
  if (oldVersionPreference == RETAIN) {
    oldVersionPreference = stored.oldVersionPreference.load();
  }
}

}  // namespace velto::ProductsPanel
