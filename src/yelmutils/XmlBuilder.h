#pragma once

#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace YELMUtils {

// A list of names and texts, each for an element or an attribute.
using XmlFields = std::vector<std::pair<std::string, std::string>>;

// Returns the text without what an XML document can't hold: most control characters, and bytes that
// aren't UTF-8. Escapes nothing.
std::string xmlText(const std::string& text);

// Appends the text to `out`, and escapes those of its characters that are in `letters`: "&" becomes
// "&amp;". `letters` may hold & < > " ' and tabs, line feeds and carriage returns, but nothing
// else.
void appendEscaped(std::string& out, const char* text, const char* letters);
// Returns the text as it has to be written between tags, or in an attribute with double quotes.
// Leaves out characters that XML doesn't allow.
std::string escapeXml(const std::string& text);
// Returns the text that a piece of XML source stands for, such as "a & b" for "a &amp; b". Only
// replaces the escapes with names, and those of tabs, line feeds and carriage returns. Others, such
// as "&#65;", stay.
std::string unescapeXml(const std::string& markup);

// Returns an XML document whose root has one element for each field, in their order. It has no XML
// declaration.
std::string buildXml(const std::string& root, const XmlFields& fields);

class XmlBuilder;

// An element of an XML document, to which others can be added. The document has to live longer.
struct XmlElement {
  XMLParser& document;
  void* node;

  // Adds a child element with this text, and returns it.
  XmlElement add(const std::string& name, const std::string& text = "",
                 const XmlFields& attributes = {}) const;
  // Adds a child element, with an element for each field inside it, and returns it.
  XmlElement addGroup(const std::string& name, const XmlFields& fields) const;
  // Adds the root element of another XML document, given as a text, to this element. Returns false,
  // and changes nothing, when the text isn't XML.
  bool addDocument(const std::string& text) const;
  // Moves the root element of another document into this element. Returns false when there is none.
  bool addDocument(XmlBuilder&& content) const;
  void setAttribute(const std::string& name, const std::string& value) const;

  // Returns the element with all that is inside as an XML document of its own: an indented text
  // with an XML declaration.
  std::string text() const;
};

// Builds an XML document by adding elements below its root. `text` returns the document, indented
// and with an XML declaration.
//
//   XmlBuilder("<localize/>").add("path", path).addList("languages", "language", names).text()
class XmlBuilder {
 public:
  // Begins with the document in the text, such as "<localize/>".
  explicit XmlBuilder(const std::string& xml) : XmlBuilder(xml, "") {}

  // Adds an element with this text below the root.
  XmlBuilder& add(const std::string& name, const std::string& value);
  // Adds an element below the root, with an element called `itemName` for each item inside it.
  XmlBuilder& addList(const std::string& name, const std::string& itemName,
                      const std::vector<std::string>& items);
  // Adds an element below the root, with an element for each field inside it. Returns it, so that
  // more can be added to it.
  XmlElement addGroup(const std::string& name, const XmlFields& fields = {}) {
    return root().addGroup(name, fields);
  }
  // Adds the root element of another XML document, given as a text, below the root. Returns false,
  // and changes nothing, when the text isn't XML.
  bool addDocument(const std::string& text) { return root().addDocument(text); }

  XMLParser& document() { return xml; }
  XmlElement root() { return {xml, rootNode}; }
  std::string text();

 protected:
  // Begins with the document in `text` or, if that isn't XML, with the one in `otherwise`.
  XmlBuilder(const std::string& text, const std::string& otherwise);

 private:
  friend struct XmlElement;

  XMLParser xml;
  void* rootNode = nullptr;
};

}  // namespace YELMUtils
