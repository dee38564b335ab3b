#pragma once

#include <atomic>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "global/Preferences.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class BaseProduct;
class LocalizedProduct;
class PrefsManagerWrapper;
class ProductSessionData;
class ProductsSessionProxy;
class SingleProductSession;
class SystemUtilities;
class UserInfo;
struct PrefsManagerClientInfo;

// What commands of several rooms do with the state of the panel. Nothing here keeps a state of its
// own. Unless it says otherwise, an operation belongs to the worker.
class QZMGlobalCommonUtils {
 public:
  // --- The install language ---

  // The locale, or else the best one that the product has; empty for none. Without candidates the
  // configured languages are tried. With `exactOnly` a multi-language set doesn't count.
  static std::string getNextBestLanguage(const BaseProduct* product, const std::string& locale,
                                         const std::vector<std::string>& candidates,
                                         bool exactOnly);
  static std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                         const std::vector<std::string>& candidates,
                                         bool exactOnly);
  static std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                         const std::set<std::string>& candidates, bool exactOnly);
  static std::string getLangPrefix(const std::string& locale);
  static bool areLocalesRelated(const std::string& locale, const std::string& prefix);
  // In the operating system's order of preference; empty when nobody can tell.
  static std::vector<std::string> sortLanguagesBasedOnOS(const std::vector<std::string>& languages);

  // --- Texts and versions, for any thread ---

  static bool isPlatformApplicable(const std::string& platform, const SystemUtilities& system);
  static std::string toUpperCase(const std::string& text) { return StringUtils::ToUpper(text); }
  // With the query. Empty when the address has no "/".
  static std::string getDownloadFileNameFromURL(const std::string& url);
  // Cuts at the whole delimiter and keeps empty pieces: an empty text is one.
  static std::vector<std::string> splitString(const std::string& text,
                                              const std::string& delimiter);
  static std::vector<int> GetUpdateVersionAsArray(const std::string& version);
  // -1, 0 or 1, as `a` is lower, equal or higher. 1.0 is lower than 1.0.0.
  static int CompareUpdateNumericalVersion(const std::string& a, const std::string& b);
  // Fills the first occurrence; false when there is none.
  static bool getModifiedLocString(std::string& text, const std::string& placeholder,
                                   const std::string& value);
  // 40 upper-case digits.
  static std::string getSHA1Hash(const std::string& text);

  // --- What is installed ---

  // These ask the interface layer. Codes are the installer's, not the catalogue's.
  static bool isProdInstalledInLang(const std::string& code, const std::string& language);
  static bool isProdInstalled(const std::string& code);
  static bool isProdPartiallyInstalled(const std::string& code);
  // Empty when it isn't installed.
  static std::string getProductInstalledDirectory(const std::string& code);
  static bool isNonZorbProdInstalled(const std::string& packageCode, const std::string& bundleId,
                                     const std::string& bundleVersion,
                                     const std::string& bundleExtension);
  // Empty when it isn't installed. `values` gets what else the reply tells, by element name.
  static std::string getNonZorbProductInstalledDirectory(
      const std::string& packageCode, const std::string& bundleId, const std::string& bundleVersion,
      const std::string& bundleExtension, std::map<std::string, std::string>* values = nullptr);
  static bool isPatchApplied(const LocalizedProduct* languageSet);
  // Code and version of each installed product, joined by commas, behind what `out` holds.
  static void getCommaSeparatedInstalledProducts(std::string& out);
  static bool isProductAlwaysInstall(const ProductSessionData* row);
  // Reads the row's updates anew, and first what is installed when the row doesn't know.
  static void resolveUpdatesForActiveSession(ProductSessionData* row);

  // --- Sessions ---

  // The session that a native result belongs to; empty when it names none.
  static std::string getSessionKeyFromNativeAsyncXml(const std::string& result);
  // Null when there is none, or no registry.
  static SingleProductSession* getProdSessFromSessId(const std::string& sessionId,
                                                     ProductsSessionProxy* sessions);

  // --- Preferences ---

  static constexpr char APPS_PANEL_PREF[] = "Apps_Panel_Pref";
  static constexpr char TRAY_NOTIFICATIONS[] = "apps.general.showTrayNotifications";
  static constexpr char TIMELINE_NOTIFICATIONS[] = "apps.general.showTimelineNotifications";
  // What getUserPreferences() answers, to the letter, for a user who has none.
  static constexpr char NO_PREFERENCES[] = "<qzmPreferences/>";

  static void populatePrefsManagerClientInfo(PrefsManagerClientInfo* info);
  // Lets the host's configuration override the settings.
  static bool populateFromK7ConfigXml(PrefsManagerWrapper* localConfig);
  // Empty when the store doesn't answer.
  static std::string getUserPreferences(const std::string& key);
  // Takes over what the store didn't tell when the preferences were loaded, but for values that
  // were changed since. So call it before a choice of the user's that may be the default. False
  // while the store still doesn't tell.
  static bool completeUserPreferences(GlobalPreference* global,
                                      AppsProductSessionPreferences* product,
                                      const std::string& key);
  // Completes them first: nothing is written over preferences that were never read. False when they
  // could not be saved.
  static bool saveUserPreferences(GlobalPreference* global, AppsProductSessionPreferences* product,
                                  const std::string& key);
  static bool saveNotificationsPref(const std::string& key, const std::string& value);
  static bool getNotificationsPref(const std::string& key, std::string& value);
  // Also for every row that is idle.
  static bool saveOldVersionPref(AppsProductSessionPreferences::OldVersionPreferenceEnum choice);
  static void setPreferenceEnableState(bool enabled);
  // Takes the network proxy's user and password from a `proxy-preferences` document.
  static void saveProxyCredentials(const std::string& proxyXml);

  // --- The view ---

  // Any thread may call it.
  static void showSpinner();
  static void autoScrollProduct(const std::string& context);
  static void showSelfTab();
  // Adds the names to the error's description, one in a line.
  static void setConflictingProcessList(const std::vector<std::string>& first,
                                        const std::vector<std::string>& second, BaseErrorVo* error);

  // --- Refreshing ---

  // These two wait until the last session closes, and close those in an error.
  static void doFullRefresh(bool refreshFeatureData);
  // The same; without the flag, what the panel knows stays until the run replaces it.
  static void startPanelWorkflow(bool resetAllData);
  static void resolveAndRefreshProductsIfSessionsClosed();
  static void resolveAndRefreshProducts();
  // The same for one row, after something was tried with its product.
  static void resolveAndRefreshProduct(ProductSessionData* row);
  // Looks for updates anew, with a run of its own.
  static void refreshUpdates();
  // Closes the sessions that are in an error. Whoever closes the last one serves the mark.
  static void waitForSessions(std::atomic<bool>& pendingMark);

  // --- The newer installer technology ---

  static bool isZVFeatureDisabled(const std::string& sapCode);
  static void disableZVFeature(const std::string& sapCode);
  static bool doesZVMarkerFileExist();
  static bool isCurrVersionUpdateWorkflowEnabled();
  static bool isUpdateAllBannerFeatureEnabled();
  // True when at least one was asked for.
  static bool downloadZVUpdateDescriptions();
  static std::string getUpdateDescriptionForProduct(const ProductSessionData* row);
  // Puts the row of the product's older build in the row's place; false when it can't be installed.
  static bool fallbacktoNonZVGMBuild(ProductSessionData** row);
  // Adds what is installed of the versions that the session's product replaces to its uninstall.
  static void addPrevVersionForUninstallation(SingleProductSession* session, bool& found);
  // Whether every library loads that the product needs of the system.
  static bool checkForOSComponents(const ProductSessionData* row);
  static bool optinRequired(const ProductSessionData*, const UserInfo*) { return false; }
  static bool optinMessagingRequired(const ProductSessionData*) { return false; }

  // --- Telling other components ---

  // `eventType` is "Install", "Update" or "Uninstall".
  static void sendExternalDeploymentEvents(const ProductSessionData* row,
                                           const std::string& eventType);
  static void sendAppInstalledNotificationToExchangePlugin(const ProductSessionData* row);
  // What is installed, when the service that wants to know it is on.
  static void sendAppStateChangedNotificationDataToKPS();

 private:
  static std::vector<ProductSessionData*> installedRows();
};

class GlobalCommonUtils {
 public:
  // The path up to its first ".app"; empty when that isn't the end of a folder's name.
  static std::string getDotAppPathFromPath(const std::string& path);
};

}  // namespace velto::ProductsPanel
