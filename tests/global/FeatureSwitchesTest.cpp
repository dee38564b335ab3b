/*
 * Checks the helper functions that answer questions about single features from the state held by
 * the registered data proxy. They take no proxy as an argument, so it has to be registered before
 * they are called.
 */
#include "global/FeatureSwitches.h"

#include <gtest/gtest.h>

#include "tests/support/Features.h"
#include "tests/support/PanelState.h"

namespace velto::ProductsPanel {
namespace {

namespace Utils = QZMGlobalCommonUtils;

TEST(FeatureSwitches, AreReadFromTheService) {
  test::Registered<GlobalDataProxy> data;
  EXPECT_FALSE(Utils::isUpdateAllBannerFeatureEnabled());
  EXPECT_FALSE(Utils::isCurrVersionUpdateWorkflowEnabled());
  test::setFeatures(data, {{"dxv.v1.zvApps.AAAA", "OFF"},
                           {"dxv.v1.zvApps.BBBB", "ON"},
                           {"dxv.v1.apps.showUpdateAllBanner", "ON"},
                           {"dxv.v1.apps.QZ2015UpdateWorkflow", "ON"}});
  EXPECT_TRUE(Utils::isUpdateAllBannerFeatureEnabled());
  EXPECT_TRUE(Utils::isCurrVersionUpdateWorkflowEnabled());
  EXPECT_TRUE(Utils::isZVFeatureDisabled("AAAA"));
  EXPECT_FALSE(Utils::isZVFeatureDisabled("BBBB"));
  // An unlisted feature is not reported as disabled, whereas the two switches at the top are off
  // while unlisted.
  EXPECT_FALSE(Utils::isZVFeatureDisabled("CCCC"));
  // BBBB was listed as on, so there is an entry for this call to change.
  Utils::disableZVFeature("BBBB");
  EXPECT_TRUE(Utils::isZVFeatureDisabled("BBBB"));
}

}  // namespace
}  // namespace velto::ProductsPanel
