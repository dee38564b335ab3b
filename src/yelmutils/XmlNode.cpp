#include "yelmutils/XmlNode.h"

#include <cstdint>

#include "yelmutils/LibraryNodes.h"
#include "yelmutils/XMLParser.h"

namespace YELMUtils {

namespace {

// Whether an element or an attribute has this name: both records begin in the same way. Most names
// have no prefix, and needn't be copied.
bool hasName(const xmlNode* node, std::string_view name) {
  return node->ns && node->ns->prefix ? nameOf(node) == name : name == chars(node->name);
}

const xmlNode* findAttribute(const xmlNode* node, std::string_view name) {
  if (node == nullptr || node->type != XML_ELEMENT_NODE) return nullptr;
  for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
    const auto* found = reinterpret_cast<const xmlNode*>(attribute);
    if (hasName(found, name)) return found;
  }
  return nullptr;
}

}  // namespace

XmlNode::XmlNode(XMLParser& document) {
  void* root = nullptr;
  if (document.getRootNode(root)) node = static_cast<_xmlNode*>(root);
}

XmlNode::XmlNode(XMLParser& document, std::string_view name) : XmlNode(document) {
  if (!is(name)) node = nullptr;
}

bool XmlNode::is(std::string_view name) const {
  return node != nullptr && node->type == XML_ELEMENT_NODE && hasName(node, name);
}

std::string XmlNode::text() const {
  return node ? textOf(node) : std::string();
}

std::string XmlNode::firstChildMarkup() const {
  std::string markup;
  if (node && node->type == XML_ELEMENT_NODE && node->children) markupOf(node->children, markup);
  return markup;
}

bool XmlNode::hasAttribute(std::string_view name) const {
  return findAttribute(node, name) != nullptr;
}

std::string XmlNode::attribute(std::string_view name) const {
  const xmlNode* found = findAttribute(node, name);
  return found ? textOf(found) : std::string();
}

// Returns the first element with the name among the node and those after it. Null when there is
// none.
_xmlNode* XmlNode::matching(_xmlNode* node, std::string_view name) {
  while (node != nullptr && !XmlNode(node).is(name)) node = node->next;
  return node;
}

XmlNode XmlNode::child(std::string_view name) const {
  if (node == nullptr || node->type != XML_ELEMENT_NODE) return {};
  return XmlNode(matching(node->children, name));
}

XmlNode::Children XmlNode::children(std::string_view name) const {
  return {child(name), name};
}

std::vector<XmlNode> XmlNode::items(std::string_view list, std::string_view name) const {
  std::vector<XmlNode> found;
  for (const XmlNode group : children(list)) {
    for (const XmlNode item : group.children(name)) found.push_back(item);
  }
  return found;
}

XmlNode XmlNode::descendant(std::string_view name) const {
  std::vector<XmlNode> found;
  collect(name, 1, found);
  return found.empty() ? XmlNode() : found.front();
}

std::vector<XmlNode> XmlNode::descendants(std::string_view name) const {
  std::vector<XmlNode> found;
  collect(name, SIZE_MAX, found);
  return found;
}

// Appends the elements with the name, this one first, then those below it. Returns false when there
// are enough. The recursion is safe, since the parser refuses documents that nest too deep for it.
bool XmlNode::collect(std::string_view name, std::size_t limit, std::vector<XmlNode>& found) const {
  if (is(name)) found.push_back(*this);
  if (found.size() == limit) return false;
  if (node == nullptr || node->type != XML_ELEMENT_NODE) return true;
  for (_xmlNode* inner = node->children; inner; inner = inner->next) {
    if (!XmlNode(inner).collect(name, limit, found)) return false;
  }
  return true;
}

XmlNode::Children::Iterator& XmlNode::Children::Iterator::operator++() {
  current = XmlNode(matching(current.node->next, name));
  return *this;
}

}  // namespace YELMUtils
