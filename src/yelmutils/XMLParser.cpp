/*
 * Reads an XML document with libxml2 and answers XPath queries about it, handing out nodes and
 * node lists as plain pointers. One of the init methods has to succeed first. Each parses through
 * parse() and ends in keep(), which gives the document to `store`, and a second init is refused.
 * Queries run through a Selection, and all of them use the one XPath context in `queries`. The
 * node methods then take the pointers that earlier calls returned. Without a document, queries log
 * a line and report failure.
 */
#include "yelmutils/XMLParser.h"

#include <libxml/parser.h>
#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

#include <cerrno>
#include <climits>
#include <cstring>

#include "platform/FileContent.h"
#include "yelmutils/LibraryNodes.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlStore.h"

namespace YELMUtils {
namespace {

constexpr char kComponent[] = "XMLParser";

// The library is started here, since two threads must not do that at once.
[[maybe_unused]] const bool isLibraryReady = (xmlInitParser(), true);

// Names are not shared in a dictionary (NODICT), since nodes move between documents. Entities are
// not replaced and nothing is fetched: documents come from outside. A CDATA section is a text like
// any other.
constexpr int kParseOptions = XML_PARSE_NOBLANKS | XML_PARSE_NOCDATA | XML_PARSE_NONET |
                              XML_PARSE_NODICT | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;

// Keeps messages away from the library's global handlers, which belong to the host. The text is
// read from the parser or query that failed.
template <typename Error>
void ignoreError(void*, Error*) {}

// Serves for failed queries. Errors in a document go through placeOf().
std::string description(const xmlError& error) {
  std::string text = error.message ? error.message : "error " + std::to_string(error.code);
  // The library ends its messages with a newline. If nothing else is in the text, npos + 1 is 0
  // and all of it goes.
  text.erase(text.find_last_not_of("\n") + 1);
  return text;
}

// Says where the error is. The library's own text quotes the document, in which a password may be
// that wasn't escaped.
std::string placeOf(const xmlError* error) {
  if (error == nullptr) return "unknown error";
  // For a parser error, libxml2 keeps the column in `int2`.
  return "error " + std::to_string(error->code) + " in line " + std::to_string(error->line) +
         ", column " + std::to_string(error->int2);
}

// Parses a document: `read` has the library read it. Returns null when that fails, and sets
// `error`.
template <typename Read>
xmlDoc* parse(const Read& read, std::string& error) {
  // Does nothing once the library is started. It matters for a document that is parsed while the
  // program is still setting up its static objects, perhaps before isLibraryReady.
  xmlInitParser();
  xmlParserCtxt* context = xmlNewParserCtxt();
  context->sax->serror = ignoreError;
  xmlDoc* parsed = read(context);
  // The error belongs to the context, so it has to be read before the context is freed. The
  // document doesn't, and lives on.
  if (parsed == nullptr) error = placeOf(xmlCtxtGetLastError(context));
  xmlFreeParserCtxt(context);
  // Entities are refused. A few of them can make gigabytes of a short text, and no document that
  // the panel gets needs one.
  if (parsed != nullptr && parsed->intSubset != nullptr && parsed->intSubset->entities != nullptr) {
    // Parsing has succeeded by now, so the document must be freed here. Callers see null, as they
    // do for a malformed text.
    error = "the document declares entities";
    xmlFreeDoc(parsed);
    return nullptr;
  }
  return parsed;
}

// Nothing is checked here: the handle has to be a node, and not one of the node lists, which
// travel as void pointers as well.
xmlNode* asNode(void* handle) {
  return static_cast<xmlNode*>(handle);
}

// Only elements have children here. An attribute has them in the library, too, but they are the
// text of its value.
xmlNode* firstChild(const xmlNode* node) {
  return node->type == XML_ELEMENT_NODE ? node->children : nullptr;
}

}  // namespace

// The nodes that a query selects, in document order. A query that can't be evaluated selects none
// and leaves its error with the context.
class XMLParser::Selection {
 public:
  // The first query makes the context. It is passed by reference, so that it stays with the parser
  // for the queries that follow.
  Selection(xmlXPathContext*& context, xmlDoc* document, const std::string& query) {
    if (context == nullptr) {
      context = xmlXPathNewContext(document);
      context->error = ignoreError;
    }
    // The context outlives a query, and callers read its last error afterwards. Without the reset
    // they could report the error of an earlier query.
    xmlResetError(&context->lastError);
    // Each query starts at the document, so a relative one such as "a/b" doesn't depend on the
    // queries before it.
    context->node = reinterpret_cast<xmlNode*>(document);
    result = xmlXPathEval(reinterpret_cast<const xmlChar*>(query.c_str()), context);
    // A query such as "count(//a)" gives a number. It then has no nodes, and isEvaluated() is
    // false although the library reported no error.
    if (result && result->type == XPATH_NODESET) nodes = result->nodesetval;
    dropNamespaces();
  }
  // Frees the result and its array of pointers, but not the nodes, which belong to the document.
  // That is why getNodeForXQuery() may return a node of a Selection that is already gone.
  ~Selection() { xmlXPathFreeObject(result); }
  Selection(const Selection&) = delete;
  Selection& operator=(const Selection&) = delete;

