#pragma once

#include <string>
#include <vector>

namespace host {

// The text of the first node at the path; empty when there is none, or no document.
std::string textAt(const std::string& xml, const std::string& path);
std::vector<std::string> textsAt(const std::string& xml, const std::string& path);

// A file of this folder, such as "Texts.txt".
std::string hostFile(const std::string& name);
// A file of this folder's samples.
std::string sampleText(const std::string& name);
// What was built beside this program.
std::string builtFile(const std::string& name);

}  // namespace host
