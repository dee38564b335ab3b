#include <boost/regex.hpp>
#include <exception>
#include <locale>

#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

// Letters have the same case whatever locale the host has set.
boost::regex compile(const std::string& pattern, bool caseSensitive) {
  boost::regex expression;
  expression.imbue(std::locale::classic());
  expression.assign(pattern,
                    caseSensitive ? boost::regex::perl : boost::regex::perl | boost::regex::icase);
  return expression;
}

}  // namespace

// The library throws for an invalid pattern, and also when a search grows too complex.

bool MatchRegularExpression(const std::string& pattern, const std::string& text,
                            bool caseSensitive) {
  try {
    return boost::regex_search(text, compile(pattern, caseSensitive));
  } catch (const std::exception&) {
    return false;
  }
}

std::string ReplaceRegularExpression(const std::string& pattern, const std::string& text,
                                     const std::string& replacement, bool caseSensitive) {
  try {
    return boost::regex_replace(text, compile(pattern, caseSensitive), replacement);
  } catch (const std::exception&) {
    return "";
  }
}

}  // namespace StringUtils
