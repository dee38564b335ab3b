#include "stores/Payload.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>

#include "stores/SetupManifest.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// A payload that can be installed by itself.
struct ReadyPayload : Payload {
  explicit ReadyPayload(const std::string& name, const std::set<std::string>& spoken = {"en_US"})
      : Payload({"{" + name + "}", "Suite", name, "1.0", "normal"}) {
    languages = spoken;
    isApplicable = true;
  }
};

TEST(Payload, ReadsItsInstallerInformation) {
  Payload payload({"{App}", "Suite", "App", "1.0", "Protected"});
  EXPECT_EQ(payload.kind, Payload::NORMAL) << "types are told by case";
  EXPECT_FALSE(payload.addProxyInfo("<PayloadInfo>"));
  ASSERT_TRUE(payload.addProxyInfo("<PayloadInfo/>"));
  EXPECT_TRUE(payload.repairable && payload.uninstallable);

  ASSERT_TRUE(payload.addProxyInfo(
      "<PayloadInfo><Languages languageIndependent='true'><Language>en_US</Language><Language/>"
      "</Languages><InstallDestinationMetadata relocatableSize='5000000000' sysDriveSize='0x10'/>"
      "<InstallerProperties><Property name='Other'>x</Property>"
      "<Property name='ProductName'>Alpha</Property></InstallerProperties>"
      "<BuildInfo><Property name='ProcessorFamily'>x64</Property></BuildInfo>"
      "<ThirdPartyComponent><Capabilities><Uninstall isUninstallable='0'/>"
      "<Repair isRepairable='1'/></Capabilities></ThirdPartyComponent>"
      "<UIParent><UIParentProductInfo><ProductName>Host</ProductName><Family>Suite</Family>"
      "</UIParentProductInfo></UIParent><UICustomization>"
      "<Property name='UI_Visibility_Enable_x64_payload_on_x86_OS'>true</Property>"
      "<Property name='UI_Visibility_Disable_x86_payload_on_x64_OS'>yes</Property>"
      "</UICustomization></PayloadInfo>"));
  EXPECT_FALSE(payload.isLanguageIndependent);
  EXPECT_THAT(payload.languages, ElementsAre("en_US"));
  EXPECT_EQ(payload.relocatableSize, 5000000000);
  EXPECT_EQ(payload.sysDriveSize, 16);
  EXPECT_EQ(payload.productName, "Alpha");
  EXPECT_EQ(payload.is64Bit, 1);
  EXPECT_TRUE(payload.isThirdPartyComponent);
  EXPECT_FALSE(payload.uninstallable);
  EXPECT_TRUE(payload.repairable);
  EXPECT_EQ(payload.uiParentProductName, "Host");
  EXPECT_EQ(payload.uiParentFamily, "Suite");
  EXPECT_TRUE(payload.x64VisibleOnX86);
  EXPECT_FALSE(payload.x86NotVisibleOnX64);
}

TEST(Payload, LanguagePacksBringTheirLanguages) {
  ReadyPayload app("App", {}), german("German", {"de_DE"});
  app.isLanguageIndependent = true;
  EXPECT_TRUE(app.isAvailableForLang("fr_FR"));
  EXPECT_TRUE(app.isAvailableForLang(""));
  EXPECT_EQ(app.getPayloadLanguages({"de_DE"}), "ALL");

  app.languagePacks = {&german};
  german.languagePacks = {&german};
  EXPECT_FALSE(app.isAvailableForLang("fr_FR"));
  EXPECT_FALSE(app.isAvailableForLang(""));
  EXPECT_TRUE(app.isAvailableForLang("de_DE"));
  app.languages = {"en_US", "fr_FR"};
  EXPECT_EQ(app.getPayloadLanguages({"de_DE", "fr_FR", "it_IT"}), "de_DE,fr_FR");

  EXPECT_TRUE(app.isAvailableWithDependencies("de_DE"));
  german.isApplicable = false;
  EXPECT_FALSE(app.isAvailableWithDependencies("de_DE"));
  EXPECT_TRUE(app.isAvailableWithDependencies("fr_FR"));
}

TEST(Payload, OfSeveralCandidatesTheOneOfTheLanguageCounts) {
  ReadyPayload app("App"), english("English"), german("German", {"de_DE"}), core("Core", {});
  german.isApplicable = false;
  app.criticalGroups = {{&core}};
  app.requiredGroups = {{&german, &english}};
  test::LogCapture log;
  EXPECT_TRUE(app.isAvailableWithDependencies("en_US"));
  EXPECT_FALSE(app.isAvailableWithDependencies(""));
  core.isApplicable = false;
  EXPECT_FALSE(app.isAvailableWithDependencies("en_US"));
  EXPECT_THAT(log.texts(), IsEmpty());

  core.isApplicable = true;
  EXPECT_FALSE(app.isAvailableWithDependencies("de_DE"));
  EXPECT_FALSE(app.isAvailableWithDependencies("fr_FR"));
  EXPECT_THAT(
      log.texts(),
      ElementsAre("Payload App has critical/required dependency on German, which is disabled "
                  "for this session. The payload would also be disabled",
                  "No doppelganger payload is applicable for language for payload : App "));
}

