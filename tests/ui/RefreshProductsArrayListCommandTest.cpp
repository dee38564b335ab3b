/*
 * Fills a panel with rows, sends the refresh command and compares the XML that the panel's manager
 * is given as productsAppListChanged. Requests go through refresh, which part and contexts call to
 * pick one element or the contexts of the rows, so each call of these helpers builds and sends a
 * new list. A request is either for the whole list or a partial one, and several tests run both to
 * show where they agree. State kept between lists, such as whether the version filter was already
 * sent or what was offered as a previous version, is tested by sending more than one.
 */
#include "ui/RefreshProductsArrayListCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "catalog/CatalogueXml.h"
#include "core/base/NotificationBodies.h"
#include "tests/catalog/Catalogue.h"
#include "tests/catalog/Rows.h"
#include "tests/support/Features.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using YELMUtils::XmlNode;

// The brackets in the title are empty because no channel names a latest version group;
// OffersToUpdateAllCurrentVersions sets one and gets (2015).
constexpr char kNoUpdateAll[] =
    "<updateAllRow><isVisible>false</isVisible>"
    "<titleText>Update all my apps to QZ ()</titleText><buttonText>Update All</buttonText>"
    "<linkText>Learn More About Updating</linkText>"
    "<buttonMessage>updateAllQZ2015ButtonClicked</buttonMessage>"
    "<linkMessage>updateAllQZ2015LearnMoreClicked</linkMessage></updateAllRow>";

class ProductListTest : public testing::Test {
 protected:
  ProductListTest() {
    FacadeWrapper::getInstance()->registerCommand("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND", &command);
    // Gives each literal the text after its first equals sign. Without one, find answers npos, and
    // npos + 1 wraps to 0, so the whole literal stays: that is why the media banner's text below
    // begins with $$$.
    panel.manager.texts.fill(
        [](const std::string& literal) { return literal.substr(literal.find('=') + 1); });
  }

  // The traits are words such as install, busy or old, and without them the row counts as
  // installed. The row belongs to the panel, so the reference is good until the product data is
  // reset.
  ProductSessionData& add(const std::string& sapCode, const std::string& version,
                          const std::string& traits = "",
                          DeploymentType packageType = DeploymentType::ZORB) {
    return *test::addListedRow(panel, sapCode, version, traits, packageType);
  }

  // Builds the list and answers what was sent, empty when nothing was.
  std::string refresh(const ProductListRefreshBody* body = nullptr) {
    // Changes of earlier lists are dropped, so that an empty collection afterwards means that this
    // command sent nothing. A command without a body asks for the whole list.
    panel.manager.propertyChanges.clear();
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND,
           body);
    if (panel.manager.propertyChanges.empty()) return "";
    // A refresh may publish one change at most, and that has to be the list.
    EXPECT_THAT(panel.manager.propertyChanges,
                ElementsAre(Pair("productsAppListChanged", testing::_)));
    return markup(panel.manager.propertyChanges[0].second);
  }

  // One element of the list.
  std::string part(const std::string& name, const ProductListRefreshBody* body = nullptr) {
    YELMUtils::XMLParser list;
    std::string text;
    // Fails when no list was sent, as an empty text is no document. A test that expects silence
    // has to use refresh instead.
    EXPECT_TRUE(list.initWithXMLString(refresh(body)));
    EXPECT_TRUE(list.getXMLStringOfNode(XmlNode(list).child(name).handle(), text));
    return text;
  }

  // The rows by their context, in order.
  std::vector<std::string> contexts(const ProductListRefreshBody* body = nullptr) {
    YELMUtils::XMLParser list;
    EXPECT_TRUE(list.initWithXMLString(refresh(body)));
    std::vector<std::string> contexts;
    for (const XmlNode object : XmlNode(list).child("objects").children("object")) {
      contexts.push_back(object.child("context").text());
    }
    return contexts;
  }

  const ProductListRefreshBody full;
  // With both flags off the list is a partial one, marked by UpdateProducts in place of
  // RefreshAll.
  const ProductListRefreshBody partial{false, false};
  test::Panel panel;
  RefreshProductsArrayListCommand command;
};

