/*
 * Makes elements, changes the tree and writes it out as text. The methods that work on handles
 * need no loaded document: they refuse null and pass the node on to `XmlStore`, which does the
 * tree work. Setting a value by query and writing the text start from this object's own document,
 * and return false without one. Handles made by one call serve as parents for the next, so an
 * element has to exist before its children and attributes can be added.
 */
#include <libxml/tree.h>

#include "platform/FileContent.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlStore.h"
#include "yelmutils/XmlWriter.h"

namespace YELMUtils {
namespace {

constexpr char kComponent[] = "XMLParser";

}  // namespace

bool XMLParser::createNodeWithNameAndValue(const std::string& name, const std::string& value,
                                           void*& node) {
  // Without a loaded document there may be no store yet, and the new element needs one to own it.
  // Later calls reuse the same store, which keeps the earlier elements alive.
  if (!store) store = std::make_shared<XmlStore>();
  xmlNode* element = store->createElement(name, value);
  if (element == nullptr) {
    YELM_LOG(logger, Detail, kComponent,
             "Error in createNodeWithNameAndValue, XML Not initialized.");
    return false;
  }
  node = element;
  return true;
}

bool XMLParser::addChildToNode(const std::string& name, const std::string& value, void* parent) {
  void* child = nullptr;
  return addChildToNode(name, value, parent, child);
}

bool XMLParser::addChildToNode(const std::string& name, const std::string& value, void* parent,
                               void*& child) {
  if (parent == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in createNodeWithNameAndValue, node is null!");
    return false;
  }
  // The element is placed through its parent alone, without this object's store or document.
  // `child` is set only after this succeeded, so on failure the caller's variable keeps its old
  // value.
  xmlNode* element = XmlStore::appendElement(name, value, static_cast<xmlNode*>(parent));
  if (element == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "createNodeWithNameAndValue fails inside addChildToNode!");
    return false;
  }
  child = element;
  return true;
}

bool XMLParser::addChildToNode(void* node, void* parent) {
  if (node == nullptr || parent == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in addChildToNode, newNode or node is null!");
    return false;
  }
  if (XmlStore::move(static_cast<xmlNode*>(node), static_cast<xmlNode*>(parent))) return true;
  YELM_LOG(logger, Detail, kComponent, "Error in addChildToNode, newNode can not stand in node!");
  return false;
}

bool XMLParser::addAttributeToNode(void* node, const std::string& name, const std::string& value) {
  if (node == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in addAttributeToNode, node is null!");
    return false;
  }
  return XmlStore::setAttribute(static_cast<xmlNode*>(node), name, value);
}

bool XMLParser::addMapToNode(void* parent, const std::map<std::string, std::string>& entries) {
  bool isAdded = false;
  // Goes on after a failed entry, and each round overwrites the result. The map yields its entries
  // sorted by key: if "a" fails and "b" is added, the result is true; if "a" is added and "b"
  // fails, it is false, although "a" is in the tree.
  for (const auto& [name, value] : entries) isAdded = addChildToNode(name, value, parent);
  return isAdded;
}

bool XMLParser::setValueForXQuery(const std::string& query, const std::string& value) {
  // The checks come before the query so that the log tells three cases apart: no document, an
  // empty query, and a query without a match.
  if (document == nullptr) {
    YELM_LOG(logger, Warning, kComponent, "setValueForXQuery...XMLParser not initialized");
    return false;
  }
  if (query.empty()) {
    YELM_LOG(logger, Warning, kComponent, "setValueForXQuery...invalid arguments");
    return false;
  }
  void* node = getNodeForXQuery(query);
  if (node == nullptr) {
    YELM_LOG(logger, Warning, kComponent, "setValueForXQuery...no node for XQuery");
    return false;
  }
  XmlStore::setContent(static_cast<xmlNode*>(node), value);
  return true;
}

bool XMLParser::deleteNode(void* node) {
  if (node == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in deleteNode, node is null!");
  } else {
    XmlStore::detach(static_cast<xmlNode*>(node));
  }
  return true;
}

bool XMLParser::getXMLString(std::string& out) {
  if (document == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in getXMLString");
    return false;
  }
  out = documentText(document);
  return true;
}

bool XMLParser::writeXMLToFilePathInUTF8(const std::string& path) {
  std::string text;
  // Evaluated from left to right: the file is touched only once the whole text is in memory. An
  // empty path or a missing document ends this before `getXMLString` can log anything.
  // `replaceFile` reports success as 0.
  return !path.empty() && document != nullptr && getXMLString(text) &&
         platform::replaceFile(path, text) == 0;
}

}  // namespace YELMUtils
