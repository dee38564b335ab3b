#include "sessions/ZVBuilds.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/base/Notify.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
namespace Utils = QZMGlobalCommonUtils;

TEST(ZVBuilds, LoadsEachComponentThatAProductNeeds) {
  const struct {
    std::vector<std::string> components;
    const char* missing;
  } cases[] = {
      {{}, nullptr},
      {{",,"}, nullptr},
      {{"libm.so.6,,libc.so.6"}, nullptr},
      {{"libm.so.6,/missing.so,/other.so"}, "/missing.so"},
  };
  for (const auto& [components, missing] : cases) {
    const test::LogCapture log;
    BaseProduct product;
    product.displayName = "Alpha";
    if (!components.empty()) product.customData["CheckForOSComponents"] = components;
    const ProductSessionData row(&product);
    EXPECT_EQ(Utils::checkForOSComponents(&row), missing == nullptr);
    if (missing == nullptr) continue;
    EXPECT_TRUE(log.has(50, "Required component '" + std::string(missing) +
                                "' for installing Alpha is unavailable!"));
  }
}

class FallbackTest : public testing::Test {
 protected:
  FallbackTest() {
    FacadeWrapper::getInstance()->registerCommand("PERFORM_POST_INSTALL_ACTIONS", &actions);
  }

  void addProduct(const std::string& sapCode) {
    older = panel.addRow(sapCode, "1.0");
    patch = panel.addRow(sapCode, "1.2", DeploymentType::ZV_PACKAGE);
    patch->baseProduct->baseVersion = "1.0";
  }

  test::Panel panel;
  ProductSessionData* older = nullptr;
  ProductSessionData* patch = nullptr;
  std::vector<std::string> performed;
  test::Command actions{[this](const auto& notification) {
    const auto* row = test::bodyAs<const ProductSessionData>(notification);
    performed.push_back(row->viewContext + " " + row->requestSource);
  }};
};

TEST_F(FallbackTest, TakesTheOlderBuildOfTheBaseVersion) {
  addProduct("AAAA");
  ProductSessionData* row = patch;
  EXPECT_TRUE(Utils::fallbacktoNonZVGMBuild(&row, {"L"}));
  EXPECT_EQ(row, older);
  EXPECT_THAT(performed, IsEmpty());
}

TEST_F(FallbackTest, StaysWithTheRowWhenTheOlderBuildCannotBeInstalled) {
  const struct {
    const char* sapCode;
    std::function<void()> spoil;
  } cases[] = {
      {"UNLISTED", [&] { patch->baseProduct->baseVersion = "0.9"; }},
      {"NOT_APPLICABLE", [&] { older->productMode = ProductMode::NOT_APPLICABLE; }},
      {"BUSY", [&] { test::keepBusy(*older); }},
      {"JUST_INSTALLED", [&] { older->isInstalledInSession = true; }},
      {"INSTALLED", [&] { older->isInstalled = true; }},
      {"PATCHED", [&] { older->isInstalled = older->isOfferedAsPreviousVersion = true; }},
      {"NO_LANGUAGE_SET", [&] { older->localizedProduct = nullptr; }},
      {"NO_PREFERENCES", [&] { older->sessionPreferences.reset(); }},
      {"CLOSING", [&] { panel.productSessions.isQuittingAll = true; }},
  };
  for (const auto& [sapCode, spoil] : cases) {
    addProduct(sapCode);
    spoil();
    ProductSessionData* row = patch;
    EXPECT_FALSE(Utils::fallbacktoNonZVGMBuild(&row, {})) << sapCode;
    EXPECT_EQ(row, patch) << sapCode;
  }
  EXPECT_THAT(performed, IsEmpty());
}

TEST_F(FallbackTest, RunsTheActionsThatWaitForAnInstallWhichIsDone) {
  addProduct("AAAA");
  older->isInstalled = true;
  ProductSessionData* row = patch;
  EXPECT_FALSE(Utils::fallbacktoNonZVGMBuild(&row, {"A", "B"}));
  EXPECT_THAT(performed, ElementsAre("AAAA_1.0 A", "AAAA_1.0 B"));
}

}  // namespace
}  // namespace velto::ProductsPanel
