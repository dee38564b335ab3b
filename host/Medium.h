#pragma once

#include <string>

#include "host/Catalogue.h"

namespace host {

// How a product gets to the machine: a manifest names its files, and the archive among them is
// unpacked into an install medium.

// Returns the content of one of the build's files on the maker's server, such as "manifest.xml".
// Empty when there is no file with this name. Without `languages`, the medium is for all languages.
std::string mediumFile(const Build& build, const std::vector<std::string>& languages,
                       const std::string& name);

// Returns the code of the payload with the extras of the product that has this installer code.
std::string extrasOf(const std::string& installerCode);

// What a medium contains, as an installer sees it.
struct Medium {
  // Reads the medium that is unpacked in this folder, or that this file describes.
  explicit Medium(const std::string& path);

  std::string product;             // name and version, such as "Alpha 1.0"
  std::string name;                // the application's name
  std::vector<std::string> codes;  // under which the product will be installed
  // The code of the payload with the product's extras. Empty for a package, which has a single
  // payload.
  std::string extras;
  bool isForAllLanguages;
  // Codes of the payloads that mustn't be installed beside this product.
  std::vector<std::string> excludedCodes;
};

// Unpacks an archive from `mediumFile` into the folder. False when the file is no such archive, or
// when the folder can't be written.
bool unpackMedium(const std::string& archive, const std::string& folder);

}  // namespace host