TEST_F(ProductListTest, HasThePanelAroundItsRows) {
  add("DRAW", "15.0").baseProduct->categories = {{"20", "Web"}};
  add("NOTE", "2.0", "install").setCurrentProdViewMode(ProductViewMode::INSTALL);
  channelSpecificInfo& channel = panel.session.catalogueChannels["qzm"];
  channel.categoryFilterOrder = {{"Web", "2"}};
  channel.categoryLocalizedNames = {{{"en_US", "Web"}, "The web"}};
  const std::string begin = "<productsInfo><databaseInfo/>";
  // This part is the same for whole and partial lists here, since neither row is busy. NOTE is
  // only installable, so it is listed under newapp but adds nothing to the installed count, which
  // is 1 for DRAW.
  const std::string rest =
      "<bannerInfo><isVisible>false</isVisible></bannerInfo>"
      "<categoriesInfo><category name=\"Web\" filterOrder=\"2\">The web</category></categoriesInfo>"
      "<subsectionInstalledCount><current-version>1</current-version><newapp>0</newapp>"
      "</subsectionInstalledCount><objects>"
      "<object><context>DRAW_15.0</context><section>current-version</section>"
      "<subSection>installed</subSection><productName>DRAW 15.0</productName>"
      "<productVersion>15.0</productVersion><productIconPath/><sortorder>0</sortorder>"
      "<buildType>ZORB</buildType>"
      "<categories><category sortOrder=\"20\">Web</category></categories><mode>uptodate</mode>"
      "<manageoptions>Uninstall{|}1</manageoptions>"
      "<uninstallFeatureDisabled>False</uninstallFeatureDisabled></object>"
      "<object><context>NOTE_2.0</context><section>newapp</section><subSection/>"
      "<productName>NOTE 2.0</productName><productVersion>2.0</productVersion><productIconPath/>"
      "<sortorder>0</sortorder><buildType>ZORB</buildType><categories/><mode>install</mode></"
      "object>"
      "</objects>" +
      std::string(kNoUpdateAll) +
      "<processingSections><section><sub_section_name>updates</sub_section_name>"
      "<section_name>current-version</section_name><enable>false</enable></section>"
      "<section><sub_section_name>updates</sub_section_name>"
      "<section_name>previous-version</section_name><enable>false</enable></section>"
      "</processingSections></productsInfo>";
  // Sent with the first list alone; isShowFilterVersionSent keeps it out of later ones. Resetting
  // that flag brings it back exactly once, and a partial list can carry it too.
  const std::string once = "<showFilterVersion/>";
  const std::string all = "<actionDetails><RefreshAll/></actionDetails>";
  const std::string some = "<actionDetails><UpdateProducts/></actionDetails>";
  EXPECT_EQ(refresh(), begin + once + all + rest);
  EXPECT_EQ(refresh(), begin + all + rest);
  EXPECT_EQ(refresh(&partial), begin + some + rest);
  panel.data.isShowFilterVersionSent = false;
  EXPECT_EQ(refresh(&partial), begin + once + some + rest) << "after a sign-in";
  EXPECT_EQ(refresh(), begin + all + rest);
}

TEST_F(ProductListTest, APartialOneLeavesOutBusyRows) {
  add("DRAW", "15.0");
  add("FILM", "3.0", "busy");
  add("FONT", "1.0", "old busy");
  add("NOTE", "2.0", "viewless");
  add("PLAN", "1.0", "install");
  // NOTE has no view and is missing from both lists. The busy FILM comes first in the whole list
  // although DRAW was added before it, and the partial list drops FILM and FONT.
  EXPECT_THAT(contexts(), ElementsAre("FILM_3.0", "DRAW_15.0", "PLAN_1.0", "FONT_1.0"));
  EXPECT_THAT(contexts(&partial), ElementsAre("DRAW_15.0", "PLAN_1.0"));
  for (const ProductListRefreshBody* body : {&full, &partial}) {
    // Busy rows don't count as installed, even in the whole list, so DRAW alone makes up the 1.
    // The entry for previous-version is there with 0 because of FONT, also in the partial list
    // that leaves FONT out.
    EXPECT_EQ(part("subsectionInstalledCount", body),
              "<subsectionInstalledCount><current-version>1</current-version><newapp>0</newapp>"
              "<previous-version>0</previous-version></subsectionInstalledCount>");
  }
}

TEST_F(ProductListTest, RenewsTheDesktopsNotificationsFirst) {
  // Covers both requests: the whole one sends the two desktop commands even though no list
  // follows, the partial one sends neither.
  const test::SentNotifications sent;
  EXPECT_EQ(refresh(), "") << "there is no product";
  refresh(&partial);
  EXPECT_THAT(sent.names(), ElementsAre("REFRESH_PRODUCTS_ARRAY_LIST_COMMAND",
                                        "SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND",
                                        "SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND",
                                        "REFRESH_PRODUCTS_ARRAY_LIST_COMMAND"));
}

