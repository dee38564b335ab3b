#pragma once

#include <memory>
#include <string>

#include "sessions/DownloadableFile.h"

namespace velto::ProductsPanel {

// The files of a product that the interface layer downloads: a manifest, and for each of its assets
// an archive or disk image, the file that validates it, and sometimes one that describes its
// payloads.

class ManifestFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

class DownloadAssetValidationFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

class DownloadAssetProxyFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The asset itself. The builders extend the request in the text, or begin one.
class BaseDownloadAssetFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
  virtual ~BaseDownloadAssetFile() = default;

  // False when there is nothing to extract or mount.
  virtual bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const;
  virtual bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const;
  void getFetchMediaInformationQZMNativeArgumentXml(std::string& document) const;
  void getCancelInstallationQZMNativeArgumentXml(std::string& document) const;

  // Each takes a path from the interface layer's answer, if there is one.
  void processExtractionCompleteNotificationData(const std::string& resultXml);
  void parseFetchMediaOutput(const std::string& replyXml);

  // Where it is extracted or mounted.
  std::string extractedMediaLocation;
  // Where the payloads lie in there.
  std::string mediaPayloadPath;
  // What the installer is told.
  std::string deploymentXml;
  std::string deployArgsXml;
};

class Download7zAssetFile : public BaseDownloadAssetFile {
 public:
  using BaseDownloadAssetFile::BaseDownloadAssetFile;
  bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const override;
  bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const override;
};

class DownloadDmgAssetFile : public BaseDownloadAssetFile {
 public:
  using BaseDownloadAssetFile::BaseDownloadAssetFile;
  bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const override;
  bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const override;
};

// One asset of the manifest, with its files. The session owns it.
class DownloadAssetContainer {
 public:
  // Takes an `asset` element. False for a type of asset that nothing can open: it then has no asset
  // file.
  bool initFromManifestXml(const std::string& assetXml, DLMSessionData* sessionData);

  DownloadAssetValidationFile* getValidationFile() const { return validationFile.get(); }
  // Null when the asset has none.
  DownloadAssetProxyFile* getProxyFile() const { return proxyFile.get(); }
  BaseDownloadAssetFile* getAssetFile() const { return assetFile.get(); }

 private:
  std::unique_ptr<DownloadAssetValidationFile> validationFile;
  std::unique_ptr<DownloadAssetProxyFile> proxyFile;
  std::unique_ptr<BaseDownloadAssetFile> assetFile;
};

}  // namespace velto::ProductsPanel
