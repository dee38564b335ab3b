#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "host/Medium.h"
#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "tests/catalog/Catalogue.h"
#include "tests/lives/World.h"
#include "yelmutils/StringUtils.h"

// What the maker's services say of a world.
namespace test {
namespace {

// How a version is installed, as attributes of its build.
std::string attributesOf(Installer installer) {
  const std::string application =
      " productCode='veltoCode_NonZorb' packageCode='package.ID' bundleId='test.CHANNEL' "
      "bundleVersion='VERSION' fileType='app'";
  switch (installer) {
    case Installer::DOWNLOAD_MANAGER:
      return "packageType='ZORB' productCode='{ID}'";
    case Installer::SETUP:
      return "packageType='zvPackage' productCode='veltoCode_NonZorb' "
             "packageCode='{ID-osx10-64}' baseVersion='BASE' productVersion='VERSION.0.BUILD'";
    case Installer::SYSTEM_PACKAGE:
      return "packageType='applePackage'" + application;
    case Installer::APPLICATION:
      return "packageType='application'" + application;
  }
  return "";
}

std::vector<std::string> codesOf(const Version& version, const std::string& release) {
  if (version.isPackage()) return {"package." + release, "test." + version.channel()};
  if (version.installer == Installer::SETUP) return {};
  return {"{" + release + "}"};
}

// Returns the markup with the codes of the first release, which still count.
std::string furtherCodesOf(const Version& version) {
  const std::vector<std::string> codes = version.codesOfFirstRelease();
  if (!version.isReleasedAnew || codes.empty()) return "";
  return version.isPackage() ? customData({{"additionalPackageCodes", codes.front()}})
                             : additionalProductCode(codes.front());
}

std::string buildOf(const Version& version, Installer installer, const std::string& name,
                    int edition, const std::string& language, const std::string& elements) {
  std::string attributes = attributesOf(installer);
  const std::pair<const char*, std::string> parts[] = {
      {"ID", name},
      {"CHANNEL", version.channel()},
      {"BASE", version.base},
      {"VERSION", version.number},
      {"BUILD", std::to_string(edition)},
  };
  for (const auto& [placeholder, text] : parts) {
    attributes = StringUtils::StringFindAndReplace(attributes, placeholder, text);
  }
  if (version.isDiskImage) attributes += " assetType='dmg'";
  return languageSet(
      attributes, language,
      "<urls><manifestURL>/" + name + "/manifest.xml</manifestURL></urls>" + elements);
}

std::string buildsOf(const Version& version, int edition) {
  std::string elements = version.needed.empty() ? "" : dependencies({{version.needed, "1.0"}});
  if (!version.upgraded.empty()) {
    elements += "<upgradeProductCodes><productCode>{" + version.code + "-" + version.upgraded +
                "}</productCode></upgradeProductCodes>";
  }
  for (const std::string& row : version.excluded) {
    const std::string code = "{" + StringUtils::StringFindAndReplace(row, "_", "-") + "}";
    elements += "<excludedProductCodes><productCode>" +
                (version.isExtrasNamed ? host::extrasOf(code) : code) +
                "</productCode></excludedProductCodes>";
  }
  elements += furtherCodesOf(version);
  std::string builds;
  for (const std::string& language : version.languages) {
    builds += buildOf(version, version.installer, version.release(), edition, language, elements);
    if (version.hasOlderBuild) {
      builds += buildOf(version, Installer::DOWNLOAD_MANAGER, version.channel() + "-older", edition,
                        language, "");
    }
  }
  return builds;
}

const char* textOf(bool value) {
  return value ? "true" : "false";
}

std::string documentOf(const UpdateDialog& dialog) {
  return std::string("<dialog><showDialog>") + textOf(dialog.isShown) +
         "</showDialog><options><option><name>importPreferences</name></option><option><name>"
         "removeOld</name><defaultValue>" +
         textOf(dialog.isBoxChecked) + "</defaultValue><isEditable>" +
         textOf(dialog.isBoxEditable) + "</isEditable><show>" + textOf(dialog.isBoxShown) +
         "</show></option></options></dialog>";
}

// Returns the builds that the version needs of older ones. No installed build is as new as that.
std::string neededBuildsOf(const Version& version) {
  std::string builds;
  for (const std::string& older : version.incompatible) {
    builds += "<BaseVersion id='" + older.substr(older.find('_') + 1) +
              "'><value>99</value></BaseVersion>";
  }
  std::string platforms;
  for (const std::string& name : version.platforms()) {
    platforms += platform(name, "<BaseVersions>" + builds + "</BaseVersions>");
  }
  return "<platforms>" + platforms + "</platforms>";
}

YELMUtils::XmlFields entriesOf(const Version& version) {
  YELMUtils::XmlFields entries;
  if (version.hasNotice) entries.emplace_back("showNotice", "true");
  if (!version.isAmongNew) entries.emplace_back("showInNewApps", "false");
  if (!version.updated.empty()) entries.emplace_back("updateVersion", version.updated);
  for (const std::string& replaced : version.replaced) {
    entries.emplace_back("uninstallVersions", replaced + ",true");
  }
  if (!version.incompatible.empty()) {
    entries.emplace_back("baseCompatibleVersion", neededBuildsOf(version));
  }
  if (version.asksAboutReplaced) {
    entries.emplace_back("FullAppUpdateDialogData",
                         "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
                         "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>");
  }
  if (version.dialog != UpdateDialog()) {
    entries.emplace_back("CurrentVersionUpdateDialogData", documentOf(version.dialog));
  }
  return entries;
}

std::string referencesOf(const Version& version) {
  std::string markup;
  for (const Reference& reference : version.references) {
    markup += "<referencedProduct sequence='" + reference.sequence + "'><sapCode>" +
              reference.code + "</sapCode><version>" + reference.number +
              "</version></referencedProduct>";
  }
  return "<referencedProducts>" + markup + "</referencedProducts>";
}

constexpr char kNewSystems[] =
    "<systemCompatibility><operatingSystem><range>10.12-</range></operatingSystem>"
    "</systemCompatibility>";

std::string productsOf(std::span<const Version> versions, int edition) {
  std::string products;
  for (const Version& version : versions) {
    if (version.edition > edition || version.isWithdrawn) continue;
    const std::string systems = version.needsNewSystem ? kNewSystems : "";
    std::string platforms;
    for (const std::string& name : version.platforms()) {
      platforms += platform(name, systems + buildsOf(version, edition));
    }
    std::string text = product(version.code, version.number, entriesOf(version), platforms,
                               "<groups>" + version.group + "</groups>" + referencesOf(version));
    if (!version.upgraded.empty()) {
      StringUtils::ReplaceFirst(text, "<product ", "<product upgradesOlderVersion=\"true\" ");
    }
    if (version.removesExcluded) {
      StringUtils::ReplaceFirst(text, "<product ", "<product removeConflicts=\"true\" ");
    }
    products += text;
  }
  return "<products>" + products + "</products>";
}

std::string catalogueOf(const World& world, int edition) {
  std::string dialog;
  if (world.updateAllDialog != UpdateDialog()) {
    dialog = customData({{"CurrentVersionUpdateDialogData", documentOf(world.updateAllDialog)}});
  }
  const int componentsEdition = world.isEmpty ? World::kEditions : edition;
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup>" + dialog +
         (world.isEmpty ? "<products/>" : productsOf(world.versions, edition)) +
         StringUtils::StringFindAndReplace(productsOf(world.tools, edition), "Desktop", "Tool") +
         "</channel><channel name='sti'>" +
         (world.hasNoComponents ? "<products/>" : productsOf(world.components, componentsEdition)) +
         "</channel></channels>";
}

// Returns the icons. Each edition brings those of its versions.
std::string iconsOf(const World& world) {
  std::string icons;
  for (const Version& version : world.versions) {
    if (version.edition > world.edition) continue;
    icons += "<productIcon sapCode='" + version.code + "' version='" + version.number +
             "'><iconPayload>" + version.code + "</iconPayload></productIcon>";
  }
  return "<icons><icon size='64x64'>" + icons + "</icon></icons>";
}

std::string updatesOf(const World& world) {
  std::string updates;
  for (const Update& update : world.updates) {
    if (update.edition > world.edition) continue;
    std::string channels;
    for (const std::string& channel : update.channels) {
      channels += "<Recommendation><ChannelID>" + channel + "</ChannelID></Recommendation>";
    }
    std::string files;
    for (const int size : update.sizes) {
      files += "<File><Size>" + std::to_string(size) + "</Size></File>";
    }
    updates += "<UpdateRef RefID='" + update.channels.front() + "/" + update.name +
               "'><DisplayName default='en_US'><en_US>" + update.name +
               "</en_US></DisplayName><Description default='en_US'><en_US>Fixes</en_US>"
               "</Description><InstallFiles>" +
               files + "</InstallFiles><NeedsReboot>" + (update.needsReboot ? "1" : "0") +
               "</NeedsReboot><RecommendationList>" + channels +
               "</RecommendationList></UpdateRef>";
  }
  return "<Updates>" + updates + "</Updates>";
}

std::string conflictsOf(const World& world) {
  std::string builds;
  for (const Program& program : world.programs) {
    const std::string isBackground = textOf(program.isBackground);
    const std::string product =
        program.code.empty() ? "" : "<BuildId><SAPCode>" + program.code + "</SAPCode></BuildId>";
    builds += "<Build>" + product + "<ConflictingProcess headless='" + isBackground +
              "' forceKillAllowed='" + isBackground + "' veltoOwned='" + isBackground +
              "'><RegularExpression>^" + program.name +
              "$</RegularExpression><RelativePath>/Programs</RelativePath></ConflictingProcess>"
              "</Build>";
  }
  return "<ConflictingProcessResponse>" + builds + "</ConflictingProcessResponse>";
}

// Writes the file in which the machine's administrator switches off all updates.
void forbidUpdates() {
  const std::string folder =
      platform::root() + "/Library/Application Support/Velto/RUVUpdaterInventory/1.0";
  platform::createFolder(folder);
  static_cast<void>(platform::replaceFile(folder + "/VeltoUpdaterAdminPrefs.dat",
                                          "<Preferences><Suppressed>1</Suppressed></Preferences>"));
}

}  // namespace

std::vector<std::string> Version::codesOfFirstRelease() const {
  return codesOf(*this, channel());
}

std::vector<std::string> Version::codes() const {
  std::vector<std::string> codes = codesOf(*this, release());
  if (isReleasedAnew) std::ranges::copy(codesOfFirstRelease(), std::back_inserter(codes));
  if (hasOlderBuild) codes.push_back("{" + channel() + "-older}");
  return codes;
}

std::string World::catalogue() const {
  return catalogueOf(*this, editionFor(user));
}

void World::showTo(host::Desktop& desktop) const {
  desktop.state.catalogue = catalogueOf(*this, edition);
  for (const auto& [name, user] : users) {
    host::Account& account = desktop.state.accountOf(name);
    account.features = user.features;
    account.catalogue.reset();
    if (user.editionsBehind > 0) account.catalogue = catalogueOf(*this, editionFor(name));
  }
  desktop.state.icons = iconsOf(*this);
  desktop.state.updates = updatesOf(*this);
  desktop.state.conflictingProcesses = conflictsOf(*this);
  desktop.state.isLanguageHeeded = heedsLanguages;
  for (const Version& version : versions) {
    // Where languages count, a medium for several languages has no German.
    if (heedsLanguages) desktop.state.mediumLanguages[version.channel()] = {"en_US"};
  }
  desktop.state.areExtrasKept = keepsExtras;
  desktop.state.isOldCheckKept = keepsOldCheck;
  desktop.state.isLockFreedAfterInstall = freesLock;
  if (areUpdatesForbidden) forbidUpdates();
  desktop.state.catalogueCopy.set(copy);
  desktop.replaceAnswer("any.vorq.app.ProductDeploymentEvent",
                        [&desktop, hasWatcher = hasWatcher](const auto&) {
                          if (hasWatcher) {
                            desktop.deliver("vorq.localapps.panel.refresh.deployment", "<data/>");
                          }
                          return "";
                        });
  const std::string channel = isChannelOff ? "<Channel ChannelID='DRAW-1.0' enabled='0'/>" : "";
  const YELMUtils::XmlFields preferences{
      {"preferenceData",
       "<Preferences><ChannelsEnabled>" + channel + "</ChannelsEnabled></Preferences>"}};
  const YELMUtils::XmlFields refusal{{"errorCode", "23"}};
  desktop.replaceAnswer(
      "getPreferences", [&desktop, answer = areUpdatesSuppressed || areUpdatesForbidden
                                                ? refusal
                                                : preferences](const host::Message& job) {
        host::report(desktop, host::sessionOf(job), "onGetPreferencesComplete", answer);
        return "";
      });
}

}  // namespace test
