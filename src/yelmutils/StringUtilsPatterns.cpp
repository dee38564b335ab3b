// Boost keeps the memory of its searches, and frees it while the process exits. Threads may still
// search then, so it is told to keep none.
#define BOOST_REGEX_MAX_CACHE_BLOCKS 0

#include <boost/regex.hpp>
#include <boost/version.hpp>
#include <exception>
#include <locale>

#include "yelmutils/StringUtils.h"

// Before version 1.76 that memory belongs to a library of Boost's, which was compiled without this
// setting. These functions replace the library's own.
#if BOOST_VERSION < 107600
namespace boost::BOOST_REGEX_DETAIL_NS {

void* get_mem_block() {
  return ::operator new(BOOST_REGEX_BLOCKSIZE);
}

void put_mem_block(void* block) {
  ::operator delete(block);
}

}  // namespace boost::BOOST_REGEX_DETAIL_NS
#endif

namespace StringUtils {
namespace {

// Makes an empty expression, for which letters have the same case whatever locale the host has set.
boost::regex makeBlank() {
  boost::regex blank;
  blank.imbue(std::locale::classic());
  return blank;
}

// Copies an empty expression, which brings along what Boost knows about the locale. Otherwise Boost
// would look it up in a cache, which is destroyed while the process exits.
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
