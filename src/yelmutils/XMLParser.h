#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct _xmlDoc;
struct _xmlNode;
struct _xmlXPathContext;

namespace YELMUtils {

class XmlStore;
class YELMLogger;

// An XML document: loaded once from a text or a file, asked with XPath, changed, and written out.
// Callers make one on the stack for each message or file.
//
// A node is handed out as an untyped handle, null when there is none; so is a list of nodes. A node
// lives as long as the parser whose document it belongs to, also when it was taken out of its tree
// meanwhile. A node of one parser may be put below a node of another; both then belong to the same
// thread.
//
// Nothing throws. What fails answers false or null, logs a line and leaves its outputs alone.
class XMLParser {
 public:
  explicit XMLParser(YELMLogger* logger = nullptr);
  ~XMLParser();
  XMLParser(const XMLParser&) = delete;
  XMLParser& operator=(const XMLParser&) = delete;

  void setLogger(YELMLogger* logger);
  bool isInitialized() const;
  // Whether there is no document; if so, that is logged.
  bool isInvalidAccess() const;

  // --- Loading and queries (XMLParser.cpp) ---

  // A text is UTF-8 whatever its declaration says; a file's declaration counts. Text that isn't
  // well-formed is refused, and so is a second document.
  bool initWithXMLPath(const std::string& path);
  bool initWithXMLString(const std::string& text);
  // For a file that was read before.
  bool initWithFileContent(const std::string& content);

  bool nodeExistsXQuery(const std::string& query);
  // The text of the first match: for an element, all text inside it.
  bool stringValueForXQuery(const std::string& query, std::string& out);
  // Appends the text of every match; no match is a success.
  bool stringValueListForXQuery(const std::string& query, std::vector<std::string>& values,
                                int* count);
  void* getNodeForXQuery(const std::string& query);
  void* getNodeListForXQuery(const std::string& query, int* count);

  void* getNodeAtIndexFromNodeList(void* list, int index);
  bool getNodeValueAtIndexFromNodeList(void* list, int index, std::string& out);
  // The children without comments. Indented element-only content has no text children.
  void* getChildrenNodeList(void* node, int* count);

  bool getRootNode(void*& root);
  bool getNodeTag(void* node, std::string& out);
  // The markup of the node, of its first child that is no comment, and of its first child.
  bool getXMLStringOfNode(void* node, std::string& out);
  bool getNodeXMLString(void* node, std::string& out);
  bool getNodeFirstChildString(void* node, std::string& out);

  // Name to text: of the child elements (the first of each name), of the node itself, of its
  // attributes.
  std::map<std::string, std::string> getMapFromNode(void* node);
  std::map<std::string, std::string> getMapOfNode(void* node);
  std::map<std::string, std::string> getAttrsMapOfNode(void* node);

  // --- Building and writing (XMLParserBuild.cpp); building needs no document ---

  bool createNodeWithNameAndValue(const std::string& name, const std::string& value, void*& node);
  bool addChildToNode(const std::string& name, const std::string& value, void* parent);
  bool addChildToNode(const std::string& name, const std::string& value, void* parent,
                      void*& child);
  // Moves the node, which may come from another parser.
  bool addChildToNode(void* node, void* parent);
  bool addAttributeToNode(void* node, const std::string& name, const std::string& value);
  // One child element for each entry, in order of key.
  bool addMapToNode(void* parent, const std::map<std::string, std::string>& entries);
  bool setValueForXQuery(const std::string& query, const std::string& value);
  bool deleteNode(void* node);

  // Both write indented UTF-8. The file is written whole or not at all.
  bool getXMLString(std::string& out);
  bool writeXMLToFilePathInUTF8(const std::string& path);

 private:
  using NodeList = std::vector<_xmlNode*>;

  bool lacksDocument(const char* line, const std::string& query = {}) const;
  bool lacksNode(void* node, const char* withoutDocument, const char* withoutNode) const;
  void keep(_xmlDoc* parsed);
  bool initWithMemory(const std::string& text, const char* encoding, int options);
  class Selection;

  YELMLogger* logger;
  std::shared_ptr<XmlStore> store;
  _xmlDoc* document = nullptr;          // in the store
  _xmlXPathContext* queries = nullptr;  // made by the first query
  std::deque<NodeList> lists;           // those handed out
};

}  // namespace YELMUtils
