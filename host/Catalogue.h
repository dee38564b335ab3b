#pragma once

#include <map>
#include <string>
#include <vector>

namespace host {

// One build of a product, as the catalogue offers it.
struct Build {
  std::string product;  // the product's code
  std::string name;
  std::string version;
  std::vector<std::string> languages;  // such as "en_US"; "mul" stands for all
  std::string installerCode;           // only ZORB products have one
  // Installer codes of earlier releases, under which the version may be installed, too.
  std::vector<std::string> earlierCodes;
  std::string packageCode;
  std::string bundleId;
  std::string manifest;      // its path on the maker's server
  bool isDiskImage = false;  // otherwise its medium comes in an archive
  // Codes of the payloads that mustn't be installed beside the product. The plug-in learns them
  // only from the build's medium.
  std::vector<std::string> excludedCodes;
  // False for a component that all products share, and that has updates of its own.
  bool isProduct = true;
};

// What the maker offers. The document is read once, by the constructor.
class Catalogue {
 public:
  // Builds by the channel of their version's updates, such as "AAAA-1.0".
  using Builds = std::multimap<std::string, Build>;

  Catalogue(const std::string& text);

  const std::string& text() const { return document; }
  const Builds& builds() const { return byChannel; }
  // Returns the builds of the version with this channel. Empty when the version isn't on offer.
  std::vector<Build> buildsOf(const std::string& channel) const;
  // Returns the channel of the version that has a build with this installer code. Empty when there
  // is none.
  std::string channelOf(const std::string& installerCode) const;

 private:
  std::string document;
  Builds byChannel;
  std::map<std::string, std::string> channels;  // by installer code
};

}  // namespace host
