/*
 * Checks how a channel of the catalogue becomes a channelSpecificInfo, and how the texts inside
 * its custom entries are read. One test goes through the panel and looks at the session; the
 * others call the readers directly on small markup. The dialog readers fill a structure that
 * already has values: what a text lacks, or a text that can't be parsed, leaves them as they are.
 */
#include "catalog/CatalogueXml.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/catalog/Catalogue.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

channelSpecificInfo channelOf(const std::string& markup) {
  YELMUtils::XMLParser document;
  // An EXPECT, since ASSERT can't be used in a function that returns a value.
  EXPECT_TRUE(document.initWithXMLString(markup));
  // The root element itself is taken as the channel, so the markup here has no channels element
  // around it.
  return readChannel(YELMUtils::XmlNode(document));
}

TEST(CatalogueXml, ReadsAllOfAChannel) {
  test::PanelState panel;
  test::readCatalogue(panel, test::kFullCatalogue);
  const channelSpecificInfo& channel = panel.session.catalogueChannels.at("qzm");
  EXPECT_EQ(channel.channelName, "qzm");
  EXPECT_EQ(channel.secureCdn, "https://cdn.test");
  EXPECT_EQ(channel.nonSecureCdn, "http://cdn.test");
  EXPECT_EQ(channel.latestVersionGroup, "2015");
  EXPECT_EQ(channel.fullAppUpdateDialogData.dialogTitle, "Update?");
  EXPECT_THAT(channel.fullAppUpdateDialogData.dialogMessages,
              ElementsAre(Pair("en_US", "A new {0}")));
  EXPECT_THAT(channel.fullAppUpdateDialogData.learnMoreLinks,
              ElementsAre(Pair("en_US", "https://more.test/en")));
  EXPECT_FALSE(channel.currentVersionDialogData.showDialog);
  ASSERT_EQ(channel.currentVersionDialogData.options.size(), 1u);
  EXPECT_EQ(channel.currentVersionDialogData.options[0].name, "removeOld");
  EXPECT_FALSE(channel.currentVersionDialogData.options[0].show);
  // Sorted by locale and then by category, so German comes first although the document has French
  // first.
  EXPECT_THAT(channel.categoryLocalizedNames,
              ElementsAre(Pair(Pair("de_DE", "Photos"), "Fotos"),
                          Pair(Pair("fr_FR", "Photos"), "Photos & images")));
  EXPECT_THAT(channel.categoryFilterOrder, ElementsAre(Pair("Photos", "1"), Pair("Web", "2")));
}

TEST(CatalogueXml, AChannelNeedsNoCustomData) {
  const channelSpecificInfo channel = channelOf("<channel/>");
  EXPECT_EQ(channel.fullAppUpdateDialogData.doNotShow, "");
  EXPECT_EQ(channel.fullAppUpdateDialogData.useCurrentVersionUpdateDialogData, "");
  EXPECT_TRUE(channel.currentVersionDialogData.showDialog);
  EXPECT_THAT(channel.currentVersionDialogData.options, IsEmpty());
  EXPECT_THAT(channel.categoryFilterOrder, IsEmpty());
}

// Only products have these settings: in a channel's documents they don't count.
TEST(CatalogueXml, AChannelHasOnlyTheDialogsDefaults) {
  const channelSpecificInfo channel = channelOf(
      "<channel>" +
      test::customData({{"FullAppUpdateDialogData", "<d><doNotShow>true</doNotShow></d>"},
                        {"CurrentVersionUpdateDialogData",
                         "<d><titleoverride><enabled>true</enabled></titleoverride></d>"}}) +
      "</channel>");
  EXPECT_EQ(channel.fullAppUpdateDialogData.doNotShow, "");
  EXPECT_FALSE(channel.currentVersionDialogData.isTitleOverrideEnabled);
}

