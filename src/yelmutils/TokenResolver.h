#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Replaces tokens such as "[Common]" in stored paths by the folders of this machine. A token may
// stand anywhere in the text, and its value may hold further tokens. Unknown tokens stay as they
// are.
class TokenResolver {
 public:
  // `openChar` and `closeChar` enclose a token, such as "[" and "]". The first argument has no
  // effect.
  TokenResolver(bool, char openChar, char closeChar);

  // Returns the text with all known tokens replaced.
  std::string ResolveToken(const std::string& in);

  // Finds the value of a token, such as "Common", and replaces the tokens in that, too. Remembers
  // the value for the next time. Returns false for an unknown token.
  bool GetTokenValue(const std::string& token, std::string& value);
  // Sets the value of a token, such as "Common", which is then used instead of the machine's own.
  // The tokens in the value are replaced at once.
  void AddTokenValue(const std::string& token, const std::string& value);
  // Finds the machine's own value for a token, such as "Common". The value may hold further tokens.
  // Returns false for an unknown token.
  bool ComputeTokenValue(const std::string& token, std::string& value);

 private:
  std::map<std::string, std::string> tokenValues;
  const char openChar;
  const char closeChar;
};

}  // namespace YELMUtils