  bool isEvaluated() const { return result != nullptr && result->type == XPATH_NODESET; }
  // The library may give a null set when nothing matches, so null counts as empty here and in
  // begin().
  int size() const { return nodes ? nodes->nodeNr : 0; }
  xmlNode** begin() const { return nodes ? nodes->nodeTab : nullptr; }
  xmlNode** end() const { return begin() + size(); }
  xmlNode* first() const { return size() > 0 ? nodes->nodeTab[0] : nullptr; }

 private:
  // Leaves out the namespaces, since they are copies that are deleted with the result.
  void dropNamespaces() {
    // Runs backwards, since a removal moves the later entries down and a forward loop would skip
    // one.
    for (int i = size() - 1; i >= 0; --i) {
      if (nodes->nodeTab[i]->type == XML_NAMESPACE_DECL) xmlXPathNodeSetRemove(nodes, i);
    }
  }

  xmlXPathObject* result;
  xmlNodeSet* nodes = nullptr;
};

XMLParser::XMLParser(YELMLogger* logger) : logger(logger) {}

// The context refers to the document but doesn't own it. It is freed here, before the members and
// with them this parser's share in `store` go.
XMLParser::~XMLParser() {
  xmlXPathFreeContext(queries);
}

void XMLParser::setLogger(YELMLogger* newLogger) {
  logger = newLogger;
}

bool XMLParser::isInitialized() const {
  return document != nullptr;
}

bool XMLParser::isInvalidAccess() const {
  if (document != nullptr) return false;
  YELM_LOG(logger, Detail, kComponent, "XML Not initialized");
  return true;
}

// Whether there is no document. If so, logs that, and the caller's own line.
bool XMLParser::lacksDocument(const char* line, const std::string& query) const {
  if (!isInvalidAccess()) return false;
  // The texts are arguments of a fixed format, because a query may contain a percent sign.
  YELM_LOG(logger, Detail, kComponent, "%s%s", line, query.c_str());
  return true;
}

void XMLParser::keep(xmlDoc* parsed) {
  // Texts are UTF-8 from here on, and the library escapes other letters for a document that names
  // no encoding.
  xmlFree(const_cast<xmlChar*>(parsed->encoding));
  // The library frees this field together with the document, so it needs a copy from the library's
  // own allocator and not the literal.
  parsed->encoding = xmlStrdup(reinterpret_cast<const xmlChar*>("UTF-8"));
  if (!store) store = std::make_shared<XmlStore>();
  store->add(parsed);
  document = parsed;
}

bool XMLParser::initWithXMLPath(const std::string& path) {
  if (document != nullptr) {
    YELM_LOG(logger, Warning, kComponent,
             "Error Description : XML is already initialized, trying to initilize again.");
    return false;
  }
  const platform::Descriptor file = platform::openFile(path);
  if (file < 0) {
    // Saved at once, since the first log call may change errno before the second one uses it.
    const int error = errno;
    YELM_LOG(logger, Warning, kComponent,
             "ERROR invalid xml file path. Could not read data from path %s", path.c_str());
    YELM_LOG(logger, Warning, kComponent, "Error Description %s", std::strerror(error));
    return false;
  }
  std::string error;
  xmlDoc* parsed = parse(
      [&](xmlParserCtxt* context) {
        return xmlCtxtReadFd(context, file, nullptr, nullptr, kParseOptions);
      },
      error);
  if (parsed == nullptr) {
    YELM_LOG(logger, Warning, kComponent, "Error in initWithXMLPath %s", path.c_str());
    YELM_LOG(logger, Warning, kComponent, "Error Description %s", error.c_str());
    return false;
  }
  keep(parsed);
  return true;
}

bool XMLParser::initWithXMLString(const std::string& text) {
  // The library refuses some large texts if it is told their encoding. It takes them for UTF-8 by
  // itself, except for those that begin like a text in another encoding.
  const std::string start = text.substr(0, 4);
  // Four bytes are all that the detection needs. It takes "<?xm" for UTF-8 and finds nothing in
  // "<a/>", so both are parsed without a named encoding. A text that begins like UTF-16 has to be
  // told that it is UTF-8.
  const xmlCharEncoding guess = xmlDetectCharEncoding(
      reinterpret_cast<const xmlChar*>(start.data()), static_cast<int>(start.size()));
  const bool isGuessed = guess == XML_CHAR_ENCODING_NONE || guess == XML_CHAR_ENCODING_UTF8;
  // The text is taken as UTF-8 whatever its XML declaration says, so an encoding="ISO-8859-1" in
  // it has no effect.
  return initWithMemory(text, isGuessed ? nullptr : "UTF-8", kParseOptions | XML_PARSE_IGNORE_ENC);
}

// Raw bytes, unlike the text for initWithXMLString(): the library finds the encoding from the byte
// order mark or the XML declaration.
bool XMLParser::initWithFileContent(const std::string& content) {
  return initWithMemory(content, nullptr, kParseOptions);
}

bool XMLParser::initWithMemory(const std::string& text, const char* encoding, int options) {
  if (document != nullptr) {
    YELM_LOG(logger, Warning, kComponent,
             "Error Description : XML is already initialized, tring to initilize again.");
    return false;
  }
  // Stands for the one case in which parse() isn't called. When parse() fails, it puts its own
  // text here.
  std::string error = "the document is too large";
  xmlDoc* parsed = nullptr;
  // The library takes the length as an int, and a larger size would not survive the cast below.
  if (text.size() <= INT_MAX) {
    parsed = parse(
        [&](xmlParserCtxt* context) {
          return xmlCtxtReadMemory(context, text.data(), static_cast<int>(text.size()), nullptr,
                                   encoding, options);
        },
        error);
  }
  if (parsed == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in initWithXMLString, error description - %s",
             error.c_str());
    return false;
  }
  keep(parsed);
  return true;
}

