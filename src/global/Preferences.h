#pragma once

#include <atomic>
#include <string>

#include "yelmutils/SharedText.h"

namespace velto::ProductsPanel {

// The user's settings of the panel as a whole. The host's thread reads them too. A flag is "1" or
// "0", and empty before the preferences are loaded.
class GlobalPreference {
 public:
  // Writes the `globalPref` element.
  bool serializePrefIntoXml(std::string& out) const;
  // Takes a whole `qzmPreferences` document. False, and no change, when the text isn't one.
  [[nodiscard]] bool deserializePrefFromString(const std::string& document);
  // The proxy's values stay.
  void setDefaults();
  // Takes each saved value that is still the default here.
  void completeFrom(const GlobalPreference& stored);

  // For the network proxy. Never saved, never logged.
  YELMUtils::SharedText proxyUserName;
  YELMUtils::SharedText proxyPassword;
  YELMUtils::SharedText qzmVersion;
  // These two are saved apart from the document.
  YELMUtils::SharedText showTrayNotifications{"1"};
  YELMUtils::SharedText showTimelineNotifications{"1"};
  YELMUtils::SharedText wasQZ2016BannerCancelClicked;
  YELMUtils::SharedText wasQZ2015_1_BannerCancelClicked;
  YELMUtils::SharedText wasCurVersionUnApplicableBannerCancelClicked;
  YELMUtils::SharedText wasUpdateAllHidden;
  // The category that the list was last filtered by.
  YELMUtils::SharedText lastVisitedCreativeField;
};

// How products are installed: once for the panel, and a copy for each row. The host's thread reads
// it too.
class AppsProductSessionPreferences {
 public:
  // What becomes of older versions. It is stored for others, and shown: no install here reads it.
  enum OldVersionPreferenceEnum {
    REMOVE = 0,
    RETAIN = 1,
    OTHER = 2,  // shown as REMOVE, read back as RETAIN
  };

  AppsProductSessionPreferences& operator=(const AppsProductSessionPreferences& other);

  // Writes the `prodPref` element.
  bool serializePrefIntoXml(std::string& out) const;
  // Takes a whole `qzmPreferences` document. False, and no change, when the text isn't one.
  [[nodiscard]] bool deserializePrefFromString(const std::string& document);
  // The language is empty afterwards, until the preferences are loaded.
  void resetPref();
  // For a row.
  void initPref(const AppsProductSessionPreferences& other);
  // The user's own. Neither the usual one nor a stored one takes its place.
  void chooseLanguage(const std::string& language);
  void setDefaultLanguage(const std::string& language);
  // Takes each value that is still the default here.
  void completeFrom(const AppsProductSessionPreferences& stored);

  YELMUtils::SharedText installLanguage{"en_US"};
  // Empty means the default location.
  YELMUtils::SharedText installLocation;
  std::atomic<OldVersionPreferenceEnum> oldVersionPreference = RETAIN;
  // The store has told what it holds. Until then a save must ask it first, or it would write
  // defaults over the user's preferences.
  std::atomic<bool> isLoaded = false;

 private:
  std::atomic<bool> isLanguageChosen = false;
};

}  // namespace velto::ProductsPanel
