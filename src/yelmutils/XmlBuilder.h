#pragma once

#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace YELMUtils {

using XmlFields = std::vector<std::pair<std::string, std::string>>;

// The text without what an XML document can't hold: control characters and bytes that are no UTF-8.
std::string xmlText(const std::string& text);

// Appends the text, with these letters escaped: some of & < > " ' and white space.
void appendEscaped(std::string& out, const char* text, const char* letters);
// The text as it stands between tags or in a quoted attribute.
std::string escapeXml(const std::string& text);
// Back again, for a text that was cut out of a document's source.
std::string unescapeXml(const std::string& markup);

// A flat document: the root element, and in it one element for each field, in order.
std::string buildXml(const std::string& root, const XmlFields& fields);

class XmlBuilder;

// An element of a document, which has to live longer. It takes further ones.
struct XmlElement {
  XMLParser& document;
  void* node;

  // Answers the new element.
  XmlElement add(const std::string& name, const std::string& text = "",
                 const XmlFields& attributes = {}) const;
  // One that begins with another for each field.
  XmlElement addGroup(const std::string& name, const XmlFields& fields) const;
  // The root of another document. False, and no change, when the text isn't XML.
  bool addDocument(const std::string& text) const;
  // The same without parsing: the root moves here.
  bool addDocument(XmlBuilder&& content) const;
  void setAttribute(const std::string& name, const std::string& value) const;

  // The element as a document of its own.
  std::string text() const;
};

// A document that grows below its root, element by element.
//
//   XmlBuilder("<localize/>").add("path", path).addList("languages", "language", names).text()
class XmlBuilder {
 public:
  // Begins with the document in the text.
  explicit XmlBuilder(const std::string& xml) : XmlBuilder(xml, "") {}

  XmlBuilder& add(const std::string& name, const std::string& value);
  // One element that holds another for each item.
  XmlBuilder& addList(const std::string& name, const std::string& itemName,
                      const std::vector<std::string>& items);
  // One element that begins with another for each field, and takes further ones.
  XmlElement addGroup(const std::string& name, const XmlFields& fields = {}) {
    return root().addGroup(name, fields);
  }
  bool addDocument(const std::string& text) { return root().addDocument(text); }

  XMLParser& document() { return xml; }
  XmlElement root() { return {xml, rootNode}; }
  std::string text();

 protected:
  // Begins with the second document when the first text isn't XML.
  XmlBuilder(const std::string& text, const std::string& otherwise);

 private:
  friend struct XmlElement;

  XMLParser xml;
  void* rootNode = nullptr;
};

}  // namespace YELMUtils
