#include "tests/catalog/ResolveFixture.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::languageSet;
using test::platform;
using test::product;
using testing::ElementsAre;
using testing::IsEmpty;

// A package of another installer, which the panel removes with the help of a file.
class ProxyFileTest : public test::ResolveFixture {
 protected:
  static constexpr char kTemplate[] =
      "<PayloadInfo><Code>[ProductCode]</Code><Bundle id=\"[BundleID]\">[BundleVersion]</Bundle>"
      "</PayloadInfo>";

  ProxyFileTest() { installedCodes = {"FONT &amp; more"}; }

  static std::string font(const std::string& sapCode, const std::string& version,
                          const std::string& text = kTemplate) {
    return product(sapCode, version, {{"proxyXml", text}},
                   platform("OSX10", languageSet("packageType='applePackage' bundleVersion='1>0' "
                                                 "packageCode='FONT &amp; more' "
                                                 "bundleId='&lt;a&gt; &amp; &quot;b&quot;'")));
  }
  // The row, after all were resolved.
  ProductSessionData& resolved(const std::string& sapCode = "FONT",
                               const std::string& version = "2.0") {
    resolveAll();
    return row(sapCode, version);
  }
  std::string writeInstalled(const std::string& attributes) {
    return panel.machine.write("Library/Application Support/Velto/Uninstall/FONT_2.0/proxy.xml",
                               "<PayloadInfo><ThirdPartyComponent><Capabilities><Uninstall " +
                                   attributes +
                                   "/></Capabilities></ThirdPartyComponent></PayloadInfo>");
  }
};

TEST_F(ProxyFileTest, IsWrittenFromTheCatalogue) {
  read(font("FONT", "2.0"));
  const ProductSessionData& row = resolved();
  const std::string path = row.getNonZorbProxyFilePath();
  EXPECT_THAT(path, testing::MatchesRegex("/tmp/[^/]+/proxy\\.xml"));
  EXPECT_EQ(test::markup(test::contentOf(path)),
            "<PayloadInfo><Code>FONT &amp; more</Code>"
            "<Bundle id=\"&lt;a&gt; &amp; &quot;b&quot;\">1&gt;0</Bundle></PayloadInfo>");
  EXPECT_TRUE(row.canProductbeUninstalled());

  rows.resetProductData();
  EXPECT_FALSE(std::filesystem::exists(std::filesystem::path(path).parent_path()));
}

TEST_F(ProxyFileTest, GivesWayToTheInstallersOwn) {
  read(font("FONT", "2.0"));
  const std::string written = resolved().getNonZorbProxyFilePath();
  const std::string installed = writeInstalled("");
  EXPECT_EQ(resolved().getNonZorbProxyFilePath(), installed);
  EXPECT_FALSE(std::filesystem::exists(written));

  rows.resetProductData();
  EXPECT_TRUE(std::filesystem::exists(installed));
}

