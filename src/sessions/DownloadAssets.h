#pragma once

#include <memory>
#include <string>

#include "sessions/DownloadableFile.h"

namespace velto::ProductsPanel {

// The files of a product that the interface layer downloads: a manifest, and for each of its assets
// an archive or a disk image, the file that it is checked against, and sometimes one that describes
// the package.

// The file that lists a product's assets.
class ManifestFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The file that an asset is checked against.
class DownloadAssetValidationFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The file that describes an asset's package.
class DownloadAssetProxyFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The archive or disk image of an asset. Functions that take a `document` add to the request to the
// interface layer that is in it. An empty text becomes a new request.
class BaseDownloadAssetFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
  virtual ~BaseDownloadAssetFile() = default;

  // Adds the request to extract the archive or to mount the disk image. Always true; false would
  // mean that the asset needs neither.
  virtual bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const;
  // Adds the request to start the installer in the extracted medium. Always true.
  virtual bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const;
  // Adds the request that asks where the payloads are in the extracted medium.
  void getFetchMediaInformationQZMNativeArgumentXml(std::string& document) const;
  // Adds the request to stop the installer.
  void getCancelInstallationQZMNativeArgumentXml(std::string& document) const;

  // Takes `extractedMediaLocation` from the result of the extraction, if it has one.
  void processExtractionCompleteNotificationData(const std::string& resultXml);
  // Takes `mediaPayloadPath` from the interface layer's answer, if it has one.
  void parseFetchMediaOutput(const std::string& replyXml);

  // The folder into which the archive is extracted, or where the disk image is mounted.
  std::string extractedMediaLocation;
  // The folder with the payloads, in the extracted medium.
  std::string mediaPayloadPath;
  // The document that tells the installer what to install.
  std::string deploymentXml;
  // The arguments for the installer.
  std::string deployArgsXml;
};

// An archive, which the interface layer extracts.
class Download7zAssetFile : public BaseDownloadAssetFile {
 public:
  using BaseDownloadAssetFile::BaseDownloadAssetFile;
  bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const override;
  bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const override;
};

// A disk image, which the interface layer mounts.
class DownloadDmgAssetFile : public BaseDownloadAssetFile {
 public:
  using BaseDownloadAssetFile::BaseDownloadAssetFile;
  bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const override;
  bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const override;
};

// The files of one asset of the manifest. The session owns this object.
class DownloadAssetContainer {
 public:
  // Reads an `asset` element of the manifest. False for a type of asset that nothing can open; then
  // getAssetFile() returns null.
  bool initFromManifestXml(const std::string& assetXml, DLMSessionData* sessionData);

  DownloadAssetValidationFile* getValidationFile() const { return validationFile.get(); }
  // Returns the file that describes the asset's package. Null when there is none.
  DownloadAssetProxyFile* getProxyFile() const { return proxyFile.get(); }
  BaseDownloadAssetFile* getAssetFile() const { return assetFile.get(); }

 private:
  std::unique_ptr<DownloadAssetValidationFile> validationFile;
  std::unique_ptr<DownloadAssetProxyFile> proxyFile;
  std::unique_ptr<BaseDownloadAssetFile> assetFile;
};

}  // namespace velto::ProductsPanel
