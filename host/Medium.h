#pragma once

#include <string>

#include "host/Catalogue.h"

namespace host {

// How a product gets to the machine: a manifest names its files, and the archive among them is
// unpacked into an install medium.

// One of the build's files, as the manifest names them; empty when there is none of that name. A
// medium without languages is for all.
std::string mediumFile(const Build& build, const std::vector<std::string>& languages,
                       const std::string& name);

// What a medium holds, as an installer sees it.
struct Medium {
  // Of an unpacked medium, or of the file that describes it.
  explicit Medium(const std::string& path);

  std::string product;
  std::string name;                // of the application
  std::vector<std::string> codes;  // by which it is known once it is installed
  bool isForAllLanguages;
  std::vector<std::string> excludedCodes;
};

// False when the file is no archive of ours, or the folder can't be written.
bool unpackMedium(const std::string& archive, const std::string& folder);

}  // namespace host