bool XMLParser::nodeExistsXQuery(const std::string& query) {
  if (lacksDocument("Error in nodeExistsXQuery for query - ", query)) return false;
  if (Selection(queries, document, query).size() > 0) return true;
  // A query that can't be evaluated ends here as well, and looks like one without a match.
  YELM_LOG(logger, Detail, kComponent, "Node count < 0 in nodeExistsXQuery for query - %s",
           query.c_str());
  return false;
}

// Uses the first selected node and ignores the others. Fails without a document, without a match,
// or when textOf() gets no text from that node.
bool XMLParser::stringValueForXQuery(const std::string& query, std::string& out) {
  if (lacksDocument("Error in stringValueForXQuery for query - ", query)) return false;
  const Selection selection(queries, document, query);
  if (selection.size() == 0) {
    YELM_LOG(logger, Detail, kComponent, "Node count < 0 in stringValueForXQuery for query - %s",
             query.c_str());
    return false;
  }
  if (textOf(selection.first(), out)) return true;
  YELM_LOG(logger, Detail, kComponent,
           "Error is accessing property value in stringValueForXQuery for query - %s",
           query.c_str());
  return false;
}

// Adds to `values`, and `count` tells how many were added. Nodes without a text are left out, so a
// position in `values` may differ from the node's position in the selection. A query without a
// match succeeds with a count of 0. When the method fails, `count` isn't set.
bool XMLParser::stringValueListForXQuery(const std::string& query, std::vector<std::string>& values,
                                         int* count) {
  if (lacksDocument("Error in stringValueListForXQuery - ", query)) return false;
  const Selection selection(queries, document, query);
  if (!selection.isEvaluated()) {
    YELM_LOG(logger, Warning, kComponent, "stringValueListForXQuery - %s - err( %s )",
             query.c_str(), description(queries->lastError).c_str());
    return false;
  }
  const std::size_t before = values.size();
  for (int i = 0; i < selection.size(); ++i) {
    std::string value;
    if (textOf(selection.begin()[i], value)) {
      values.push_back(std::move(value));
    } else {
      YELM_LOG(logger, Warning, kComponent, "stringValueListForXQuery - %s - NULL at %d",
               query.c_str(), i);
    }
  }
  if (count) *count = static_cast<int>(values.size() - before);
  return true;
}

