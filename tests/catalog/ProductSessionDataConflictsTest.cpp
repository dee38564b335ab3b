#include "sessions/SessionTypes.h"
#include "tests/catalog/ResolveFixture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ConflictsTest : public test::ResolveFixture {
 protected:
  ProductSessionData& add(const std::string& sapCode, const std::string& version, ProductMode mode,
                          DeploymentType packageType = DeploymentType::ZV_PACKAGE) {
    ProductSessionData& row = *panel.addRow(sapCode, version, packageType);
    row.productMode = mode;
    row.baseProduct->baseVersion = "1.0";
    rows.addProdSessionInViewList(&row);
    return row;
  }

  static std::vector<std::string> apps(const ProductSessionData& row, ZVProductWorkflow workflow) {
    std::vector<ConflictingProcessVO::_singleAppData> apps;
    EXPECT_TRUE(row.populateConflictingDataForProductSession(workflow, apps));
    std::vector<std::string> names;
    for (const auto& app : apps) names.push_back(app.sapCode + " " + app.version);
    return names;
  }
};

TEST_F(ConflictsTest, EachWorkflowDisturbsOtherApplications) {
  installPackage("DRAW", "1.0");
  installPackage("PART", "1.0");
  add("DRAW", "1.0", ProductMode::INSTALLED);
  ProductSessionData& draw = add("DRAW", "1.2", ProductMode::INSTALL);
  add("MISS", "1.0", ProductMode::INSTALL);
  add("DONE", "1.0", ProductMode::INSTALL).isInstalledInSession = true;
  add("PART", "1.0", ProductMode::INSTALLED);
  add("PART", "1.1", ProductMode::UPDATE).zvUpdatedVersion = "1.0";
  add("HAVE", "1.0", ProductMode::INSTALLED).isInstalled = true;
  add("OLD", "1.0", ProductMode::UPDATE, DeploymentType::ZORB).isInstalled = true;
  const RowClaim install(add("BUSY", "1.0", ProductMode::INSTALL).workers, RowWork::INSTALL);
  add("PRE", "1.0", ProductMode::INSTALL).dependencies = {{"MISS", "1.0"}, {"NEXT", "1.0"}};
  add("NEXT", "1.0", ProductMode::INSTALL).dependencies = {{"FAR", "1.0"}};
  add("FAR", "1.0", ProductMode::INSTALL);
  add("POST", "1.0", ProductMode::INSTALL);
  draw.dependencies = {{"MISS", "1.0"}, {"DONE", "1.0"}, {"PART", "1.1"},
                       {"HAVE", "1.0"}, {"OLD", "1.0"},  {"GONE", "1.0"}};
  draw.baseProduct->referencedProducts = {
      {InstallSequence::AFTER, {{"BUSY", "1.0"}, {"POST", "1.0"}}},
      {InstallSequence::BEFORE, {{"HAVE", "1.0"}, {"PRE", "1.0"}}}};

  EXPECT_THAT(apps(draw, ZV_INSTALL_WORKFLOW),
              ElementsAre("DRAW 1.2", "MISS 1.0", "PART 1.1", "PART 1.0", "OLD 1.0", "PRE 1.0",
                          "NEXT 1.0", "POST 1.0"));
  draw.productMode = ProductMode::UPDATE;
  draw.zvUpdatedVersion = "1.0";
  EXPECT_THAT(apps(draw, ZV_UPDATE_WORKFLOW),
              ElementsAre("DRAW 1.2", "DRAW 1.0", "MISS 1.0", "PART 1.1", "PART 1.0", "OLD 1.0"));
  EXPECT_THAT(apps(draw, ZV_UNINSTALL_WORKFLOW),
              ElementsAre("DRAW 1.0", "PART 1.0", "HAVE 1.0", "OLD 1.0"));
  draw.productMode = ProductMode::INSTALLED;
  EXPECT_THAT(apps(draw, ZV_UNINSTALL_WORKFLOW),
              ElementsAre("DRAW 1.2", "PART 1.0", "HAVE 1.0", "OLD 1.0"));
}

// The rows of the patches stand for the installed versions.
TEST_F(ConflictsTest, TheRemovalOfVersionsThatTheCatalogueLacksDisturbsThem) {
  installPackage("DRAW", "1.0");
  installPackage("PART", "1.0");
  ProductSessionData& draw = add("DRAW", "1.1", ProductMode::UPDATE);
  add("PART", "1.1", ProductMode::UPDATE);
  draw.dependencies = {{"PART", "1.1"}};
  EXPECT_THAT(apps(draw, ZV_UNINSTALL_WORKFLOW), ElementsAre("DRAW 1.1", "PART 1.1"));
}

TEST_F(ConflictsTest, AnUpdateThatBelongsToNoProductDisturbsNone) {
  const ProductSessionData& row = *panel.addStandAloneRow("", "");
  for (const auto workflow : {ZV_INSTALL_WORKFLOW, ZV_UPDATE_WORKFLOW, ZV_UNINSTALL_WORKFLOW}) {
    EXPECT_THAT(apps(row, workflow), IsEmpty()) << workflow;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
