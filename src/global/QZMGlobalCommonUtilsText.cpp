/*
 * Helpers for texts: platform names, file names and paths, version numbers, placeholders and
 * hashes. Versions build on one another here: CompareUpdateNumericalVersion() turns both texts
 * into numbers with GetUpdateVersionAsArray(), which cuts them up with splitString().
 */
#include <cryptopp/sha.h>

#include "global/QZMGlobalCommonUtils.h"
#include "global/SystemUtilities.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

bool QZMGlobalCommonUtils::isPlatformApplicable(const std::string& platform,
                                                const SystemUtilities& system) {
  const std::string name = toUpperCase(platform);
  // Case doesn't matter, since the name was put in upper case. "OSX10-64" also needs a 64-bit
  // system.
  if (name == "OSX10" || name == "OSX" || (name == "OSX10-64" && system.IsSystem64Bit())) {
    return true;
  }
  PANEL_LOG(Warning, "QZMGlobalCommonUtils", "platform: %s is not valid on this OS.",
            platform.c_str());
  return false;
}

// "a/b/file.zip" gives "file.zip". An address without a slash, or with one at its end, gives an
// empty text.
std::string QZMGlobalCommonUtils::getDownloadFileNameFromURL(const std::string& url) {
  const std::size_t slash = url.rfind('/');
  return slash == std::string::npos ? "" : url.substr(slash + 1);
}

std::string GlobalCommonUtils::getDotAppPathFromPath(const std::string& path) {
  constexpr std::string_view kExtension = ".app";
  const std::size_t extension = path.find(kExtension);
  if (extension == std::string::npos) return "";
  const std::string bundle = path.substr(0, extension + kExtension.size());
  // The extension must end the path or be followed by a slash: "/x/Foo.app/Contents" gives
  // "/x/Foo.app", but "/x/Foo.apple" gives nothing. The index is valid, since `path` is longer
  // than `bundle` whenever the two differ.
  return bundle == path || path[bundle.size()] == '/' ? bundle : "";
}

std::vector<std::string> QZMGlobalCommonUtils::splitString(const std::string& text,
                                                           const std::string& delimiter) {
  std::vector<std::string> pieces;
  // The result has at least one piece, so callers may get an empty one and must allow for it.
  if (StringUtils::SplitStrings(pieces, text, delimiter) == 0) pieces.emplace_back();
  return pieces;
}

std::vector<int> QZMGlobalCommonUtils::GetUpdateVersionAsArray(const std::string& version) {
  std::vector<int> numbers;
  for (const std::string& piece : splitString(version, ".")) {
    numbers.push_back(StringUtils::NativeStringToInt(piece));
  }
  return numbers;
}

int QZMGlobalCommonUtils::CompareUpdateNumericalVersion(const std::string& a,
                                                        const std::string& b) {
  // Vectors compare from the left, by number: 3.10 is above 3.9, since 10 > 9. If one is the start
  // of the other, the shorter is smaller, so 3 is below 3.0.
  const auto order = GetUpdateVersionAsArray(a) <=> GetUpdateVersionAsArray(b);
  return order < 0 ? -1 : order > 0;
}

bool QZMGlobalCommonUtils::getModifiedLocString(std::string& text, const std::string& placeholder,
                                                const std::string& value) {
  // An empty placeholder counts as success and leaves the text as it is.
  return placeholder.empty() || StringUtils::ReplaceFirst(text, placeholder, value);
}

std::string QZMGlobalCommonUtils::getSHA1Hash(const std::string& text) {
  CryptoPP::byte digest[CryptoPP::SHA1::DIGESTSIZE];
  CryptoPP::SHA1().CalculateDigest(digest, reinterpret_cast<const CryptoPP::byte*>(text.data()),
                                   text.size());
  std::string digits;
  for (const CryptoPP::byte byte : digest) {
    // The high half of the byte comes first: 0xAF gives 10 and 15, so "AF". The 20 bytes make 40
    // digits.
    for (const int digit : {byte >> 4, byte & 0xF}) digits += "0123456789ABCDEF"[digit];
  }
  return digits;
}

}  // namespace velto::ProductsPanel
