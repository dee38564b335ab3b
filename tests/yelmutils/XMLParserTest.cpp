/*
 * Checks an XML parser that loads one document, answers XPath queries, and changes, builds and
 * writes documents. Nodes and node lists travel as void pointers, which the tests pass back to a
 * parser and don't free themselves. The fixture loads a small reply for the query tests, while the
 * later tests make their own parsers to look at failed loads, encodings, large input and nodes
 * that move between documents. Log lines are compared too, since they differ between a query
 * without a match and a broken one.
 */
#include "yelmutils/XMLParser.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

namespace YELMUtils {
namespace {

using test::LogCapture;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr char kOutput[] =
    "<output kind='reply'>\n"
    "  <result>success</result>\n"
    "  <!-- two sessions -->\n"
    "  <session id='a'><key>1</key><key>2</key></session>\n"
    "  <session id='b'/>\n"
    "</output>";

class XMLParserTest : public testing::Test {
 protected:
  XMLParserTest() { EXPECT_TRUE(parser.initWithXMLString(kOutput)); }

  // The result of the query is ignored on purpose: "unchanged" shows that it failed, whereas an
  // element without text gives an empty string.
  std::string textOf(const std::string& query) {
    std::string text = "unchanged";
    parser.stringValueForXQuery(query, text);
    return text;
  }

