#pragma once

#include <atomic>
#include <map>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class PrefsManagerWrapper;

// The panel's settings. Each run of the global state machine sets the defaults and then what the
// host's configuration says; before the first run they are empty. Only the worker uses them, but
// for `installLangList` and `SHUTDOWN_WAIT_SECONDS`.
class ProductsAppConfiguration {
 public:
  // Where the maker's services are unless the configuration names others.
  static constexpr char SERVICE_HOST[] = "https://services.invalid";
  // The installer code of the one beta version.
  static constexpr char BETA_VELTO_CODE[] = "{5B1C7E0A-93D4-4F6E-8A27-D0C3B96E41F8}";

  static void initGlobalConfigurations();

  // A copy of the install languages that are offered.
  static std::vector<std::string> installLangList();

  inline static std::string FFC_MASTER_XML_URL;
  inline static std::string PRODS_ICON_FILE_URL;
  // The icons file has its newer form, with an icon for each size.
  inline static bool parseNewIconUrl = false;
  inline static bool SHOULD_PREFETCH_ICONS = false;
  inline static std::string PACKAGE_SERVICE_URL;
  inline static std::string UPDATE_DESCRIPTION_SERVICE_URL;
  inline static std::string CONFLICTING_PROCESS_SERVICE_URL;
  inline static bool SHOULD_CHECK_RUV_VERSION = false;
  // Empty for the platform's own address, below.
  inline static std::string RUV_VERSION_CHECK_URL;
  // The catalogue request tells platform, result type, product type and user.
  inline static bool sendExtraParamToFFC = false;
  inline static bool shouldUseValidators = false;
  // From 0 on it takes the place of every exit code that the installer reports.
  inline static int simulatedDECode = -1;
  // The retry after a download error: whether, how often for each session, after how many ms.
  inline static bool shouldAutoRecoverNetwork = false;
  inline static int autoRecoverNetworkMaxRetiesCount = 0;
  inline static int autoRecoverNetworkRetryInterval = 0;
  // Installer codes of beta versions that stand in an install's way.
  inline static std::vector<std::string> betaVersionVeltoCodes;
  // Warnings by product code.
  inline static std::map<std::string, std::string> prodToShowWarningBeforeInstallation;
  // How long the end of the panel waits for each thing it waits for.
  inline static std::atomic<int> SHUTDOWN_WAIT_SECONDS = 60;

  // What nothing overrides.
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
  // The locale that no other takes the place of.
  static constexpr char skipLangCode[] = "fr_FR";
  static constexpr char appsPanelZCCMessageType[] = "com.vorq.panel.apps";
  static constexpr char appsPanelAckMessageType[] = "com.vorq.panel.apps.NEAck";
};

namespace QZMGlobalCommonUtils {

// Lets the host's configuration override the settings.
bool populateFromK7ConfigXml(PrefsManagerWrapper* localConfig);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
