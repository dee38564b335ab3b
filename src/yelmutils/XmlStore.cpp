#include "yelmutils/XmlStore.h"

#include <libxml/valid.h>

#include <algorithm>

#include "yelmutils/XmlBuilder.h"

namespace YELMUtils {
namespace {

const xmlChar* chars(const std::string& text) {
  return reinterpret_cast<const xmlChar*>(text.c_str());
}

// Appends the node to the parent's children. xmlAddChild() would merge a text into its neighbour
// and free the node.
void linkLast(xmlNode* node, xmlNode* parent) {
  node->parent = parent;
  node->prev = parent->last;
  (parent->last ? parent->last->next : parent->children) = node;
  parent->last = node;
}

void addText(xmlNode* element, const std::string& value) {
  const std::string text = xmlText(value);
  if (!text.empty()) linkLast(xmlNewDocText(element->doc, chars(text)), element);
}

// The library's own check lets broken UTF-8 pass.
bool isName(const std::string& name) {
  return xmlValidateName(chars(name), 0) == 0 && xmlText(name) == name;
}

xmlNode* newElement(xmlDoc* document, const std::string& name, const std::string& value) {
  if (!isName(name)) return nullptr;
  xmlNode* element = xmlNewDocNode(document, nullptr, chars(name), nullptr);
  addText(element, value);
  return element;
}

bool isBelow(const xmlNode* node, const xmlNode* ancestor) {
  while (node != nullptr && node != ancestor) node = node->parent;
  return node != nullptr;
}

}  // namespace

XmlStore::~XmlStore() {
  // All nodes to free are found first, since freeing one also frees those below it.
  std::erase_if(detached, [](const xmlNode* node) { return node->parent != nullptr; });
  std::sort(detached.begin(), detached.end());
  detached.erase(std::unique(detached.begin(), detached.end()), detached.end());
  for (xmlNode* node : detached) xmlFreeNode(node);
  for (xmlDoc* document : documents) xmlFreeDoc(document);
}

void XmlStore::add(xmlDoc* document) {
  XmlStore& store = joinedStore();
  document->_private = &store;
  store.documents.push_back(document);
}

xmlNode* XmlStore::createElement(const std::string& name, const std::string& value) {
  if (scratch == nullptr) {
    scratch = xmlNewDoc(nullptr);
    add(scratch);
  }
  xmlNode* element = newElement(scratch, name, value);
  if (element != nullptr) joinedStore().detached.push_back(element);
  return element;
}

xmlNode* XmlStore::appendElement(const std::string& name, const std::string& value,
                                 xmlNode* parent) {
  if (parent->type != XML_ELEMENT_NODE) return nullptr;
  xmlNode* element = newElement(parent->doc, name, value);
  if (element != nullptr) linkLast(element, parent);
  return element;
}

bool XmlStore::move(xmlNode* node, xmlNode* parent) {
  const bool isContent = node->type != XML_DOCUMENT_NODE && node->type != XML_ATTRIBUTE_NODE;
  if (!isContent || parent->type != XML_ELEMENT_NODE || isBelow(parent, node)) return false;
  join(of(parent), of(node));
  xmlUnlinkNode(node);
  xmlSetTreeDoc(node, parent->doc);
  linkLast(node, parent);
  return true;
}

void XmlStore::detach(xmlNode* node) {
  if (node->type == XML_DOCUMENT_NODE || node->parent == nullptr) return;
  xmlUnlinkNode(node);
  of(node).detached.push_back(node);
}

void XmlStore::setContent(xmlNode* node, const std::string& value) {
  if (node->type == XML_ELEMENT_NODE) {
    while (node->children != nullptr) detach(node->children);
    addText(node, value);
  } else if (node->type == XML_ATTRIBUTE_NODE) {
    xmlSetNsProp(node->parent, node->ns, node->name, chars(xmlText(value)));
  } else if (node->type != XML_DOCUMENT_NODE) {
    xmlNodeSetContent(node, chars(xmlText(value)));
  }
}

bool XmlStore::setAttribute(xmlNode* node, const std::string& name, const std::string& value) {
  if (node->type != XML_ELEMENT_NODE || !isName(name)) return false;
  return xmlSetProp(node, chars(name), chars(xmlText(value))) != nullptr;
}

XmlStore& XmlStore::of(const xmlNode* node) {
  return *static_cast<XmlStore*>(node->doc->_private);
}

XmlStore& XmlStore::joinedStore() {
  XmlStore* store = this;
  while (store->joinedTo) store = store->joinedTo.get();
  return *store;
}

void XmlStore::join(XmlStore& a, XmlStore& b) {
  if (&a == &b) return;
  XmlStore& into = a.documents.size() < b.documents.size() ? b : a;
  XmlStore& from = &into == &a ? b : a;
  for (xmlDoc* document : from.documents) document->_private = &into;
  into.documents.insert(into.documents.end(), from.documents.begin(), from.documents.end());
  into.detached.insert(into.detached.end(), from.detached.begin(), from.detached.end());
  from.documents.clear();
  from.detached.clear();
  from.joinedTo = into.shared_from_this();
}

}  // namespace YELMUtils
