#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

struct _xmlNode;

namespace YELMUtils {

class XMLParser;

// An element of a parsed document, for walking it. A walk costs what it reads, while each XPath
// query searches the whole document: large documents are read this way.
//
//   for (XmlNode product : channel.child("products").children("product")) read(product);
//
// It is a light handle that lives as long as its document. One that stands for nothing is false,
// has no children, and its texts are empty: so a walk needs no test between two steps. Names are
// compared whole, prefix included.
class XmlNode {
 public:
  class Children;

  XmlNode() = default;
  // The document's root.
  explicit XmlNode(XMLParser& document);
  // The same, unless it has another name.
  XmlNode(XMLParser& document, std::string_view name);
  // A node that XMLParser handed out; and back.
  explicit XmlNode(void* handle) : node(static_cast<_xmlNode*>(handle)) {}
  void* handle() const { return node; }

  explicit operator bool() const { return node != nullptr; }
  bool is(std::string_view name) const;
  // All text inside.
  std::string text() const;
  // The first child as it is written: of an element that holds a text, that text still escaped.
  std::string firstChildMarkup() const;

  bool hasAttribute(std::string_view name) const;
  // Empty when it is missing.
  std::string attribute(std::string_view name) const;

  // The first child element of that name; and all, in their order.
  XmlNode child(std::string_view name) const;
  Children children(std::string_view name) const;
  // The entries of a list: the elements of the second name in every child of the first.
  std::vector<XmlNode> items(std::string_view list, std::string_view name) const;
  // At any depth, this element included, in document order: the first of that name; and all.
  XmlNode descendant(std::string_view name) const;
  std::vector<XmlNode> descendants(std::string_view name) const;

 private:
  static _xmlNode* matching(_xmlNode* node, std::string_view name);
  bool collect(std::string_view name, std::size_t limit, std::vector<XmlNode>& found) const;

  _xmlNode* node = nullptr;
};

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
