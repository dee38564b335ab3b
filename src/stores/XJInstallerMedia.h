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

struct XJInstallerMediaPreferences {
  bool uninstallMode = false;     // refused: media are read for installs only
  bool reserved = false;          // callers set it, but it has no effect
  bool includeConflicts = false;  // also find out what the product excludes
};

struct DeploymentSession {
  std::string mediaFolder;
  std::string mediaSignature;
  SetupManifest setupManifest;
};

// Reads a product's install medium, an extracted folder, and writes the document by which the
// native deployment layer installs from it. Made for one install:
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

  // `mediaFolder` holds the folder "payloads". Both records are borrowed.
  XJInstallerMedia(const std::string& mediaFolder, const XJInstallerMediaPreferences* preferences,
                   const SystemInformation* systemInfo);

  // --- Reading the medium (XJInstallerMedia.cpp, XJInstallerMediaDependencies.cpp) ---

  MediaErrorCode fetchMediaInfo();

  // The languages that the medium offers.
  std::set<std::string> languageList;
  // Codes of payloads that must not be installed beside the product.
  std::vector<std::string> conflictingIds;

  // --- Installing from it (XJInstallerMediaDeployment.cpp) ---

  // An empty install folder leaves the choice to the deployment layer.
  bool generateDeploymentFileForLang(const std::string& language, const std::string& installDir,
                                     std::string& document);
  // Collects the arguments of the selected components of other makers.
  void createDEArgsXML();
  DEArguments deploymentArguments;
  // False, and no change, when nothing on the medium can be launched.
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
  Payload* driverPayload = nullptr;  // the product itself, in the storage
  DeploymentSession deploymentSession;
  std::string installLanguage;
  std::string installDir;
};

}  // namespace velto::ProductsPanel
