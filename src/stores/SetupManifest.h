#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

// What the manifest of an install medium says: the languages that the medium offers, and which
// payloads are installed only when the user asks for them.
class SetupManifest {
 public:
  // Where the manifest lies on a medium. Media are made for file systems that don't tell
  // "Setup.xml" from "setup.xml".
  static std::string pathOnMedium(const std::string& mediaFolder);

  // False when the file can't be read.
  bool init(const std::string& path);
  bool isPayloadDeselectedByDefault(const std::string& name, const std::string& family) const;

  std::set<std::string> languages;

 private:
  std::set<std::string> deselectedPayloads;
};

}  // namespace velto::ProductsPanel
