/*
 * Turns strings into other encodings and back: GUIDs, Base64 text, URL escapes and gzip data. The
 * functions share no state and report failure by returning false. GUIDToBase64() goes through
 * EncodeDataInBase64(), and the decoder that fills an array runs on the one that fills a string.
 * The two URL functions build their result apart and replace the caller's text at the very end, so
 * a failed call leaves it unchanged.
 */
#include <unicode/utf8.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <utility>

#include "platform/Uuid.h"
#include "yelmutils/Base64.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

// What a URL query may hold as it is.
constexpr std::string_view kPlainInUrl =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";

// U8_NEXT moves `position` on by itself and yields a negative character for an ill-formed
// sequence. An empty text passes.
bool isUtf8(const std::string& text) {
  for (std::size_t position = 0; position < text.size();) {
    UChar32 character;
    U8_NEXT(text.data(), position, text.size(), character);
    if (character < 0) return false;
  }
  return true;
}

}  // namespace

bool GUIDString(std::string& out) {
  const std::string uuid = platform::newUuid();
  if (uuid.empty()) return false;
  out = ToUpper(uuid);
  return true;
}

// 32 hexadecimal digits give 16 bytes, whose Base64 text has 24 characters and ends in "==".
// Without these two, 22 characters remain. An empty GUID gives no bytes, which
// EncodeDataInBase64() refuses, and `guid` then stays as it was.
bool GUIDToBase64(std::string& guid, YELMLogger* logger) {
  std::string digits = guid;
  std::erase_if(digits, [](char sign) { return sign == '{' || sign == '}' || sign == '-'; });
  std::string bytes;
  for (std::size_t i = 0; i < digits.size(); i += 2) {
    bytes += static_cast<char>(std::strtol(digits.substr(i, 2).c_str(), nullptr, 16));
  }
  std::string text;
  if (!EncodeDataInBase64(bytes.data(), static_cast<int>(bytes.size()), text)) {
    YELM_LOG(logger, Warning, "StringUtils", "Failed to convert GUID to Base64");
    return false;
  }
  // These two replacements lead to the URL-safe alphabet of Base64.
  std::replace(text.begin(), text.end(), '/', '_');
  std::replace(text.begin(), text.end(), '+', '-');
  guid = text.substr(0, text.size() - 2);
  return true;
}

bool EncodeDataInBase64(const char* data, int length, std::string& out, YELMLogger* logger) {
  if (data == nullptr || length <= 0) {
    YELM_LOG(logger, Warning, "StringUtils", "Invalid arguments to utilEncodeDataInBase64.");
    return false;
  }
  // The text is appended, so whatever `out` holds before the call stays in front of it.
  Base64Encode(data, data + length, std::back_inserter(out));
  return true;
}

bool DecodeBase64Data(const char* text, int length, std::string& out, YELMLogger* logger) {
  if (text == nullptr || length == 0) {
    YELM_LOG(logger, Warning, "StringUtils", "Invalid arguments to utilDecodeBase64Data.");
    return false;
  }
  // Decoding goes into a string of its own, so that `out` keeps its content when the text is
  // invalid.
  std::string bytes;
  bool ok = true;
  Base64Decode(text, text + std::strlen(text), std::back_inserter(bytes), ok);
  if (ok) {
    out = std::move(bytes);
  } else {
    YELM_LOG(logger, Warning, "StringUtils", "Failed to decode from base 64.");
  }
  return ok;
}

// The caller owns the new array and frees it with delete[]. When the result is empty, no array is
// made: `size` is 0 and `*buffer` keeps its old value. With a null `buffer`, only the size is
// reported.
bool DecodeBase64Data(const char* text, int length, unsigned char** buffer, int& size,
                      YELMLogger* logger) {
  std::string bytes;
  if (!DecodeBase64Data(text, length, bytes, logger)) return false;
  size = static_cast<int>(bytes.size());
  if (buffer && !bytes.empty()) {
    *buffer = new unsigned char[bytes.size()];
    std::copy(bytes.begin(), bytes.end(), *buffer);
  }
  return true;
}

bool GetURLEncodedString(std::string& text) {
  if (!isUtf8(text)) return false;
  std::string encoded;
  for (const char character : text) {
    if (kPlainInUrl.find(character) != std::string_view::npos) {
      encoded += character;
    } else {
      constexpr char kDigits[] = "0123456789ABCDEF";
      // A `char` may be signed, and a byte such as 0xC3 would then give a negative index into
      // kDigits. With the cast it becomes "%C3".
      const auto byte = static_cast<unsigned char>(character);
      encoded += {'%', kDigits[byte >> 4], kDigits[byte & 0xF]};
    }
  }
  text = std::move(encoded);
  return true;
}

bool GetURLDecodedString(std::string& text) {
  std::string decoded;
  const char* const end = text.data() + text.size();
  for (const char* next = text.data(); next != end; ++next) {
    if (*next != '%') {
      // A '+' stands for a space here. GetURLEncodedString() writes a space as "%20" and a real
      // plus as "%2B", so its output comes back unchanged.
      decoded += *next == '+' ? ' ' : *next;
      continue;
    }
    unsigned byte = 0;
    // Both characters after '%' must be digits that from_chars uses up: "%4" at the end of the
    // text fails, and so does "%4G", where it stops after the 4.
    if (end - next < 3 || std::from_chars(next + 1, next + 3, byte, 16).ptr != next + 3) {
      return false;
    }
    decoded += static_cast<char>(byte);
    next += 2;
  }
  // Escapes can spell bytes that form no character, such as "%FF", so the check has to follow the
  // decoding.
  if (!isUtf8(decoded)) return false;
  text = std::move(decoded);
  return true;
}

bool GunzipString(const std::string& compressed, std::string& out) {
  out.clear();
  if (compressed.empty()) return true;

  // The largest window of zlib is 15 bits, and adding 16 makes it accept the gzip format alone.
  constexpr int kGzipOnly = 15 + 16;
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(compressed.data()));
  stream.avail_in = static_cast<uInt>(compressed.size());
  if (inflateInit2(&stream, kGzipOnly) != Z_OK) return false;
  std::string bytes;
  // The unpacked size isn't known beforehand, so each round appends up to 16384 bytes, for as long
  // as zlib answers Z_OK.
  for (int result = Z_OK; result == Z_OK;) {
    char chunk[16384];
    stream.next_out = reinterpret_cast<Bytef*>(chunk);
    stream.avail_out = sizeof chunk;
    result = inflate(&stream, Z_SYNC_FLUSH);
    bytes.append(chunk, sizeof chunk - stream.avail_out);
  }
  if (inflateEnd(&stream) != Z_OK) return false;
  out = std::move(bytes);
  return true;
}

}  // namespace StringUtils
