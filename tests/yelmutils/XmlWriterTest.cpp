#include "yelmutils/XmlWriter.h"

#include <gtest/gtest.h>
#include <libxml/parser.h>

#include <memory>

#include "tests/support/Mutations.h"

namespace YELMUtils {
namespace {

using Document = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

Document parse(const std::string& text, int options) {
  return {xmlReadMemory(text.data(), static_cast<int>(text.size()), nullptr, nullptr,
                        options | XML_PARSE_NOERROR | XML_PARSE_NOWARNING),
          xmlFreeDoc};
}

std::string writtenByTheLibrary(xmlDoc* document) {
  xmlChar* text = nullptr;
  int size = 0;
  xmlDocDumpFormatMemoryEnc(document, &text, &size, "UTF-8", 1);
  const std::string copy(reinterpret_cast<char*>(text), static_cast<std::size_t>(size));
  xmlFree(text);
  return copy;
}

// Peers may compare what they get with what they got.
void expectSameText(const std::string& text) {
  for (const int options : {0, int{XML_PARSE_NOBLANKS}, int{XML_PARSE_NOCDATA}}) {
    const Document document = parse(text, options);
    if (!document) continue;
    const std::string expected = writtenByTheLibrary(document.get());
    EXPECT_EQ(documentText(document.get()), expected);
    xmlNode* const root = document->children;
    if (root->next == nullptr && document->standalone < 0) {
      EXPECT_EQ(documentText(root), expected);
    }
  }
}

TEST(XmlWriter, WritesWhatTheLibraryWrites) {
  std::string deep = "<a>1</a>";
  for (int i = 0; i < 40; ++i) deep = "<a>" + deep + "<b/></a>";
  for (const std::string& text : {
           std::string("<a/>"),
           std::string("<a><b c='1' d=''><e>text</e><f></f></b><g/></a>"),
           std::string("<a b='&lt;&gt;&amp;&quot;&#39;&#9;&#10;&#13;\u20AC'>&lt;&gt;&amp;&quot;"
                       "&#39;&#9;&#10;&#13;\u20AC</a>"),
           std::string("<a><b/>mixed <c><d/></c></a>"),
           std::string("<a><b/><![CDATA[<c>]]></a>"),
           std::string("<a>\n  <b> </b>\n</a>"),
           std::string("<a><!-- said --><b/><?done now?></a>"),
           std::string("<!-- before --><a/><!-- after -->"),
           std::string("<n:a xmlns:n='u' xmlns='v' n:b='1'><c xml:lang='de'/><n:d>1</n:d></n:a>"),
           std::string("<?xml version='1.0' standalone='yes'?><a/>"),
           std::string("<!DOCTYPE a [<!ENTITY e 'x'>]><a><b>&e;</b><c d='&e;'/></a>"),
           deep,
       }) {
    SCOPED_TRACE(text);
    ASSERT_TRUE(parse(text, 0));
    expectSameText(text);
    test::forEachMutation(text, 100, expectSameText);
  }
}

}  // namespace
}  // namespace YELMUtils
