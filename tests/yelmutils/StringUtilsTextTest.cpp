/*
 * Checks the text functions of StringUtils: replacing, splitting, trimming, changing case,
 * formatting, package versions and regular expressions. Tables of cases show the edges, such as
 * empty separators, empty pieces and patterns that don't compile. The two overloads of
 * SplitStrings follow different rules for old contents and empty pieces, so one can't stand in for
 * the other. In the pattern functions an error looks the same as a failed search or an empty
 * result.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <locale>

#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

using testing::ElementsAre;

using Texts = std::vector<std::string>;

TEST(StringUtilsText, ReplacesFromLeftToRightOnce) {
  // The search goes on behind the inserted text, so "a" to "aa" ends, and the "ab" that forms when
  // the inner one leaves "aabb" stays. An empty search text matches nothing. Null in the last
  // column means that ReplaceFirst returns false.
  const struct {
    const char *text, *from, *to, *all, *first;
  } cases[] = {
      {"aaa", "a", "aa", "aaaaaa", "aaaa"}, {"aabb", "ab", "", "ab", "ab"},
      {"aaa", "aa", "b", "ba", "ba"},       {"abc", "x", "y", "abc", nullptr},
      {"abc", "", "y", "abc", nullptr},     {"", "a", "b", "", nullptr},
  };
  for (const auto& [text, from, to, all, first] : cases) {
    std::string replaced = text;
    Replace(replaced, from, to);
    EXPECT_EQ(replaced, all);
    EXPECT_EQ(StringFindAndReplace(text, from, to), all);

    replaced = text;
    EXPECT_EQ(ReplaceFirst(replaced, from, to), first != nullptr);
    EXPECT_EQ(replaced, first ? first : text);
  }
}

TEST(StringUtilsText, FillsPlaceholdersByIndex) {
  std::string text = "{0} of {1}, {0}{10}";
  // The braces belong to the match, so index 0 doesn't touch "{10}". The inserted "{1}" now looks
  // like any other placeholder, and a later call with index 1 would fill it too.
  FillPlaceholder(text, 0, "{1}");
  EXPECT_EQ(text, "{1} of {1}, {1}{10}");
  FillPlaceholder(text, 10, "x");
  EXPECT_EQ(text, "{1} of {1}, {1}x");
}

TEST(StringUtilsText, SplitsAtEverySeparator) {
  // Empty pieces are kept, so n separators give n + 1 pieces and CombineStrings can restore the
  // text. Only the empty text gives no piece at all, and an empty separator doesn't cut.
  const struct {
    const char *text, *separator;
    Texts pieces;
  } cases[] = {
      {"a,,b", ",", {"a", "", "b"}},  {"a,", ",", {"a", ""}}, {",a", ",", {"", "a"}},
      {",", ",", {"", ""}},           {"abc", ",", {"abc"}},  {"", ",", {}},
      {"a--b-c", "--", {"a", "b-c"}}, {"abc", "", {"abc"}},
  };
  for (const auto& [text, separator, expected] : cases) {
    Texts pieces{"before"};
    EXPECT_EQ(SplitStrings(pieces, text, separator), static_cast<int>(expected.size()));
    EXPECT_EQ(pieces, expected) << text;
    EXPECT_EQ(CombineStrings(pieces, separator), text);
  }
}

TEST(StringUtilsText, SeveralSeparatorsCutTheLastPieceOnly) {
  // The separators take their turns in the given order, each on the last piece only. With ";"
  // first, "a,b;c" becomes "a,b" and "c", and "," finds nothing in "c". An empty rest at the end
  // is dropped, so in "a,b;" the last piece is "a,b" again and "," does cut it.
  const struct {
    const char* text;
    Texts separators, pieces;
  } cases[] = {
      {"a,b;c", {";", ","}, {"a,b", "c"}},
      {"a,b;c", {",", ";"}, {"a", "b", "c"}},
      {"a;", {";"}, {"a"}},
      {"a,b;", {";", ","}, {"a", "b"}},
      {"a;;b", {";"}, {"a", "", "b"}},
      {"", {";"}, {""}},
      {"a;b", {"", ";"}, {"a", "b"}},
      {"a;b", {}, {"a;b"}},
  };
  for (const auto& [text, separators, expected] : cases) {
    Texts pieces{"before"};
    EXPECT_EQ(SplitStrings(pieces, text, separators), static_cast<int>(expected.size())) << text;
    // This overload appends to the list, unlike the one with a single separator, and returns the
    // number of new pieces only.
    EXPECT_EQ(pieces.front(), "before");
    pieces.erase(pieces.begin());
    EXPECT_EQ(pieces, expected) << text;
  }
}

TEST(StringUtilsText, TrimsCharactersOfASet) {
  EXPECT_EQ(Trim("xy a yx ", "yx "), "a");
  EXPECT_EQ(Trim("a b", "xy"), "a b");
  EXPECT_EQ(Trim("xxyy", "yx"), "");
  EXPECT_EQ(Trim("", " "), "");
  EXPECT_EQ(Trim(" a", ""), " a");
}

TEST(StringUtilsText, OnlyAsciiLettersHaveCase) {
  // The signs next to A, Z, a and z in ASCII would show a range that is off by one; the bytes of
  // the umlaut must stay whole.
  EXPECT_EQ(ToLower("@AZ[`az{\u00C4"), "@az[`az{\u00C4");
  EXPECT_EQ(ToUpper("@AZ[`az{\u00E4"), "@AZ[`AZ{\u00E4");
}

TEST(StringUtilsText, FormatsUpTo4095Characters) {
  EXPECT_EQ(StdStringFromStringWithFormat("%s: %d%%", "done", 50), "done: 50%");
  // The digit would be the 5000th character, so the cut leaves spaces only.
  EXPECT_EQ(StdStringFromStringWithFormat("%5000d", 1), std::string(4095, ' '));
}

TEST(StringUtilsText, QuotesTheItemsOfAList) {
  std::string list;
  // The call returns the list itself, which lets calls nest. A comma comes only before a later
  // item, and a quote within an item is doubled, as in SQL.
  AppendQuotedString(AppendQuotedString(list, "O'Neil"), "");
  EXPECT_EQ(list, "'O''Neil',''");
}

TEST(StringUtilsText, ReadsPackageVersions) {
  // A part that the text lacks keeps its old value, hence the negative numbers set below. A part
  // that is there but has no digits becomes 0, and a fifth part is ignored.
  const struct {
    const char* text;
    std::int32_t major, minor, patch, build;
  } cases[] = {
      {"10.2", 10, 2, -3, -4},
      {"1.2.3.4.5", 1, 2, 3, 4},
      {"", -1, -2, -3, -4},
      {"7.x..8b", 7, 0, 0, 8},
  };
  for (const auto& [text, major, minor, patch, build] : cases) {
    PackageVersion version{-1, -2, -3, -4};
    EXPECT_TRUE(GetPackageVersionFromPackageVersionString(text, version));
    EXPECT_THAT((std::vector{version.major, version.minor, version.patch, version.build}),
                ElementsAre(major, minor, patch, build))
        << text;
  }
}

TEST(StringUtilsText, ComparesPackageVersionsAsNumbers) {
  // In ascending order.
  const PackageVersion versions[] = {{-1, 9, 9, 9}, {0, 0, 0, 0},  {9, 9, 9, 9}, {10, 0, 0, 0},
                                     {10, 0, 0, 1}, {10, 0, 1, 0}, {10, 1, 0, 0}};
  for (const PackageVersion& a : versions) {
    for (const PackageVersion& b : versions) {
      // The array is sorted, so the order of the addresses gives the expected answer, and an
      // element compared with itself gives 0.
      EXPECT_EQ(ComparePackageVersion(a, b), &a < &b ? -1 : &a > &b ? 1 : 0);
    }
  }
}

TEST(StringUtilsPatterns, SearchAnywhereInTheText) {
  // A pattern that doesn't compile, such as "(", counts as not found.
  const struct {
    const char *pattern, *text;
    bool caseSensitive, isFound;
  } cases[] = {
      {"^foo$", "Foo", true, false}, {"^foo$", "Foo", false, true},
      {"o+", "Foo", true, true},     {"", "", true, true},
      {"(", "(", true, false},       {"(?<=F)o(?!x)", "Foo", true, true},
      {"\\d{2}", "a12", true, true}, {"[", "[", false, false},
      {"*", "*", true, false},
  };
  for (const auto& [pattern, text, caseSensitive, isFound] : cases) {
    EXPECT_EQ(MatchRegularExpression(pattern, text, caseSensitive), isFound) << pattern;
  }
}

// The library gives up on a search that grows too complex.
TEST(StringUtilsPatterns, HostilePatternsFindNothing) {
  // Sixty letters can be divided among the nested repeats in 2^59 ways, and the final "b" makes
  // each of them fail. The second pattern is hard on the compiler of patterns instead, by its
  // depth.
  const std::string text = std::string(60, 'a') + "b";
  for (const std::string& pattern : {std::string("^(a+)+$"), std::string(100000, '(')}) {
    EXPECT_FALSE(MatchRegularExpression(pattern, text, true));
    EXPECT_EQ(ReplaceRegularExpression(pattern, text, "x", true), "");
  }
  EXPECT_TRUE(MatchRegularExpression("^[^b]*b$", std::string(1000000, 'a') + "b", true))
      << "a long text alone is no obstacle";
}

// As in Turkish, where "I" is not the upper case of "i".
class OtherCase : public std::ctype<char> {
  // Both overloads leave capitals as they are, so a matcher that asked the global locale would not
  // find "INSTALLER" in "installer".
  char do_tolower(char letter) const override { return letter; }
  const char* do_tolower(char*, const char* end) const override { return end; }
};

TEST(StringUtilsPatterns, CaseDoesNotDependOnTheHostsLocale) {
  // The locale owns the new facet and deletes it. The former locale must be put back below, as it
  // is global to the process and later tests would inherit this one.
  const std::locale before = std::locale::global({std::locale::classic(), new OtherCase});
  EXPECT_TRUE(MatchRegularExpression("INSTALLER", "installer", false));
  std::locale::global(before);
}

TEST(StringUtilsPatterns, ReplaceEveryMatch) {
  // "$&" is the whole match and "$2" the second group, which is empty where it took no part: "bc"
  // becomes "<bcc>" and the last "b" becomes "<b>".
  EXPECT_EQ(ReplaceRegularExpression("(b)(c)?", "abcab", "<$&$2>", true), "a<bcc>a<b>");
  EXPECT_EQ(ReplaceRegularExpression("B", "abc", "x", false), "axc");
  EXPECT_EQ(ReplaceRegularExpression("B", "abc", "x", true), "abc");
  EXPECT_EQ(ReplaceRegularExpression("(", "abc", "x", true), "");
}

}  // namespace
}  // namespace StringUtils
