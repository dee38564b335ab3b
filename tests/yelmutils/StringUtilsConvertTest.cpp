/*
 * Checks the conversions of StringUtils between native text, UTF-8, numbers and addresses, along
 * with the bounded copy and the texts for error numbers. The number tests fix what happens at the
 * limits of each type and with text that is only partly a number. Here, unlike in a strict parser,
 * a text without a number reads as zero, and nothing tells the caller.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <cfloat>
#include <climits>

#include "tests/support/LogCapture.h"
#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

TEST(StringUtilsConvert, ANullTextIsEmpty) {
  using Conversion = bool (*)(const char*, std::string&, YELMLogger*);
  // The three functions share one signature, so one loop covers them; each also has to do without
  // a logger.
  for (const Conversion convert :
       std::initializer_list<Conversion>{NativeToUTF8, UTF8ToNative, UTF8ToNFCNative}) {
    std::string text = "before";
    EXPECT_TRUE(convert("\u00FC", text, nullptr));
    EXPECT_EQ(text, "\u00FC");
    EXPECT_TRUE(convert(nullptr, text, nullptr));
    EXPECT_EQ(text, "");
  }
}

TEST(StringUtilsConvert, ComposesLettersAndKeepsBytesThatAreNoText) {
  std::string text;
  // The combining marks join the letters before them, while the lone FF and the cut sequence E2 82
  // pass through unchanged.
  EXPECT_TRUE(UTF8ToNFCNative("u\u0308\xFF o\u0301\xE2\x82", text));
  EXPECT_EQ(text, "\u00FC\xFF \u00F3\xE2\x82");
}

TEST(StringUtilsConvert, ReadsNumbersFromTheStartOfAText) {
  // Reading stops at the first character that doesn't fit, and a leading zero doesn't mean octal.
  // Only NativeStringToLong knows "0x", and only at the very start, so " 0x1F" gives 0. Beyond the
  // range, the int and long readers stop at the limit, while NativeStringToLong returns 0. The
  // expected values need a long of 64 bits.
  const struct {
    const char* text;
    int asInt;
    long asLong;
    std::int64_t as64Bits;
  } cases[] = {
      {"", 0, 0, 0},
      {"x1", 0, 0, 0},
      {"10x", 10, 10, 10},
      {" \t\n-12 3", -12, -12, -12},
      {"+7", 7, 7, 7},
      {"- 7", 0, 0, 0},
      {"010", 10, 10, 10},
      {"0x1F", 0, 0, 31},
      {"0Xffg", 0, 0, 255},
      {" 0x1F", 0, 0, 0},
      {"0x", 0, 0, 0},
      {"2147483648", INT_MAX, 2147483648, 2147483648},
      {"-4294967296", INT_MIN, -4294967296, -4294967296},
      {"9223372036854775807", INT_MAX, LONG_MAX, INT64_MAX},
      {"9223372036854775808", INT_MAX, LONG_MAX, 0},
      {"0xFFFFFFFFFFFFFFFF", 0, 0, 0},
  };
  for (const auto& [text, asInt, asLong, as64Bits] : cases) {
    EXPECT_EQ(UTF8ToInt(text), asInt) << text;
    EXPECT_EQ(NativeStringToInt(text), asInt) << text;
    EXPECT_EQ(UTF8ToLong(text), asLong) << text;
    EXPECT_EQ(NativeStringToLong(text), as64Bits) << text;
  }
}

TEST(StringUtilsConvert, WritesNumbers) {
  std::string text;
  EXPECT_TRUE(IntToNativeString(INT_MIN, text));
  EXPECT_EQ(text, "-2147483648");
  EXPECT_TRUE(LongToNativeString(LLONG_MIN, text));
  EXPECT_EQ(text, "-9223372036854775808");

  const std::pair<double, const char*> doubles[] = {{0, "0.000000"},
                                                    {-1.5, "-1.500000"},
                                                    {0.0000005, "0.000000"},
                                                    {1234567.8912345, "1234567.891235"}};
  for (const auto& [value, expected] : doubles) {
    EXPECT_TRUE(DoubleToNativeString(value, text));
    EXPECT_EQ(text, expected);
  }
  EXPECT_TRUE(DoubleToNativeString(-DBL_MAX, text));
  // A minus sign, 309 digits, the point and six decimals make 317 characters, more than a buffer
  // meant for usual numbers would hold.
  EXPECT_EQ(text.size(), 317u);
  EXPECT_THAT(text, testing::StartsWith("-17976931348623157"));
}

// Handles travel through messages as texts.
TEST(StringUtilsConvert, AddressesReadBack) {
  int object = 0;
  for (const void* address :
       {static_cast<const void*>(&object), static_cast<const void*>(nullptr)}) {
    EXPECT_EQ(NativeStrToPtr(PtrToNativeStr(address)), address);
  }
  EXPECT_EQ(PtrToNativeStr(reinterpret_cast<void*>(31)), "0x1f");
  EXPECT_EQ(NativeStrToPtr("0X10"), reinterpret_cast<void*>(16));
  // Without "0x" the digits are decimal.
  EXPECT_EQ(NativeStrToPtr("16"), reinterpret_cast<void*>(16));
}

TEST(StringUtilsConvert, WideTextsAreMultiByteFromCode256) {
  EXPECT_FALSE(IsMultiByte(L""));
  EXPECT_FALSE(IsMultiByte(L"a\u00FF"));
  EXPECT_TRUE(IsMultiByte(L"a\u0100"));
  // Where wchar_t is signed this character is negative, so a plain comparison with 255 would miss
  // it.
  EXPECT_TRUE(IsMultiByte({static_cast<wchar_t>(-1)}));
}

TEST(StringUtilsConvert, CopiesIntoABoundedBuffer) {
  // The size counts the terminating zero: "abc" fits into 4, while "abcd" is cut to "abc" and
  // reported as a failure. The source length is only checked for zero; a length of 1 still copies
  // all of "abc".
  const struct {
    const char* source;
    int size;
    int sourceLength;
    const char* copy;  // null: the buffer stays as it was
    const char* line;  // null: all of it fitted
  } cases[] = {
      {"abc", 4, 1, "abc", nullptr},
      {"", 1, 1, "", nullptr},
      {"abcd", 4, 4, "abc", "Failed to Copy SrcStr to DestStr, error: destination buffer is small"},
      {"a", 1, 1, "", "Failed to Copy SrcStr to DestStr, error: destination buffer is small"},
      {"abc", 0, 3, nullptr, "destination or source length is zero"},
      {"abc", 4, 0, nullptr, "destination or source length is zero"},
      {nullptr, 4, 3, nullptr, "srcPtr or dstPtr is NULL"},
  };
  for (const auto& [source, size, sourceLength, copy, line] : cases) {
    test::LogCapture log;
    char buffer[] = "######";
    EXPECT_EQ(StringCopy(buffer, size, source, sourceLength), line == nullptr);
    EXPECT_STREQ(buffer, copy ? copy : "######");
    // The largest size is 4 and the buffer holds six marks, so this index always meets a mark that
    // the copy must spare.
    EXPECT_EQ(buffer[size], '#') << "nothing is written behind the buffer";
    EXPECT_EQ(log.texts(), line ? std::vector<std::string>{line} : std::vector<std::string>{});
  }
  EXPECT_FALSE(StringCopy(nullptr, 4, "abc", 3));
}

TEST(StringUtilsConvert, DescribesErrorNumbers) {
  EXPECT_EQ(GetLastErrorString(ENOENT), "Error 2 No such file or directory");
  // An argument of -1 stands for the current errno, which has to be set right before the call, as
  // other library calls may change it.
  errno = EACCES;
  EXPECT_EQ(GetLastErrorString(-1), "Error 13 Permission denied");
}

}  // namespace
}  // namespace StringUtils
