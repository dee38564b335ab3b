#include "global/ProductsAppConfiguration.h"

#include <mutex>
#include <variant>

#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/PrefsManagerWrapper.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

using Configuration = ProductsAppConfiguration;

struct Setting {
  std::variant<std::string*, bool*, int*, std::atomic<int>*> member;
  std::string standard;
  const char* key;  // in the host's configuration; null when nothing overrides the setting
};

std::string service(const char* path) {
  return Configuration::SERVICE_HOST + std::string(path);
}

// The defaults are texts, like the values in the host's configuration.
const Setting kSettings[] = {
    {&Configuration::FFC_MASTER_XML_URL,
     service("/velto-ffc-external/core/v4/products/all?channel=qzm&channel=sti"), "ffcXmlUrl"},
    {&Configuration::PRODS_ICON_FILE_URL,
     service("/velto-ffc-external/core/v2/icons?clientID=apps_panel_desktop"), "prodsIconFileUrl"},
    {&Configuration::parseNewIconUrl, "true", "parseNewIconUrl"},
    {&Configuration::SHOULD_PREFETCH_ICONS, "true", "shouldPrefetchIcons"},
    {&Configuration::PACKAGE_SERVICE_URL, service("/velto-ffc-external/core/v2/applications"),
     "PackageServiceUrl"},
    {&Configuration::UPDATE_DESCRIPTION_SERVICE_URL,
     service("/velto-ffc-external/core/v1/update/description"), "UpdateDescriptionServiceUrl"},
    {&Configuration::CONFLICTING_PROCESS_SERVICE_URL,
     service("/velto-ffc-external/core/v1/conflicting"), "conflictingXmlUrl"},
    {&Configuration::SHOULD_CHECK_RUV_VERSION, "true", "shouldCheckRUVVersion"},
    {&Configuration::RUV_VERSION_CHECK_URL, "", "ruvVersionCheckUrl"},
    {&Configuration::sendExtraParamToFFC, "true", "appendQueryParams"},
    {&Configuration::shouldUseValidators, "true", "useValidator"},
    {&Configuration::simulatedDECode, "-1", "simulateDECode"},
    {&Configuration::shouldAutoRecoverNetwork, "true", nullptr},
    {&Configuration::autoRecoverNetworkMaxRetiesCount, "2000", nullptr},
    {&Configuration::autoRecoverNetworkRetryInterval, "2000", nullptr},
    {&Configuration::SHUTDOWN_WAIT_SECONDS, "60", "shutdownWaitSeconds"},
};

void assign(std::string& setting, const std::string& value) {
  setting = value;
}

void assign(bool& setting, const std::string& value) {
  setting = value == "true";
}

// Ignores a text that isn't a number. It would be read as 0, and a `simulatedDECode` of 0 makes
// every failed install count as done.
template <typename Number>
void assign(Number& setting, const std::string& value) {
  if (!StringUtils::MatchRegularExpression("\\A\\s*[-+]?\\d", value, true)) return;
  setting = StringUtils::NativeStringToInt(value);
}

void assign(const Setting& setting, const std::string& value) {
  std::visit([&](auto* member) { assign(*member, value); }, setting.member);
}

constexpr const char* kInstallLanguages[] = {
    "cs_CZ", "da_DK", "de_DE", "en_AE", "en_GB", "en_IL", "en_US", "es_ES", "es_MX",
    "fi_FI", "fr_CA", "fr_FR", "fr_MA", "hu_HU", "it_IT", "ja_JP", "ko_KR", "nb_NO",
    "nl_NL", "pl_PL", "pt_BR", "ru_RU", "sv_SE", "tr_TR", "uk_UA", "zh_CN", "zh_TW"};

std::mutex languagesMutex;
std::vector<std::string> offeredLanguages;

}  // namespace

void ProductsAppConfiguration::initGlobalConfigurations() {
  for (const Setting& setting : kSettings) assign(setting, setting.standard);
  prodToShowWarningBeforeInstallation.clear();
  betaVersionVeltoCodes = {BETA_VELTO_CODE};

  std::vector<std::string> languages(std::begin(kInstallLanguages), std::end(kInstallLanguages));
  const std::lock_guard lock(languagesMutex);
  offeredLanguages.swap(languages);
}

std::vector<std::string> ProductsAppConfiguration::installLangList() {
  const std::lock_guard lock(languagesMutex);
  return offeredLanguages;
}

bool QZMGlobalCommonUtils::populateFromK7ConfigXml(PrefsManagerWrapper* localConfig) {
  if (localConfig == nullptr) return true;
  const auto configured = [&](const char* key) {
    return YELMUtils::unescapeXml(localConfig->getNamespaceProperty("vorq.panel.apps", key, ""));
  };
  for (const Setting& setting : kSettings) {
    if (setting.key == nullptr) continue;
    const std::string value = configured(setting.key);
    if (!value.empty()) assign(setting, value);
  }
  const std::string user = configured("loggedInUser");
  auto* data = findProxy<GlobalDataProxy>();
  if (!user.empty() && data != nullptr) data->currentUser.setName(user);
  return true;
}

}  // namespace velto::ProductsPanel
