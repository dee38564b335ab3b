#pragma once

#include <set>
#include <string>
#include <vector>

#include "stores/DEArguments.h"
#include "stores/LaunchablePayloadInfo.h"
#include "stores/MediaDb.h"
#include "stores/PayloadStorage.h"
#include "stores/SetupManifest.h"
#include "stores/SystemInformation.h"

namespace velto::ProductsPanel {

// Options for reading an install medium. An install has to set `includeConflicts`, to learn which
// payloads mustn't be on the machine beside the medium's product.
struct XJInstallerMediaPreferences {
  bool uninstallMode = false;  // true isn't supported: `fetchMediaInfo` then fails
  bool reserved = false;       // has no effect, although callers set it
  // Whether to list the payloads that can't be installed beside the product, in
  // `XJInstallerMedia::conflictingIds`. They are listed whether or not they are installed. An
  // install sets this: it has the installed ones removed first, or is refused.
  bool includeConflicts = false;
};

// The folder and the setup manifest of an install medium, and the id of the product on it. Only
// `XJInstallerMedia` uses this. Despite the name, it is no session.
struct DeploymentSession {
  std::string mediaFolder;
  std::string mediaSignature;  // the id of the product on the medium
  SetupManifest setupManifest;
};

// Reads a product's install medium, which the interface layer has unpacked or mounted, and writes
// the document by which the interface layer installs the product from it. An object is made for one
// install:
//
//   XJInstallerMedia media(folder, &preferences, &systemInfo);
//   if (media.fetchMediaInfo() == XJInstallerMedia::SUCCESS) {
//     media.generateDeploymentFileForLang("en_US", installDir, document);
//   }
class XJInstallerMedia {
 public:
  // What `fetchMediaInfo` returns: whether the medium could be read, or why not.
  enum MediaErrorCode {
    SUCCESS = 0,
    // An error, not a mode: the caller has set `XJInstallerMediaPreferences::uninstallMode`, which
    // isn't supported.
    UNINSTALL_MODE = 1,
    DATABASE_NOT_OPENED = 2,
    NO_MEDIA_SIGNATURE = 3,  // the medium's database has no product, or several
    PAYLOAD_LIST_NOT_READ = 4,
    DEPENDENCIES_NOT_READ = 5,
    NO_PAYLOAD_INFO = 6,  // a payload has no installer information that can be read
    SETUP_MANIFEST_NOT_READ = 8,
    // The payload that stands for the product itself is missing, or is made for 64 bits while the
    // system has only 32.
    NO_DRIVER_PAYLOAD = 9,
    // A payload needs or recommends another one that isn't on the medium or, in some cases, can't
    // be installed on this system.
    DEPENDENCY_NOT_MAPPED = 10,
    DRIVER_REFUSED = 12,  // the product can't be installed on this machine; never returned so far
  };

  // `mediaFolder` is the folder in which the medium's folder "payloads" lies. The preferences and
  // the system information mustn't be null, and have to outlive this object.
  XJInstallerMedia(const std::string& mediaFolder, const XJInstallerMediaPreferences* preferences,
                   const SystemInformation* systemInfo);

  // --- Reading the medium (XJInstallerMedia.cpp, XJInstallerMediaDependencies.cpp) ---

  // Reads the medium. Call this first: nothing else works before it has succeeded.
  MediaErrorCode fetchMediaInfo();

  // The languages that the medium offers, such as "en_US": those that its setup manifest names, or
  // else those of its payloads. If these name none either, all languages. Empty until the medium is
  // read.
  std::set<std::string> languageList;
  // Installer codes of payloads that must not be installed beside the product. Only filled in when
  // `XJInstallerMediaPreferences::includeConflicts` is set.
  std::vector<std::string> conflictingIds;

  // --- Installing from it (XJInstallerMediaDeployment.cpp) ---

  // Writes an XML document that tells the interface layer to install the product in this language,
  // such as "en_US". Despite the function's name, no file is written: the text goes to `document`.
  // If `installDir` is empty, the interface layer chooses the folder.
  //
  // Returns false only when the document can't be written. When the product isn't available in this
  // language, the result is true, but the document doesn't install the product.
  bool generateDeploymentFileForLang(const std::string& language, const std::string& installDir,
                                     std::string& document);
  // Copies installer arguments from the medium to `deploymentArguments`: those that are listed for
  // the selected third-party products. Call `generateDeploymentFileForLang` before, which selects
  // the products. The panel doesn't call this.
  void createDEArgsXML();
  // Arguments for the installer that the interface layer starts. They are always empty: only
  // `createDEArgsXML` adds some, and the panel doesn't call it.
  DEArguments deploymentArguments;
  // Finds the payload whose application can be launched after the install: the product itself or,
  // if that has none, another product on the medium, even one that isn't selected. Returns false,
  // and leaves `info` alone, when there is none.
  bool getLaunchablePayload(LaunchablePayloadInfo& info) const;

 private:
  enum class Mapping { Done, Dropped, Failed };
  struct Need;

  const Payload::List& mainList() const { return storage.getListOfType(PayloadStorage::MAIN); }

  bool readSetupManifest();
  MediaErrorCode readPayloads();
  bool obtainDriverPayload();
  // Sets the `PayloadRole` of each payload. In the function's name, "PP" means a product, and "STI"
  // a component on which other payloads depend.
  void markPPandSTI();
  bool checkDriverStatus() const;
  void setLanguageList();
  void fetchTopLevelConflictingIds();

  bool mapDependencyOfPayload(Payload& payload);
  void mapUIParent(Payload& payload);
  Mapping mapDependency(Payload& payload, DependencyTableData& row);
  Mapping mapNeed(Payload& payload, const DependencyTableData& row, const Need& need);
  Mapping mapLanguagePack(Payload& payload, DependencyTableData& row);
  void mapPatch(Payload& payload, const DependencyTableData& row);
  void removeNonRequired32BitDependency(const Payload& payload);

  void setPayloadApplicabilityForLang(const std::string& language);
  bool generateDeploymentFile(std::string& document) const;

  MediaDb mediaDb;
  const XJInstallerMediaPreferences* const preferences;
  const SystemInformation* const systemInfo;
  PayloadStorage storage;
  // The payload that stands for the product itself; `storage` owns it.
  Payload* driverPayload = nullptr;
  DeploymentSession deploymentSession;
  std::string installLanguage;
  std::string installDir;
};

}  // namespace velto::ProductsPanel
