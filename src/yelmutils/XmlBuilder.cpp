#include "yelmutils/XmlBuilder.h"

#include <algorithm>
#include <cstdint>

namespace YELMUtils {
namespace {

bool isPlain(unsigned char byte) {
  return (byte >= 0x20 && byte < 0x80) || byte == '\t' || byte == '\n' || byte == '\r';
}

// The length of the character at the position, 0 when XML does not allow it there.
std::size_t characterLength(const std::string& text, std::size_t position) {
  const auto byte = [&](std::size_t offset) -> std::uint32_t {
    return position + offset < text.size() ? static_cast<unsigned char>(text[position + offset])
                                           : 0;
  };
  const std::uint32_t first = byte(0);
  if (first < 0x80) return isPlain(static_cast<unsigned char>(first)) ? 1 : 0;

  const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  std::uint32_t code = first & (0x7F >> length);
  for (std::size_t i = 1; i < length; ++i) {
    if ((byte(i) & 0xC0) != 0x80) return 0;
    code = code << 6 | (byte(i) & 0x3F);
  }
  constexpr std::uint32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
  const bool isAllowed = first >= 0xC0 && first < 0xF8 && code >= kSmallest[length] &&
                         code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF) && code != 0xFFFE &&
                         code != 0xFFFF;
  return isAllowed ? length : 0;
}

}  // namespace

std::string xmlText(const std::string& text) {
  if (std::all_of(text.begin(), text.end(), isPlain)) return text;
  std::string allowed;
  allowed.reserve(text.size());
  for (std::size_t position = 0; position < text.size();) {
    const std::size_t length = characterLength(text, position);
    allowed.append(text, position, length);
    position += std::max<std::size_t>(length, 1);
  }
  return allowed;
}

std::string escapeXml(const std::string& text) {
  std::string escaped;
  for (const char character : xmlText(text)) {
    switch (character) {
      case '&':
        escaped += "&amp;";
        break;
      case '<':
        escaped += "&lt;";
        break;
      case '>':
        escaped += "&gt;";
        break;
      case '"':
        escaped += "&quot;";
        break;
      case '\'':
        escaped += "&apos;";
        break;
      case '\r':
        escaped += "&#13;";
        break;  // else it would be read back as a line feed
      default:
        escaped += character;
    }
  }
  return escaped;
}

std::string buildXml(const std::string& root, const XmlFields& fields) {
  std::string xml = "<" + root + ">";
  for (const auto& [name, value] : fields) {
    xml += "<" + name + ">" + escapeXml(value) + "</" + name + ">";
  }
  return xml + "</" + root + ">";
}

}  // namespace YELMUtils
