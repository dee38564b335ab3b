/*
 * Fills a payload from its database row and its XML information, and works out what is available
 * or installed in a language. The constructor and `addProxyInfo` set the payload's own data, while
 * the language checks also follow its links to other payloads, which have to be set before.
 * `isAvailableWithDependencies` looks one step along these links and relies on `isApplicable`
 * there. The functions that recurse mark each payload with `OnPath`, so that a circle of
 * dependencies ends; they therefore change the payloads while they run and must not work on the
 * same ones from several threads at once.
 */
#include "stores/Payload.h"

#include <algorithm>

#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {
namespace {

using YELMUtils::XMLParser;

// A type that isn't in this table, or is written in another case, leaves the payload `NORMAL`.
constexpr std::pair<const char*, Payload::Kind> kKinds[] = {
    {"langPack", Payload::LANG_PACK},
    {"patch", Payload::PATCH},
    {"protected", Payload::PROTECTED},
};

// The field is a template argument, so each instance is a plain function whose address fits into
// `kInfoTexts`.
template <std::string Payload::*Field>
void keepText(Payload& payload, const std::string& text) {
  payload.*Field = text;
}

template <std::int64_t Payload::*Field>
void keepSize(Payload& payload, const std::string& text) {
  payload.*Field = StringUtils::NativeStringToLong(text);
}

// Any text but "0" gives true, even an empty one. `keepIfSet` is the opposite: any text but "1"
// and "true" gives false.
template <bool Payload::*Field>
void keepUnlessZero(Payload& payload, const std::string& text) {
  payload.*Field = text != "0";
}

template <bool Payload::*Field>
void keepIfSet(Payload& payload, const std::string& text) {
  payload.*Field = text == "1" || text == "true";
}

// What is read from the information about a payload, and where it is kept. A missing text changes
// nothing.
constexpr struct {
  const char* query;
  void (*keep)(Payload& payload, const std::string& text);
} kInfoTexts[] = {
    {"/PayloadInfo/Languages/@languageIndependent",
     [](Payload& payload, const std::string& text) {
       // Only "1" counts here; unlike with `keepIfSet`, "true" gives false.
       payload.isLanguageIndependent = text == "1";
     }},
    {"/PayloadInfo/InstallDestinationMetadata/@relocatableSize",
     keepSize<&Payload::relocatableSize>},
    {"/PayloadInfo/InstallDestinationMetadata/@sysDriveSize", keepSize<&Payload::sysDriveSize>},
    {"/PayloadInfo/InstallerProperties/Property[@name = 'ProductName']",
     keepText<&Payload::productName>},
    {"/PayloadInfo/BuildInfo/Property[@name = 'ProcessorFamily']",
     [](Payload& payload, const std::string& text) { payload.is64Bit = text == "x64"; }},
    {"/PayloadInfo/ThirdPartyComponent",
     [](Payload& payload, const std::string&) { payload.isThirdPartyComponent = true; }},
    {"/PayloadInfo/ThirdPartyComponent/Capabilities/Uninstall/@isUninstallable",
     keepUnlessZero<&Payload::uninstallable>},
    {"/PayloadInfo/ThirdPartyComponent/Capabilities/Repair/@isRepairable",
     keepUnlessZero<&Payload::repairable>},
    {"/PayloadInfo/UIParent/UIParentProductInfo/ProductName",
     keepText<&Payload::uiParentProductName>},
    {"/PayloadInfo/UIParent/UIParentProductInfo/Family", keepText<&Payload::uiParentFamily>},
    {"/PayloadInfo/UICustomization/Property[@name='UI_Visibility_Enable_x64_payload_on_x86_OS']",
     keepIfSet<&Payload::x64VisibleOnX86>},
    {"/PayloadInfo/UICustomization/Property[@name='UI_Visibility_Disable_x86_payload_on_x64_OS']",
     keepIfSet<&Payload::x86NotVisibleOnX64>},
    {"/PayloadInfo/AppLaunch/@path", keepText<&Payload::appLaunchPath>},
};

}  // namespace

Payload::Payload(const PayloadsTableData& row)
    : payloadId(row.payloadId), name(row.name), family(row.family), version(row.version) {
  for (const auto& [type, kindOfType] : kKinds) {
    if (row.type == type) kind = kindOfType;
  }
}

bool Payload::addProxyInfo(const std::string& payloadInfo) {
  XMLParser info;
  // Returns before anything is stored, so a malformed document leaves the payload as it was.
  if (!info.initWithXMLString(payloadInfo)) return false;
  for (const auto& [query, keep] : kInfoTexts) {
    std::string text;
    // A query without a match skips `keep`, and the field's default stands: `repairable`, for one,
    // stays true.
    if (info.stringValueForXQuery(query, text)) keep(*this, text);
  }

  std::vector<std::string> texts;
  info.stringValueListForXQuery("/PayloadInfo/Languages/Language", texts, nullptr);
  languages.insert(texts.begin(), texts.end());
  // An empty `Language` element would otherwise count as a language of its own.
  languages.erase("");

  int count = 0;
  void* arguments = info.getNodeListForXQuery(
      "/PayloadInfo/UICustomization/Property[@name='ZORBEngineInstallArgs']/arg", &count);
  for (int i = 0; i < count; ++i) {
    auto argument = info.getAttrsMapOfNode(info.getNodeAtIndexFromNodeList(arguments, i));
    // `[]` gives an empty text for a missing attribute, so the check below covers missing and
    // empty ones alike. If a key occurs twice, the later value wins.
    const std::string &key = argument["key"], &value = argument["value"];
    if (!key.empty() && !value.empty()) engineInstallArgs[key] = value;
  }
  return true;
}

