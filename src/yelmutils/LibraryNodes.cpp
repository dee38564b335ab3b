#include "yelmutils/LibraryNodes.h"

namespace YELMUtils {

std::string nameOf(const xmlNode* node) {
  std::string name = node->name ? chars(node->name) : "";
  const bool hasNamespace = node->type == XML_ELEMENT_NODE || node->type == XML_ATTRIBUTE_NODE;
  if (hasNamespace && node->ns && node->ns->prefix) {
    name.insert(0, std::string(chars(node->ns->prefix)) + ":");
  }
  return name;
}

// Most nodes hold one text, which needs no second copy.
bool textOf(const xmlNode* node, std::string& out) {
  const bool isElement = node->type == XML_ELEMENT_NODE || node->type == XML_ATTRIBUTE_NODE;
  const xmlNode* child = isElement ? node->children : nullptr;
  if (isElement && child == nullptr) {
    out.clear();
    return true;
  }
  if (child && child->next == nullptr && child->type == XML_TEXT_NODE) {
    out = chars(child->content);
    return true;
  }
  xmlChar* text = xmlNodeGetContent(node);
  if (text == nullptr) return false;
  out = chars(text);
  xmlFree(text);
  return true;
}

std::string textOf(const xmlNode* node) {
  std::string text;
  textOf(node, text);
  return text;
}

void markupOf(xmlNode* node, std::string& out) {
  xmlBuffer* buffer = xmlBufferCreate();
  xmlNodeDump(buffer, node->doc, node, 0, 0);
  out.assign(chars(xmlBufferContent(buffer)), static_cast<std::size_t>(xmlBufferLength(buffer)));
  xmlBufferFree(buffer);
}

}  // namespace YELMUtils
