/*
 * Turns plain text into XML source and back, and builds documents by adding elements below a root.
 * Text for markup is first stripped of characters that XML forbids and then escaped with one
 * table, which also drives the way back. `XmlElement` pairs a parser with a node handle, and
 * `XmlBuilder` owns the parser and remembers its root. Failed additions surface as null handles,
 * which the parser refuses as parents, so a chain of calls runs on without adding anything there.
 */
#include "yelmutils/XmlBuilder.h"

#include <unicode/utf8.h>

#include <algorithm>
#include <cstring>
#include <ranges>
#include <utility>

#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlWriter.h"

namespace YELMUtils {
namespace {

// White space is escaped too: readers turn a plain carriage return into a line feed and, in an
// attribute, all three into spaces.
constexpr std::pair<char, const char*> kEscapes[] = {
    {'&', "&amp;"},   {'<', "&lt;"},  {'>', "&gt;"},   {'"', "&quot;"},
    {'\'', "&apos;"}, {'\t', "&#9;"}, {'\n', "&#10;"}, {'\r', "&#13;"}};

// Whether XML allows the character. `code` is negative for bytes that aren't UTF-8.
bool isAllowed(UChar32 code) {
  // A negative code for malformed bytes also lands here, equals none of the three, and is
  // rejected.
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
    // Moves `next` forward by at least one byte even when the bytes are malformed, so the loop
    // ends. The length is passed in, so a zero byte doesn't stop the scan; it is dropped like
    // other control characters.
    U8_NEXT(text.data(), next, text.size(), code);
    if (isAllowed(code)) allowed.append(text, begin, next - begin);
  }
  return allowed;
}

void appendEscaped(std::string& out, const char* text, const char* letters) {
  while (true) {
    const std::size_t plain = std::strcspn(text, letters);
    out.append(text, plain);
    text += plain;
    if (*text == '\0') return;
    // The lookup has no fallback, so each character in `letters` must have an entry in `kEscapes`.
    // With "&" in `letters`, "a&b" is copied as "a", then "&amp;", then "b".
    out += std::ranges::find(kEscapes, *text++, &std::pair<char, const char*>::first)->second;
  }
}

std::string escapeXml(const std::string& text) {
  std::string escaped;
  // `appendEscaped` stops at the first zero byte. `xmlText` has removed those, so nothing after
  // one gets lost.
  appendEscaped(escaped, xmlText(text).c_str(), "&<>\"'\t\n\r");
  return escaped;
}

std::string unescapeXml(const std::string& markup) {
  std::string text = markup;
  // The ampersand comes last, since the other escapes hold one.
  for (const auto& [letter, escape] : std::views::reverse(kEscapes)) {
    // For "&amp;lt;" this order gives "&lt;", which is right. With the ampersand first, the result
    // would be unescaped a second time, to "<". It relies on "&" being the first entry of
    // `kEscapes`.
    StringUtils::Replace(text, escape, std::string(1, letter));
  }
  return text;
}

// Only the values are escaped. `root` and the field names go in as they are, so they must be valid
// element names already.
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
  // If this fails, `child` stays null: the attributes are then refused, and so is whatever gets
  // added to the returned element.
  document.addChildToNode(name, text, node, child);
  for (const auto& [attribute, value] : attributes) {
    document.addAttributeToNode(child, attribute, value);
  }
  return {document, child};
}

XmlElement XmlElement::addGroup(const std::string& name, const XmlFields& fields) const {
  const XmlElement group = add(name);
  for (const auto& [field, value] : fields) group.add(field, value);
  return group;
}

bool XmlElement::addDocument(const std::string& text) const {
  XMLParser content;
  void* root = nullptr;
  // The root is moved, not copied, out of the temporary parser, and stays in this document after
  // `content` is gone.
  return content.initWithXMLString(text) && content.getRootNode(root) &&
         document.addChildToNode(root, node);
}

bool XmlElement::addDocument(XmlBuilder&& content) const {
  // Clears the other builder's root handle, so that later additions through it are refused and
  // don't end up in this document.
  return document.addChildToNode(std::exchange(content.rootNode, nullptr), node);
}

void XmlElement::setAttribute(const std::string& name, const std::string& value) const {
  document.addAttributeToNode(node, name, value);
}

std::string XmlElement::text() const {
  return documentText(static_cast<xmlNode*>(node));
}

XmlBuilder::XmlBuilder(const std::string& text, const std::string& otherwise) {
  const bool isXml = !text.empty() && xml.initWithXMLString(text);
  // A parser accepts only one document, so the second text is loaded only if the first one failed
  // or was empty. If neither loads, `rootNode` stays null and additions do nothing.
  if (!isXml && !otherwise.empty()) xml.initWithXMLString(otherwise);
  xml.getRootNode(rootNode);
}

XmlBuilder& XmlBuilder::add(const std::string& name, const std::string& value) {
  xml.addChildToNode(name, value, rootNode);
  return *this;
}

XmlBuilder& XmlBuilder::addList(const std::string& name, const std::string& itemName,
                                const std::vector<std::string>& items) {
  // The items go into a new element of their own: "languages" with the items "en" and "de" gives
  // one "languages" element with two children. Without items it stays empty.
  const XmlElement list = addGroup(name);
  for (const std::string& item : items) list.add(itemName, item);
  return *this;
}

std::string XmlBuilder::text() {
  std::string text;
  xml.getXMLString(text);
  return text;
}

}  // namespace YELMUtils
