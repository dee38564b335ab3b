#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// For any thread.
namespace QZMGlobalCommonUtils {

std::string toUpperCase(const std::string& text);
// Cuts at the whole delimiter and keeps empty pieces: an empty text is one.
std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
// Fills the first occurrence; false when there is none.
bool getModifiedLocString(std::string& text, const std::string& placeholder,
                          const std::string& value);
// 40 upper-case digits.
std::string getSHA1Hash(const std::string& text);

}  // namespace QZMGlobalCommonUtils

namespace GlobalCommonUtils {

// The path up to its first ".app"; empty when that isn't the end of a folder's name.
std::string getDotAppPathFromPath(const std::string& path);

}  // namespace GlobalCommonUtils

}  // namespace velto::ProductsPanel
