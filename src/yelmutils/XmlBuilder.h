#pragma once

#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace YELMUtils {

using XmlFields = std::vector<std::pair<std::string, std::string>>;

// The text without what an XML document can't hold: control characters and bytes that are no UTF-8.
std::string xmlText(const std::string& text);

// The text as it stands between tags or in a quoted attribute.
std::string escapeXml(const std::string& text);
// Back again, for a text that was cut out of a document's source.
std::string unescapeXml(const std::string& markup);

// A flat document: the root element, and in it one element for each field, in order.
std::string buildXml(const std::string& root, const XmlFields& fields);

// An element of a document that takes further ones.
struct XmlElement {
  XMLParser& document;
  void* node;

  XmlElement add(const std::string& name, const std::string& text = "",
                 const XmlFields& attributes = {}) const;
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
  // An element with elements of its own, which are added to the node through document().
  void* addGroup(const std::string& name);
  // The root of another document, below the root or the node. False, and no change, when the text
  // isn't XML.
  bool addDocument(const std::string& text, void* parent = nullptr);
  // The same without parsing: the root moves here.
  bool addDocument(XmlBuilder&& content, void* parent = nullptr);

  XMLParser& document() { return xml; }
  void* rootNode() const { return root; }
  std::string text();

 protected:
  // Begins with the second document when the first text isn't XML.
  XmlBuilder(const std::string& text, const std::string& otherwise);

 private:
  XMLParser xml;
  void* root = nullptr;
};

}  // namespace YELMUtils
