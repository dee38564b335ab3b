#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

struct _xmlNode;

namespace YELMUtils {

class XMLParser;

// An element of a parsed XML document, with ways to the elements inside it. Each step reads only
// what it needs, while an XPath query searches the whole document. So large documents are read this
// way:
//
//   for (XmlNode product : channel.child("products").children("product")) read(product);
//
// An XmlNode is cheap to copy, and valid as long as its document. One without an element converts
// to false, has no children, and its texts are empty, so the result of a step needs no check before
// the next one. Names are compared with their prefixes.
class XmlNode {
 public:
  class Children;

  XmlNode() = default;
  // Begins at the document's root element.
  explicit XmlNode(XMLParser& document);
  // Begins at the document's root element. If that has another name, this object has no element,
  // and converts to false.
  XmlNode(XMLParser& document, std::string_view name);
  // Takes a node by the handle that an XMLParser has handed out.
  explicit XmlNode(void* handle) : node(static_cast<_xmlNode*>(handle)) {}

  // Returns the handle by which XMLParser knows the node.
  void* handle() const { return node; }

  // Whether this object has an element. It has none when the step that made it has found nothing.
  explicit operator bool() const { return node != nullptr; }

  // Whether this is an element with this name. A prefix is a part of the name.
  bool is(std::string_view name) const;
  // Returns all text inside the element.
  std::string text() const;
  // Returns the markup of the element's first child, even if that is a comment. If it is a text,
  // its special characters are still escaped.
  std::string firstChildMarkup() const;

  bool hasAttribute(std::string_view name) const;
  // Returns the attribute's value. Empty when it is missing.
  std::string attribute(std::string_view name) const;

  // Returns the first child element with this name. When there is none, the result converts to
  // false.
  XmlNode child(std::string_view name) const;
  // Returns all child elements with this name, in their order.
  Children children(std::string_view name) const;
  // Returns the entries of a list, such as each "product" in "products": all elements called `name`
  // in the child elements called `list`.
  std::vector<XmlNode> items(std::string_view list, std::string_view name) const;
  // Returns the first element with this name, at any depth: this one, or one inside it. When there
  // is none, the result converts to false.
  XmlNode descendant(std::string_view name) const;
  // Returns all elements with this name, at any depth: this one, and those inside it, in their
  // order.
  std::vector<XmlNode> descendants(std::string_view name) const;

 private:
  // Returns the first element with this name among the node and its next siblings. Null when there
  // is none.
  static _xmlNode* matching(_xmlNode* node, std::string_view name);
  // Appends to `found` all elements with this name: this one, and those inside it. Stops when
  // `found` holds `limit` elements, and returns false then.
  bool collect(std::string_view name, std::size_t limit, std::vector<XmlNode>& found) const;

  _xmlNode* node = nullptr;
};

// The child elements with one name, for a loop over them.
class XmlNode::Children {
 public:
  class Iterator {
   public:
    Iterator(XmlNode current, std::string_view name) : current(current), name(name) {}
    XmlNode operator*() const { return current; }
    Iterator& operator++();
    bool operator==(const Iterator& other) const { return current.node == other.current.node; }

   private:
    XmlNode current;
    std::string_view name;
  };

  Children(XmlNode first, std::string_view name) : first(first), name(name) {}
  Iterator begin() const { return {first, name}; }
  Iterator end() const { return {XmlNode(), name}; }

 private:
  XmlNode first;
  std::string_view name;
};

}  // namespace YELMUtils
