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

// An XML document: loaded once from a text or a file, searched with XPath, changed, and written
// out. Callers make one on the stack for each message or file.
//
// A node is handed out as an untyped handle, which is null when there is none; so is a list of
// nodes. A node lives as long as the parser whose document it belongs to, also when it was taken
// out of that document meanwhile. A node of one parser can be put below a node of another; from
// then on both parsers have to be used by the same thread.
//
// Nothing throws. A function that fails returns false or null, logs a line and leaves its outputs
// alone. Some functions have no caller in the panel.
class XMLParser {
 public:
  explicit XMLParser(YELMLogger* logger = nullptr);
  ~XMLParser();
  XMLParser(const XMLParser&) = delete;
  XMLParser& operator=(const XMLParser&) = delete;

  void setLogger(YELMLogger* logger);
  // Whether a document is loaded.
  bool isInitialized() const;
  // Whether no document is loaded. If so, logs that.
  bool isInvalidAccess() const;

  // --- Loading and queries (XMLParser.cpp) ---

  // Loads the document from a file, whose XML declaration tells the encoding. Returns false when it
  // isn't well-formed, or when this object has a document already.
  bool initWithXMLPath(const std::string& path);
  // Loads the document from a text, which is UTF-8 whatever its XML declaration says. Returns false
  // when it isn't well-formed, or when this object has a document already.
  bool initWithXMLString(const std::string& text);
  // Loads the document from the content of a file that was read before. Its XML declaration tells
  // the encoding. Returns false when it isn't well-formed, or when this object has a document
  // already.
  bool initWithFileContent(const std::string& content);

  // Whether the XPath query finds anything.
  bool nodeExistsXQuery(const std::string& query);
  // Reads the text of the first node that the XPath query finds. For an element that is all text
  // inside it. Returns false when there is none.
  bool stringValueForXQuery(const std::string& query, std::string& out);
  // Appends the text of every node that the XPath query finds. It is a success when there is none.
  // `count` receives their number, unless it is null.
  bool stringValueListForXQuery(const std::string& query, std::vector<std::string>& values,
                                int* count);
  // Returns the first node that the XPath query finds, or null.
  void* getNodeForXQuery(const std::string& query);
  // Returns a list of all nodes that the XPath query finds, or null when there is none. `count`
  // receives their number, unless it is null.
  void* getNodeListForXQuery(const std::string& query, int* count);

  void* getNodeAtIndexFromNodeList(void* list, int index);
  bool getNodeValueAtIndexFromNodeList(void* list, int index, std::string& out);
  // Returns a list of the node's children, without comments. White space that only indents elements
  // isn't in it either.
  void* getChildrenNodeList(void* node, int* count);

  bool getRootNode(void*& root);
  // Reads the node's name, with its prefix if it has one.
  bool getNodeTag(void* node, std::string& out);
  // Reads the markup of the node.
  bool getXMLStringOfNode(void* node, std::string& out);
  // Reads the markup of the node's first child that isn't a comment.
  bool getNodeXMLString(void* node, std::string& out);
  // Reads the markup of the node's first child.
  bool getNodeFirstChildString(void* node, std::string& out);

  // Returns the texts of the node's child elements, by their names. Of several with the same name,
  // the first counts.
  std::map<std::string, std::string> getMapFromNode(void* node);
  // Returns a map with a single entry: the node's text, by its name.
  std::map<std::string, std::string> getMapOfNode(void* node);
  // Returns the node's attributes, by their names.
  std::map<std::string, std::string> getAttrsMapOfNode(void* node);

  // --- Building and writing (XMLParserBuild.cpp); building needs no document ---

  // Makes an element that isn't in a document yet.
  bool createNodeWithNameAndValue(const std::string& name, const std::string& value, void*& node);
  // Makes an element as the last child of `parent`.
  bool addChildToNode(const std::string& name, const std::string& value, void* parent);
  // Makes an element as the last child of `parent`, and hands it out.
  bool addChildToNode(const std::string& name, const std::string& value, void* parent,
                      void*& child);
  // Moves a node, which may come from another parser, to the end of `parent`.
  bool addChildToNode(void* node, void* parent);
  bool addAttributeToNode(void* node, const std::string& name, const std::string& value);
  // Adds a child element for each entry, sorted by their names.
  bool addMapToNode(void* parent, const std::map<std::string, std::string>& entries);
  // Replaces the content of the first node that the XPath query finds by the text.
  bool setValueForXQuery(const std::string& query, const std::string& value);
  // Takes the node out of its document. Always returns true.
  bool deleteNode(void* node);

  // Writes the document as an indented text in UTF-8.
  bool getXMLString(std::string& out);
  // Writes the document to a file, as an indented text in UTF-8. The file is written whole or not
  // at all.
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
  _xmlDoc* document = nullptr;          // owned by `store`
  _xmlXPathContext* queries = nullptr;  // made by the first query
  std::deque<NodeList> lists;           // node lists that were handed out
};

}  // namespace YELMUtils