TEST_F(ProductListTest, IsEmptyOnceItIsKnownThatThereIsNoProduct) {
  panel.data.showUnapplicableBanner = true;
  // Needed for the banner at the end, because a preference that was never loaded counts as closed.
  panel.session.globalPreference.setDefaults();
  // While products are still being fetched, an empty panel says nothing yet and no list is sent.
  // Once the state shows the products, the same emptiness is a result and goes out as a list
  // without rows, but with its banner.
  panel.session.currentGlobalState = GlobalSessionProxy::FETCH_ALL_PRODUCTS_INFORMATION_STATE;
  EXPECT_EQ(refresh(), "");
  panel.session.currentGlobalState = GlobalSessionProxy::SHOW_ALL_PRODUCTS_INFO_STATE;
  EXPECT_THAT(contexts(), testing::IsEmpty());
  EXPECT_THAT(part("bannerInfo"), testing::HasSubstr("currentVersionUnApplicableBanner"));
}

TEST_F(ProductListTest, NamesTheCategoriesOfTheFirstChannel) {
  add("DRAW", "15.0");
  EXPECT_EQ(part("categoriesInfo"), "<categoriesInfo/>");
  // This channel is added before qzm and yet not used, so the order of adding doesn't decide which
  // one is first.
  panel.session.catalogueChannels["sti"].categoryFilterOrder = {{"Other", "1"}};
  channelSpecificInfo& channel = panel.session.catalogueChannels["qzm"];
  // One category per gap: an empty name gives neither a name nor a text, and an empty order gives
  // no filterOrder. For the locale de_DE, Photo has its own text Fotos, Film falls back to the
  // English one, and Web, known only in French, gets none.
  channel.categoryFilterOrder = {{"", "4"}, {"Film", "3"}, {"Photo", "1"}, {"Web", ""}};
  channel.categoryLocalizedNames = {{{"en_US", "Film"}, "Films"},
                                    {{"en_US", "Photo"}, "Photos"},
                                    {{"de_DE", "Photo"}, "Fotos"},
                                    {{"fr_FR", "Web"}, "Toile"}};
  panel.session.setCurrentOSLocale("de_DE");
  EXPECT_EQ(part("categoriesInfo"),
            "<categoriesInfo><category filterOrder=\"4\"/>"
            "<category name=\"Film\" filterOrder=\"3\">Films</category>"
            "<category name=\"Photo\" filterOrder=\"1\">Fotos</category>"
            "<category name=\"Web\"/></categoriesInfo>");
}

// The user interface compares the two texts.
TEST_F(ProductListTest, SpellsACategoryAsItsRowsDo) {
  // The channel carries its categories as Base64 of an XML text, while the product has them as
  // plain elements. Both ways have to end in the same Photo & film, with the escape undone exactly
  // once.
  const std::string names = "<categories><category name='Photo &amp; film'/></categories>";
  std::string categories;
  StringUtils::EncodeDataInBase64(names.c_str(), static_cast<int>(names.size()), categories);
  test::readCatalogue(
      panel, "<channel name=\"qzm\">" + test::customData({{"product-categories", categories}}) +
                 "<products>" +
                 test::product("DRAW", "15.0", {}, "",
                               "<categories><category>Photo &amp; film</category></categories>") +
                 "</products></channel>");
  ProductSessionData& row = *productsContainer().findRow({"DRAW", "15.0"});
  // The row comes from the catalogue and not from add, so it is made installable here and given a
  // view; a row without one isn't listed.
  row.productMode = ProductMode::INSTALL;
  row.setCurrentProdViewMode(ProductViewMode::INSTALL);
  YELMUtils::XMLParser list;
  ASSERT_TRUE(list.initWithXMLString(refresh()));
  const XmlNode root(list);
  EXPECT_EQ(root.child("categoriesInfo").child("category").attribute("name"), "Photo & film");
  EXPECT_EQ(root.child("objects").descendant("category").text(), "Photo & film");
}

