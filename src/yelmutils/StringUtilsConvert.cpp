/*
 * Passes texts between UTF-8 and the native encoding, which are the same here, and turns numbers
 * and pointers into text and back. The parsers of numbers build on each other: NativeStringToInt()
 * calls UTF8ToInt(), which narrows the result of UTF8ToLong(). A text that doesn't begin with a
 * number yields 0 and no error. StringCopy() is the one function here that reports failure.
 */
#include <unicode/bytestream.h>
#include <unicode/normalizer2.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>

#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

// A std::string must not be made from a null pointer, so null counts as an empty text.
std::string textOrEmpty(const char* text) {
  return text ? text : "";
}

}  // namespace

bool NativeToUTF8(const char* in, std::string& out, YELMLogger*) {
  out = textOrEmpty(in);
  return true;
}

bool NativeToUTF8(const std::string& in, std::string& out, YELMLogger*) {
  out = in;
  return true;
}

std::string NativeToUTF8(const std::string& in, YELMLogger*) {
  return in;
}

bool UTF8ToNative(const char* in, std::string& out, YELMLogger*) {
  out = textOrEmpty(in);
  return true;
}

bool UTF8ToNative(const std::string& in, std::string& out, YELMLogger*) {
  out = in;
  return true;
}

std::string UTF8ToNative(const std::string& in, YELMLogger*) {
  return in;
}

bool UTF8ToNFCNative(const char* in, std::string& out, YELMLogger* logger) {
  return UTF8ToNFCNative(textOrEmpty(in), out, logger);
}

// Composes characters: an "e" followed by a combining acute accent (65 CC 81) becomes the single
// letter C3 A9. When ICU reports an error, the text is handed on as it came, and the result is
// true even then.
bool UTF8ToNFCNative(const std::string& in, std::string& out, YELMLogger*) {
  std::string composed;
  icu::StringByteSink<std::string> sink(&composed, static_cast<std::int32_t>(in.size()));
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* normalizer = icu::Normalizer2::getNFCInstance(error);
  if (U_SUCCESS(error)) normalizer->normalizeUTF8(0, in, sink, nullptr, error);
  out = U_SUCCESS(error) ? composed : in;
  return true;
}

// Looks for characters beyond 0xFF: 0xE9 doesn't count, while the euro sign, 0x20AC, does.
bool IsMultiByte(const std::wstring& text) {
  return std::any_of(text.begin(), text.end(), [](wchar_t character) {
    return static_cast<std::uint32_t>(character) > 0xFF;
  });
}

int UTF8ToInt(const std::string& text, YELMLogger*) {
  // A long may be wider than an int, and a bare cast could change even the sign. "3000000000"
  // gives 2147483647.
  return static_cast<int>(std::clamp<long>(UTF8ToLong(text), INT_MIN, INT_MAX));
}

int NativeStringToInt(const std::string& text, YELMLogger*) {
  return UTF8ToInt(text);
}

// Reads as far as the digits go, so "12px" gives 12. A number out of range becomes the nearest
// limit of long.
long UTF8ToLong(const std::string& text, YELMLogger*) {
  return std::strtol(text.c_str(), nullptr, 10);
}

std::int64_t NativeStringToLong(const std::string& text, YELMLogger*) {
  // The base is chosen here, since strtoll would take a leading zero for octal if it were left to
  // choose: "0x1F" gives 31, and "010" gives 10.
  const bool isHexadecimal = text.starts_with("0x") || text.starts_with("0X");
  // strtoll sets errno on overflow but doesn't clear it on success, so an old ERANGE would turn a
  // good number into 0.
  errno = 0;
  const std::int64_t number = std::strtoll(text.c_str(), nullptr, isHexadecimal ? 16 : 10);
  return errno == ERANGE ? 0 : number;
}

// Reads back what PtrToNativeStr() writes, where that begins with "0x". A number that doesn't fit
// into 64 signed bits gives null.
void* NativeStrToPtr(const std::string& text, YELMLogger*) {
  return reinterpret_cast<void*>(static_cast<std::intptr_t>(NativeStringToLong(text)));
}

std::string IntToNativeString(int value) {
  return std::to_string(value);
}

bool IntToNativeString(int value, std::string& out, YELMLogger*) {
  out = std::to_string(value);
  return true;
}

std::string IntToUTF8(int value) {
  return std::to_string(value);
}

bool LongToNativeString(long long value, std::string& out) {
  out = std::to_string(value);
  return true;
}

std::string LongToUTF8(long value) {
  return std::to_string(value);
}

bool DoubleToNativeString(double value, std::string& out) {
  // A sign, the digits of the largest double, the point and the six decimals.
  char text[1 + std::numeric_limits<double>::max_exponent10 + 1 + 1 + 6];
  // std::to_chars writes a point whatever the locale, so 1.5 gives "1.500000". It adds no
  // terminating zero, which is why the end pointer sets the length.
  const auto end = std::to_chars(text, std::end(text), value, std::chars_format::fixed, 6).ptr;
  out.assign(text, end);
  return true;
}

std::string PtrToNativeStr(const void* value) {
  // Room for "0x", two digits for each byte of the pointer and the terminating zero: 19 characters
  // for 8 bytes.
  char text[2 + 2 * sizeof value + 1];
  std::snprintf(text, sizeof text, "%p", value);
  return text;
}

bool PtrToNativeStr(const void* value, std::string& out, YELMLogger*) {
  out = PtrToNativeStr(value);
  return true;
}

bool StringCopy(char* dest, int destSize, const char* src, int srcLength, YELMLogger* logger) {
  if (dest == nullptr || src == nullptr) {
    YELM_LOG(logger, Warning, "StringUtils", "srcPtr or dstPtr is NULL");
    return false;
  }
  if (destSize <= 0 || srcLength == 0) {
    YELM_LOG(logger, Warning, "StringUtils", "destination or source length is zero");
    return false;
  }
  const std::size_t space = static_cast<std::size_t>(destSize) - 1;
  // `src` has to end with a zero. With a `destSize` of 4, "abc" fits and gives true. Of "abcd",
  // the first three characters are copied and terminated, and the result is false.
  const std::size_t length = ::strnlen(src, space);
  std::memcpy(dest, src, length);
  dest[length] = '\0';
  if (src[length] == '\0') return true;
  YELM_LOG(logger, Warning, "StringUtils",
           "Failed to Copy SrcStr to DestStr, error: destination buffer is small");
  return false;
}

// The code -1 stands for the current errno, so such a call has to come before anything else that
// may change errno.
std::string GetLastErrorString(int code) {
  if (code == -1) code = errno;
  return "Error " + std::to_string(code) + " " + std::strerror(code);
}

}  // namespace StringUtils