void* XMLParser::getNodeForXQuery(const std::string& query) {
  if (lacksDocument("Error in getNodeForXQuery for query - ", query)) return nullptr;
  if (xmlNode* node = Selection(queries, document, query).first()) return node;
  YELM_LOG(logger, Detail, kComponent, "Node count < 0 in getNodeForXQuery for query - %s",
           query.c_str());
  return nullptr;
}

void* XMLParser::getNodeListForXQuery(const std::string& query, int* count) {
  // Set before anything can fail, so the count is 0 whenever null is returned.
  if (count) *count = 0;
  if (lacksDocument("Error in getNodeListForXQuery for query - ", query)) return nullptr;
  const Selection selection(queries, document, query);
  if (!selection.isEvaluated()) {
    YELM_LOG(logger, Detail, kComponent,
             "Node Not found in getNodeListForXQuery for query - %s - err( %s )", query.c_str(),
             description(queries->lastError).c_str());
  }
  if (selection.size() == 0) return nullptr;
  if (count) *count = selection.size();
  // The pointers are copied, since the array of the Selection is freed on return. The caller gets
  // the address of an element of `lists`, so that container must not move its elements when it
  // grows. The caller doesn't free the list.
  return &lists.emplace_back(selection.begin(), selection.end());
}

void* XMLParser::getNodeAtIndexFromNodeList(void* list, int index) {
  if (lacksDocument("Error in getNodeAtIndexFromNodeList")) return nullptr;
  if (list == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in getNodeAtIndexFromNodeList, VDNodeList is NULL");
    return nullptr;
  }
  // Nothing tells a list from a node here, so `list` must come from getNodeListForXQuery() or
  // getChildrenNodeList().
  const NodeList& nodes = *static_cast<const NodeList*>(list);
  if (index < 0 || static_cast<std::size_t>(index) >= nodes.size()) {
    YELM_LOG(logger, Detail, kComponent, "Error in getNodeAtIndexFromNodeList, invalid index - %d ",
             index);
    return nullptr;
  }
  return nodes[static_cast<std::size_t>(index)];
}

// Succeeds when there is a node at the index, whether or not textOf() gets a text from it.
bool XMLParser::getNodeValueAtIndexFromNodeList(void* list, int index, std::string& out) {
  void* node = getNodeAtIndexFromNodeList(list, index);
  if (node != nullptr) textOf(asNode(node), out);
  return node != nullptr;
}

// Needs `count`, and returns null without it. Comments are left out, so indexes refer to the
// remaining children, among which may be texts. A node without children gives an empty list and
// not null, unlike a query without a match in getNodeListForXQuery().
void* XMLParser::getChildrenNodeList(void* node, int* count) {
  if (count == nullptr) return nullptr;
  *count = 0;
  if (node == nullptr) return nullptr;
  NodeList& children = lists.emplace_back();
  for (xmlNode* child = firstChild(asNode(node)); child; child = child->next) {
    if (child->type != XML_COMMENT_NODE) children.push_back(child);
  }
  *count = static_cast<int>(children.size());
  return &children;
}

bool XMLParser::getRootNode(void*& root) {
  if (document == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in getRootNode");
    return false;
  }
  root = xmlDocGetRootElement(document);
  return true;
}

