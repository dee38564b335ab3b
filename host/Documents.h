#pragma once

#include <string>
#include <vector>

namespace host {

// Returns the text of the first node at the path in the document. Empty when there is no such node,
// or when `xml` is no document.
std::string textAt(const std::string& xml, const std::string& path);
// Returns the texts of all nodes at the path in the document.
std::vector<std::string> textsAt(const std::string& xml, const std::string& path);

// Returns the path of a file in the folder `host/`, such as "Texts.txt".
std::string hostFile(const std::string& name);
// Returns the content of a file in `host/samples/`.
std::string sampleText(const std::string& name);
// Returns the path of a file that was built beside this program, such as "Setup".
std::string builtFile(const std::string& name);

}  // namespace host