TEST_F(ProductListTest, ShowsTheFirstBannerThatApplies) {
  add("DRAW", "15.0");
  // The candidates follow in their order of precedence: the system's message, the media service,
  // the 2016 release and the 2015 release.
  const std::string unapplicable =
      "<isVisible>true</isVisible><bannerStyle>currentVersionUnApplicableBanner</bannerStyle>"
      "<bodyText>Lumora (2015) requires Mac OS X 10.9 or higher. Please update your operating "
      "system before installing the 2015 release of the Lumora applications.</bodyText>"
      "<link>Learn More</link>"
      "<bannerStyleLinkMessage>currentVersionUnApplicableBannerClicked</bannerStyleLinkMessage>"
      "<bannerCancelClickMessage>currentVersionUnApplicableBannerCancelClicked"
      "</bannerCancelClickMessage>";
  const std::string media =
      "<isVisible>true</isVisible><bannerStyle>Fotara</bannerStyle>"
      "<headerText>Velto Fotara</headerText>"
      "<bodyText>$$$/VORQ/AppsPanel/FotaraBanner/BodyText</bodyText>"
      "<bannerSearchTriggered>fotaraPanelSearchTriggered</bannerSearchTriggered>";
  // Both releases send the same messages, so whoever handles a click has to find out from the
  // panel's data which banner was meant.
  const std::string releaseEvents =
      "<link>See what's new</link>"
      "<bannerStyleLinkMessage>QZ2015_1_BannerClicked</bannerStyleLinkMessage>"
      "<bannerCancelClickMessage>QZ2015_1_BannerCancelClicked</bannerCancelClickMessage>";
  const std::string release2016 =
      "<isVisible>true</isVisible><bannerStyle>QZ2016</bannerStyle>"
      "<headerText>We've got something new for you.</headerText>"
      "<bodyText>The latest release of Lumora is here. Update your apps to get all the new "
      "features.</bodyText>" +
      releaseEvents;
  const std::string release2015 =
      "<isVisible>true</isVisible><bannerStyle>QZ2015_1</bannerStyle>"
      "<headerText>The latest release of Lumora is here.</headerText>"
      "<bodyText>Update your apps below. Now integrated with Velto Fotara</bodyText>" +
      releaseEvents;
  const std::string none = "<isVisible>false</isVisible>";

  // Wanted and closed: U for the system's, M for the media service's, 6 and 5 for the releases'.
  const struct {
    const char* wanted;
    const char* closed;
    // An empty text stands for an empty bannerInfo element, which differs from a banner marked
    // invisible. It is what closing the system's message leaves: the media banner doesn't move up,
    // although it is wanted. A closed 2016 banner, in contrast, gives way to the 2015 one. The
    // media banner has no closing preference and shows even with U, 6 and 5 closed.
    const std::string& banner;
  } cases[] = {
      {"", "", none},        {"UM65", "", unapplicable}, {"UM65", "U", ""},
      {"M65", "U65", media}, {"65", "", release2016},    {"65", "6", release2015},
      {"6", "6", none},      {"65", "65", none},         {"5", "U6", release2015},
  };
  const auto has = [](const char* letters, char letter) {
    return std::string(letters).find(letter) != std::string::npos;
  };
  GlobalPreference& preferences = panel.session.globalPreference;
  // A preference that was never loaded counts as closed, too.
  for (const char* closedValue : {"1", ""}) {
    for (const auto& [wanted, closed, banner] : cases) {
      SCOPED_TRACE(std::string(wanted) + " without " + closed);
      panel.data.showUnapplicableBanner = has(wanted, 'U');
      panel.data.showFotaraBanner = has(wanted, 'M');
      panel.data.showAppsBanner2016 = has(wanted, '6');
      panel.data.showAppsBanner2015_1 = has(wanted, '5');
      // Only 0 means that a banner is still open; the outer loop tries both 1 and the empty text
      // as closed.
      const auto value = [&](char letter) { return has(closed, letter) ? closedValue : "0"; };
      preferences.wasCurVersionUnApplicableBannerCancelClicked.set(value('U'));
      preferences.wasQZ2016BannerCancelClicked.set(value('6'));
      preferences.wasQZ2015_1_BannerCancelClicked.set(value('5'));
      EXPECT_EQ(part("bannerInfo"),
                banner.empty() ? "<bannerInfo/>" : "<bannerInfo>" + banner + "</bannerInfo>");
    }
  }
}