bool Payload::isTopLevel() const {
  return criticalDependents.empty() && requiredDependents.empty() && recommendedDependents.empty();
}

void Payload::setErrorState(bool error, bool warning, PayloadErrorCode code) {
  hasError = error;
  hasWarning = warning;
  errorCode = code;
}

bool Payload::isAvailableForLang(const std::string& language) const {
  // With language packs, independence alone isn't enough: if the only pack is for "de_DE" and the
  // payload lists no languages itself, it isn't available for "fr_FR".
  if (isLanguageIndependent && languagePacks.empty()) return true;
  if (language.empty()) return false;
  return languages.contains(language) ||
         std::ranges::any_of(languagePacks, [&](const Payload* languagePack) {
           return languagePack->languages.contains(language);
         });
}

bool Payload::isAvailableWithDependencies(const std::string& language) const {
  // A language pack counts against the payload only if it is for this language and not applicable.
  // Having no pack for the language does no harm here, and recommended payloads aren't looked at.
  return !language.empty() && checkIsAvailableForList(criticalGroups, language) &&
         checkIsAvailableForList(requiredGroups, language) &&
         std::ranges::none_of(languagePacks, [&](const Payload* languagePack) {
           return languagePack->languages.contains(language) && !languagePack->isApplicable;
         });
}

// Where several payloads can satisfy a dependency, each is for other languages.
bool Payload::checkIsAvailableForList(const Groups& groups, const std::string& language) const {
  for (const List& group : groups) {
    // A sole candidate is judged by `isApplicable` alone, whatever languages it lists.
    if (group.size() == 1) {
      if (group.front()->isApplicable) continue;
      return false;
    }
    // The first member for the language decides, even if a later one would be applicable. An empty
    // group has no match and so counts as not satisfied.
    const auto match = std::ranges::find_if(
        group, [&](const Payload* member) { return member->languages.contains(language); });
    if (match == group.end()) {
      PANEL_LOG(Warning, "Payload",
                "No doppelganger payload is applicable for language for payload : %s ",
                name.c_str());
      return false;
    }
    if (!(*match)->isApplicable) {
      PANEL_LOG(Warning, "Payload",
                "Payload %s has critical/required dependency on %s, which is disabled for this "
                "session. The payload would also be disabled",
                name.c_str(), (*match)->name.c_str());
      return false;
    }
  }
  return true;
}

bool Payload::isAlreadyInstalledWithDependents(const std::string& language) {
  if (!isInstalled) return false;
  // True leaves the answer to the rest of the circle. With false, payloads that require each other
  // could never count as installed.
  if (isOnPath) return true;  // a circle has led back to this payload
  const OnPath step(*this);
  return isDependentListAlreadyInstalled(criticalGroups, language) &&
         isDependentListAlreadyInstalled(requiredGroups, language) &&
         isDependentListAlreadyInstalled(languagePacks, language);
}

bool Payload::isDependentListAlreadyInstalled(const Groups& groups, const std::string& language) {
  return std::ranges::all_of(
      groups, [&](const List& group) { return isDependentListAlreadyInstalled(group, language); });
}

bool Payload::isDependentListAlreadyInstalled(const List& payloads, const std::string& language) {
  return std::ranges::all_of(payloads, [&](Payload* payload) {
    // A payload that isn't for this language can't make the answer false. In a group with one
    // member for "de_DE" and one for "fr_FR", only the first has to be installed when "de_DE" is
    // asked for. An empty list gives true.
    return payload->needsNoAction || !payload->isAvailableForLang(language) ||
           payload->isAlreadyInstalledWithDependents(language);
  });
}

void Payload::addPayloadLanguagesToList(std::set<std::string>& list,
                                        const std::set<std::string>& offered) {
  // The call further up the path adds this payload's languages, so nothing is lost by stopping
  // here.
  if (isOnPath) return;
  const OnPath step(*this);
  // `set_intersection` needs both ranges sorted in the same order, which the two sets ensure. As
  // `list` is a set too, a language that several packs share is kept once.
  std::ranges::set_intersection(languages, offered, std::inserter(list, list.end()));
  for (Payload* languagePack : languagePacks) {
    languagePack->addPayloadLanguagesToList(list, offered);
  }
}

std::string Payload::getPayloadLanguages(const std::set<std::string>& offered) {
  std::set<std::string> list;
  addPayloadLanguagesToList(list, offered);
  // The set puts the languages in alphabetical order: "fr_FR" from the payload and "de_DE" from a
  // pack give "de_DE,fr_FR". "ALL" also results when `offered` is empty.
  return list.empty() ? "ALL" : StringUtils::CombineStrings({list.begin(), list.end()}, ",");
}

}  // namespace velto::ProductsPanel
