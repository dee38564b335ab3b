#pragma once

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <vector>

namespace YELMUtils {

// Owns the documents of a parser and the nodes that were taken out of them. A node handle has to
// stay valid as long as its parser, so no node is ever freed singly.
//
// When a node moves from one parser's document to another's, the two stores become one, which lives
// as long as either parser: a moved node still points into the document that it came from.
class XmlStore : public std::enable_shared_from_this<XmlStore> {
 public:
  XmlStore() = default;
  ~XmlStore();
  XmlStore(const XmlStore&) = delete;
  XmlStore& operator=(const XmlStore&) = delete;

  void add(xmlDoc* document);

  // Makes an element that stands in no tree yet. Null when the name is no XML name.
  xmlNode* createElement(const std::string& name, const std::string& value);
  // Makes one as the parent's last child.
  static xmlNode* appendElement(const std::string& name, const std::string& value, xmlNode* parent);

  // Takes the node from wherever it is and makes it the parent's last child. False when it can't
  // stand there, as below itself.
  static bool move(xmlNode* node, xmlNode* parent);
  static void detach(xmlNode* node);

  // Replaces all content by the text.
  static void setContent(xmlNode* node, const std::string& value);
  // Sets the attribute, or replaces its value. False when the node has none, or for no XML name.
  static bool setAttribute(xmlNode* node, const std::string& name, const std::string& value);

 private:
  static XmlStore& of(const xmlNode* node);
  XmlStore& joinedStore();
  static void join(XmlStore& a, XmlStore& b);

  std::vector<xmlDoc*> documents;
  std::vector<xmlNode*> detached;      // some may stand in a tree again
  xmlDoc* scratch = nullptr;           // what created nodes belong to
  std::shared_ptr<XmlStore> joinedTo;  // the store that took over everything in this one
};

}  // namespace YELMUtils