TEST_F(ProductListTest, OffersToUpdateAllCurrentVersions) {
  panel.session.catalogueChannels["qzm"].latestVersionGroup = "2015";
  add("DRAW", "15.0");
  // DRAW stays up to date throughout, so the row for updating everything depends on FILM alone.
  // The reference stays good because this test never resets the products.
  ProductSessionData& film = add("FILM", "3.0");
  // All four conditions have to hold: the feature is ON, the hidden flag is exactly 0, and FILM
  // has an update and is in the current version group. Each later row breaks one of them, and an
  // empty flag counts as hidden.
  const struct {
    const char* feature;
    const char* hidden;
    ProductMode mode;
    bool isCurrent;
    const char* isVisible;
  } cases[] = {
      {"ON", "0", ProductMode::UPDATE, true, "true"},
      {"ON", "0", ProductMode::INSTALLED, true, "false"},
      {"ON", "0", ProductMode::UPDATE, false, "false"},
      {"ON", "1", ProductMode::UPDATE, true, "false"},
      {"ON", "", ProductMode::UPDATE, true, "false"},
      {"OFF", "0", ProductMode::UPDATE, true, "false"},
  };
  for (const auto& [feature, hidden, mode, isCurrent, isVisible] : cases) {
    test::setFeatures(panel.data, {{"dxv.v1.apps.showUpdateAllBanner", feature}});
    panel.session.globalPreference.wasUpdateAllHidden.set(hidden);
    film.productMode = mode;
    film.baseProduct->isInCurrentVersionGroup = isCurrent;
    // The title with its 2015 is expected in the invisible row as well, so only the visibility
    // changes.
    EXPECT_THAT(part("updateAllRow"),
                HasSubstr("<isVisible>" + std::string(isVisible) +
                          "</isVisible><titleText>Update all my apps to QZ (2015)</titleText>"))
        << feature << ", hidden " << hidden << ", mode " << static_cast<int>(mode) << ", current "
        << isCurrent;
  }
}

TEST_F(ProductListTest, TellsWhichSectionsAreUpdatedAsAWhole) {
  add("DRAW", "15.0");
  panel.allSessions.setCurrentVersionUpdateAllSessionActive(true);
  const std::string first = part("processingSections");
  EXPECT_THAT(first, HasSubstr("current-version</section_name><enable>true<"));
  EXPECT_THAT(first, HasSubstr("previous-version</section_name><enable>false<"));
  // Taken back before the other one is set, so that the second list shows the two sections
  // independent of each other.
  panel.allSessions.setCurrentVersionUpdateAllSessionActive(false);
  panel.allSessions.setPreviousVersionUpdateAllSessionActive(true);
  const std::string second = part("processingSections");
  EXPECT_THAT(second, HasSubstr("current-version</section_name><enable>false<"));
  EXPECT_THAT(second, HasSubstr("previous-version</section_name><enable>true<"));
}

TEST_F(ProductListTest, OffersOlderVersionsInOneRow) {
  add("DRAW", "15.0");
  // Chosen so that numbers and letters disagree: as numbers 10.0 is the highest, as text 9.0 would
  // be. The shared row has to take its version and its icon from 10.0.
  for (const char* version : {"9.0", "10.0"}) {
    BaseProduct& product = *add("DRAW", version, "install").baseProduct;
    product.family = "Drawing";
    product.iconPath = std::string("/") + version + ".png";
    product.productInfoPage = "/info";
    product.sortIndex = "7";
  }
  const auto row = [&] {
    const std::string objects = part("objects");
    // The shared row comes after that of DRAW 15.0, so the last object is the one wanted. The cut
    // runs to the end of the element, which is why the expected end includes the closing of the
    // whole list.
    return objects.substr(objects.rfind("<object>"));
  };
  const std::string begin =
      "<object><context>DRAW</context><section>newapp</section><productName>Drawing</productName>";
  const std::string middle =
      "<productVersion>10.0</productVersion><productIconPath>/10.0.png</productIconPath>"
      "<productLinkText>MoreInformation</productLinkText><productLinkURL>/info</productLinkURL>"
      "<sortorder>7</sortorder>"
      "<categories><category sortOrder=\"7\">PreviousVersion</category></categories>"
      "<mode>install</mode><previousVersionsLabel>";
  const std::string end =
      "</previousVersionsLabel>"
      "<previousVersionsContext>DRAW_10.0{|}DRAW_9.0{|}</previousVersionsContext></object>"
      "</objects>";
  // Each version gives its branding name, a separator and its number, with another separator
  // between versions. Without branding names the label thus begins with a separator and has two in
  // a row before 9.0; the name Draw set below fills just the first gap.
  EXPECT_EQ(row(), begin + middle + "{|}10.0{|}{|}9.0" + end);
  BaseProduct& highest = *productsContainer().findRow({"DRAW", "10.0"})->baseProduct;
  // Set only on the highest version, from which the subheading is taken; 9.0 keeps an empty name
  // in the label.
  highest.familySubHeading = "2014";
  highest.customData["branding_name"] = {"Draw"};
  EXPECT_EQ(row(), begin + "<subheading>2014</subheading>" + middle + "Draw{|}10.0{|}{|}9.0" + end);
}

