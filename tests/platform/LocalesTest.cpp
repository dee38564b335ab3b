#include "platform/Locales.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace platform {
namespace {

TEST(Locales, FollowTheEnvironment) {
  using Languages = std::vector<std::string>;
  const struct {
    const char* language;
    const char* all;
    const char* messages;
    const char* lang;
    Languages languages;
    const char* locale;
  } cases[] = {
      {"", "", "", "", {}, ""},
      {"", "", "", "C.UTF-8", {}, ""},
      {"", "", "", "de_DE.UTF-8@euro", {"de_DE", "de"}, "de_DE"},
      {"", "", "POSIX", "de_DE", {}, ""},
      {"", "ar_MA", "fr_FR", "de_DE", {"ar_MA", "ar"}, "ar_MA"},
      {"pt-PT::he:C", "", "fr_FR", "de_DE", {"pt-PT", "pt", "he"}, "fr_FR"},
  };
  for (const auto& [language, all, messages, lang, languages, locale] : cases) {
    ::setenv("LANGUAGE", language, 1);
    ::setenv("LC_ALL", all, 1);
    ::setenv("LC_MESSAGES", messages, 1);
    ::setenv("LANG", lang, 1);
    EXPECT_EQ(preferredLanguages(), languages) << language << all << messages << lang;
    EXPECT_EQ(currentLocale(), locale);
  }
}

}  // namespace
}  // namespace platform