TEST(Payload, IsInstalledOnlyWithAllThatItNeeds) {
  ReadyPayload app("App"), core("Core");
  app.requiredGroups = {{&core}};
  core.criticalGroups = {{&app}};
  EXPECT_FALSE(app.isAlreadyInstalledWithDependents("en_US"));
  app.isInstalled = true;
  EXPECT_FALSE(app.isAlreadyInstalledWithDependents("en_US"));
  EXPECT_TRUE(app.isAlreadyInstalledWithDependents("de_DE")) << "the component isn't for German";
  core.isInstalled = true;
  EXPECT_TRUE(app.isAlreadyInstalledWithDependents("en_US"));
}

class PayloadSelectionTest : public testing::Test {
 protected:
  PayloadSelectionTest() {
    const test::TemporaryFolder folder;
    EXPECT_TRUE(manifest.init(
        folder.write("Setup.xml",
                     "<Setup><PayloadsOverrideInfo><DefaultSelectionInfo>"
                     "<Payload name='Optional' family='Suite' selectionState='deselected'/>"
                     "<Payload name='App' family='Suite' selectionState='deselected'/>"
                     "</DefaultSelectionInfo></PayloadsOverrideInfo></Setup>")));
    app.role = PayloadRole::PRODUCT;
    app.requiredGroups = {{&needed}};
    needed.requiredDependents = {&app};
    app.recommendedGroups = {{&useful}, {&optional}};
    useful.recommendedDependents = optional.recommendedDependents = {&app};
    app.languagePacks = {&english, &german};
    app.patches = {&patch, &donePatch};
    donePatch.needsNoAction = true;
    app.uiChildren = {&child};
    child.uiParent = &app;
    for (Payload* component : {&needed, &useful, &optional}) {
      component->role = PayloadRole::SHARED_COMPONENT;
    }
  }

  // Each payload's name with the letters of what it is: checked, visible, enabled.
  std::map<std::string, std::string> select() {
    std::map<std::string, std::string> states;
    const std::string language = "en_US";
    for (Payload* payload : all) payload->setDefaultCheckedStatus(language, manifest);
    SelectionPass pass{language, manifest};
    app.updateDynamic(pass);
    for (const Payload* payload : all) {
      states[payload->name] = std::string(payload->isChecked ? "c" : "-") +
                              (payload->isVisible ? "v" : "-") + (payload->isEnabled ? "e" : "-");
    }
    return states;
  }

  SetupManifest manifest;
  ReadyPayload app{"App"}, needed{"Needed"}, useful{"Useful"}, optional{"Optional"},
      english{"English"}, german{"German", {"de_DE"}}, patch{"Patch"}, donePatch{"Done"},
      child{"Child"};
  const Payload::List all{&app,    &needed, &useful,    &optional, &english,
                          &german, &patch,  &donePatch, &child};
};

TEST_F(PayloadSelectionTest, FollowsASelectedProduct) {
  EXPECT_THAT(select(),
              ElementsAre(Pair("App", "cve"), Pair("Child", "cve"), Pair("Done", "-ve"),
                          Pair("English", "cve"), Pair("German", "-ve"), Pair("Needed", "c--"),
                          Pair("Optional", "-ve"), Pair("Patch", "cve"), Pair("Useful", "cve")));
}

TEST_F(PayloadSelectionTest, FollowsADisabledProduct) {
  app.isDisabled = true;
  english.isDisabled = true;
  EXPECT_THAT(select(),
              ElementsAre(Pair("App", "-v-"), Pair("Child", "cv-"), Pair("Done", "-ve"),
                          Pair("English", "-v-"), Pair("German", "-ve"), Pair("Needed", "-v-"),
                          Pair("Optional", "-v-"), Pair("Patch", "-ve"), Pair("Useful", "-v-")));
}

// Each component needs the next. The call stack would not hold them all.
TEST_F(PayloadSelectionTest, AChainMayBeOfAnyLength) {
  std::deque<ReadyPayload> chain;
  Payload* dependent = &app;
  for (int i = 0; i < 50000; ++i) {
    Payload& component = chain.emplace_back("Component");
    component.setDefaultCheckedStatus("en_US", manifest);
    component.requiredDependents = {dependent};
    dependent->requiredGroups.push_back({&component});
    dependent = &component;
  }
  EXPECT_EQ(select()["App"], "cve");
  EXPECT_FALSE(chain.front().isVisible) << "it comes with the product";
  EXPECT_TRUE(chain.back().isChecked);
}

TEST_F(PayloadSelectionTest, OnlyTheDriverAndProtectedPayloadsAreInstalledAgain) {
  const struct {
    PayloadRole role;
    bool isDriver;
    bool isChecked;
  } cases[] = {
      {PayloadRole::PRODUCT, false, false},
      {PayloadRole::PRODUCT, true, true},
      {PayloadRole::PROTECTED, false, true},
      {PayloadRole::SHARED_COMPONENT, true, true},
  };
  child.isInstalled = true;
  for (const auto& [role, isDriver, isChecked] : cases) {
    child.role = role;
    child.isDriver = isDriver;
    child.setDefaultCheckedStatus("en_US", manifest);
    EXPECT_EQ(child.isChecked, isChecked);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
