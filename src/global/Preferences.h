#pragma once

#include <atomic>
#include <string>

#include "yelmutils/SharedText.h"

namespace velto::ProductsPanel {

// The user's settings for the panel as a whole. The host's thread reads them, too. A flag is "1" or
// "0". Until the preferences are loaded it may be empty, and then it is neither. Ask isSwitchedOn()
// about the flags for notifications: the preferences tab has other words for them, too.
class GlobalPreference {
 public:
  // Sets `out` to the `globalPref` element of the document that is saved, with these settings.
  // Always returns true.
  bool serializePrefIntoXml(std::string& out) const;
  // Takes the settings from a whole `qzmPreferences` document. Those that it lacks get their
  // defaults. Leaves the settings for notifications and the network proxy as they are, since they
  // are stored elsewhere. If the text isn't such a document, returns false and changes nothing.
  [[nodiscard]] bool deserializePrefFromString(const std::string& document);
  // Sets the defaults. The name and password for the network proxy stay.
  void setDefaults();
  // Takes over the settings in `stored`, but only where this object still has the default. Those
  // for notifications stay as they are, since the preference store has them under other keys.
  void completeFrom(const GlobalPreference& stored);

  // The user's name for the network proxy. Each run reads it from the interface layer. It also
  // changes when the user enters another one. It isn't saved with these settings, and never logged.
  YELMUtils::SharedText proxyUserName;
  // The user's password for the network proxy. Each run reads it from the interface layer. It also
  // changes when the user enters another one. It isn't saved with these settings, and never logged.
  YELMUtils::SharedText proxyPassword;
  // Always empty, since nothing sets it. Saved with the other settings.
  YELMUtils::SharedText qzmVersion;
  // Whether the desktop shows the panel's notifications. The panel sends them in any case. Stored
  // under a key of its own.
  YELMUtils::SharedText showTrayNotifications{"1"};
  // Whether the client's timeline shows the panel's notifications. The panel sends them in any
  // case. Stored under a key of its own.
  YELMUtils::SharedText showTimelineNotifications{"1"};
  YELMUtils::SharedText wasQZ2016BannerCancelClicked;
  YELMUtils::SharedText wasQZ2015_1_BannerCancelClicked;
  YELMUtils::SharedText wasCurVersionUnApplicableBannerCancelClicked;
  // "1" when the list no longer offers to update all current versions at once, since the user has
  // accepted that offer or has begun to install such a version. The offer never comes back. "0"
  // before that, and empty until the preferences are loaded.
  YELMUtils::SharedText wasUpdateAllHidden;
  // The category by which the user has last filtered the list.
  YELMUtils::SharedText lastVisitedCreativeField;
};

// How the user wants products to be installed. The panel has one object for him, and each row gets
// a copy when it is resolved. When an install begins, the row takes over what he has chosen since.
// The host's thread reads the panel's object, too.
class AppsProductSessionPreferences {
 public:
  // What the user wants done with older versions. This is only stored: installs go by the catalogue
  // and by what the user answers when they ask him.
  enum OldVersionPreferenceEnum {
    REMOVE = 0,
    RETAIN = 1,
    // The preferences tab has said neither to remove older versions nor to keep them. When the
    // preferences are loaded again, this becomes RETAIN.
    OTHER = 2,
  };

  AppsProductSessionPreferences& operator=(const AppsProductSessionPreferences& other);

  // Sets `out` to the `prodPref` element of the document that is saved: how the user wants all
  // products to be installed. Always returns true.
  bool serializePrefIntoXml(std::string& out) const;
  // Takes the choices from a whole `qzmPreferences` document. A language or folder that it lacks
  // stays as it is; a missing choice about older versions becomes RETAIN. If the text isn't such a
  // document, returns false and changes nothing.
  [[nodiscard]] bool deserializePrefFromString(const std::string& document);
  // Forgets all choices. The install language is empty until the preferences are loaded again. The
  // panel doesn't call this.
  void resetPref();
  // Copies the user's choices from `other`, since each row has its own copy. What is known about
  // the choices, such as `isLoaded`, isn't copied.
  void initPref(const AppsProductSessionPreferences& other);
  // Sets the language that the user has chosen himself. setDefaultLanguage() and completeFrom()
  // don't change it any more. Save the preferences afterwards: the next full run loads the saved
  // language.
  void chooseLanguage(const std::string& language);
  // Sets the install language, unless the user has chosen one himself.
  void setDefaultLanguage(const std::string& language);
  // Takes over the choices in `stored`, except for those that the user has changed in this object.
  void completeFrom(const AppsProductSessionPreferences& stored);

  YELMUtils::SharedText installLanguage{"en_US"};
  // The folder to install into. Empty for the default one.
  YELMUtils::SharedText installLocation;
  std::atomic<OldVersionPreferenceEnum> oldVersionPreference = RETAIN;
  // Whether the user's preferences were loaded from the preference store. Also true when it has
  // none for him, or damaged ones that a save may replace. While this is false, a save first has to
  // load them: it would write defaults over them.
  std::atomic<bool> isLoaded = false;
  // Whether a run has asked the preference store for all of the user's settings since he signed in.
  // If the store hasn't answered, `isLoaded` is still false.
  std::atomic<bool> isLoadTried = false;

 private:
  std::atomic<bool> isLanguageChosen = false;
};

}  // namespace velto::ProductsPanel
