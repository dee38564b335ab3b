/*
 * Writes rows as XML and checks which elements they have, and in which order, for their mode, view
 * and properties. change() puts a row in a given state, write() adds it to an empty list through
 * getProductRowUIXml(), and elements() turns the result into one line of text for the tables. With
 * the data of its section, writing also sets the row's subSection and can set the panel's
 * hasCurrentVersionUpdates. The last tests let the row send its changes itself, and look at what
 * the fake manager received.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/ProductSessionData.h"
#include "tests/support/FakeManager.h"
#include "tests/support/Features.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/PanelState.h"
#include "tests/support/Updates.h"
#include "ui/BaseProdViewMode.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::_;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

// What a row in a table of cases has besides its mode and view.
enum Property {
  // Powers of two, so that a case can join them with | and change() can test them with &: INFO |
  // TUTORIAL | NEWS is 1 + 2 + 4 = 7.
  INFO = 1,
  TUTORIAL = 2,
  NEWS = 4,
  NEW_VERSION = 8,
  APP_UPDATE = 16,
  JUST_INSTALLED = 32,
  BUSY = 64,
  UNINSTALLING = 128,
  REBOOT = 256,
  FIXED = 512,
  LAUNCHABLE = 1024,
};

class RowDocumentTest : public testing::Test {
 protected:
  // Sets the fields for all properties, also for those missing from the argument, so that one row
  // can go through a whole table without keeping anything from the case before.
  void change(ProductSessionData& row, ProductMode mode, ProductViewMode view, int properties) {
    BaseProduct& product = *row.baseProduct;
    product.productInfoPage = properties & INFO ? "/info" : "";
    product.tutorialPage = properties & TUTORIAL ? "/learn" : "";
    product.customData["prodWhatsNewPage"] = {properties & NEWS ? "/news" : ""};
    row.isNewVersion = properties & NEW_VERSION;
    row.isAppUpdate = properties & APP_UPDATE;
    row.isInstalledByDownloadManager = properties & JUST_INSTALLED;
    work.reset();
    if (properties & (BUSY | UNINSTALLING)) {
      // UNINSTALLING decides the kind of claim, with or without BUSY; BUSY alone is an install.
      work.emplace(row.workers, properties & UNINSTALLING ? RowWork::REMOVAL : RowWork::INSTALL);
    }
    row.updateData.needsReboot = properties & REBOOT;
    row.canBeUninstalled = !(properties & FIXED);
    row.launchPath = properties & LAUNCHABLE ? "/Draw.app" : "";
    row.productMode = mode;
    row.setCurrentProdViewMode(view);
  }

  std::optional<RowClaim> work;

  static std::string write(ProductSessionData& row, const std::string& section,
                           bool withSectionData) {
    YELMUtils::XmlBuilder list("<objects/>");
    return row.getProductRowUIXml(section, withSectionData, list.root());
  }
  // The elements in their order, as "name=text", without the leading context.
  static std::string elements(ProductSessionData& row) {
    YELMUtils::XMLParser document;
    EXPECT_TRUE(document.initWithXMLString(write(row, "", false)));
    void* object = nullptr;
    document.getRootNode(object);
    int count = 0;
    void* list = document.getChildrenNodeList(object, &count);
    std::string text;
    for (int i = 0; i < count; ++i) {
      // Declared inside the loop, so an element without text can't take over the value of the one
      // before.
      std::string name, value;
      document.getNodeTag(document.getNodeAtIndexFromNodeList(list, i), name);
      document.getNodeValueAtIndexFromNodeList(list, i, value);
      // The context comes first in a document without section data. It is checked here and left
      // out of the text, so the element after it begins the line without a space.
      if (i == 0) {
        EXPECT_EQ(name + "=" + value, "context=" + row.viewContext);
      } else {
        text += (i == 1 ? "" : " ") + name + "=" + value;
      }
    }
    return text;
  }

  test::FakeManager manager;
  test::PanelState panel;
  ProductSessionData& row = *panel.addRow("DRAW", "15.0");
};

TEST_F(RowDocumentTest, HasTheElementsOfItsModeAndView) {
  // Parts of one element are joined by "{|}". The 1 goes with a row that can be uninstalled; FIXED
  // turns the value into "UninstallUnavailable{|}0".
  const std::string installed = " manageoptions=Uninstall{|}1 uninstallFeatureDisabled=False";
  const std::string info = "productLinkText=MoreInformation productLinkURL=/info";
  const std::string tutorial = "productLinkText=ViewTutorials productLinkURL=/learn";
  const std::string news = "updateType=AppUpdate productLinkText=WhatsNew productLinkURL=/news";
  const std::string updates = " updateType=WhatsNew rebootRequired=false updatesInfoText=";
  using enum ProductMode;
  // The whole text is compared, so the order counts. Which link appears depends on the state: a
  // new version shows its news page or nothing, an installed one the tutorial before the info
  // page, but the info page when it was just installed. TUTORIAL | JUST_INSTALLED therefore gives
  // the info link with an empty address. LAUNCHABLE has no effect while the view is PROGRESS, and
  // an application update has no list of updates.
  const struct {
    ProductMode mode;
    ProductViewMode view;
    int properties;
    std::string elements;
  } cases[] = {
      {INSTALL, ProductViewMode::INSTALL, 0, "mode=install"},
      {INSTALL, ProductViewMode::INSTALL, INFO | TUTORIAL | NEWS, info + " mode=install"},
      {INSTALL, ProductViewMode::NEW_VERSION, NEW_VERSION | INFO | NEWS, news + " mode=update"},
      {INSTALL, ProductViewMode::NEW_VERSION, NEW_VERSION | INFO, "mode=update"},
      {INSTALL, ProductViewMode::NEW_VERSION, APP_UPDATE | INFO | NEWS, news + " mode=update"},
      {INSTALL, ProductViewMode::PROGRESS, INFO | LAUNCHABLE,
       info + " mode=progress isCanceledEnabled=true"},

      {INSTALLED, ProductViewMode::INSTALLED, NEWS, "mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, INFO, info + " mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, INFO | TUTORIAL,
       tutorial + " mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, INFO | TUTORIAL | JUST_INSTALLED,
       info + " mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, TUTORIAL | JUST_INSTALLED,
       "productLinkText=MoreInformation productLinkURL= mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, JUST_INSTALLED, "mode=uptodate" + installed},
      {INSTALLED, ProductViewMode::INSTALLED, FIXED | LAUNCHABLE,
       "mode=uptodate manageoptions=UninstallUnavailable{|}0 uninstallFeatureDisabled=False"
       " isLaunchable=True"},
      {INSTALLED, ProductViewMode::INSTALL_COMPLETE, LAUNCHABLE,
       "mode=installationComplete" + installed + " isLaunchable=True"},
      {INSTALLED, ProductViewMode::PROGRESS, LAUNCHABLE,
       "mode=progress isCanceledEnabled=true" + installed},

      {UPDATE, ProductViewMode::UPDATE, INFO | TUTORIAL | LAUNCHABLE,
       "mode=update" + updates + installed + " isLaunchable=True"},
      {UPDATE, ProductViewMode::UPDATE, REBOOT,
       "mode=update updateType=WhatsNew rebootRequired=true updatesInfoText=" + installed},
      {UPDATE, ProductViewMode::UPDATE, INFO | JUST_INSTALLED,
       "mode=update " + info + " rebootRequired=false" + installed},
      {UPDATE, ProductViewMode::UPDATE, APP_UPDATE | INFO | NEWS, "mode=update" + installed},
      {UPDATE, ProductViewMode::INSTALL_COMPLETE, INFO | TUTORIAL,
       "mode=installationComplete " + tutorial + updates + installed},
      {UPDATE, ProductViewMode::INSTALL_COMPLETE, INFO | JUST_INSTALLED,
       "mode=installationComplete " + info + " " + info + " rebootRequired=false" + installed},
      {UPDATE, ProductViewMode::INSTALL_COMPLETE, APP_UPDATE,
       "mode=installationComplete" + installed},
  };
  for (const auto& [mode, view, properties, expected] : cases) {
    change(row, mode, view, properties);
    EXPECT_EQ(elements(row), expected) << "mode " << static_cast<int>(mode) << ", view "
                                       << static_cast<int>(view) << ", properties " << properties;
  }
}

TEST_F(RowDocumentTest, AnErrorsRowCanBeLaunched) {
  change(row, ProductMode::INSTALLED, ProductViewMode::ERROR, LAUNCHABLE);
  // Leaves open which elements an error adds; what counts is that isLaunchable comes last.
  EXPECT_THAT(elements(row), ContainsRegex(" mode=error .* isLaunchable=True$"));
}

TEST_F(RowDocumentTest, HasNoneWithoutAView) {
  change(row, ProductMode::NOT_APPLICABLE, ProductViewMode::NO_ROW, INFO);
  EXPECT_EQ(write(row, "newapp", true), "");
  EXPECT_EQ(row.subSection, "");
}

TEST_F(RowDocumentTest, DescribesTheProductForTheWholeList) {
  BaseProduct& product = *row.baseProduct;
  product.displayName = "Draw & paint";
  product.iconPath = "/icon.png";
  product.sortIndex = "7";
  product.categories = {{"100", "Photo"}, {"20", "Web"}};
  change(row, ProductMode::INSTALL, ProductViewMode::INSTALL, INFO);
  // Split where the subheading goes, which is left out as long as it is empty. The categories keep
  // the order in which they were given, with 100 before 20, and the & of the name is escaped.
  const std::string names =
      "<object><context>DRAW_15.0</context><section>newapp</section><subSection/>"
      "<productName>Draw &amp; paint</productName>";
  const std::string details =
      "<productVersion>15.0</productVersion><productIconPath>/icon.png</productIconPath>"
      "<sortorder>7</sortorder><buildType>ZORB</buildType>"
      "<categories><category sortOrder=\"100\">Photo</category>"
      "<category sortOrder=\"20\">Web</category></categories>"
      "<productLinkText>MoreInformation</productLinkText><productLinkURL>/info</productLinkURL>"
      "<mode>install</mode></object>";
  EXPECT_EQ(markup(write(row, "newapp", true)), names + details);
  product.subHeading = "2015";
  EXPECT_EQ(markup(write(row, "newapp", true)), names + "<subheading>2015</subheading>" + details);
}

TEST_F(RowDocumentTest, IsListedWithTheInstalledOnesOrTheUpdates) {
  using enum ProductMode;
  // For a product to install, NEW_VERSION or APP_UPDATE leads to the updates, but an install in
  // progress leads to the installed ones. A removal doesn't outweigh the update: BUSY |
  // UNINSTALLING | APP_UPDATE stays with the updates. An INSTALLED row ignores both update flags.
  const struct {
    ProductMode mode;
    int properties;
    const char* subSection;
  } cases[] = {
      {INSTALL, 0, ""},
      {INSTALL, NEW_VERSION, "updates"},
      {INSTALL, APP_UPDATE, "updates"},
      {INSTALL, BUSY, "installed"},
      {INSTALL, BUSY | UNINSTALLING, "installed"},
      {INSTALL, BUSY | APP_UPDATE, "installed"},
      {INSTALL, BUSY | UNINSTALLING | APP_UPDATE, "updates"},
      {INSTALLED, NEW_VERSION | APP_UPDATE, "installed"},
      {UPDATE, 0, "updates"},
      {UPDATE, UNINSTALLING, "updates"},
      {UPDATE, BUSY, "installed"},
      {UPDATE, BUSY | UNINSTALLING, "updates"},
  };
  for (const auto& [mode, properties, subSection] : cases) {
    change(row, mode, ProductViewMode::INSTALL, properties);
    // Reset because the write for current-version may have set it in the previous case. The write
    // for previous-version comes first and must leave it false, also for a row that is an update.
    panel.data.hasCurrentVersionUpdates = false;
    write(row, "previous-version", true);
    EXPECT_FALSE(panel.data.hasCurrentVersionUpdates);
    const std::string document = markup(write(row, "current-version", true));
    EXPECT_EQ(row.subSection, subSection)
        << "mode " << static_cast<int>(mode) << ", properties " << properties;
    EXPECT_EQ(panel.data.hasCurrentVersionUpdates, row.subSection == "updates");
    if (*subSection) {
      EXPECT_THAT(document, HasSubstr("<subSection>" + row.subSection + "</subSection>"));
    }
  }
  row.subSection = "kept";
  write(row, "", false);
  EXPECT_EQ(row.subSection, "kept");
}

TEST_F(RowDocumentTest, SaysWhatTheServiceHasSwitchedOff) {
  change(row, ProductMode::INSTALLED, ProductViewMode::INSTALLED, LAUNCHABLE);
  // The two switches act differently: without uninstalling the row keeps its manage options and
  // says that the feature is disabled, without launching isLaunchable is left out.
  for (const auto& [feature, expected] :
       {std::pair("dxv.v1.uninstall",
                  "mode=uptodate manageoptions=Uninstall{|}1 uninstallFeatureDisabled=True"
                  " isLaunchable=True"),
        std::pair("dxv.v1.launchApp",
                  "mode=uptodate manageoptions=Uninstall{|}1 uninstallFeatureDisabled=False")}) {
    test::setFeatures(panel.data, {{feature, "disabled"}});
    EXPECT_EQ(elements(row), expected);
  }
}

TEST_F(RowDocumentTest, AnApplicationUpdateStandsForTheVersionThatItReplaces) {
  ProductSessionData& older = *panel.addRow("DRAW", "9.0");
  ProductSessionData& replaced = *panel.addRow("DRAW", "14.0");
  change(older, ProductMode::INSTALLED, ProductViewMode::INSTALLED, LAUNCHABLE);
  // 14.0 can't be uninstalled while 9.0 can, so the manage options tell which of the two the
  // update stands for: "UninstallUnavailable{|}0" comes from 14.0, and 9.0 would give
  // "Uninstall{|}1".
  change(replaced, ProductMode::INSTALLED, ProductViewMode::INSTALLED, FIXED | LAUNCHABLE);
  change(row, ProductMode::INSTALL, ProductViewMode::NEW_VERSION, APP_UPDATE);
  row.uninstallSet = {{{"DRAW", "14.0"}, true}, {{"DRAW", "9.0"}, true}};
  EXPECT_EQ(elements(row), "mode=update manageoptions=UninstallUnavailable{|}0 isLaunchable=True");
  // The launch goes with the view of the replaced version: in progress or without a row it is
  // gone, while the manage options stay.
  replaced.setCurrentProdViewMode(ProductViewMode::PROGRESS);
  EXPECT_EQ(elements(row), "mode=update manageoptions=UninstallUnavailable{|}0");
  replaced.setCurrentProdViewMode(ProductViewMode::NO_ROW);
  EXPECT_EQ(elements(row), "mode=update manageoptions=UninstallUnavailable{|}0");

  const test::LogCapture log;
  // With neither version installed there is nothing to stand for, so the manage options go as well
  // and the log says why.
  older.productMode = replaced.productMode = ProductMode::INSTALL;
  EXPECT_EQ(elements(row), "mode=update");
  EXPECT_TRUE(log.has(40, "Didn receive any previous version for App Update"));
}

TEST_F(RowDocumentTest, ListsTheUpdatesThatApply) {
  change(row, ProductMode::UPDATE, ProductViewMode::UPDATE, 0);
  ProductSessionData& standAlone = *panel.addStandAloneRow("Viewer", "");
  standAlone.productMode = ProductMode::UPDATE;
  standAlone.setCurrentProdViewMode(ProductViewMode::UPDATE);
  // Both kinds of row go through the same steps, and list their updates in the order in which they
  // were offered, joined by "{|}".
  for (ProductSessionData* updated : {&row, &standAlone}) {
    test::offerUpdate(panel, *updated, "A");
    test::offerUpdate(panel, *updated, "B");
    EXPECT_EQ(elements(*updated),
              "mode=update updateType=WhatsNew rebootRequired=false"
              " updatesInfoText=A: Fixes{|}B: Fixes"
              " manageoptions=Uninstall{|}1 uninstallFeatureDisabled=False");
  }
}

TEST_F(RowDocumentTest, APackageDescribesItsOwnUpdateAndThoseOfItsDependencies) {
  ProductSessionData& package = *panel.addRow("FILM", "20.1", DeploymentType::ZV_PACKAGE);
  change(package, ProductMode::UPDATE, ProductViewMode::UPDATE, 0);
  package.dependencies = {{"CORE", "1.0"}, {"GONE", "1.0"}, {"FONT", "2.0"}, {"SILENT", "1.0"}};
  // GONE gets no row and SILENT no description, so both must be passed over without leaving an
  // empty part between two "{|}".
  for (const auto& [sapCode, version] : package.dependencies) {
    if (sapCode == "GONE") continue;
    ProductSessionData& dependency = *panel.addRow(sapCode, version);
    dependency.productMode = ProductMode::UPDATE;
    if (sapCode != "SILENT") dependency.zvUpdateDescription = sapCode;
  }
  package.baseProduct->productVersion = "20.1.5";
  // The package's own text comes first. It is left out when it is empty, or when the package is
  // installed with the build that the catalogue has: 20.1.5 equals productVersion, while 20.1.4
  // doesn't and keeps "Film".
  const struct {
    const char* ownText;
    bool isInstalled;
    const char* installedBuild;
    const char* texts;
  } cases[] = {
      {"Film", false, "", "Film{|}CORE{|}FONT"},
      {"", false, "", "CORE{|}FONT"},
      {"Film", true, "20.1.5", "CORE{|}FONT"},
      {"Film", true, "20.1.4", "Film{|}CORE{|}FONT"},
  };
  for (const auto& [ownText, isInstalled, installedBuild, texts] : cases) {
    package.zvUpdateDescription = ownText;
    package.isInstalled = isInstalled;
    package.localizedProduct->installedBuildVersion = installedBuild;
    EXPECT_THAT(elements(package),
                HasSubstr("updatesInfoText=" + std::string(texts) + " manageoptions"));
  }
  // A dependency that is no longer an update drops out. The package is still as the last case left
  // it, so its own "Film" stays.
  panel.session.productsContainer->findRow({"FONT", "2.0"})->productMode = ProductMode::INSTALLED;
  EXPECT_THAT(elements(package), HasSubstr("updatesInfoText=Film{|}CORE manageoptions"));
}

TEST_F(RowDocumentTest, IsSentAlone) {
  const std::string begin =
      "<productsInfo><databaseInfo/><actionDetails><UpdateProducts/></actionDetails>";
  change(row, ProductMode::INSTALL, ProductViewMode::INSTALL, INFO);
  row.setProdViewAsPerCurrentMode(false);
  EXPECT_EQ(markup(row.currentView->rowXml),
            "<object><context>DRAW_15.0</context>"
            "<productLinkText>MoreInformation</productLinkText><productLinkURL>/info"
            "</productLinkURL><mode>install</mode></object>");
  // Stops the test here if nothing was sent, as the next check reads the first entry.
  ASSERT_THAT(manager.propertyChanges, ElementsAre(Pair("productsAppListChanged", _)));
  EXPECT_EQ(markup(manager.propertyChanges[0].second),
            begin + "<objects>" + markup(row.currentView->rowXml) + "</objects></productsInfo>");

  // A row without a view is still sent, as an empty list of objects.
  row.setCurrentProdViewMode(ProductViewMode::NO_ROW);
  row.setProdViewAsPerCurrentMode(false);
  EXPECT_EQ(markup(manager.propertyChanges.at(1).second), begin + "<objects/></productsInfo>");

  // Emptied first, so that the check at the end sees just what is sent while the panel closes.
  manager.propertyChanges.clear();
  panel.data.isAppClosing = true;
  row.setProdViewAsPerCurrentMode(false);
  EXPECT_THAT(manager.propertyChanges, IsEmpty());
}

TEST_F(RowDocumentTest, OpensTheSectionOfTheRow) {
  const struct {
    bool isInCurrentVersionGroup;
    bool isShownInNewApps;
    const char* section;
  } cases[] = {{true, true, "current-version"},
               {true, false, "previous-version"},
               {false, true, "previous-version"}};
  // Both flags are needed for current-version; with one of them missing the section is
  // previous-version. The calls add up in propertyChanges, so the last entry is the one to read.
  for (const auto& [isInCurrentVersionGroup, isShownInNewApps, section] : cases) {
    row.baseProduct->isInCurrentVersionGroup = isInCurrentVersionGroup;
    row.baseProduct->isShownInNewApps = isShownInNewApps;
    EXPECT_TRUE(row.sendChangeCollapseStateForSectionToUI());
    const auto& [name, document] = manager.propertyChanges.back();
    EXPECT_EQ(name, "sectionCollapseStateChange");
    EXPECT_EQ(markup(document), "<section><sectionName>" + std::string(section) +
                                    "</sectionName><isCollapsed>false</isCollapsed></section>");
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
