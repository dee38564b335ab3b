#pragma once

#include <set>
#include <string>

namespace velto::ProductsPanel {

// Holds what the setup manifest of an install medium says: the languages that the medium offers,
// and which components an install leaves out unless another payload requires them. Every medium
// needs a manifest.
class SetupManifest {
 public:
  // Returns the path of the manifest on the medium in this folder. Its name may be "Setup.xml",
  // "setup.xml" or the like, as media are made for file systems that ignore the case. When there is
  // no manifest, returns its usual path.
  static std::string pathOnMedium(const std::string& mediaFolder);

  // Reads the manifest, an XML file, from the path that `pathOnMedium` returns. Returns false when
  // it is missing or can't be read: then nothing can be installed from the medium.
  bool init(const std::string& path);
  // Whether the manifest says that an install leaves out the component with this name and product
  // family, unless another payload requires it.
  bool isPayloadDeselectedByDefault(const std::string& name, const std::string& family) const;

  // The languages that the manifest names, such as "en_US". When it names none, this is empty, and
  // the medium offers the languages of its payloads.
  std::set<std::string> languages;

 private:
  std::set<std::string> deselectedPayloads;
};

}  // namespace velto::ProductsPanel
