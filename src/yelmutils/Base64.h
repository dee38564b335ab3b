#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace StringUtils {

inline constexpr std::string_view kBase64Alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// Encodes a range of bytes or characters in Base64 with padding (RFC 4648). `out` is an output
// iterator, such as std::back_inserter makes.
template <typename Input, typename Output>
void Base64Encode(Input first, Input last, Output out) {
  std::uint32_t bits = 0;
  int pending = 0;
  for (; first != last; ++first) {
    bits = bits << 8 | static_cast<unsigned char>(*first);
    for (pending += 8; pending >= 6;) {
      pending -= 6;
      *out++ = kBase64Alphabet[bits >> pending & 0x3F];
    }
  }
  if (pending == 0) return;
  *out++ = kBase64Alphabet[bits << (6 - pending) & 0x3F];
  for (; pending < 6; pending += 2) *out++ = '=';
}

// The value of each character in `kBase64Alphabet`, by its ASCII code. All other characters have 0.
inline constexpr auto kBase64Values = [] {
  std::array<std::uint8_t, 128> values{};
  for (std::size_t i = 0; i < kBase64Alphabet.size(); ++i) {
    values[static_cast<std::size_t>(kBase64Alphabet[i])] = static_cast<std::uint8_t>(i);
  }
  return values;
}();

// Decodes a range of Base64 characters. `out` is an output iterator, such as std::back_inserter
// makes. `ok` becomes false when the text is cut short or has "=" in the wrong place, and true
// otherwise. `out` gets what could be decoded until then.
//
// Doesn't notice characters that Base64 doesn't have: some are skipped, such as a blank, and others
// count as "A", such as "_".
template <typename Input, typename Output>
void Base64Decode(Input first, Input last, Output out, bool& ok) {
  std::array<unsigned char, 4> group;
  std::size_t size = 0;
  ok = true;
  for (; ok && first != last; ++first) {
    const auto character = static_cast<unsigned char>(*first);
    const bool isKept =
        character == '+' || character == '/' || (character >= '0' && character <= 'z');
    if (!isKept) continue;
    group[size++] = character;
    if (size < group.size()) continue;

    size = 0;
    const int byteCount = group[3] != '=' ? 3 : group[2] != '=' ? 2 : 1;
    ok = group[0] != '=' && group[1] != '=' && (group[2] != '=' || byteCount == 1);
    std::uint32_t bits = 0;
    for (const unsigned char member : group) bits = bits << 6 | kBase64Values[member];
    for (int i = 0; ok && i < byteCount; ++i) {
      *out++ = static_cast<unsigned char>(bits >> (16 - 8 * i));
    }
  }
  ok = ok && size == 0;
}

}  // namespace StringUtils