// Whether there is no document or no node. If so, logs the caller's line about it.
bool XMLParser::lacksNode(void* node, const char* withoutDocument, const char* withoutNode) const {
  if (lacksDocument(withoutDocument)) return true;
  if (node == nullptr) YELM_LOG(logger, Detail, kComponent, "%s", withoutNode);
  return node == nullptr;
}

bool XMLParser::getNodeTag(void* node, std::string& out) {
  if (lacksNode(node, "Error in getNodeTag", "Error in getNodeTag, node is null")) return false;
  out = nameOf(asNode(node));
  return true;
}

// Gives the markup of the node itself, while the two methods below give that of a child. For
// <a><!--x--><b/></a> this is all of it, getNodeXMLString() gives the element b, and
// getNodeFirstChildString() gives the comment.
bool XMLParser::getXMLStringOfNode(void* node, std::string& out) {
  if (lacksNode(node, "Error invalid access in getNodeXMLStringOfNode",
                "Error in getNodeXMLStringOfNode, node is null")) {
    return false;
  }
  markupOf(asNode(node), out);
  return true;
}

bool XMLParser::getNodeXMLString(void* node, std::string& out) {
  if (lacksNode(node, "Error in getNodeXMLString", "Error in getNodeXMLString, node is null")) {
    return false;
  }
  xmlNode* child = firstChild(asNode(node));
  if (child == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in getNodeXMLString, current node is null");
  }
  while (child && child->type == XML_COMMENT_NODE) child = child->next;
  if (child) markupOf(child, out);
  // If there are only comments, the result is false and `out` keeps its content.
  return child != nullptr;
}

bool XMLParser::getNodeFirstChildString(void* node, std::string& out) {
  if (lacksNode(node, "Error in getNodeFirstChildString",
                "Error in getNodeFirstChildString, node is null!")) {
    return false;
  }
  xmlNode* child = firstChild(asNode(node));
  if (child == nullptr) {
    YELM_LOG(logger, Detail, kComponent, "Error in getNodeFirstChildString, curNode is null!");
    return false;
  }
  markupOf(child, out);
  return true;
}

std::map<std::string, std::string> XMLParser::getMapFromNode(void* node) {
  std::map<std::string, std::string> map;
  if (lacksNode(node, "Error in getMapFromNode", "getMapFromNode ... node is null")) return map;
  for (const xmlNode* child = firstChild(asNode(node)); child; child = child->next) {
    // Texts and comments between the elements are skipped. Of several children with the same name
    // the first one counts, since try_emplace() doesn't overwrite: <n>1</n><n>2</n> gives "1" for
    // "n".
    if (child->type == XML_ELEMENT_NODE) map.try_emplace(nameOf(child), textOf(child));
  }
  return map;
}

// Gives one entry, made of the node's own name and text. getMapFromNode() has one for each name
// among the children instead. Texts and comments have no tag and give an empty map.
std::map<std::string, std::string> XMLParser::getMapOfNode(void* node) {
  if (lacksNode(node, "Error in getMapOfNode", "getMapOfNode ... node is null")) return {};
  const xmlNode* element = asNode(node);
  if (element->type == XML_TEXT_NODE || element->type == XML_COMMENT_NODE) return {};
  return {{nameOf(element), textOf(element)}};
}

std::map<std::string, std::string> XMLParser::getAttrsMapOfNode(void* node) {
  std::map<std::string, std::string> map;
  if (lacksNode(node, "Error in getAttrsMapOfNode", "getAttrsMapOfNode ... node is null")) {
    return map;
  }
  // Must come before `properties` is read: only elements have that field, and the library's
  // structure for an attribute is laid out differently there.
  if (asNode(node)->type != XML_ELEMENT_NODE) return map;
  for (xmlAttr* attribute = asNode(node)->properties; attribute; attribute = attribute->next) {
    // An xmlAttr begins with the same fields as an xmlNode, type and name and children among them,
    // so the helpers for nodes can read it. Namespace declarations don't turn up here, since
    // libxml2 keeps them in a list of their own.
    const xmlNode* item = reinterpret_cast<xmlNode*>(attribute);
    map.try_emplace(nameOf(item), textOf(item));
  }
  return map;
}

}  // namespace YELMUtils
