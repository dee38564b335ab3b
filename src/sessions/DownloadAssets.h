#pragma once

#include <memory>
#include <string>

#include "sessions/DownloadableFile.h"

namespace velto::ProductsPanel {

// The files of a product that the interface layer downloads: a manifest, and for each of its assets
// an archive or a disk image, the file that it is checked against, and sometimes one that describes
// the package.

// The manifest of a product: the file that lists its assets. An asset is an archive or a disk image
// to download and install from.
class ManifestFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The file with which the interface layer checks whether an asset was downloaded without errors.
class DownloadAssetValidationFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// The file that describes an asset's package, for example where the application is after the
// install. The code calls it the proxy file. It has nothing to do with the network proxy.
class DownloadAssetProxyFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
};

// An asset: an archive or a disk image that is downloaded, opened and installed from. Also writes
// the requests to the interface layer for that.
class BaseDownloadAssetFile : public DownloadableFile {
 public:
  using DownloadableFile::DownloadableFile;
  virtual ~BaseDownloadAssetFile() = default;

  // Adds to `document` what the interface layer needs to extract the archive or to mount the disk
  // image. `document` is the XML text of a request, which the caller sends; an empty one becomes a
  // new request. Always returns true; false would mean that the asset needs neither.
  virtual bool getExtractionOperationQZMNativeArgumentXml(std::string& document) const;
  // Adds to `document` what the interface layer needs to start the installer in the extracted
  // medium. `document` is the XML text of a request, which the caller sends; an empty one becomes a
  // new request. Always returns true. The panel doesn't call this.
  virtual bool getPostDownloadActionQZMNativeArgumentXml(std::string& document) const;
  // Adds to `document` the question which folder of the extracted medium contains the folder
  // "payloads". The interface layer answers it, and parseFetchMediaOutput() reads the answer.
  // `document` is the XML text of a request, which the caller sends; an empty one becomes a new
  // request.
  void getFetchMediaInformationQZMNativeArgumentXml(std::string& document) const;
  // Adds to `document` what the interface layer needs to stop the installer. `document` is the XML
  // text of a request, which the caller sends; an empty one becomes a new request.
  void getCancelInstallationQZMNativeArgumentXml(std::string& document) const;

  // Reads the interface layer's result of the extraction, an `<output/>` document. Sets
  // `extractedMediaLocation` if the result names a folder.
  void processExtractionCompleteNotificationData(const std::string& resultXml);
  // Reads the interface layer's answer about the extracted medium. Sets `mediaPayloadPath`, the
  // folder that contains the folder "payloads", if the answer names it.
  void parseFetchMediaOutput(const std::string& replyXml);

  // The folder into which the archive is extracted, or where the disk image is mounted. Set before
  // that is done, so the folder may not exist yet.
  std::string extractedMediaLocation;
  // The folder in the extracted medium that contains the folder "payloads". Empty until the
  // interface layer has named it.
  std::string mediaPayloadPath;
  // The XML document that tells the installer what to install.
  std::string deploymentXml;
  // Meant for arguments that the medium has for the installer, as a `<deployArgs/>` document. The
  // panel never puts any into it.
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

// One asset of the manifest: the archive or disk image, and the files that belong to it. The
// session owns this object.
class DownloadAssetContainer {
 public:
  // Reads an `asset` element of the manifest, given as XML text. Returns true when the asset is an
  // archive or a disk image. Returns false for any other type; then getAssetFile() returns null.
  // `sessionData` isn't owned.
  bool initFromManifestXml(const std::string& assetXml, DLMSessionData* sessionData);

  // Returns the file with which the archive or disk image is checked after its download. Not null
  // even if the manifest names none.
  DownloadAssetValidationFile* getValidationFile() const { return validationFile.get(); }

  // Returns the file that describes the asset's package. Null when the asset has none.
  DownloadAssetProxyFile* getProxyFile() const { return proxyFile.get(); }

  // Returns the archive or disk image itself. Never null for the assets that a session has.
  BaseDownloadAssetFile* getAssetFile() const { return assetFile.get(); }

 private:
  std::unique_ptr<DownloadAssetValidationFile> validationFile;
  std::unique_ptr<DownloadAssetProxyFile> proxyFile;
  std::unique_ptr<BaseDownloadAssetFile> assetFile;
};

}  // namespace velto::ProductsPanel
