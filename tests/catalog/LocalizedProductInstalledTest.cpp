/*
 * Checks how a language set of the catalogue finds out whether its product is on the machine, in
 * which codes it finds it, and how it is launched. The fixture answers the interface layer's
 * questions from a list of requests that count as installed, so a test reads a language set, fills
 * that list and asks. Which questions are put depends on the package type. Products of the type
 * zvPackage are looked up in the database, and the interface layer isn't asked about them.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "catalog/LocalizedProduct.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using testing::IsEmpty;
using Codes = std::vector<std::string>;

class LocalizedProductInstalledTest : public testing::Test {
 protected:
  LocalizedProductInstalledTest() {
    for (const char* question : {"getIfProdInstalledInLang", "getIfProdInstalled",
                                 "getIfProdPartiallyInstalled", "getIfNonZorbProdInstalled"}) {
      // The list is read when a question comes, so a test can change it after the fixture was
      // built.
      panel.host.answer(question, [this](const MessageObject& message) {
        const std::string request = test::markup(message.xmlData);
        const bool isInstalled = std::ranges::any_of(installed, [&](const std::string& fields) {
          // The whole request has to match, including the order of its fields. A question with one
          // field more or less is answered with no.
          return request == "<dlmargs>" + fields + "</dlmargs>";
        });
        return std::string("<result><installed>") + (isInstalled ? "true" : "false") +
               "</installed></result>";
      });
    }
  }

  // Replaces the catalogue that was read before. A reference from an earlier call must not be used
  // after the next one.
  LocalizedProduct& read(const std::string& attributes, const std::string& elements = "",
                         const YELMUtils::XmlFields& customData = {}) {
    panel.session.productsContainer->resetProductData();
    test::readCatalogue(
        panel,
        test::channel(
            "qzm", test::product("DRAW", "1.0", customData,
                                 test::platform("OSX10-64", test::languageSet(attributes, "en_US",
                                                                              elements)))));
    return *panel.session.productsContainer->findRow({"DRAW", ""})->baseProduct->languageSets.at(0);
  }

  test::Panel panel;
  // What the interface layer says yes to: the fields of its requests.
  Codes installed;
};

// Adds {B} as a further product code and Q as a further package code to those in the attributes.
const std::string kMoreCodes =
    test::additionalProductCode("{B}") + test::customData({{"additionalPackageCodes", "Q"}});

// An empty language still has its element in the request, only without content.
std::string inLanguage(const std::string& code, const std::string& language) {
  return "<veltoCode>" + code + "</veltoCode>" +
         (language.empty() ? "<langCode/>" : "<langCode>" + language + "</langCode>");
}

TEST_F(LocalizedProductInstalledTest, KnowsPackagesOfTheOlderInstallers) {
  const std::string p = "<msiProductCode>P</msiProductCode>";
  const std::string q = "<msiProductCode>Q</msiProductCode>";
  const std::string bundle =
      "<bundleID>b.id</bundleID><bundleVersion>1.0</bundleVersion><bundleExt>app</bundleExt>";
  const struct {
    std::string attributes;
    // A product code counts only in the language asked for: {A} in fr_FR doesn't make it installed
    // in en_US. One of several codes is enough, so {B} alone will do.
    Codes installed;
    bool isInstalled;
    // Gets the codes that were found, not those that were asked for.
    Codes codes;
    // A bundle has no package code, so an empty one is entered for it and the list still has one
    // element.
    Codes packageCodes;
    // False in two kinds of rows: where only package codes are found beside an unknown {A}, and
    // where the product code has no braces. Such a code, here A, isn't accepted even though the
    // interface layer would say yes to it.
    bool canBeUninstalled;
  } cases[] = {
      {"productCode='{A}'", {}, false, {}, {}, true},
      {"productCode='{A}'", {inLanguage("{A}", "fr_FR")}, false, {}, {}, true},
      {"productCode='{A}'", {inLanguage("{A}", "en_US")}, true, {"{A}"}, {}, true},
      {"productCode='{A}'",
       {inLanguage("{A}", "en_US"), inLanguage("{B}", "en_US")},
       true,
       {"{A}", "{B}"},
       {},
       true},
      {"productCode='{A}'", {inLanguage("{B}", "en_US")}, true, {"{B}"}, {}, true},
      // The installer that could remove it doesn't know it.
      {"productCode='{A}' packageCode='P'", {p, q}, true, {}, {"P", "Q"}, false},
      {"productCode='{A}' packageCode='P'",
       {inLanguage("{A}", "en_US"), p},
       true,
       {"{A}"},
       {"P"},
       true},
      {"productCode='{A}' packageCode='P'", {inLanguage("{A}", "en_US")}, true, {"{A}"}, {}, true},
      {"productCode='A' packageCode='P'", {inLanguage("A", "en_US")}, false, {}, {}, false},
      {"packageType='msiPackage' packageCode='P'", {q}, true, {}, {"Q"}, true},
      {"packageType='applePackage' packageCode='P'", {p}, true, {}, {"P"}, true},
      {"packageType='application' bundleId='b.id' bundleVersion='1.0' fileType='app'",
       {bundle},
       true,
       {},
       {""},
       true},
      {"packageType='application'", {""}, false, {}, {}, true},
      {"packageType='other' productCode='{A}' packageCode='P'",
       {inLanguage("{A}", "en_US"), p},
       false,
       {},
       {},
       true},
  };
  for (const auto& test : cases) {
    LocalizedProduct& set = read(test.attributes, kMoreCodes);
    installed = test.installed;
    Codes codes, packageCodes;
    // Starts as true, so a false must have been set by the call.
    bool canBeUninstalled = true;
    EXPECT_EQ(set.isProductInstalledOnMachine("en_US", codes, packageCodes, &canBeUninstalled),
              test.isInstalled)
        << test.attributes;
    EXPECT_EQ(codes, test.codes) << test.attributes;
    EXPECT_EQ(packageCodes, test.packageCodes) << test.attributes;
    EXPECT_EQ(canBeUninstalled, test.canBeUninstalled) << test.attributes;
  }
}

TEST_F(LocalizedProductInstalledTest, MayIgnoreTheLanguage) {
  // The product is then asked about with an empty language, and de_DE no longer matters.
  LocalizedProduct& set = read("productCode='{A}'", "", {{"ignoreInstalledLang", "true"}});
  installed = {inLanguage("{A}", "")};
  const test::LogCapture log;
  Codes codes, packageCodes;
  EXPECT_TRUE(set.isProductInstalledOnMachine("de_DE", codes, packageCodes));
  EXPECT_TRUE(log.has(30,
                      "isProductInstalledOnMachine : Ignoring the installed language for SAP : "
                      "DRAW Version: 1.0 while checking installation \t\t\t\t\tstatus on machine"));
  // The value is compared with its case, so TRUE doesn't count. The question then carries de_DE,
  // which the list doesn't have.
  EXPECT_FALSE(read("productCode='{A}'", "", {{"ignoreInstalledLang", "TRUE"}})
                   .isProductInstalledOnMachine("de_DE", codes = {}, packageCodes));
}

// Covers the two questions that take no language. In contrast to the one with a language, the
// further package code Q doesn't make a product installed here; only the code in the attributes
// does.
TEST_F(LocalizedProductInstalledTest, AsksInAnyLanguageToo) {
  const std::string a = "<veltoCode>{A}</veltoCode>";
  const std::string b = "<veltoCode>{B}</veltoCode>";
  const std::string p = "<msiProductCode>P</msiProductCode>";
  const struct {
    const char* attributes;
    Codes installed;
    bool isInstalled;
    // Product codes only. It stays empty if the product was recognised by its package, even though
    // it is installed.
    Codes codes;
    // A package code doesn't count for a partial installation: with P alone the product is
    // installed but not partially installed.
    bool isPartial;  // when asked that way
  } cases[] = {
      {"productCode='{A}'", {a, b}, true, {"{A}", "{B}"}, true},
      {"productCode='{A}'", {"<msiProductCode>Q</msiProductCode>"}, false, {}, false},
      {"productCode='{A}' packageCode='P'", {p}, true, {}, false},
      {"productCode='A'", {"<veltoCode>A</veltoCode>"}, false, {}, false},
      {"packageType='msiPackage' packageCode='P'", {p}, true, {}, false},
      {"packageType='msiPackage' packageCode='P'",
       {"<msiProductCode>Q</msiProductCode>"},
       false,
       {},
       false},
      {"packageType='other' productCode='{A}' packageCode='P'", {a, p}, false, {}, false},
  };
  for (const auto& [attributes, answers, isInstalled, expected, isPartial] : cases) {
    LocalizedProduct& set = read(attributes, kMoreCodes);
    installed = answers;
    Codes codes, partlyInstalledCodes;
    EXPECT_EQ(set.isProductInstalledOnMachine(codes), isInstalled) << attributes;
    EXPECT_EQ(codes, expected) << attributes;
    EXPECT_EQ(set.isProductPartiallyInstalledOnMachine(partlyInstalledCodes), isPartial);
    EXPECT_EQ(partlyInstalledCodes, expected) << attributes;
  }
}

TEST_F(LocalizedProductInstalledTest, FindsTheNewestPackagesInTheDatabase) {
  LocalizedProduct& set = read("packageType='zvPackage' packageCode='P'");
  // Checks with every question that a product from the database adds no codes, although a package
  // code is in the catalogue.
  const auto isInstalled = [&](const std::string& language) {
    Codes codes, packageCodes;
    const bool answer = set.isProductInstalledOnMachine(language, codes, packageCodes);
    EXPECT_THAT(codes, IsEmpty());
    EXPECT_THAT(packageCodes, IsEmpty());
    return answer;
  };
  Codes codes;
  // Nothing has been installed yet, so a missing database has to mean no and not an error.
  EXPECT_FALSE(isInstalled("en_US")) << "without a database";

  // Both versions are there at the same time, in English only.
  for (const char* version : {"0.9", "1.0"}) {
    test::installProduct(panel.machine, "DRAW", version,
                         {{ProductMetaInfoKey::InstallLang, "en_US"},
                          {ProductMetaInfoKey::BuildVersion, "1.0.0.7"}});
  }
  EXPECT_FALSE(isInstalled("fr_FR"));
  // A no leaves the versions and the build version empty.
  EXPECT_THAT(set.installedVersions, IsEmpty());
  EXPECT_EQ(set.installedBuildVersion, "");
  // The question without a language accepts the English installation.
  EXPECT_TRUE(set.isProductInstalledOnMachine(codes)) << "in some language";
  EXPECT_TRUE(isInstalled("en_US"));
  // Both versions are noted, not just the one in the catalogue, which is 1.0.
  EXPECT_THAT(set.installedVersions, testing::UnorderedElementsAre("0.9", "1.0"));
  EXPECT_EQ(set.installedBuildVersion, "1.0.0.7");

  // What serves all languages is there in each.
  set.baseProduct->languageSetsByLocale["mul"] = &set;
  // The entry under "mul" makes the English installation count for French as well. Asking again
  // must not add the versions a second time.
  EXPECT_TRUE(isInstalled("fr_FR"));
  EXPECT_THAT(set.installedVersions, testing::UnorderedElementsAre("0.9", "1.0"));
  EXPECT_THAT(panel.host.messageNames(), IsEmpty());
}

TEST_F(LocalizedProductInstalledTest, TheInterfaceLayerKnowsTheLaunchPath) {
  // Has to exist, because a launch path is returned only if there is something at it.
  const std::string executable = panel.machine.write("Draw", "");
  const struct {
    std::string reply;
    std::string path;
    std::string line;
  } cases[] = {
      {"<output><launchPath>" + executable + "</launchPath></output>", executable, ""},
      {"<output><launchPath>/no/Draw</launchPath></output>", "",
       "launch path: /no/Draw does not exist"},
      {"<output/>", "", "No launch path exist in return xml from InterfaceLayer : <output/>"},
      {"<output><result>error</result><launchPath>" + executable + "</launchPath></output>", "",
       ""},
  };
  // An empty line in the table means that nothing is expected in the log at level 40.
  for (const auto& [reply, path, line] : cases) {
    const test::LogCapture log;
    panel.host.answer("getLaunchPathForZORBProductCodes", reply);
    EXPECT_EQ(LocalizedProduct::getAppLaunchPath("{A}", Codes{"{B}", "{C}"}), path) << reply;
    EXPECT_EQ(log.has(40, line), !line.empty()) << reply;
  }
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><productCode>{A}</productCode><additionalProductCodes>"
            "<productCode>{B}</productCode><productCode>{C}</productCode></additionalProductCodes>"
            "</dlmargs>");
  // Without further codes their element is left out of the request altogether.
  LocalizedProduct::getAppLaunchPath("{A}", {});
  EXPECT_EQ(panel.host.lastDocument(), "<dlmargs><productCode>{A}</productCode></dlmargs>");
}

TEST_F(LocalizedProductInstalledTest, LaunchesTheExecutableOfABundle) {
  const std::string bundle =
      panel.machine.writeBundle("Note.app", {{"CFBundleExecutable", "Note"}});
  // Names an executable that is never written, so the path of the bundle itself has to do.
  const std::string empty =
      panel.machine.writeBundle("Empty.app", {{"CFBundleExecutable", "Note"}});
  // Where the name in the bundle's CFBundleExecutable leads: Contents/MacOS inside the bundle.
  const std::string executable = panel.machine.write("Note.app/Contents/MacOS/Note", "");
  const struct {
    // The installLocation goes before the installDir if both are there. A folder that is no
    // bundle, such as /D, is returned as it is, and without a yes in the reply the path is empty.
    std::string fields;
    std::string path;
  } cases[] = {
      {"<installed>true</installed><installDir>" + bundle + "</installDir>", executable},
      {"<installed>true</installed><installDir>/D</installDir><installLocation>" + bundle +
           "</installLocation>",
       executable},
      {"<installed>true</installed><installDir>" + empty + "</installDir>", empty},
      {"<installed>true</installed><installDir>/D</installDir>", "/D"},
      {"<installed>false</installed><installDir>/D</installDir>", ""},
      {"", ""},
  };
  for (const auto& [fields, path] : cases) {
    panel.host.answer("getIfNonZorbProdInstalled", "<result>" + fields + "</result>");
    // The form with four arguments asks about products of other installers, while the one with a
    // list of codes asks for the launch path directly.
    EXPECT_EQ(LocalizedProduct::getAppLaunchPath("P", "b.id", "1.0", "app"), path) << fields;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