TEST(CatalogueXml, LaterEntriesAddToEarlierOnes) {
  const auto categories = [](const std::string& xml) {
    std::string text;
    StringUtils::EncodeDataInBase64(xml.c_str(), static_cast<int>(xml.size()), text);
    return text;
  };
  const std::string dialog = "CurrentVersionUpdateDialogData";
  const auto option = [](const std::string& name) {
    return "<d><options><option><name>" + name + "</name></option></options></d>";
  };
  const channelSpecificInfo channel = channelOf(
      "<channel>" +
      test::customData(
          {{"product-categories", categories("<categories><category name='A' filterOrder='1'>"
                                             "<localizedName locale='de_DE'>X</localizedName>"
                                             "<localizedName locale=''>Y</localizedName>"
                                             "<localizedName locale='fr_FR'/></category>"
                                             "<category filterOrder='5'><localizedName "
                                             "locale='de_DE'>Z</localizedName></category>"
                                             "</categories>")},
           {"product-categories", "no Base64 &"},
           {"product-categories", categories("<categories><category name='A'/></categories>")},
           {dialog, option("first")},
           {dialog, "<d><options>"},
           {dialog, option("")},
           {dialog, option("second")}}) +
      "</channel>");
  // The category without a name counts under the empty name, with its 5. The last document names A
  // again without a filterOrder, which replaces the 1 with an empty text. The entry that isn't
  // Base64 changes nothing and doesn't stop the one after it.
  EXPECT_THAT(channel.categoryFilterOrder, ElementsAre(Pair("", "5"), Pair("A", "")));
  // X stays although the last document has no localized names for A. Y has no locale, the French
  // name has no text and Z belongs to a category without a name, so none of them gets in.
  EXPECT_THAT(channel.categoryLocalizedNames, ElementsAre(Pair(Pair("de_DE", "A"), "X")));
  // The options of two documents are joined in order; the document that breaks off and the option
  // without a name add nothing.
  EXPECT_THAT(channel.currentVersionDialogData.options,
              ElementsAre(testing::Field(&CurrentVersionDialogOption::name, "first"),
                          testing::Field(&CurrentVersionDialogOption::name, "second")));
}

TEST(CatalogueXml, ShowsADialogUnlessTheTextIsFalse) {
  const struct {
    const char* document;
    bool isShown;
    bool isOverridden;
  } cases[] = {
      {"<d><showDialog>false</showDialog></d>", false, false},
      {"<d><showDialog>False</showDialog></d>", true, false},
      {"<d><titleoverride><enabled>true</enabled></titleoverride></d>", true, true},
      {"<d><titleoverride><enabled>True</enabled><type><name>N</name></type></titleoverride></d>",
       true, false},
      {"<d><showDialog>false</showDialog>", true, false},
      {"", true, false},
  };
  for (const auto& [document, isShown, isOverridden] : cases) {
    // New in each case, so that a text which can't be read shows the defaults: shown, and no
    // override.
    CurrentVersionDialogData data;
    readCurrentVersionDialog(document, data);
    EXPECT_EQ(data.showDialog, isShown) << document;
    EXPECT_EQ(data.isTitleOverrideEnabled, isOverridden) << document;
    // Also for the case that names a type N: its enabled is True and not true, so the override is
    // off and the type isn't read.
    EXPECT_EQ(data.titleOverrideTypeName, "") << document;
  }
}

TEST(CatalogueXml, ALaterTextOfALocaleReplacesOnlyWhatItHas) {
  FullAppUpdateDialogData data{"false", "false", {}, {}, {}};
  readFullAppUpdateDialog(
      "<FullAppUpdateDialogData>"
      "<dialog-data locale='en_US'><dialog-message>1</dialog-message>"
      "<learnmore-link>2</learnmore-link></dialog-data>"
      "<dialog-data><dialog-message>3</dialog-message></dialog-data>"
      "<dialog-data locale='en_US'><dialog-message>4</dialog-message></dialog-data>"
      "<dialog-data locale='de_DE'><learnmore-link>5</learnmore-link></dialog-data>"
      "</FullAppUpdateDialogData>",
      data);
  // The 3 has no locale and is dropped, and de_DE has no message, so it gets no entry here. Among
  // the links the 2 stays, since the second en_US text has none to replace it.
  EXPECT_THAT(data.dialogMessages, ElementsAre(Pair("en_US", "4")));
  EXPECT_THAT(data.learnMoreLinks, ElementsAre(Pair("de_DE", "5"), Pair("en_US", "2")));
  EXPECT_EQ(data.doNotShow, "false");
}

TEST(CatalogueXml, SplitsARangeOfVersions) {
  // The text is cut at the first hyphen, and what follows a second one is dropped: "1-2-3" gives 1
  // and 2. Without a hyphen the text is the upper end, and the lower one becomes empty.
  const struct {
    const char* text;
    const char* from;
    const char* to;
  } cases[] = {{"12.0-13.5", "12.0", "13.5"}, {"-13.5", "", "13.5"}, {"13.5", "", "13.5"},
               {"12.0-", "12.0", ""},         {"1-2-3", "1", "2"},   {"", "old", "old"}};
  for (const auto& [text, from, to] : cases) {
    // Filled beforehand, so that a half set to empty differs from one left alone: "-13.5" clears
    // the first, while an empty text changes neither.
    std::pair<std::string, std::string> range{"old", "old"};
    splitVersionRange(text, range);
    EXPECT_THAT(range, Pair(from, to)) << text;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
