#pragma once

#include <map>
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
  // Of products that mustn't be installed beside it. Only its medium tells them.
  std::vector<std::string> excludedCodes;
  bool isProduct = true;  // or a part that all products share, with updates of its own
};

// What the maker offers. The document is read once, however much is asked.
class Catalogue {
 public:
  // Each version has a channel for its updates, such as "AAAA-1.0".
  using Builds = std::multimap<std::string, Build>;

  Catalogue(const std::string& text);

  const std::string& text() const { return document; }
  const Builds& builds() const { return byChannel; }
  // Both are empty for what isn't on offer.
  std::vector<Build> buildsOf(const std::string& channel) const;
  std::string channelOf(const std::string& installerCode) const;

 private:
  std::string document;
  Builds byChannel;
  std::map<std::string, std::string> channels;  // by the installer's code
};

}  // namespace host
