#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace YELMUtils {
class YELMLogger;
}

// Converts and handles texts, for all parts of the plug-in. All texts are UTF-8. The functions keep
// no state and don't throw.
namespace StringUtils {

using YELMUtils::YELMLogger;

// Conversions between UTF-8 and the system's texts.

// Sets `out` to the text, and returns true. The system's texts are UTF-8, too, so this only copies
// the text. Null counts as an empty text.
bool NativeToUTF8(const char* in, std::string& out, YELMLogger* logger = nullptr);
// Sets `out` to the text, and returns true. The system's texts are UTF-8, too, so this only copies
// the text. The panel doesn't call this.
bool NativeToUTF8(const std::string& in, std::string& out, YELMLogger* logger = nullptr);
// Returns the text as it is, because the system's texts are UTF-8, too. The panel doesn't call
// this.
std::string NativeToUTF8(const std::string& in, YELMLogger* logger = nullptr);
// Sets `out` to the text, and returns true. The system's texts are UTF-8, too, so this only copies
// the text. Null counts as an empty text. The panel doesn't call this.
bool UTF8ToNative(const char* in, std::string& out, YELMLogger* logger = nullptr);
// Sets `out` to the text, and returns true. The system's texts are UTF-8, too, so this only copies
// the text. The panel doesn't call this.
bool UTF8ToNative(const std::string& in, std::string& out, YELMLogger* logger = nullptr);
// Returns the text as it is, because the system's texts are UTF-8, too. The panel doesn't call
// this.
std::string UTF8ToNative(const std::string& in, YELMLogger* logger = nullptr);

// Copies the text with its characters composed (Unicode's form NFC): a letter and an accent that
// follows it become one character. Bytes that aren't valid UTF-8 stay as they are. Always returns
// true. The panel doesn't call this.
bool UTF8ToNFCNative(const char* in, std::string& out, YELMLogger* logger = nullptr);
// Copies the text with its characters composed (Unicode's form NFC): a letter and an accent that
// follows it become one character. Bytes that aren't valid UTF-8 stay as they are. Always returns
// true. The panel doesn't call this.
bool UTF8ToNFCNative(const std::string& in, std::string& out, YELMLogger* logger = nullptr);

// Whether the text has a character whose code is 256 or more. The panel doesn't call this.
bool IsMultiByte(const std::wstring& text);

// Conversions of texts to numbers.

// Returns the whole number at the beginning of the text, such as 12 for "12 MB". 0 when there is
// none. A number that doesn't fit gives the nearest one that does.
int UTF8ToInt(const std::string& text, YELMLogger* logger = nullptr);
// Returns the whole number at the beginning of the text, such as 12 for "12 MB". 0 when there is
// none. A number that doesn't fit gives the nearest one that does.
int NativeStringToInt(const std::string& text, YELMLogger* logger = nullptr);
// Returns the whole number at the beginning of the text, such as 12 for "12 MB". 0 when there is
// none. A number that doesn't fit gives the nearest one that does.
long UTF8ToLong(const std::string& text, YELMLogger* logger = nullptr);
// Returns the whole number at the beginning of the text. It is hexadecimal after "0x", and
// otherwise decimal. 0 when there is none, or when it doesn't fit.
std::int64_t NativeStringToLong(const std::string& text, YELMLogger* logger = nullptr);
// Returns the address that the text stands for, as in "0x1f". Null when there is none. The panel
// doesn't call this.
void* NativeStrToPtr(const std::string& text, YELMLogger* logger = nullptr);

// Functions that write numbers as texts, in the same way whatever locale the host has set.

// Returns the number as a text, such as "12".
std::string IntToNativeString(int value);
// Sets `out` to the number as a text, such as "12". Always returns true. The panel doesn't call
// this.
bool IntToNativeString(int value, std::string& out, YELMLogger* logger = nullptr);
// Returns the number as a text, such as "12".
std::string IntToUTF8(int value);
// Sets `out` to the number as a text, such as "12". Always returns true. The panel doesn't call
// this.
bool LongToNativeString(long long value, std::string& out);
// Returns the number as a text, such as "12". The panel doesn't call this.
std::string LongToUTF8(long value);
// Writes the number with six decimals, such as "0.500000". Always returns true.
bool DoubleToNativeString(double value, std::string& out);
// Returns the address as a hexadecimal text, such as "0x1f". Null gives "(nil)". The panel doesn't
// call this.
std::string PtrToNativeStr(const void* value);
// Sets `out` to the address as a hexadecimal text, such as "0x1f". Null gives "(nil)". Always
// returns true. The panel doesn't call this.
bool PtrToNativeStr(const void* value, std::string& out, YELMLogger* logger = nullptr);
// `PtrToNativeStr` writes an address as a text, such as "0x1f". This overload is deleted, so that
// nobody passes a text by mistake. To copy a text, call `UTF8ToNative`.
bool PtrToNativeStr(const char* value, std::string& out, YELMLogger* logger = nullptr) = delete;

// Makes a new GUID of 36 characters, in upper case and without braces. Returns false when that
// fails.
bool GUIDString(std::string& out);
// Rewrites a GUID, with or without braces, into a short form of 22 characters, which can be used in
// a URL or a file name. Returns false when the text is empty. The panel doesn't call this.
bool GUIDToBase64(std::string& guid, YELMLogger* logger = nullptr);

// Encodes the bytes in Base64, and appends the result to `out`. Returns false when there are none.
bool EncodeDataInBase64(const char* data, int length, std::string& out,
                        YELMLogger* logger = nullptr);
// Decodes a Base64 text, up to its NUL. Returns false when the text is cut short or its padding is
// wrong. Characters that Base64 doesn't have, such as "_", don't make it fail, but can give wrong
// bytes. `length` has no effect, except that 0 makes the call fail.
bool DecodeBase64Data(const char* text, int length, std::string& out, YELMLogger* logger = nullptr);
// Decodes a Base64 text, up to its NUL, into a new array of `size` bytes, which the caller deletes.
// When there are no bytes, `size` becomes 0 and `buffer` isn't set.
//
// Returns false, and sets neither, when the text is cut short or has "=" in the wrong place.
// Characters that Base64 doesn't have, such as "_", don't make it fail, but can give wrong bytes.
// `length` has no effect, except that 0 makes the call fail. The panel doesn't call this.
bool DecodeBase64Data(const char* text, int length, unsigned char** buffer, int& size,
                      YELMLogger* logger = nullptr);

// Encodes the text for use in the query of a URL (percent-encoding). Returns false, and leaves the
// text alone, when it isn't valid UTF-8.
bool GetURLEncodedString(std::string& text);
// Decodes a text from the query of a URL (percent-encoding). "+" becomes a space. Returns false,
// and leaves the text alone, when it isn't valid. The panel doesn't call this.
bool GetURLDecodedString(std::string& text);

// Copies the text into `dest`, which has `destSize` bytes, and ends it with a NUL. When it doesn't
// fit, copies only its beginning and returns false. `srcLength` has no effect, but must not be 0.
// The panel doesn't call this.
bool StringCopy(char* dest, int destSize, const char* src, int srcLength,
                YELMLogger* logger = nullptr);

// Returns the text for a system error number, such as "Error 2 No such file or directory". The code
// -1 stands for the latest error (errno). The panel doesn't call this.
std::string GetLastErrorString(int code);

// Replaces every occurrence of `from` by `to`. The inserted text isn't searched again.
void Replace(std::string& text, const std::string& from, const std::string& to);
// Returns the text with every occurrence of `from` replaced by `to`. The inserted text isn't
// searched again.
std::string StringFindAndReplace(const std::string& text, const std::string& from,
                                 const std::string& to);

// Replaces the first occurrence of `from` by `to`. Returns false when there is none.
bool ReplaceFirst(std::string& text, const std::string& from, const std::string& to);

// Replaces every placeholder with this index, such as "{0}" for 0, by the value.
void FillPlaceholder(std::string& text, int index, const std::string& value);

// Splits the text at each separator: "a,,b" gives "a", "" and "b". The parts replace the content of
// `pieces`. An empty text has no parts. Returns the number of parts.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::string& separator);
// Splits the text at each `separators[0]`, and then only the last part at each `separators[1]`, and
// so on. So ";" and "," split "a,b;c,d" into three parts: "a,b", "c" and "d". Appends the parts to
// `pieces`, and returns how many it has appended. The panel doesn't call this.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::vector<std::string>& separators);
// Joins the pieces to one text, with the separator between them.
std::string CombineStrings(const std::vector<std::string>& pieces, const std::string& separator);

// Removes characters from both ends of the text, as long as they are among `characters`, and
// returns what remains.
std::string Trim(const std::string& text, const std::string& characters);

// Returns the text in lower case. Only ASCII letters change.
std::string ToLower(const std::string& text);
// Returns the text in upper case. Only ASCII letters change.
std::string ToUpper(const std::string& text);

// Returns the format with the arguments filled in, as by printf. Cuts the result after 4095
// characters. The panel doesn't call this.
std::string StdStringFromStringWithFormat(const char* format, ...)
    __attribute__((format(printf, 1, 2)));

// Appends the item to a list of SQL texts, so that "'a'" and "b" become "'a','b'". Doubles the
// quotes inside the item, as SQL needs it. Returns the list. The panel doesn't call this.
std::string& AppendQuotedString(std::string& list, const std::string& item);

// A version such as "13.0.1.22", as four numbers. Its fields have no initial values: begin with
// `PackageVersion version{}`.
struct PackageVersion {
  std::int32_t major;
  std::int32_t minor;
  std::int32_t patch;
  std::int32_t build;
};

// Reads a version of up to four numbers, such as "13.0.1", into the fields of `version`. When the
// text has fewer parts, the other fields keep their values, so set them to 0 before. A part that
// isn't a number counts as 0. Always returns true. The panel doesn't call this.
bool GetPackageVersionFromPackageVersionString(const std::string& text, PackageVersion& version);
// Returns -1 when the version `a` is lower than `b`, 0 when they are equal, and 1 when `a` is
// higher. The panel doesn't call this.
int ComparePackageVersion(const PackageVersion& a, const PackageVersion& b);

// Whether the regular expression, in Perl's syntax, matches anywhere in the text. False also when
// the expression is invalid, or too complex for the text.
bool MatchRegularExpression(const std::string& pattern, const std::string& text,
                            bool caseSensitive);
// Returns the text with every match of the regular expression, in Perl's syntax, replaced. Returns
// an empty text when the expression is invalid, or too complex for the text. The panel doesn't call
// this.
std::string ReplaceRegularExpression(const std::string& pattern, const std::string& text,
                                     const std::string& replacement, bool caseSensitive);

// Decompresses data in the gzip format. `out` receives as much as can be read: of damaged data
// perhaps only the beginning, and nothing of data in another format. The result is true in these
// cases, too; false means that there is no memory. The panel doesn't call this.
bool GunzipString(const std::string& compressed, std::string& out);

}  // namespace StringUtils
