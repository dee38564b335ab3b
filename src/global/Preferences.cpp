/*
 * Converts the two classes of preferences to and from XML, and merges them with stored ones. Two
 * tables tie each saved element to a member and its default, and the loops of both classes run
 * over them, so a text added there is written, read and merged without further code. Each class
 * writes only its own element but reads from the whole document. When merging, a value still at
 * its default counts as not chosen; the language has a flag for that.
 */
#include "global/Preferences.h"

#include <cstddef>

#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlNode;

// The pointer to a member lets one constant table serve every object of the class: the loops apply
// it to `this`, or to another object to copy from.
template <typename Preferences>
struct SavedText {
  const char* element;
  YELMUtils::SharedText Preferences::*text;
  const char* standard;  // null for a text that is written but never read
};

// Only what is listed here gets into the `globalPref` element. That keeps `proxyUserName` and
// `proxyPassword` out of the saved document.
constexpr SavedText<GlobalPreference> kSavedTexts[] = {
    {"qzmVersion", &GlobalPreference::qzmVersion, nullptr},
    {"wasQZ2016BannerCancelClicked", &GlobalPreference::wasQZ2016BannerCancelClicked, "0"},
    {"wasQZ2015_1_BannerCancelClicked", &GlobalPreference::wasQZ2015_1_BannerCancelClicked, "0"},
    {"wasCurVersionUnApplicableBannerCancelClicked",
     &GlobalPreference::wasCurVersionUnApplicableBannerCancelClicked, "0"},
    {"wasUpdateAllHidden", &GlobalPreference::wasUpdateAllHidden, "0"},
    {"lastVisitedCreativeField", &GlobalPreference::lastVisitedCreativeField, ""},
};

// The choice about older versions is an enum and not a text, so it can't be listed here. Each
// function that loops over this table deals with it separately.
constexpr SavedText<AppsProductSessionPreferences> kSavedProductTexts[] = {
    {"installLanguage", &AppsProductSessionPreferences::installLanguage, "en_US"},
    {"installLocation", &AppsProductSessionPreferences::installLocation, ""},
};

// What is saved for each OldVersionPreferenceEnum.
constexpr const char* kRemoval[] = {"true", "false", ""};

// Returns an empty node when the text isn't a document of preferences.
XmlNode preferencesOf(YELMUtils::XMLParser& document, const std::string& text) {
  document.initWithXMLString(text);
  return XmlNode(document, "qzmPreferences");
}

template <typename Preferences, std::size_t count>
YELMUtils::XmlFields fieldsOf(const Preferences& preferences,
                              const SavedText<Preferences> (&texts)[count]) {
  YELMUtils::XmlFields fields;
  for (const auto& saved : texts) {
    fields.emplace_back(saved.element, (preferences.*saved.text).get());
  }
  return fields;
}

}  // namespace

bool GlobalPreference::serializePrefIntoXml(std::string& out) const {
  out = YELMUtils::buildXml("globalPref", fieldsOf(*this, kSavedTexts));
  return true;
}

bool GlobalPreference::deserializePrefFromString(const std::string& document) {
  YELMUtils::XMLParser xml;
  const XmlNode preferences = preferencesOf(xml, document);
  if (!preferences) return false;
  for (const auto& saved : kSavedTexts) {
    if (saved.standard == nullptr) continue;
    // A missing element reads as empty text, so it gets the default just as an empty one does:
    // `wasUpdateAllHidden` becomes "0".
    const std::string value = preferences.child("globalPref").child(saved.element).text();
    (this->*saved.text).set(value.empty() ? saved.standard : value);
  }
  return true;
}

void GlobalPreference::setDefaults() {
  // These two have keys of their own in the store and aren't in the table, so the loop doesn't
  // reach them.
  showTrayNotifications.set("1");
  showTimelineNotifications.set("1");
  for (const auto& saved : kSavedTexts) {
    if (saved.standard != nullptr) (this->*saved.text).set(saved.standard);
  }
}

