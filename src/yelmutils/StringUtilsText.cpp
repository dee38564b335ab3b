/*
 * Replaces, splits, joins, trims and formats texts byte by byte, and reads and compares package
 * versions. The searches for a separator or a replaceable text go through find(), which doesn't
 * find an empty one, so the loops around it move on and end. No state is kept between calls.
 * Version texts are split at their points, and both version functions walk the same table of
 * fields.
 */
#include <cstdarg>
#include <cstdio>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace StringUtils {
namespace {

// The order counts twice: it assigns the parts of a version text to the fields, and it ranks the
// fields in a comparison.
constexpr std::int32_t PackageVersion::*kVersionFields[] = {
    &PackageVersion::major, &PackageVersion::minor, &PackageVersion::patch, &PackageVersion::build};

// An empty separator or search text is never found.
std::size_t find(const std::string& text, const std::string& sought, std::size_t position = 0) {
  // std::string::find() would find an empty text at every position, and a loop that moves on by
  // its length would stand still.
  return sought.empty() ? std::string::npos : text.find(sought, position);
}

// Cuts the last piece in two, and drops a separator at its end. False when it stays one piece.
bool cutLastPiece(std::vector<std::string>& pieces, const std::vector<std::string>& separators) {
  // A copy, since the piece itself is overwritten below, while the positions found refer to the
  // whole of it.
  const std::string last = pieces.back();
  for (const std::string& separator : separators) {
    const std::size_t end = find(last, separator);
    if (end == std::string::npos) continue;
    pieces.back() = last.substr(0, end);
    // The separator was the end of the piece. It is gone now, and no empty piece follows it.
    if (end + separator.size() == last.size()) continue;
    pieces.push_back(last.substr(end + separator.size()));
    return true;
  }
  return false;
}

template <char kFirst, char kLast>
std::string mapLetters(std::string text) {
  // The two cases of an ASCII letter differ in this bit alone: 'A' is 0x41 and 'a' is 0x61. The
  // same XOR therefore works in both directions. Bytes of other UTF-8 letters lie outside both
  // ranges and stay.
  constexpr char kCaseBit = 0x20;
  for (char& character : text) {
    if (character >= kFirst && character <= kLast) character ^= kCaseBit;
  }
  return text;
}

}  // namespace

void Replace(std::string& text, const std::string& from, const std::string& to) {
  text = StringFindAndReplace(text, from, to);
}

std::string StringFindAndReplace(const std::string& text, const std::string& from,
                                 const std::string& to) {
  std::string result;
  std::size_t begin = 0;
  for (std::size_t end; (end = find(text, from, begin)) != std::string::npos;) {
    result.append(text, begin, end - begin).append(to);
    // The search goes on behind the match in the source, so inserted text isn't searched again:
    // replacing "a" by "aa" in "aba" gives "aabaa".
    begin = end + from.size();
  }
  result.append(text, begin);
  return result;
}

bool ReplaceFirst(std::string& text, const std::string& from, const std::string& to) {
  const std::size_t position = find(text, from);
  if (position != std::string::npos) text.replace(position, from.size(), to);
  return position != std::string::npos;
}

// Fills each "{0}" for index 0. The value becomes part of the text, so a "{1}" inside it is filled
// by a later call for index 1.
void FillPlaceholder(std::string& text, int index, const std::string& value) {
  Replace(text, "{" + std::to_string(index) + "}", value);
}

// Replaces the content of `pieces`. Empty pieces count, also at the end: "a,,b," gives "a", "",
// "b" and "". An empty text gives none.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::string& separator) {
  std::vector<std::string> parts;
  if (!text.empty()) {
    std::size_t begin = 0;
    for (std::size_t end; (end = find(text, separator, begin)) != std::string::npos;) {
      parts.push_back(text.substr(begin, end - begin));
      begin = end + separator.size();
    }
    parts.push_back(text.substr(begin));
  }
  pieces = std::move(parts);
  return static_cast<int>(pieces.size());
}

// Adds to `pieces`, unlike the overload above, and returns how many were added. "a,b," gives two
// pieces, and an empty text gives one empty piece.
int SplitStrings(std::vector<std::string>& pieces, const std::string& text,
                 const std::vector<std::string>& separators) {
  const std::size_t before = pieces.size();
  pieces.push_back(text);
  while (cutLastPiece(pieces, separators)) {
  }
  return static_cast<int>(pieces.size() - before);
}

std::string CombineStrings(const std::vector<std::string>& pieces, const std::string& separator) {
  std::string text;
  for (const std::string& piece : pieces) {
    // The first piece is known by its address and not its content, so empty or equal pieces get
    // their separators, too.
    if (&piece != &pieces.front()) text += separator;
    text += piece;
  }
  return text;
}

std::string Trim(const std::string& text, const std::string& characters) {
  const std::size_t begin = text.find_first_not_of(characters);
  if (begin == std::string::npos) return "";
  // Some character is left at this point, so the second search succeeds: in " ab " it finds 2, and
  // 2 + 1 - 1 gives a length of 2.
  return text.substr(begin, text.find_last_not_of(characters) + 1 - begin);
}

std::string ToLower(const std::string& text) {
  return mapLetters<'A', 'Z'>(text);
}

std::string ToUpper(const std::string& text) {
  return mapLetters<'a', 'z'>(text);
}

// A longer result is cut to 4095 characters. vsnprintf then returns the full length, so only a
// negative value means failure.
std::string StdStringFromStringWithFormat(const char* format, ...) {
  char text[4096];
  va_list arguments;
  va_start(arguments, format);
  const int length = std::vsnprintf(text, sizeof text, format, arguments);
  va_end(arguments);
  return length < 0 ? "" : text;
}

// Doubles the quotes inside an item: "it's" becomes 'it''s', with a comma before it unless the
// list is empty.
std::string& AppendQuotedString(std::string& list, const std::string& item) {
  if (!list.empty()) list += ",";
  return list += "'" + StringFindAndReplace(item, "'", "''") + "'";
}

// Fields without a part keep what the caller put there: "1.2" sets major and minor alone. Parts
// after the fourth are ignored.
bool GetPackageVersionFromPackageVersionString(const std::string& text, PackageVersion& version) {
  std::vector<std::string> parts;
  SplitStrings(parts, text, ".");
  auto part = parts.begin();
  for (const auto field : kVersionFields) {
    if (part != parts.end()) version.*field = NativeStringToInt(*part++);
  }
  return true;
}

// Compares numbers and not texts, so 1.10 comes after 1.9. The first field that differs decides.
int ComparePackageVersion(const PackageVersion& a, const PackageVersion& b) {
  for (const auto field : kVersionFields) {
    if (a.*field != b.*field) return a.*field < b.*field ? -1 : 1;
  }
  return 0;
}

}  // namespace StringUtils
