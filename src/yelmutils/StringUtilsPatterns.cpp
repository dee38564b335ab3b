#include <boost/regex.hpp>
#include <exception>

#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

boost::regex compile(const std::string& pattern, bool caseSensitive) {
  return boost::regex(
      pattern, caseSensitive ? boost::regex::perl : boost::regex::perl | boost::regex::icase);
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