void GlobalPreference::completeFrom(const GlobalPreference& stored) {
  for (const auto& saved : kSavedTexts) {
    if (saved.standard == nullptr) continue;
    const std::string value = (this->*saved.text).get();
    // With "0" here and "1" in `stored`, the result is "1". With "1" here, it stays "1" whatever
    // is stored.
    if (value.empty() || value == saved.standard) this->*saved.text = stored.*saved.text;
  }
}

// Copies the flags too, which initPref() leaves out. It has to be written by hand, since atomic
// members can't be copied by a default assignment.
AppsProductSessionPreferences& AppsProductSessionPreferences::operator=(
    const AppsProductSessionPreferences& other) {
  initPref(other);
  isLoaded = other.isLoaded.load();
  isLoadTried = other.isLoadTried.load();
  isLanguageChosen = other.isLanguageChosen.load();
  return *this;
}

bool AppsProductSessionPreferences::serializePrefIntoXml(std::string& out) const {
  YELMUtils::XmlFields fields = fieldsOf(*this, kSavedProductTexts);
  // The enum value is the index, so `kRemoval` must keep the order of the enum: REMOVE is 0 and
  // gives "true", RETAIN is 1 and gives "false".
  fields.emplace_back("removeOldVersions", kRemoval[oldVersionPreference]);
  out = YELMUtils::buildXml("prodPref", fields);
  return true;
}

bool AppsProductSessionPreferences::deserializePrefFromString(const std::string& document) {
  YELMUtils::XMLParser xml;
  const XmlNode preferences = preferencesOf(xml, document);
  if (!preferences) return false;
  const XmlNode product = preferences.child("prodPref");
  for (const auto& saved : kSavedProductTexts) {
    YELMUtils::SharedText& text = this->*saved.text;
    const XmlNode element = product.child(saved.element);
    // A missing element and an empty one differ here. If the language is "de_DE", a missing
    // element keeps it, while an empty one resets it to "en_US".
    const std::string value = element ? element.text() : text.get();
    text.set(value.empty() ? saved.standard : value);
  }
  oldVersionPreference = product.child("removeOldVersions").text() == "true" ? REMOVE : RETAIN;
  return true;
}

void AppsProductSessionPreferences::resetPref() {
  isLoaded = isLoadTried = isLanguageChosen = false;
  for (const auto& saved : kSavedProductTexts) (this->*saved.text).set("");
  oldVersionPreference = RETAIN;
}

void AppsProductSessionPreferences::initPref(const AppsProductSessionPreferences& other) {
  for (const auto& saved : kSavedProductTexts) this->*saved.text = other.*saved.text;
  oldVersionPreference = other.oldVersionPreference.load();
}

void AppsProductSessionPreferences::chooseLanguage(const std::string& language) {
  isLanguageChosen = true;
  installLanguage.set(language);
}

void AppsProductSessionPreferences::setDefaultLanguage(const std::string& language) {
  if (!isLanguageChosen) installLanguage.set(language);
}

void AppsProductSessionPreferences::completeFrom(const AppsProductSessionPreferences& stored) {
  // The text can't show whether the language was chosen, since "en_US" may be the default or the
  // user's choice. Only the flag tells. The loop below fills in a chosen language only if it is
  // empty.
  if (!isLanguageChosen) installLanguage = stored.installLanguage;
  for (const auto& saved : kSavedProductTexts) {
    if ((this->*saved.text).get().empty()) this->*saved.text = stored.*saved.text;
  }
  // RETAIN is the default and so counts as not chosen: if `stored` has REMOVE, that is taken over.
  // REMOVE or OTHER in this object stays.
  if (oldVersionPreference == RETAIN) {
    oldVersionPreference = stored.oldVersionPreference.load();
  }
}

}  // namespace velto::ProductsPanel
