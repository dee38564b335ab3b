#pragma once

#include <atomic>
#include <map>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class PrefsManagerWrapper;

// The panel's settings. Each run first sets the defaults, and then what the client's local
// configuration and the machine's administrator say. Before the first run most settings are empty.
// Only the worker uses them, except for installLangList() and `SHUTDOWN_WAIT_SECONDS`.
class ProductsAppConfiguration {
 public:
  // The server of the maker's services, unless the configuration names others.
  static constexpr char SERVICE_HOST[] = "https://services.invalid";
  // The installer code of the only beta version that the panel knows.
  static constexpr char BETA_VELTO_CODE[] = "{5B1C7E0A-93D4-4F6E-8A27-D0C3B96E41F8}";

  // Sets all settings to their defaults.
  static void initGlobalConfigurations();

  // Returns a copy of the languages that the user can choose for installs. Empty before the first
  // run. Any thread may ask.
  static std::vector<std::string> installLangList();

  // The address of the catalogue. It may have parameters already, such as the names of the
  // catalogue's channels.
  inline static std::string FFC_MASTER_XML_URL;
  // The address of the file with the products' icons.
  inline static std::string PRODS_ICON_FILE_URL;
  // Whether the file with the products' icons has its newer form, with an icon for each size. On by
  // default: each run sets this to true, unless the client's local configuration says otherwise.
  inline static bool parseNewIconUrl = false;
  // Has no effect on the icons: they are downloaded even if this is false. The log then has a
  // warning.
  inline static bool SHOULD_PREFETCH_ICONS = false;
  // The address of the service from which "Setup" gets the packages.
  inline static std::string PACKAGE_SERVICE_URL;
  inline static std::string UPDATE_DESCRIPTION_SERVICE_URL;
  inline static std::string CONFLICTING_PROCESS_SERVICE_URL;
  // Has no effect. Meant to let the panel look for a new version of the desktop client, which it
  // never does.
  inline static bool SHOULD_CHECK_RUV_VERSION = false;
  // The address of the file that says which version of the desktop client is the newest. Empty for
  // the platform's usual address, `RUVVersion_URL_MAC` or `RUVVersion_URL_WIN`. Only the
  // notification "CHECK_FOR_RUV_UPDATE_COMMAND" needs this, and that is never sent.
  inline static std::string RUV_VERSION_CHECK_URL;
  // Whether the catalogue's address gets parameters for the platform, the user and the kind of
  // results. On by default: each run sets this to true, unless the client's local configuration
  // says otherwise.
  inline static bool sendExtraParamToFFC = false;
  // Whether the interface layer checks a product's downloads against their validation files. On by
  // default: each run sets this to true, unless the client's local configuration says otherwise.
  inline static bool shouldUseValidators = false;
  // For trying out errors: the exit code that the panel assumes for each install by the interface
  // layer, whatever the installer has reported. With 0 each install counts as done. A negative
  // number, such as the default -1, switches that off.
  inline static int simulatedDECode = -1;
  // Has no effect: a session doesn't try a download again by itself when the network has
  // interrupted it. Meant to allow that.
  inline static bool shouldAutoRecoverNetwork = false;
  // Has no effect: a session doesn't try a download again by itself when the network has
  // interrupted it. Meant to limit how often it does.
  inline static int autoRecoverNetworkMaxRetiesCount = 0;
  // Has no effect: a session doesn't try a download again by itself when the network has
  // interrupted it. Meant as the pause before that, in milliseconds.
  inline static int autoRecoverNetworkRetryInterval = 0;
  // The installer codes of beta versions of the product "TRVN": only `BETA_VELTO_CODE`. While such
  // a version is installed, the product's final version can't be installed, unless the catalogue
  // lets its install remove conflicting products.
  inline static std::vector<std::string> betaVersionVeltoCodes;
  // Warnings before an install, by product code. Nothing fills this map.
  inline static std::map<std::string, std::string> prodToShowWarningBeforeInstallation;
  // How long each step of a sign-out or of the panel's end may take, in seconds.
  inline static std::atomic<int> SHUTDOWN_WAIT_SECONDS = 60;

  // Values that no configuration changes.

  inline static const std::string RUVVersion_URL_MAC =
      std::string(SERVICE_HOST) + "/VeltoProducts/RUV/1/osx10/RUVVersion.xml";
  inline static const std::string RUVVersion_URL_WIN =
      std::string(SERVICE_HOST) + "/VeltoProducts/RUV/1/win32/RUVVersion.xml";
  static constexpr char RUVSAPCode[] = "RUV";
  static constexpr char conflictingAppsParam[] = "?builds=";
  static constexpr char osxPlatform[] = "&platform=osx10";
  static constexpr char osx64Platform[] = "&platform=osx10-64,osx10";
  static constexpr char win32Platform[] = "&platform=win32";
  static constexpr char win64Platform[] = "&platform=win64,win32";
  static constexpr char ffcResultType[] = "&_type=xml";
  static constexpr char productType[] = "&productType=Desktop";
  static constexpr char personGuidPrefix[] = "&personGuid=";
  static constexpr char payloadParam[] = "&payload=true";
  static constexpr char hidpiParam[] = "&hidpi=true";
  // The only install language without a fallback: if the user has chosen it, the list lacks the
  // products that aren't available in it. With any other choice, such a product is installed in a
  // related language or in English.
  static constexpr char skipLangCode[] = "fr_FR";
  static constexpr char appsPanelZCCMessageType[] = "com.vorq.panel.apps";
  static constexpr char appsPanelAckMessageType[] = "com.vorq.panel.apps.NEAck";
};

namespace QZMGlobalCommonUtils {

// Takes the panel's settings from the client's local configuration, which initLocalConfig() must
// have loaded before. Those that it lacks stay as they are. Does nothing for null. Always returns
// true.
bool populateFromK7ConfigXml(PrefsManagerWrapper* localConfig);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
