#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// Small functions for texts. Any thread may call them.
namespace QZMGlobalCommonUtils {

std::string toUpperCase(const std::string& text);
// Splits the text wherever the whole delimiter stands. Empty pieces are kept: an empty text gives
// one.
std::vector<std::string> splitString(const std::string& text, const std::string& delimiter);
// Replaces the first occurrence of the placeholder in the text by the value. False when there is
// none.
bool getModifiedLocString(std::string& text, const std::string& placeholder,
                          const std::string& value);
// Returns the text's SHA-1 hash as 40 hexadecimal digits, in upper case.
std::string getSHA1Hash(const std::string& text);

}  // namespace QZMGlobalCommonUtils

namespace GlobalCommonUtils {

// Returns the path of the application's folder: all up to the first ".app". Empty if there is none,
// or if the folder's name goes on after it.
std::string getDotAppPathFromPath(const std::string& path);

}  // namespace GlobalCommonUtils

}  // namespace velto::ProductsPanel
