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
// Nothing throws. A function that fails returns false or null, and leaves its outputs alone, except
// that a count may become 0. Most write the reason into the log.
class XMLParser {
 public:
  explicit XMLParser(YELMLogger* logger = nullptr);
  ~XMLParser();
  XMLParser(const XMLParser&) = delete;
  XMLParser& operator=(const XMLParser&) = delete;

  // Sets the logger that gets the lines of this object from now on. The panel doesn't call this.
  void setLogger(YELMLogger* logger);
  // Whether a document is loaded.
  bool isInitialized() const;
  // Returns true, and logs a line, when no document is loaded.
  bool isInvalidAccess() const;

  // --- Loading and queries (XMLParser.cpp) ---

  // Loads the document from a file, whose XML declaration tells the encoding. Returns false when
  // the file can't be read, isn't well-formed or declares entities, and when this object has a
  // document already.
  bool initWithXMLPath(const std::string& path);
  // Loads the document from a text, which is UTF-8 whatever its XML declaration says. Returns false
  // when the text isn't well-formed or declares entities, and when this object has a document
  // already.
  bool initWithXMLString(const std::string& text);
  // Loads the document from the content of a file that was read before. Its XML declaration tells
  // the encoding. Returns false when the content isn't well-formed or declares entities, and when
  // this object has a document already.
  bool initWithFileContent(const std::string& content);

  // Whether the XPath query finds anything.
  bool nodeExistsXQuery(const std::string& query);
  // Reads the text of the first node that the XPath query finds. For an element that is all text
  // inside it, which may be empty. Returns false when the query finds no node.
  bool stringValueForXQuery(const std::string& query, std::string& out);
  // Appends the text of every node that the XPath query finds. Returns true also when there is
  // none. `count` receives their number, unless it is null.
  bool stringValueListForXQuery(const std::string& query, std::vector<std::string>& values,
                                int* count);
  // Returns the first node that the XPath query finds, or null. The parser owns the node.
  void* getNodeForXQuery(const std::string& query);
  // Returns a list of all nodes that the XPath query finds, for `getNodeAtIndexFromNodeList`. Null
  // when there is none. The parser owns the list. `count` receives the number of nodes, unless it
  // is null.
  void* getNodeListForXQuery(const std::string& query, int* count);

  // Returns a node from a list that this parser has handed out. The first one has the index 0. Null
  // when the list has no node with this index.
  void* getNodeAtIndexFromNodeList(void* list, int index);
  // Reads the text of a node from a list that this parser has handed out. The first one has the
  // index 0. Returns false when there is no such node.
  bool getNodeValueAtIndexFromNodeList(void* list, int index, std::string& out);
  // Returns a list of the node's children, for `getNodeAtIndexFromNodeList`, without comments and
  // without the white space that only indents elements. Without children, the list is empty and not
  // null. The parser owns it. `count` receives the number of children, and must not be null.
  void* getChildrenNodeList(void* node, int* count);

  // Finds the document's root element. Returns false when there is no document.
  bool getRootNode(void*& root);
  // Reads the node's name, with its prefix if it has one. Returns false when the node is null, or
  // when this parser has no document. The panel doesn't call this.
  bool getNodeTag(void* node, std::string& out);
  // Reads the node's markup: its tags with all that is inside. Returns false when the node is null,
  // or when this parser has no document.
  bool getXMLStringOfNode(void* node, std::string& out);
  // Reads the markup of the node's first child and, despite the function's name, not that of the
  // node itself. The child may be an element or a text. Comments, and white space that only indents
  // elements, don't count as children. Returns false when there is no child.
  bool getNodeXMLString(void* node, std::string& out);
  // Reads the markup of the node's first child, even if that is a comment. White space that only
  // indents elements is no child. Returns false when there is none. The panel doesn't call this.
  bool getNodeFirstChildString(void* node, std::string& out);

  // Returns the texts of the node's child elements, by their names. Of several with the same name,
  // the first counts.
  std::map<std::string, std::string> getMapFromNode(void* node);
  // Returns a map with a single entry: the node's text, by its name. The panel doesn't call this.
  std::map<std::string, std::string> getMapOfNode(void* node);
  // Returns the node's attributes, by their names.
  std::map<std::string, std::string> getAttrsMapOfNode(void* node);

  // --- Building and writing (XMLParserBuild.cpp); building needs no document ---

  // Makes an element that isn't in a document yet. The parser owns it, and `addChildToNode` puts it
  // into a document. Returns false when the name isn't valid in XML. The panel doesn't call this.
  bool createNodeWithNameAndValue(const std::string& name, const std::string& value, void*& node);
  // Makes an element with this text as the last child of `parent`. Returns false when that fails.
  bool addChildToNode(const std::string& name, const std::string& value, void* parent);
  // Makes an element with this text as the last child of `parent`, and hands it out. Returns false
  // when that fails.
  bool addChildToNode(const std::string& name, const std::string& value, void* parent,
                      void*& child);
  // Moves a node, which may come from another parser, to the end of `parent`. Returns false when it
  // can't be there, for example below itself.
  bool addChildToNode(void* node, void* parent);
  // Sets an attribute of the node. It replaces one with the same name. Returns false when that
  // fails.
  bool addAttributeToNode(void* node, const std::string& name, const std::string& value);
  // Adds a child element to `parent` for each entry: its key is the element's name, and its value
  // the text. The result only tells whether the last entry could be added. It is false when there
  // are no entries. The panel doesn't call this.
  bool addMapToNode(void* parent, const std::map<std::string, std::string>& entries);
  // Replaces the content of the first node that the XPath query finds by the text. Returns false
  // when there is none.
  bool setValueForXQuery(const std::string& query, const std::string& value);
  // Takes the node out of its document, and frees nothing: the handle stays valid as long as the
  // parser. Always returns true.
  bool deleteNode(void* node);

  // Writes the document as an indented text in UTF-8. Returns false when there is no document.
  bool getXMLString(std::string& out);
  // Writes the document to a file, as an indented text in UTF-8. The file is written whole or not
  // at all. Returns false when that fails.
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
  _xmlXPathContext* queries = nullptr;  // the context of XPath queries; made by the first one
  std::deque<NodeList> lists;           // node lists that were handed out
};

}  // namespace YELMUtils
