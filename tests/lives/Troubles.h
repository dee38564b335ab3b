#pragma once

#include <string>
#include <vector>

namespace test {

struct Scene;

// Returns the names of all faults that a companion of the plug-in can have.
std::vector<std::string> troubles();
// Gives a companion the fault with this name. Always true.
bool breakPeer(Scene& scene, const std::string& trouble);
// Ends all faults. The companions also do what they were asked meanwhile. False when there was no
// fault.
bool repairAll(Scene& scene);

}  // namespace test
