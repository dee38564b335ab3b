#include "yelmutils/XmlWriter.h"

#include <algorithm>

#include "yelmutils/LibraryNodes.h"
#include "yelmutils/XmlBuilder.h"

namespace YELMUtils {
namespace {

constexpr char kDeclaration[] = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
constexpr int kDeepestIndent = 30;  // the same as the library's

std::string textByLibrary(xmlDoc* document) {
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpFormatMemoryEnc(document, &text, &size, "UTF-8", 1);
  const std::string copy(text ? chars(text) : "", static_cast<std::size_t>(size));
  xmlFree(text);
  return copy;
}

// Writes elements, attributes and texts, of which nearly all documents consist.
class Writer {
 public:
  explicit Writer(std::string& out) : out(out) {}

  // Returns false for any other node. Then the text isn't complete.
  bool write(const xmlNode* node, int level, bool isIndented) {
    if (node->type == XML_TEXT_NODE) {
      if (node->content) appendEscaped(out, chars(node->content), "&<>\r");
      return true;
    }
    if (node->type != XML_ELEMENT_NODE || node->ns || node->nsDef) return false;
    const char* const name = chars(node->name);
    (out += '<') += name;
    if (!writeAttributes(node)) return false;
    if (node->children == nullptr) {
      out += "/>";
      return true;
    }
    out += '>';
    if (!writeContent(node, level, isIndented)) return false;
    ((out += "</") += name) += '>';
    return true;
  }

 private:
  bool writeAttributes(const xmlNode* element) {
    for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
      const xmlNode* value = attribute->children;
      if (attribute->ns || (value && (value->next || value->type != XML_TEXT_NODE))) return false;
      ((out += ' ') += chars(attribute->name)) += "=\"";
      if (value) appendEscaped(out, chars(value->content), "&<>\"\t\n\r");
      out += '"';
    }
    return true;
  }

  // Beside a text nothing is indented: white space would change it.
  bool writeContent(const xmlNode* element, int level, bool isIndented) {
    for (const xmlNode* child = element->children; child; child = child->next) {
      isIndented &= child->type == XML_ELEMENT_NODE;
    }
    for (const xmlNode* child = element->children; child; child = child->next) {
      if (isIndented) beginLine(level + 1);
      if (!write(child, level + 1, isIndented)) return false;
    }
    if (isIndented) beginLine(level);
    return true;
  }

  void beginLine(int level) {
    out.append(1, '\n').append(2 * static_cast<std::size_t>(std::min(level, kDeepestIndent)), ' ');
  }

  std::string& out;
};

}  // namespace

std::string documentText(xmlDoc* document) {
  const xmlNode* root = xmlDocGetRootElement(document);
  const bool isRootAlone = root && root == document->children && root->next == nullptr;
  if (isRootAlone && document->standalone < 0 && xmlStrEqual(document->version, BAD_CAST "1.0")) {
    std::string text = kDeclaration;
    if (Writer(text).write(root, 0, true)) return text += '\n';
  }
  return textByLibrary(document);
}

std::string documentText(xmlNode* element) {
  std::string text = kDeclaration;
  if (Writer(text).write(element, 0, true)) return text += '\n';
  xmlDoc* const document = xmlNewDoc(BAD_CAST "1.0");
  xmlDocSetRootElement(document, xmlDocCopyNode(element, document, 1));
  text = textByLibrary(document);
  xmlFreeDoc(document);
  return text;
}

}  // namespace YELMUtils
