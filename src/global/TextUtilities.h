#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// In this header: small functions for texts. Any thread may call them.
namespace QZMGlobalCommonUtils {

std::string toUpperCase(const std::string& text);
// Splits the text at each occurrence of the whole delimiter. Empty pieces are kept, so an empty
// text gives one empty piece.
std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
// Replaces the first occurrence of the placeholder, such as "{0}", by the value. Returns true when
// the text contains the placeholder.
bool getModifiedLocString(std::string& text, const std::string& placeholder,
                          const std::string& value);
// Returns the text's SHA-1 hash as 40 hexadecimal digits, in upper case.
std::string getSHA1Hash(const std::string& text);

}  // namespace QZMGlobalCommonUtils

namespace GlobalCommonUtils {

// Returns the path of the application bundle that the path leads into, such as "/Apps/Beta.app" for
// "/Apps/Beta.app/Contents". Empty when there is none. Looks only at the first ".app" in the path,
// which has to be the end of a folder's name.
std::string getDotAppPathFromPath(const std::string& path);

}  // namespace GlobalCommonUtils

}  // namespace velto::ProductsPanel
