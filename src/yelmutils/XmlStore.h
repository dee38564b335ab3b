#pragma once

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <vector>

namespace YELMUtils {

// Owns the documents of a parser, and the nodes that were taken out of them. It frees them all at
// once, when the parser is destroyed: until then every node handle has to stay valid.
//
// A node can be moved into the document of another parser, but still needs the memory of its old
// one. So from then on the two parsers share their documents and nodes: one `XmlStore` takes over
// everything from the other, and frees it when both parsers are gone.
class XmlStore : public std::enable_shared_from_this<XmlStore> {
 public:
  XmlStore() = default;
  ~XmlStore();
  XmlStore(const XmlStore&) = delete;
  XmlStore& operator=(const XmlStore&) = delete;

  // Takes over the document, which must not be null. It is freed together with its `XmlStore`.
  void add(xmlDoc* document);

  // Makes an element that isn't in a document yet. This object owns it. Null when the name isn't
  // valid in XML. The panel doesn't call this.
  xmlNode* createElement(const std::string& name, const std::string& value);
  // Makes an element as the parent's last child. Null when the name isn't valid in XML, or when the
  // parent can't have children.
  static xmlNode* appendElement(const std::string& name, const std::string& value, xmlNode* parent);

  // Makes the node the parent's last child. If it comes from another `XmlStore`, joins the two, so
  // that the node stays valid. Returns false when it can't be there, for example below itself.
  static bool move(xmlNode* node, xmlNode* parent);
  // Takes the node out of its document. The node's `XmlStore` still owns it.
  static void detach(xmlNode* node);

  // Replaces all content of the node by the text.
  static void setContent(xmlNode* node, const std::string& value);
  // Sets an attribute of the node, which must not be null. It replaces one with the same name.
  // Returns false when the node can't have attributes, or when the name isn't valid in XML.
  static bool setAttribute(xmlNode* node, const std::string& name, const std::string& value);

 private:
  // Returns the `XmlStore` that owns the node, also when the node was taken out of its document.
  static XmlStore& of(const xmlNode* node);
  // Returns the `XmlStore` that owns the documents of this one now: itself, or the one that has
  // taken them over.
  XmlStore& joinedStore();
  // Joins two `XmlStore` objects: the one with more documents takes over everything from the other.
  static void join(XmlStore& a, XmlStore& b);

  std::vector<xmlDoc*> documents;
  // Nodes that were taken out of a document, and elements that `createElement` has made. Some may
  // be in a document now.
  std::vector<xmlNode*> detached;
  // A placeholder document for elements that `createElement` has made and that aren't in a real
  // document yet. Every node needs a document, through which its `XmlStore` is found.
  xmlDoc* scratch = nullptr;
  std::shared_ptr<XmlStore> joinedTo;  // the object that took over everything in this one
};

}  // namespace YELMUtils
