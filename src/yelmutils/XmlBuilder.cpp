#include "yelmutils/XmlBuilder.h"

#include <unicode/utf8.h>

#include <ranges>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace YELMUtils {
namespace {

// The ampersand comes first, since the other escapes hold one. White space is escaped too: readers
// turn a plain carriage return into a line feed and, in an attribute, all three into spaces.
constexpr std::pair<const char*, const char*> kEscapes[] = {
    {"&", "&amp;"},  {"<", "&lt;"},  {">", "&gt;"},   {"\"", "&quot;"},
    {"'", "&apos;"}, {"\t", "&#9;"}, {"\n", "&#10;"}, {"\r", "&#13;"}};

// `code` is negative for bytes that are no UTF-8.
bool isAllowed(UChar32 code) {
  if (code < 0x20) return code == '\t' || code == '\n' || code == '\r';
  return code != 0xFFFE && code != 0xFFFF;
}

}  // namespace

std::string xmlText(const std::string& text) {
  std::string allowed;
  allowed.reserve(text.size());
  for (std::size_t next = 0; next < text.size();) {
    const std::size_t begin = next;
    UChar32 code;
    U8_NEXT(text.data(), next, text.size(), code);
    if (isAllowed(code)) allowed.append(text, begin, next - begin);
  }
  return allowed;
}

std::string escapeXml(const std::string& text) {
  std::string escaped = xmlText(text);
  for (const auto& [plain, escape] : kEscapes) StringUtils::Replace(escaped, plain, escape);
  return escaped;
}

std::string unescapeXml(const std::string& markup) {
  std::string text = markup;
  for (const auto& [plain, escape] : std::views::reverse(kEscapes)) {
    StringUtils::Replace(text, escape, plain);
  }
  return text;
}

std::string buildXml(const std::string& root, const XmlFields& fields) {
  std::string xml = "<" + root + ">";
  for (const auto& [name, value] : fields) {
    xml += "<" + name + ">" + escapeXml(value) + "</" + name + ">";
  }
  return xml + "</" + root + ">";
}

XmlElement XmlElement::add(const std::string& name, const std::string& text,
                           const XmlFields& attributes) const {
  void* child = nullptr;
  document.addChildToNode(name, text, node, child);
  for (const auto& [attribute, value] : attributes) {
    document.addAttributeToNode(child, attribute, value);
  }
  return {document, child};
}

XmlBuilder::XmlBuilder(const std::string& text, const std::string& otherwise) {
  const bool isXml = !text.empty() && xml.initWithXMLString(text);
  if (!isXml && !otherwise.empty()) xml.initWithXMLString(otherwise);
  xml.getRootNode(root);
}

XmlBuilder& XmlBuilder::add(const std::string& name, const std::string& value) {
  xml.addChildToNode(name, value, root);
  return *this;
}

XmlBuilder& XmlBuilder::addList(const std::string& name, const std::string& itemName,
                                const std::vector<std::string>& items) {
  void* list = addGroup(name);
  for (const std::string& item : items) xml.addChildToNode(itemName, item, list);
  return *this;
}

void* XmlBuilder::addGroup(const std::string& name) {
  void* group = nullptr;
  xml.addChildToNode(name, "", root, group);
  return group;
}

bool XmlBuilder::addDocument(const std::string& text, void* parent) {
  XMLParser content;
  void* node = nullptr;
  return content.initWithXMLString(text) && content.getRootNode(node) &&
         xml.addChildToNode(node, parent ? parent : root);
}

bool XmlBuilder::addDocument(XmlBuilder&& content, void* parent) {
  return xml.addChildToNode(std::exchange(content.root, nullptr), parent ? parent : root);
}

std::string XmlBuilder::text() {
  std::string text;
  xml.getXMLString(text);
  return text;
}

}  // namespace YELMUtils
