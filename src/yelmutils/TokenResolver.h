#pragma once

#include <map>
#include <set>
#include <string>

namespace YELMUtils {

// Replaces tokens such as "[Common]" in stored paths by the folders of this machine. A token may
// stand anywhere in the text, and its value may hold further tokens. Unknown tokens stay as they
// are.
class TokenResolver {
 public:
  // Takes the characters that enclose a token in a text, such as '[' and ']' in "[Common]". The
  // first argument has no effect.
  TokenResolver(bool, char openChar, char closeChar);

  // Returns the text with its known tokens replaced. Stops after some 30 tokens, and leaves the
  // rest as it is.
  std::string ResolveToken(const std::string& in);

  // Sets `value` to what replaces a token, such as "Common". All tokens inside that are replaced,
  // too. Returns false for an unknown token.
  bool GetTokenValue(const std::string& token, std::string& value);
  // Sets the value that replaces a token, such as "Common", from now on. It takes the place of the
  // machine's own value. Tokens inside the new value are replaced at once.
  void AddTokenValue(const std::string& token, const std::string& value);
  // Sets `value` to what this machine has for a token, such as "Common". That may hold further
  // tokens. Returns false, and empties `value`, for an unknown token.
  bool ComputeTokenValue(const std::string& token, std::string& value);

 private:
  std::map<std::string, std::string> tokenValues;
  // The tokens whose values are being found out. They count as unknown until then, since the path
  // of a folder may hold the token that stands for it.
  std::set<std::string> unfinished;
  const char openChar;
  const char closeChar;
};

}  // namespace YELMUtils
