#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace YELMUtils {
class YELMLogger;
}

// Text conversions and text handling that every room uses. All texts are UTF-8. The functions keep
// no state and don't throw.
namespace StringUtils {

using YELMUtils::YELMLogger;

// Native and UTF-8 text are the same here; both directions copy. A null text counts as empty.
bool NativeToUTF8(const char* in, std::string& out, YELMLogger* logger = nullptr);
bool NativeToUTF8(const std::string& in, std::string& out, YELMLogger* logger = nullptr);
std::string NativeToUTF8(const std::string& in, YELMLogger* logger = nullptr);
bool UTF8ToNative(const char* in, std::string& out, YELMLogger* logger = nullptr);
bool UTF8ToNative(const std::string& in, std::string& out, YELMLogger* logger = nullptr);
std::string UTF8ToNative(const std::string& in, YELMLogger* logger = nullptr);

// Canonical composition (NFC). Text that is not valid UTF-8 is copied.
bool UTF8ToNFCNative(const char* in, std::string& out, YELMLogger* logger = nullptr);
bool UTF8ToNFCNative(const std::string& in, std::string& out, YELMLogger* logger = nullptr);

// Whether some character's code is 256 or more.
bool IsMultiByte(const std::wstring& text);

// Text to numbers. Reading stops at the first character that does not belong to the number, and
// text without a number gives 0. A number that doesn't fit gives the nearest one that does.
int UTF8ToInt(const std::string& text, YELMLogger* logger = nullptr);
int NativeStringToInt(const std::string& text, YELMLogger* logger = nullptr);
long UTF8ToLong(const std::string& text, YELMLogger* logger = nullptr);
// These two also read hexadecimal numbers, when the text begins with "0x". A number that doesn't
// fit gives 0.
std::int64_t NativeStringToLong(const std::string& text, YELMLogger* logger = nullptr);
void* NativeStrToPtr(const std::string& text, YELMLogger* logger = nullptr);

// Numbers to text, whatever locale the host has set.
std::string IntToNativeString(int value);
bool IntToNativeString(int value, std::string& out, YELMLogger* logger = nullptr);
std::string IntToUTF8(int value);
bool LongToNativeString(long long value, std::string& out);
std::string LongToUTF8(long value);
bool DoubleToNativeString(double value, std::string& out);  // six decimals
std::string PtrToNativeStr(const void* value);              // an address, as in "0x1f"
bool PtrToNativeStr(const void* value, std::string& out, YELMLogger* logger = nullptr);
// A text is no address: use UTF8ToNative.
bool PtrToNativeStr(const char* value, std::string& out, YELMLogger* logger = nullptr) = delete;

// A new GUID: 36 characters, upper case, without braces.
bool GUIDString(std::string& out);
// Rewrites a GUID into its short form of 22 characters, which may stand in a URL or a file name.
bool GUIDToBase64(std::string& guid, YELMLogger* logger = nullptr);

// Appends the Base64 text of the bytes to `out`.
bool EncodeDataInBase64(const char* data, int length, std::string& out,
                        YELMLogger* logger = nullptr);
// Decode up to the text's NUL; `length` must only not be 0. The second form hands out a new array,
// which the caller deletes, unless there are no bytes.
bool DecodeBase64Data(const char* text, int length, std::string& out, YELMLogger* logger = nullptr);
bool DecodeBase64Data(const char* text, int length, unsigned char** buffer, int& size,
                      YELMLogger* logger = nullptr);

// Percent-coding for use inside a URL query, in place. False, and no change, for invalid text.
bool GetURLEncodedString(std::string& text);
bool GetURLDecodedString(std::string& text);

// Copies as much as fits, with a NUL; false when that was not all.
bool StringCopy(char* dest, int destSize, const char* src, int srcLength,
                YELMLogger* logger = nullptr);

// "Error", the code and the system's text for it; -1 stands for errno.
std::string GetLastErrorString(int code);

// Replaces every occurrence; inserted text is not searched again.
void Replace(std::string& text, const std::string& from, const std::string& to);
std::string StringFindAndReplace(const std::string& text, const std::string& from,
                                 const std::string& to);

// Replaces the first occurrence only; false when there is none.
bool ReplaceFirst(std::string& text, const std::string& from, const std::string& to);

// Replaces every "{index}" by the value.
void FillPlaceholder(std::string& text, int index, const std::string& value);

// Clears `pieces` and fills it with the parts between the separators, empty ones included. An empty
// text has no parts. Returns their number.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::string& separator);
// Appends to `pieces`, and cuts only the last piece further: "a,b;c" at ";" and "," gives "a,b" and
// "c". Returns the number of pieces added.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::vector<std::string>& separators);
std::string CombineStrings(const std::vector<std::string>& pieces, const std::string& separator);

// Without the leading and trailing characters that belong to the set.
std::string Trim(const std::string& text, const std::string& characters);

// Only the ASCII letters change.
std::string ToLower(const std::string& text);
std::string ToUpper(const std::string& text);

// Cut to the first 4095 characters.
std::string StdStringFromStringWithFormat(const char* format, ...)
    __attribute__((format(printf, 1, 2)));

// Appends the item to a list of SQL text literals and returns the list.
std::string& AppendQuotedString(std::string& list, const std::string& item);

struct PackageVersion {
  std::int32_t major;
  std::int32_t minor;
  std::int32_t patch;
  std::int32_t build;
};

// Reads up to four dotted numbers. Fields for which the text has none keep their value.
bool GetPackageVersionFromPackageVersionString(const std::string& text, PackageVersion& version);
// -1, 0 or 1, as `a` is lower, equal or higher.
int ComparePackageVersion(const PackageVersion& a, const PackageVersion& b);

// Perl syntax. The pattern may match anywhere in the text. One that is invalid, or too complex for
// the text, matches nothing, and replacing with it gives an empty text.
bool MatchRegularExpression(const std::string& pattern, const std::string& text,
                            bool caseSensitive);
std::string ReplaceRegularExpression(const std::string& pattern, const std::string& text,
                                     const std::string& replacement, bool caseSensitive);

// Of a damaged stream, `out` gets what could be decoded, and the result is still true.
bool GunzipString(const std::string& compressed, std::string& out);

}  // namespace StringUtils
