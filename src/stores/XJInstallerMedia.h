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

// Options for reading an install medium.
struct XJInstallerMediaPreferences {
  bool uninstallMode = false;     // not supported: `fetchMediaInfo` fails
  bool reserved = false;          // has no effect, although callers set it
  bool includeConflicts = false;  // also fills `XJInstallerMedia::conflictingIds`
};

// What is known about the medium that is being read.
struct DeploymentSession {
  std::string mediaFolder;
  std::string mediaSignature;
  SetupManifest setupManifest;
};

// Reads a product's install medium, an unpacked folder, and writes the document by which the
// interface layer installs the product from it. An object is made for one install:
//
//   XJInstallerMedia media(folder, &preferences, &systemInfo);
//   if (media.fetchMediaInfo() == XJInstallerMedia::SUCCESS) {
//     media.generateDeploymentFileForLang("en_US", installDir, document);
//   }
class XJInstallerMedia {
 public:
  enum MediaErrorCode {
    SUCCESS = 0,
    UNINSTALL_MODE = 1,
    DATABASE_NOT_OPENED = 2,
    NO_MEDIA_SIGNATURE = 3,
    PAYLOAD_LIST_NOT_READ = 4,
    DEPENDENCIES_NOT_READ = 5,
    NO_PAYLOAD_INFO = 6,
    SETUP_MANIFEST_NOT_READ = 8,
    NO_DRIVER_PAYLOAD = 9,
    DEPENDENCY_NOT_MAPPED = 10,
    DRIVER_REFUSED = 12,
  };

  // The medium is the folder that holds "payloads". The preferences and the system information have
  // to outlive this object.
  XJInstallerMedia(const std::string& mediaFolder, const XJInstallerMediaPreferences* preferences,
                   const SystemInformation* systemInfo);

  // --- Reading the medium (XJInstallerMedia.cpp, XJInstallerMediaDependencies.cpp) ---

  // Reads the medium. Call this first: nothing else works before it has succeeded.
  MediaErrorCode fetchMediaInfo();

  // The languages that the medium offers.
  std::set<std::string> languageList;
  // Installer codes of payloads that must not be installed beside the product.
  std::vector<std::string> conflictingIds;

  // --- Installing from it (XJInstallerMediaDeployment.cpp) ---

  // Writes the document that has the interface layer install the product in this language. If
  // `installDir` is empty, the interface layer chooses the folder.
  bool generateDeploymentFileForLang(const std::string& language, const std::string& installDir,
                                     std::string& document);
  // Adds the install arguments of the selected payloads of other makers to `deploymentArguments`.
  void createDEArgsXML();
  // Arguments for the installer. Empty unless `createDEArgsXML` was called.
  DEArguments deploymentArguments;
  // Finds the payload whose application can be launched after the install. Returns false, and
  // leaves `info` alone, when there is none.
  bool getLaunchablePayload(LaunchablePayloadInfo& info) const;

 private:
  enum class Mapping { Done, Dropped, Failed };
  struct Need;

  const Payload::List& mainList() const { return storage.getListOfType(PayloadStorage::MAIN); }

  bool readSetupManifest();
  MediaErrorCode readPayloads();
  bool obtainDriverPayload();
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
  // The product itself; `storage` owns it.
  Payload* driverPayload = nullptr;
  DeploymentSession deploymentSession;
  std::string installLanguage;
  std::string installDir;
};

}  // namespace velto::ProductsPanel