TEST_F(ProductListTest, OffersAnOlderVersionUnlessAnotherBlocksIt) {
  using enum DeploymentType;
  // 2.0 is the latest version; 1.0 is of the newer technology, which blocks nothing.
  const struct {
    // An installed latest version blocks the older one if it is of the type ZORB and upgrades, or
    // if it is an MSI or Apple package even without that trait. A busy one blocks as if it were
    // installed, but one that is merely installable doesn't. ZV_PACKAGE blocks nothing even when
    // it upgrades.
    DeploymentType latestType;
    const char* latest;
    // With a latest version that doesn't block, the older one has to qualify by itself: busy,
    // hidden, internal, external, inapplicable or languageless rows are not offered, nor is an
    // installed one unless it is patched.
    const char* older;
    // Highest version first. The latest version joins the offer itself when it isn't new.
    std::vector<const char*> offered;
  } cases[] = {
      {ZORB, "install", "install", {"1.0"}},
      {ZORB, "install notNew", "install", {"2.0", "1.0"}},
      {ZORB, "install", "installed", {}},
      {ZORB, "install", "installed patched", {"1.0"}},
      {ZORB, "install", "install busy", {}},
      {ZORB, "install", "install hidden", {}},
      {ZORB, "install", "install notPrevious", {}},
      {ZORB, "install", "install internal", {}},
      {ZORB, "install", "install external", {}},
      {ZORB, "install", "inapplicable", {}},
      {ZORB, "install", "install languageless", {}},

      {ZORB, "installed", "install", {"1.0"}},
      {ZORB, "installed upgrades", "install", {}},
      {ZORB, "install busy upgrades", "install", {}},
      {ZORB, "install upgrades", "install", {"1.0"}},
      {ZV_PACKAGE, "installed upgrades", "install", {"1.0"}},
      {MSI_PACKAGE, "install", "install", {"1.0"}},
      {MSI_PACKAGE, "installed", "install", {}},
      {APPLE_PACKAGE, "installed", "install", {}},
      {APPLICATION, "install busy", "install", {}},
      {ZORB, "inapplicable languageless", "install", {}},
  };
  for (const auto& [latestType, latest, older, offered] : cases) {
    for (const ProductListRefreshBody* body : {&full, &partial}) {
      SCOPED_TRACE(packageTypeName(latestType) + " " + latest + ", " + older);
      // Destroys the rows of the case before, so the pointers below are taken anew each time.
      productsContainer().resetProductData();
      // Another product keeps the list from being without rows where neither version of DRAW can
      // be shown.
      add("NOTE", "1.0");
      ProductSessionData* const rows[] = {&add("DRAW", "2.0", latest, latestType),
                                          &add("DRAW", "1.0", older, ZV_PACKAGE)};
      std::string expected;
      // A separator follows each context, the last one included, so one offered version reads
      // DRAW_1.0 and a separator.
      for (const char* version : offered) expected += "DRAW_" + std::string(version) + "{|}";
      // What an earlier list offered is forgotten, also for a busy row.
      for (ProductSessionData* row : rows) row->isOfferedAsPreviousVersion = true;
      YELMUtils::XMLParser list;
      ASSERT_TRUE(list.initWithXMLString(refresh(body)));
      // Without an offer there is no such element, and its text reads as empty, just like
      // expected.
      EXPECT_EQ(XmlNode(list).descendant("previousVersionsContext").text(), expected);
      for (const ProductSessionData* row : rows) {
        // The texts are compared by value, as version is a string. A version that is offered has
        // to have its flag set again by this list, the others have to have lost it.
        EXPECT_EQ(row->isOfferedAsPreviousVersion,
                  std::ranges::count(offered, row->baseProduct->version) == 1);
      }
    }
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