TEST_F(ProxyFileTest, StaysWhileThePackageIsRemoved) {
  read(font("FONT", "2.0"));
  ProductSessionData& font = resolved();
  const std::string path = font.getNonZorbProxyFilePath();
  RowClaim removal(font.workers, RowWork::REMOVAL);
  EXPECT_EQ(resolved().getNonZorbProxyFilePath(), path);
  EXPECT_TRUE(std::filesystem::exists(path));
  EXPECT_TRUE(font.canProductbeUninstalled());

  removal.giveBack();
  installedCodes.clear();
  resolved();
  EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(ProxyFileTest, TellsWhetherThePackageCanBeRemoved) {
  read(font("FONT", "2.0", ""));
  EXPECT_FALSE(resolved().canProductbeUninstalled()) << "nothing describes it";
  const struct {
    const char* attributes;
    bool canBeUninstalled;
  } cases[] = {
      {"", true},
      {"isUninstallable='0'", false},
      {"isUninstallable='1'", true},
      {"isUninstallable=''", true},
      {"isUninstallable='no number'", false},
      {"isUninstallable", false},
  };
  for (const auto& [attributes, canBeUninstalled] : cases) {
    writeInstalled(attributes);
    EXPECT_EQ(resolved().canProductbeUninstalled(), canBeUninstalled) << attributes;
  }
}

TEST_F(ProxyFileTest, IsNotWrittenWithoutAReadableTemplateOrAnInstalledPackage) {
  read(font("FONT", "2.0", "[ProductCode]"));
  EXPECT_FALSE(resolved().isProxyFileCreated);
  rows.resetProductData();
  read(font("FONT", "2.0"));
  installedCodes.clear();
  EXPECT_FALSE(resolved().isProxyFileCreated);
}

// Code and version come from outside, and an elevated installer writes at that path.
TEST_F(ProxyFileTest, StaysInItsFolder) {
  const struct {
    const char* sapCode;
    const char* version;
  } cases[] = {{"FONT", "../../../Hosts/2.0"}, {"../../FONT", "2.0"}, {"/FONT", "2.0"}};
  for (const auto& [sapCode, version] : cases) {
    rows.resetProductData();
    read(font(sapCode, version, ""));
    EXPECT_EQ(resolved(sapCode, version).getNonZorbProxyFilePath(), "") << sapCode << version;
  }
}

class InstalledProductTest : public test::ResolveFixture {
 protected:
  // Has the interface layer tell which installer put the product with that code there.
  void answerSignature(const std::string& code, const std::string& signature) {
    panel.host.answer("getMediaSignatureOfInstalledPayload", [=](const MessageObject& message) {
      return test::asksAbout(message, code)
                 ? "<output><mediaSignature>" + signature + "</mediaSignature></output>"
                 : "";
    });
  }
};

TEST_F(InstalledProductTest, IsRemovedByThePackageThatInstalledIt) {
  read(product("DRAW", "1.0", {},
               platform("OSX10", languageSet("productCode='{DRAW}'", "en_US",
                                             test::additionalProductCode("{MORE}")))));
  installedCodes = {"{MORE}"};
  const struct {
    const char* code;
    const char* signature;
    bool canBeUninstalled;
  } cases[] = {
      {"{DRAW}", "{DRAW}", true},   {"{DRAW}", "{SUITE}", false}, {"{MORE}", "{DRAW}", true},
      {"{MORE}", "{SUITE}", false}, {"{NONE}", "{SUITE}", true},
  };
  for (const auto& [code, signature, canBeUninstalled] : cases) {
    answerSignature(code, signature);
    resolveAll();
    EXPECT_EQ(row("DRAW", "1.0").canProductbeUninstalled(), canBeUninstalled)
        << code << " is of " << signature;
  }
}

TEST_F(InstalledProductTest, IsForgottenOnceItIsGone) {
  read(product("DRAW", "1.0"));
  ProductSessionData& draw = row("DRAW", "1.0");
  installedCodes = {"{DRAW-1.0}"};
  resolve(draw);
  EXPECT_EQ(draw.productMode, ProductMode::INSTALLED);
  EXPECT_THAT(draw.installedCodes, ElementsAre("{DRAW-1.0}"));
  installedCodes.clear();
  resolve(draw);
  EXPECT_EQ(draw.productMode, ProductMode::INSTALL);
  EXPECT_THAT(draw.installedCodes, IsEmpty());
}

TEST_F(InstalledProductTest, IsLaunchedTheWayOfItsInstaller) {
  test::readCatalogue(panel, test::kFullCatalogue);
  const std::string program = panel.machine.write("Draw", "");
  panel.host.answer("getLaunchPathForZORBProductCodes",
                    "<output><launchPath>" + program + "</launchPath></output>");
  panel.host.answer("getIfNonZorbProdInstalled",
                    "<result><installed>true</installed><installDir>/Apps</installDir></result>");
  installedCodes = {"{DRAW-EN}", "{CORE}"};
  const std::string folder = installPackage("PLAN", "20.1");
  resolveAll();
  const struct {
    const char* sapCode;
    const char* version;
    std::string launchPath;
  } cases[] = {
      {"DRAW", "15.0", program},         {"FILM", "3.0", ""},
      {"FONT", "2.0", "/Apps"},          {"NOTE", "1.0", "/Apps"},
      {"PLAN", "20.1", folder + "/App"},
  };
  for (const auto& [sapCode, version, launchPath] : cases) {
    EXPECT_EQ(row(sapCode, version).launchPath, launchPath) << sapCode;
  }
}

TEST_F(InstalledProductTest, TellsItsCodesInEachLanguage) {
  read(product("DRAW", "1.0", {},
               platform("OSX10", languageSet("productCode='{EN}'", "en_US") +
                                     languageSet("productCode='{DE}' packageCode='DE'", "de_DE"))));
  ProductSessionData& draw = row("DRAW", "1.0");
  installedCodes = {"{EN}", "DE"};
  resolveAll();
  const struct {
    const char* language;
    bool isInstalled;
    std::vector<std::string> codes;
    std::vector<std::string> packageCodes;
  } cases[] = {
      {"", true, {"{EN}"}, {}},
      {"de_DE", true, {}, {"DE"}},
      {"en_US", true, {"{EN}"}, {}},
      {"fr_FR", false, {}, {}},
  };
  std::vector<std::string> codes;
  for (const auto& [language, isInstalled, expectedCodes, packageCodes] : cases) {
    codes.clear();
    EXPECT_EQ(draw.getInstalledVeltoCodesForLocale(codes, language), isInstalled) << language;
    EXPECT_EQ(codes, expectedCodes) << language;
    EXPECT_EQ(draw.installedPackageCodes, packageCodes) << language;
  }
  installedCodes.clear();
  codes.clear();
  const test::LogCapture log;
  EXPECT_FALSE(draw.getInstalledVeltoCodesForLocale(codes, ""));
  EXPECT_TRUE(
      log.has(40, "Product is not installed for SAP: DRAW and Version: 1.0 and language: "));
}

// An update that belongs to no product has neither.
TEST_F(InstalledProductTest, ARowWithoutALanguageSetIsLeftAlone) {
  ProductSessionData& row = *panel.addStandAloneRow("", "");
  row.populateLaunchAppInfo();
  row.populateUninstallInfo();
  EXPECT_EQ(row.launchPath, "");
  EXPECT_TRUE(row.canProductbeUninstalled());
}

}  // namespace
}  // namespace velto::ProductsPanel
