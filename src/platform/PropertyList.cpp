#include "platform/PropertyList.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <climits>
#include <memory>
#include <utility>

namespace platform {
namespace {

using Kind = PropertyListValue::Kind;

bool isNamed(const xmlNode* element, const char* name) {
  return xmlStrEqual(element->name, reinterpret_cast<const xmlChar*>(name)) != 0;
}

// The node itself, or the next element after it.
const xmlNode* elementFrom(const xmlNode* node) {
  while (node != nullptr && node->type != XML_ELEMENT_NODE) node = node->next;
  return node;
}

std::string textOf(const xmlNode* element) {
  std::string text;
  for (const xmlNode* node = element->children; node != nullptr; node = node->next) {
    const bool isText = node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE;
    if (isText) text += reinterpret_cast<const char*>(node->content);
  }
  return text;
}

bool readValue(const xmlNode* element, PropertyListValue& value);

bool readArray(const xmlNode* array, std::vector<PropertyListValue>& items) {
  const xmlNode* item = elementFrom(array->children);
  while (item != nullptr && readValue(item, items.emplace_back())) item = elementFrom(item->next);
  return item == nullptr;
}

// A dictionary's children are keys and values by turns.
bool readDictionary(const xmlNode* dictionary, std::map<std::string, PropertyListValue>& entries) {
  const xmlNode* key = elementFrom(dictionary->children);
  while (key != nullptr) {
    const xmlNode* element = elementFrom(key->next);
    PropertyListValue value;
    if (!isNamed(key, "key") || element == nullptr || !readValue(element, value)) return false;
    entries.insert_or_assign(textOf(key), std::move(value));
    key = elementFrom(element->next);
  }
  return true;
}

bool readValue(const xmlNode* element, PropertyListValue& value) {
  if (isNamed(element, "string")) {
    value.kind = Kind::Text;
    value.text = textOf(element);
  } else if (isNamed(element, "array")) {
    value.kind = Kind::Array;
    return readArray(element, value.items);
  } else if (isNamed(element, "dict")) {
    value.kind = Kind::Dictionary;
    return readDictionary(element, value.entries);
  }
  return true;
}

// Keeps messages away from the library's global handler, which belongs to the host.
template <typename Error>
void ignoreError(void*, Error*) {}

std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> parse(std::string_view bytes) {
  if (bytes.size() > INT_MAX) return {nullptr, xmlFreeDoc};
  xmlInitParser();
  xmlParserCtxt* context = xmlNewParserCtxt();
  context->sax->serror = ignoreError;
  xmlDoc* document = xmlCtxtReadMemory(context, bytes.data(), static_cast<int>(bytes.size()),
                                       nullptr, nullptr, XML_PARSE_NONET);
  xmlFreeParserCtxt(context);
  return {document, xmlFreeDoc};
}

}  // namespace

const PropertyListValue* PropertyListValue::find(const std::string& key) const {
  const auto entry = entries.find(key);
  return entry == entries.end() ? nullptr : &entry->second;
}

const std::string* PropertyListValue::findText(const std::string& key) const {
  const PropertyListValue* value = find(key);
  return value && value->kind == Kind::Text ? &value->text : nullptr;
}

bool parsePropertyList(std::string_view bytes, PropertyListValue& list) {
  const auto document = parse(bytes);
  const xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
  const xmlNode* content = root && isNamed(root, "plist") ? elementFrom(root->children) : nullptr;
  PropertyListValue value;
  if (content == nullptr || !readValue(content, value)) return false;
  list = std::move(value);
  return true;
}

}  // namespace platform