  // The log comes before the parser, so it is constructed first and destroyed last and is there
  // for the parser's whole life.
  LogCapture log;
  XMLParser parser;
};

TEST_F(XMLParserTest, AnswersPathQueries) {
  // An element's value joins the texts of everything below it, so "//session" gives "1" and "2" of
  // the first match as "12". An expression that yields a number instead of nodes, like count(),
  // fails just as a broken one does.
  const struct {
    const char* query;
    const char* text;
  } cases[] = {
      {"/output/result", "success"},
      {"//session[@id='a']/key[2]", "2"},
      {"//session[@id != \"a\" and @id]/@id", "b"},
      {"/output/@kind", "reply"},
      {"//session", "12"},
      {"//session[2]", ""},
      {"//missing", "unchanged"},
      {"//[", "unchanged"},
      {"count(//key)", "unchanged"},
  };
  for (const auto& [query, text] : cases) EXPECT_EQ(textOf(query), text) << query;
}

TEST_F(XMLParserTest, ListsAppendEveryMatch) {
  // The "0" must survive, as results are added behind what the list already holds. No match is a
  // success with a count of 0, only a broken query fails, and the count may be null.
  std::vector<std::string> values{"0"};
  int count = -1;
  EXPECT_TRUE(parser.stringValueListForXQuery("//key", values, &count));
  EXPECT_EQ(count, 2);
  EXPECT_TRUE(parser.stringValueListForXQuery("//none", values, &count));
  EXPECT_EQ(count, 0);
  EXPECT_FALSE(parser.stringValueListForXQuery("//[", values, nullptr));
  EXPECT_THAT(values, ElementsAre("0", "1", "2"));

  void* keys = parser.getNodeListForXQuery("//key", &count);
  ASSERT_EQ(count, 2);
  std::string value;
  EXPECT_TRUE(parser.getNodeValueAtIndexFromNodeList(keys, 1, value));
  EXPECT_EQ(value, "2");
  // Two nodes allow the indexes 0 and 1; others give null and a log line instead of reading
  // outside the list.
  EXPECT_EQ(parser.getNodeAtIndexFromNodeList(keys, 2), nullptr);
  EXPECT_EQ(parser.getNodeAtIndexFromNodeList(keys, -1), nullptr);
  EXPECT_TRUE(log.has(20, "Error in getNodeAtIndexFromNodeList, invalid index - 2 "));
}

TEST_F(XMLParserTest, AQueryWithoutMatchIsSilentOnlyForLists) {
  int count = 7;
  EXPECT_EQ(parser.getNodeListForXQuery("//none", &count), nullptr);
  EXPECT_EQ(count, 0);
  EXPECT_THAT(log.texts(), IsEmpty());

  // A broken query returns the same null as one without a match, so only the log line tells them
  // apart.
  EXPECT_EQ(parser.getNodeListForXQuery("//[", &count), nullptr);
  EXPECT_THAT(log.texts(), ElementsAre(testing::StartsWith(
                               "Node Not found in getNodeListForXQuery for query - //[ - err( ")));
  // A caller who asks for a single node expects it to be there, so here the missing match is
  // logged.
  EXPECT_EQ(parser.getNodeForXQuery("//none"), nullptr);
  EXPECT_TRUE(log.has(20, "Node count < 0 in getNodeForXQuery for query - //none"));
}

// Callers index child lists by position.
TEST_F(XMLParserTest, IndentationIsNoContent) {
  void* root = nullptr;
  ASSERT_TRUE(parser.getRootNode(root));
  int count = 0;
  void* children = parser.getChildrenNodeList(root, &count);
  // The three are the result and the two sessions. Neither the line breaks nor the comment count,
  // otherwise index 2 would not be the second session.
  ASSERT_EQ(count, 3);
  std::string tag;
  EXPECT_TRUE(parser.getNodeTag(parser.getNodeAtIndexFromNodeList(children, 2), tag));
  EXPECT_EQ(tag, "session");
}

TEST_F(XMLParserTest, MapsOfANode) {
  // The map has the children's tags as keys. Both children are called "key", and the first one
  // wins.
  EXPECT_THAT(parser.getMapFromNode(parser.getNodeForXQuery("//session[1]")),
              ElementsAre(Pair("key", "1")));
  // This map describes the node itself, by its own tag and text, and not its children. A text node
  // has no tag to offer, so its map is empty.
  EXPECT_THAT(parser.getMapOfNode(parser.getNodeForXQuery("//key[2]")),
              ElementsAre(Pair("key", "2")));
  EXPECT_THAT(parser.getMapOfNode(parser.getNodeForXQuery("//key/text()")), IsEmpty());
  EXPECT_THAT(parser.getAttrsMapOfNode(parser.getNodeForXQuery("//session[1]")),
              ElementsAre(Pair("id", "a")));
  EXPECT_THAT(parser.getMapFromNode(nullptr), IsEmpty());
  EXPECT_TRUE(log.has(20, "getMapFromNode ... node is null"));
}

TEST_F(XMLParserTest, MarkupOfNodes) {
  std::string markup;
  EXPECT_TRUE(parser.getXMLStringOfNode(parser.getNodeForXQuery("//session[1]"), markup));
  // The markup is written anew from the tree, which is why the single quotes of the source come
  // back as double ones.
  EXPECT_EQ(markup, "<session id=\"a\"><key>1</key><key>2</key></session>");
  EXPECT_TRUE(parser.getNodeXMLString(parser.getNodeForXQuery("//session[1]"), markup));
  // getNodeXMLString gives the first child only, not all the content. Without a child it fails and
  // leaves the old text in place, as the last check shows.
  EXPECT_EQ(markup, "<key>1</key>");
  EXPECT_FALSE(parser.getNodeXMLString(parser.getNodeForXQuery("//session[2]"), markup));
  EXPECT_FALSE(parser.getNodeFirstChildString(nullptr, markup));
  EXPECT_EQ(markup, "<key>1</key>");
}

TEST_F(XMLParserTest, ASecondDocumentIsRefused) {
  // The fixture's constructor has already loaded a document. Replacing it would pull the tree out
  // from under handles that callers still hold, so both ways to load are refused.
  EXPECT_FALSE(parser.initWithXMLString("<other/>"));
  EXPECT_FALSE(parser.initWithXMLPath("/nowhere"));
  EXPECT_EQ(textOf("/output/result"), "success");
}

TEST_F(XMLParserTest, ChangesValuesAndRemovesNodes) {
  // The handle is taken before the next line replaces the session's content, which removes this
  // key from the tree.
  void* key = parser.getNodeForXQuery("//key[1]");
  EXPECT_TRUE(parser.setValueForXQuery("//session[1]", "a < b & c"));
  // Values are plain text and not markup, so "&amp;" must come back as these five characters and
  // not as "&".
  EXPECT_TRUE(parser.setValueForXQuery("//session[2]/@id", "\"&amp;\""));
  EXPECT_FALSE(parser.setValueForXQuery("//none", "x"));
  EXPECT_EQ(textOf("//session[1]"), "a < b & c");
  EXPECT_EQ(textOf("//session[2]/@id"), "\"&amp;\"");

  std::string tag;
  EXPECT_TRUE(parser.getNodeTag(key, tag)) << "a removed node's handle stays valid";
  EXPECT_TRUE(parser.deleteNode(parser.getNodeForXQuery("//session[1]")));
  // With the first session gone, the second one moves up to position 1 and answers with its own
  // attribute.
  EXPECT_EQ(textOf("//session[1]/@id"), "\"&amp;\"");
}

TEST(XMLParser, WithoutDocumentEverythingFails) {
  LogCapture log;
  XMLParser parser;
  std::string text = "unchanged";
  // The pointer starts with a value that isn't null, so the test can see that a failed getRootNode
  // doesn't write to it.
  void* node = &parser;
  EXPECT_FALSE(parser.isInitialized());
  EXPECT_FALSE(parser.stringValueForXQuery("/a", text));
  EXPECT_FALSE(parser.getRootNode(node));
  EXPECT_FALSE(parser.getXMLString(text));
  EXPECT_EQ(text, "unchanged");
  EXPECT_EQ(node, &parser);
  // The query accounts for the first two lines, and each of the two other failed calls for one.
  // Asking isInitialized logs nothing.
  EXPECT_THAT(log.texts(),
              ElementsAre("XML Not initialized", "Error in stringValueForXQuery for query - /a",
                          "Error in getRootNode", "Error in getXMLString"));
}

TEST(XMLParser, RefusesWhatIsNotWellFormed) {
  const test::TemporaryFolder folder;
  for (const char* text :
       {"", "no markup", "<a>", "<a></b>", "<a/><b/>", "<a b=c/>", "<a>&x;</a>"}) {
    LogCapture log;
    XMLParser parser;
    EXPECT_FALSE(parser.initWithXMLString(text)) << text;
    EXPECT_FALSE(parser.initWithXMLPath(folder.write("bad.xml", text))) << text;
    // A text that fails logs one line, so the file that fails adds two.
    EXPECT_EQ(log.texts().size(), 3u);
    // A failed load must leave the parser empty, or this one would be refused as a second
    // document.
    EXPECT_TRUE(parser.initWithXMLString("<p:a xmlns:q='q'/>"))
        << "after a failure another may load";
  }
}

// The log would keep a part of a password that its sender forgot to escape.
TEST(XMLParser, TellsWhereATextIsWrongWithoutQuotingIt) {
  // An unknown entity, a tag that never ends and an end tag that doesn't match: in each the name
  // at fault contains "word", which an error message would naturally quote.
  for (const char* text : {"<a>pass&word;</a>", "<a>pass<word</a>", "<a>pass<word></a>"}) {
    const LogCapture log;
    XMLParser parser;
    EXPECT_FALSE(parser.initWithXMLString(text));
    ASSERT_EQ(log.texts().size(), 1u);
    EXPECT_THAT(log.texts()[0], testing::HasSubstr("in line 1")) << text;
    EXPECT_THAT(log.texts()[0], testing::Not(testing::HasSubstr("word"))) << text;
  }
}

// Callers take an element's text from its first child.
TEST(XMLParser, ACDataSectionIsTextLikeAnyOther) {
  XMLParser parser;
  // The section has to merge with the text before it. As two nodes, the first child would hold
  // just "Audio " and callers would lose the rest.
  ASSERT_TRUE(parser.initWithXMLString("<name>Audio <![CDATA[& <Video>]]></name>"));
  void* name = parser.getNodeForXQuery("/name");
  std::string markup;
  EXPECT_TRUE(parser.getNodeFirstChildString(name, markup));
  // The child is returned as markup, so "&" and "<" are escaped, although they stood bare in the
  // section.
  EXPECT_EQ(markup, "Audio &amp; &lt;Video&gt;");
  int count = 0;
  void* texts = parser.getChildrenNodeList(name, &count);
  ASSERT_EQ(count, 1);
  EXPECT_THAT(parser.getMapOfNode(parser.getNodeAtIndexFromNodeList(texts, 0)), IsEmpty());
}

TEST(XMLParser, FilesFollowTheirDeclaredEncodingAndTextsDoNot) {
  const test::TemporaryFolder folder;
  const std::string declaration = "<?xml version='1.0' encoding='ISO-8859-1'?>";
  XMLParser file, text, other;
  // E9 is "é" in ISO-8859-1, so the file reads correctly only if its declaration is followed. A
  // text in memory is taken as UTF-8 whatever it declares, even if the name of the encoding is
  // unknown.
  ASSERT_TRUE(file.initWithXMLPath(folder.write("latin.xml", declaration + "<a>\xE9</a>")));
  ASSERT_TRUE(text.initWithXMLString(declaration + "<a b='\u00E9'>\u00E9</a>"));
  ASSERT_TRUE(other.initWithXMLString("<?xml version='1.0' encoding='unheard-of'?><a>\u00E9</a>"));
  for (XMLParser* parser : {&file, &text, &other}) {
    std::string value, document;
    EXPECT_TRUE(parser->stringValueForXQuery("/a", value));
    EXPECT_EQ(value, "\u00E9");
    EXPECT_TRUE(parser->getXMLString(document));
    // What is written is UTF-8 and says so, in place of the encoding that the source declared.
    EXPECT_THAT(document, testing::HasSubstr("encoding=\"UTF-8\""));
    EXPECT_THAT(document, testing::HasSubstr("\u00E9</a>"));
  }
  // The length is given because the text contains zero bytes, at which a plain literal would end.
  const std::string utf16("\xFF\xFE<\0a\0/\0>\0", 10);
  // E9 followed by "<" isn't valid UTF-8. The second text is UTF-16 with its byte order mark,
  // which must not switch the encoding either.
  for (const std::string& wrong : {declaration + "<a>\xE9</a>", utf16}) {
    EXPECT_FALSE(XMLParser().initWithXMLString(wrong));
  }
}

// The XML library has limits for the size of a document, which depend on how it gets the text.
TEST(XMLParser, ReadsDocumentsOfAnySize) {
  const test::TemporaryFolder folder;
  std::string text = "<list>";
  while (text.size() < 11'000'000) text += "<item>short</item>";
  // After more than eleven million characters of short items comes a single longer text, so both
  // the whole and one node have some size.
  text += "<item>" + std::string(2'000, 'a') + "</item></list>";
  const std::string path = folder.write("large.xml", text);
  // Lambdas that capture nothing convert to plain function pointers, and their auto parameters
  // take the types of the member's signature.
  const struct {
    const char* name;
    bool (*load)(XMLParser& parser, const std::string& text, const std::string& path);
  } cases[] = {
      {"text", [](auto& parser, auto& text, auto&) { return parser.initWithXMLString(text); }},
      {"content", [](auto& parser, auto& text, auto&) { return parser.initWithFileContent(text); }},
      {"file", [](auto& parser, auto&, auto& path) { return parser.initWithXMLPath(path); }},
  };
  for (const auto& [name, load] : cases) {
    XMLParser parser;
    EXPECT_TRUE(load(parser, text, path)) << name;
  }
}

// What a document says survives writing and reading it, whatever the texts hold.
TEST(XMLParser, BuildsDocumentsThatReadBackTheSame) {
  const test::TemporaryFolder folder;
  // The tab matters most in the attribute: an XML reader turns a bare tab there into a space, so
  // it has to be written as a character reference.
  const std::string value = " <&>\"' \u00FC\t";
  XMLParser built;
  void *root = nullptr, *row = nullptr;
  ASSERT_TRUE(built.initWithXMLString("<rows/>"));
  ASSERT_TRUE(built.getRootNode(root));
  // The empty value gives a row without text, and its handle comes back in the last argument for
  // the calls that follow.
  ASSERT_TRUE(built.addChildToNode("row", "", root, row));
  EXPECT_TRUE(built.addAttributeToNode(row, "name", "first"));
  // Setting the same name again replaces the value. Two attributes of one name would not be
  // well-formed, and the file couldn't be read back.
  EXPECT_TRUE(built.addAttributeToNode(row, "name", value));
  // Each entry becomes a child element. XML can't hold the character 01, not even escaped, so it
  // is dropped and "1" is read back.
  EXPECT_TRUE(built.addMapToNode(row, {{"b", value}, {"a", "1\x01"}}));
  EXPECT_FALSE(built.addMapToNode(row, {}));
  // None of these may leave anything behind in the row, which the count of two children at the end
  // confirms.
  for (const char* noName : {"", "no name", "no\xffname"}) {
    EXPECT_FALSE(built.addChildToNode(noName, "x", row)) << noName;
    EXPECT_FALSE(built.addAttributeToNode(row, noName, "x")) << noName;
  }
  EXPECT_FALSE(built.addChildToNode("a", "x", nullptr));

  EXPECT_FALSE(built.writeXMLToFilePathInUTF8(""));
  // The folder "missing" doesn't exist, and writing doesn't create it.
  EXPECT_FALSE(built.writeXMLToFilePathInUTF8(folder / "missing/rows.xml"));
  EXPECT_TRUE(built.writeXMLToFilePathInUTF8(folder / "rows.xml"));
  XMLParser read;
  ASSERT_TRUE(read.initWithXMLPath(folder / "rows.xml"));
  void* readRow = read.getNodeForXQuery("/rows/row");
  EXPECT_THAT(read.getAttrsMapOfNode(readRow), ElementsAre(Pair("name", value)));
  EXPECT_THAT(read.getMapFromNode(readRow), ElementsAre(Pair("a", "1"), Pair("b", value)));
  int count = 0;
  read.getChildrenNodeList(readRow, &count);
  EXPECT_EQ(count, 2);
}

// Callers tell an empty element by the child that it lacks.
TEST(XMLParser, AnEmptyValueMakesNoText) {
  XMLParser parser;
  // The second value isn't empty at first but becomes so when its forbidden character is dropped,
  // so the test for emptiness must come after that. Neither pass loads a document, so a node can
  // be made without one.
  for (const char* value : {"", "\x01"}) {
    void* node = nullptr;
    ASSERT_TRUE(parser.createNodeWithNameAndValue("a", value, node));
    int count = -1;
    parser.getChildrenNodeList(node, &count);
    EXPECT_EQ(count, 0);
  }
}

// The address sanitizer watches who frees what.
TEST(XMLParser, NodesMoveBetweenParsersThatEndInAnyOrder) {
  // Moved nodes must belong to the target alone. In one order they have to outlive the source; in
  // the other the source must not touch what went away with the target.
  for (const bool sourceEndsFirst : {true, false}) {
    auto source = std::make_unique<XMLParser>();
    auto target = std::make_unique<XMLParser>();
    ASSERT_TRUE(
        source->initWithXMLString("<list xmlns:n='n'><n:item>1</n:item><item>2</item></list>"));
    ASSERT_TRUE(target->initWithXMLString("<all><old/></all>"));
    void *all = nullptr, *list = nullptr, *loose = nullptr;
    ASSERT_TRUE(target->getRootNode(all));
    ASSERT_TRUE(source->getRootNode(list));
    EXPECT_TRUE(source->createNodeWithNameAndValue("made", "3", loose));
    // The path without a prefix finds only the second item, since "n:item" lies in a namespace.
    // This item leaves the list before the list itself moves, hence its place before it in the
    // expected markup.
    EXPECT_TRUE(target->addChildToNode(source->getNodeForXQuery("/list/item"), all));
    EXPECT_TRUE(target->addChildToNode(list, all));
    // The list is part of the target by now, and the node was never in any document before.
    EXPECT_TRUE(target->addChildToNode(loose, list));
    // Accepting this would close the tree to a ring, and a walk through it would never end.
    EXPECT_FALSE(target->addChildToNode(all, list)) << "a node can't stand below itself";

    const std::string expected =
        "<all><old/><item>2</item><list "
        "xmlns:n=\"n\"><n:item>1</n:item><made>3</made></list></all>";
    std::string markup;
    if (sourceEndsFirst) {
      source.reset();
      // The list must have brought its namespace declaration along, or the prefix would point into
      // the ended source.
      EXPECT_TRUE(target->getXMLStringOfNode(all, markup));
      EXPECT_EQ(markup, expected);
    } else {
      target.reset();
      // The source has given away its root element, so it finds nothing, and it must not look at
      // nodes that ended with the target.
      EXPECT_FALSE(source->nodeExistsXQuery("/list"));
    }
  }
}

// A short document must not become gigabytes of text.
TEST(XMLParser, RefusesADocumentThatDeclaresEntities) {
  std::string references;
  // A thousand references to an entity of a million characters would expand a document of about
  // one megabyte to a billion characters.
  for (int i = 0; i < 1000; ++i) references += "&e;";
  EXPECT_FALSE(XMLParser().initWithXMLString(
      "<!DOCTYPE a [<!ENTITY e '" + std::string(1000000, 'x') + "'>]><a>" + references + "</a>"));
  XMLParser plain;
  std::string value;
  // A DOCTYPE alone is no reason to refuse. The file it names isn't needed, and the entities built
  // into XML, such as "&amp;", still work.
  EXPECT_TRUE(plain.initWithXMLString("<!DOCTYPE a SYSTEM 'a.dtd'><a>1 &amp; 2</a>"));
  EXPECT_TRUE(plain.stringValueForXQuery("/a", value));
  EXPECT_EQ(value, "1 & 2");
}

}  // namespace
}  // namespace YELMUtils
