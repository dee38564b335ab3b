#include "ui/BaseProdViewMode.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>

#include "tests/support/FakeManager.h"
#include "tests/support/Markup.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::EndsWith;

class TranslatingManager : public test::FakeManager {
 public:
  std::string getLocalizedString(const std::string& key) override {
    return key == "$$$/VORQ/AppsPanel/PercentProg=({0}%)" ? percentText : key;
  }

  std::string percentText = "({0}%)";
};

class BaseProdViewModeTest : public testing::Test {
 protected:
  std::string write(const BaseProdViewMode& view) {
    YELMUtils::XmlBuilder row("<object><context>C</context></object>");
    view.AddModeSpecificParameters(row.root());
    return markup(row.text());
  }

  TranslatingManager manager;
};

TEST_F(BaseProdViewModeTest, EachViewHasItsKindAndItsName) {
  const struct {
    std::shared_ptr<BaseProdViewMode> view;
    ProductViewMode kind;
    const char* mode;
  } cases[] = {
      {std::make_shared<ProdInstallMode>(), ProductViewMode::INSTALL, "install"},
      {std::make_shared<ProdInstalledMode>(), ProductViewMode::INSTALLED, "uptodate"},
      {std::make_shared<ProdUpdateMode>(), ProductViewMode::UPDATE, "update"},
      {std::make_shared<ProdInstallCompleteMode>(), ProductViewMode::INSTALL_COMPLETE,
       "installationComplete"},
  };
  for (const auto& [view, kind, mode] : cases) {
    EXPECT_EQ(view->getCurrentProdViewMode(), kind);
    EXPECT_EQ(write(*view),
              "<object><context>C</context><mode>" + std::string(mode) + "</mode></object>");
  }
  EXPECT_EQ(ProdErrorMode().getCurrentProdViewMode(), ProductViewMode::ERROR);
  EXPECT_EQ(ProdProgressMode().getCurrentProdViewMode(), ProductViewMode::PROGRESS);
}

TEST_F(BaseProdViewModeTest, ShowsOfTheProgressWhatIsKnown) {
  using View = ProdProgressMode;
  const struct {
    int percent;
    ProdProgressMode::Stage stage;
    BaseProdViewMode::Activity activity;
    const char* elements;
  } cases[] = {
      {-1, View::NO_TEXT, View::NO_ACTIVITY, "<isCanceledEnabled>true</isCanceledEnabled>"},
      {0, View::NO_TEXT, View::NO_ACTIVITY,
       "<progressPercentText>0%</progressPercentText><progress>0</progress>"
       "<isCanceledEnabled>true</isCanceledEnabled>"},
      {42, View::NO_TEXT, View::UNINSTALLING,
       "<progressPercentText>42%</progressPercentText><progress>42</progress>"
       "<isCanceledEnabled>true</isCanceledEnabled><currUIActivity>Uninstall</currUIActivity>"},
      {-10, View::EXTRACTING, View::NO_ACTIVITY,
       "<isCanceledEnabled>true</isCanceledEnabled><progressText>Extracting</progressText>"},
      {-10, View::WAITING, View::UNINSTALLING,
       "<isCanceledEnabled>true</isCanceledEnabled><progressText>Waiting</progressText>"
       "<currUIActivity>Uninstall</currUIActivity>"},
      {-10, View::FINISHING, View::NO_ACTIVITY,
       "<isCanceledEnabled>true</isCanceledEnabled><progressText>Finishing</progressText>"},
      {-10, View::CANCELLING, View::NO_ACTIVITY,
       "<isCanceledEnabled>true</isCanceledEnabled><progressText>Cancelling</progressText>"},
  };
  for (const auto& [percent, stage, activity, elements] : cases) {
    ProdProgressMode view;
    view.percent = percent;
    view.stage = stage;
    view.currentActivity = activity;
    EXPECT_EQ(write(view), "<object><context>C</context><mode>progress</mode>" +
                               std::string(elements) + "</object>");
  }
  ProdProgressMode fresh;
  EXPECT_EQ(write(fresh),
            "<object><context>C</context><mode>progress</mode>"
            "<isCanceledEnabled>true</isCanceledEnabled></object>");
  fresh.isCancelEnabled = false;
  EXPECT_THAT(write(fresh), EndsWith("<isCanceledEnabled>false</isCanceledEnabled></object>"));
}

TEST_F(BaseProdViewModeTest, TakesThePercentageOutOfItsBrackets) {
  const struct {
    const char* translation;
    const char* text;
  } cases[] = {
      {"({0} %)", "7 %"}, {"（{0}%）", "7%"}, {"({0}/{0})", "7/{0}"},
      {"()", ""},         {"（", ""},         {"", ""},
  };
  ProdProgressMode view;
  view.percent = 7;
  for (const auto& [translation, text] : cases) {
    manager.percentText = translation;
    YELMUtils::XMLParser row;
    std::string shown;
    row.initWithXMLString(write(view));
    EXPECT_TRUE(row.stringValueForXQuery("/object/progressPercentText", shown));
    EXPECT_EQ(shown, text) << translation;
  }
}

TEST_F(BaseProdViewModeTest, AnErrorIsDescribedBeforeItsMode) {
  ProdErrorMode view;
  view.error.customerSupportLink = "https://help";
  view.error.errTitle = "InstallErrors/installFailed";
  EXPECT_THAT(write(view),
              EndsWith("<hideInlineButton>False</hideInlineButton><mode>error</mode>"
                       "<customerSupportLink>https://help</customerSupportLink></object>"));
  view.error.errTitle = "UninstallErrors/uninstallFailed";
  EXPECT_THAT(write(view), EndsWith("<customerSupportLink>https://help</customerSupportLink>"
                                    "<currUIActivity>Uninstall</currUIActivity></object>"));
}

}  // namespace
}  // namespace velto::ProductsPanel
