#pragma once

#include <string>
#include <vector>

namespace test {

struct Scene;

// What the plug-in's peers may do instead of what they are asked, by its name.
std::vector<std::string> troubles();
// Always true.
bool breakPeer(Scene& scene, const std::string& trouble);
// All peers do again what they are asked, and were asked meanwhile. False when all did.
bool repairAll(Scene& scene);

}  // namespace test
