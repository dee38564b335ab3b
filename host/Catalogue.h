#pragma once

#include <string>
#include <vector>

namespace host {

// A build of a product, as the catalogue offers it.
struct Build {
  std::string product;  // its code
  std::string name;
  std::string version;
  std::string language;
  std::string installerCode;  // empty for a package
  std::string packageCode;
  std::string bundleId;
  std::string manifest;  // the address on the product's server
};

std::vector<Build> buildsOnOffer(const std::string& catalogue);

}  // namespace host
