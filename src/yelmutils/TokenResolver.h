#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Expands tokens such as "[Common]" in stored paths to the folders of this machine. A token may
// stand anywhere in the text, and a value may hold further tokens. Unknown ones stay as they are.
class TokenResolver {
 public:
  // The flag has no effect; callers pass it.
  TokenResolver(bool, char openChar, char closeChar);

  std::string ResolveToken(const std::string& in);

  // The expanded value, which is remembered.
  bool GetTokenValue(const std::string& token, std::string& value);
  // Takes precedence over the machine's own value.
  void AddTokenValue(const std::string& token, const std::string& value);
  // The machine's own value, with its tokens; false for an unknown token.
  bool ComputeTokenValue(const std::string& token, std::string& value);

 private:
  std::map<std::string, std::string> tokenValues;
  const char openChar;
  const char closeChar;
};

}  // namespace YELMUtils
