#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Replaces tokens such as "[Common]" in stored paths by the folders of this machine. A token may
// stand anywhere in the text, and its value may hold further tokens. Unknown tokens stay as they
// are.
class TokenResolver {
 public:
  // `openChar` and `closeChar` enclose a token. The first argument has no effect.
  TokenResolver(bool, char openChar, char closeChar);

  // Returns the text with all known tokens replaced.
  std::string ResolveToken(const std::string& in);

  // Finds the token's value, in which further tokens are replaced, and remembers it. Returns false
  // for an unknown token.
  bool GetTokenValue(const std::string& token, std::string& value);
  // Sets the token's value, which is then used in place of the machine's own.
  void AddTokenValue(const std::string& token, const std::string& value);
  // Finds the machine's own value for the token, which may hold further tokens. Returns false for
  // an unknown token.
  bool ComputeTokenValue(const std::string& token, std::string& value);

 private:
  std::map<std::string, std::string> tokenValues;
  const char openChar;
  const char closeChar;
};

}  // namespace YELMUtils
