/*
 * Replaces tokens in a text by values from two tables and the platform's folders. ResolveToken()
 * finds a token and asks GetTokenValue(), which computes an unknown value once and stores it
 * through AddTokenValue(). That resolves the tokens inside the value, so the methods call each
 * other in a circle. The set `unfinished` and the two limits bring it to an end.
 */
#include "yelmutils/TokenResolver.h"

#include "platform/Folders.h"

namespace YELMUtils {
namespace {

using platform::LocalFolder;

// How many tokens one text may hold. After a closing character without a partner, the count begins
// again.
constexpr int kTokenLimit = 30;
// Ends the expansion of a value that refers to itself, which the count above may miss.
constexpr int kReplacementLimit = 1000;

struct TextToken {
  const char* token;
  const char* value;
  bool isExpanded = false;  // ComputeTokenValue() replaces the value's tokens, too
};

// Searched before kFolderTokens. Values may take several steps: "VeltoCommon" leads to
// "[Common]/Velto", then to "[Library]/Application Support/Velto", and "Library" is a folder.
constexpr TextToken kTextTokens[] = {
    {"VeltoCommon", "[Common]/Velto"},
    {"VeltoProgramFiles", "[ProgramFiles]"},
    {"Utilities", "[ProgramFiles]/Utilities"},
    {"FontsFolder", "[Library]/Fonts"},
    {"Common", "[Library]/Application Support"},
    {"SharedApplicationData", "[Common]"},
    {"LibraryPreferences", "[Library]/Preferences"},
    {"ScriptingAdditions", "[Library]/ScriptingAdditions"},
    {"InternetPlugins", "[Library]/Internet Plug-Ins"},
    {"ColorSyncProfiles", "[Library]/ColorSync"},
    {"UserInternetPlugins", "[InternetPlugins]", true},
    {"UserPreferences", "[LibraryPreferences]", true},
    {"UserCommon", "[Common]", true},
    {"Temp", "/tmp"},
};

// With `mayBeMissing`, an empty path still counts as a value, and the token is replaced by
// nothing. Without it, the token counts as unknown and stays in the text.
struct FolderToken {
  const char* token;
  LocalFolder folder;
  bool mayBeMissing = false;
};

constexpr FolderToken kFolderTokens[] = {
    {"ProgramFiles", LocalFolder::Applications},
    {"SharedDocuments", LocalFolder::Users},
    {"Library", LocalFolder::Library},
    {"UserDocuments", LocalFolder::Documents, true},
    {"UserHome", LocalFolder::Users},
};

}  // namespace

TokenResolver::TokenResolver(bool, char openChar, char closeChar)
    : openChar(openChar), closeChar(closeChar) {}

std::string TokenResolver::ResolveToken(const std::string& in) {
  std::string text = in;
  int tokensLeft = kTokenLimit;
  int replacementsLeft = kReplacementLimit;
  std::size_t from = 0;
  while (tokensLeft > 0 && replacementsLeft > 0) {
    const std::size_t close = text.find(closeChar, from);
    if (close == std::string::npos) break;
    // Searching backwards takes the nearest opening character: in "[a[Common]" the token is
    // "Common".
    const std::size_t open = text.rfind(openChar, close);
    --tokensLeft;
    from = close + 1;
    std::string value;
    if (open == std::string::npos) {
      // The closing character just found counts as the first of the new 30.
      tokensLeft = kTokenLimit - 1;
    } else if (GetTokenValue(text.substr(open + 1, close - open - 1), value)) {
      text.replace(open, from - open, value);
      from = 0;  // the value's own tokens come next
      --replacementsLeft;
    }
  }
  return text;
}

bool TokenResolver::GetTokenValue(const std::string& token, std::string& value) {
  if (!tokenValues.contains(token)) {
    // insert() returns false when this token's value is already being worked out further up in the
    // calls. The token then stays as it is, where another round would never end.
    if (!unfinished.insert(token).second) return false;
    std::string computed;
    const bool isKnown = ComputeTokenValue(token, computed);
    // The token must still be in `unfinished` here, since AddTokenValue() resolves the value and
    // may meet the same token again.
    if (isKnown) AddTokenValue(token, computed);
    unfinished.erase(token);
    if (!isKnown) return false;
  }
  value = tokenValues[token];
  return true;
}

void TokenResolver::AddTokenValue(const std::string& token, const std::string& value) {
  // The right side is worked out first, so a new value may build on the old one: "[Common]/Sub"
  // for "Common" extends it. Values stored earlier for other tokens don't change.
  tokenValues[token] = ResolveToken(value);
}

bool TokenResolver::ComputeTokenValue(const std::string& token, std::string& value) {
  value.clear();
  for (const auto& [name, text, isExpanded] : kTextTokens) {
    if (token != name) continue;
    // Other values are returned with their tokens, which AddTokenValue() resolves before it stores
    // them.
    value = isExpanded ? ResolveToken(text) : text;
    return true;
  }
  for (const auto& [name, folder, mayBeMissing] : kFolderTokens) {
    if (token != name) continue;
    value = platform::localFolder(folder, false);
    return mayBeMissing || !value.empty();
  }
  return false;
}

}  // namespace YELMUtils
