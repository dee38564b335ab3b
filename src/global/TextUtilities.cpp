/*
 * Small stateless helpers for text: letter case, splitting, placeholders, hashes and bundle paths.
 */
#include "global/TextUtilities.h"

#include <cryptopp/sha.h>

#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

std::string QZMGlobalCommonUtils::toUpperCase(const std::string& text) {
  return StringUtils::ToUpper(text);
}

std::vector<std::string> QZMGlobalCommonUtils::splitString(const std::string& text,
                                                           const std::string& delimiter) {
  std::vector<std::string> pieces;
  // If the split yields nothing, one empty piece is added, so callers can read the first element
  // without a check.
  if (StringUtils::SplitStrings(pieces, text, delimiter) == 0) pieces.emplace_back();
  return pieces;
}

bool QZMGlobalCommonUtils::getModifiedLocString(std::string& text, const std::string& placeholder,
                                                const std::string& value) {
  // An empty placeholder counts as success and leaves the text unchanged.
  return placeholder.empty() || StringUtils::ReplaceFirst(text, placeholder, value);
}

std::string QZMGlobalCommonUtils::getSHA1Hash(const std::string& text) {
  CryptoPP::byte digest[CryptoPP::SHA1::DIGESTSIZE];
  CryptoPP::SHA1().CalculateDigest(digest, reinterpret_cast<const CryptoPP::byte*>(text.data()),
                                   text.size());
  std::string digits;
  for (const CryptoPP::byte byte : digest) {
    // The high half of the byte comes first, so 0x3A becomes "3A". The 20 bytes give 40 digits.
    for (const int digit : {byte >> 4, byte & 0xF}) digits += "0123456789ABCDEF"[digit];
  }
  return digits;
}

std::string GlobalCommonUtils::getDotAppPathFromPath(const std::string& path) {
  constexpr std::string_view kExtension = ".app";
  // The first match counts, so the outer of two nested bundles wins: "/A.app/B.app" gives
  // "/A.app".
  const std::size_t extension = path.find(kExtension);
  if (extension == std::string::npos) return "";
  const std::string bundle = path.substr(0, extension + kExtension.size());
  // The extension must end the path component: "/Foo.apple" gives "". The comparison comes first,
  // so the index is used only when a character follows.
  return bundle == path || path[bundle.size()] == '/' ? bundle : "";
}

}  // namespace velto::ProductsPanel
