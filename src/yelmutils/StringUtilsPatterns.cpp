#include <boost/regex.hpp>
#include <exception>
#include <locale>

#include "yelmutils/StringUtils.h"

// The library keeps the memory of its searches, and frees it while the process exits. Threads may
// still search then, so these functions take the place of its own.
namespace boost::BOOST_REGEX_DETAIL_NS {

void* get_mem_block() {
  return ::operator new(BOOST_REGEX_BLOCKSIZE);
}

void put_mem_block(void* block) {
  ::operator delete(block);
}

}  // namespace boost::BOOST_REGEX_DETAIL_NS

namespace StringUtils {
namespace {

// Letters have the same case whatever locale the host has set.
boost::regex makeBlank() {
  boost::regex blank;
  blank.imbue(std::locale::classic());
  return blank;
}

// A copy brings along what the library knows about the locale. Else the library would look in a
// cache, which is gone by then, too.
boost::regex compile(const std::string& pattern, bool caseSensitive) {
  static const boost::regex blank = makeBlank();
  boost::regex expression = blank;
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
