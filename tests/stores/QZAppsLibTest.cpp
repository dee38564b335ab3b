#include "stores/QZAppsLib.h"

#include <grp.h>
#include <sys/stat.h>

#include <ctime>
#include <fstream>

#include "pimdb/PimDbFunctions.h"
#include "stores/PdbFunctions.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/LogCapture.h"
#include "tests/support/LoggerCapture.h"
#include "tests/support/Stranger.h"
#include "tests/support/WhenMade.h"
#include "yelmutils/StringUtils.h"

namespace QZAppsLib {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A product of one platform and one language set.
std::string product(const std::string& id, const std::string& languageSet,
                    const std::string& platform = "osx10-64") {
  return "<product " + id + "><platforms><platform id=\"" + platform + "\"><languageSet " +
         languageSet + "/></platform></platforms></product>";
}

std::string zvSet(const std::string& packageCode) {
  return "productCode=\"veltoCode_NonZorb\" packageType=\"zvPackage\" packageCode=\"" +
         packageCode + "\"";
}

class QZAppsLibTest : public test::StoresFixture {
 protected:
  void cache(const std::string& products, const std::string& excluded = "") {
    EXPECT_TRUE(
        CacheFFCxml("<channels><channel><custom-data><custom-entry "
                    "key=\"UninstallExclusion\">" +
                        excluded + "</custom-entry></custom-data><products>" + products +
                        "</products></channel></channels>",
                    true));
  }
  // As "type code version platform".
  static Rows products() {
    Rows texts;
    for (const auto& [id, type] : ProductInstallationInfo().getProductCodes()) {
      texts.push_back(std::to_string(type) + " " + id.code + " " + id.version + " " + id.platform);
    }
    return texts;
  }
  void addPayload(const std::string& id, int state) {
    create(Store::Payloads);
    rows(Store::Payloads, "INSERT INTO payloads (PayloadID, installState) VALUES ('" + id + "', '" +
                              std::to_string(state) + "')");
  }
  static void addZvProduct(const char* code, ZVInstallStatus status) {
    const char* session = nullptr;
    EXPECT_EQ(pimDbCreateSession(&session, DB_READ_WRITE), 0);
    EXPECT_EQ(pimDbAddProduct(session, code, "1.0", ZV_PROCESSOR_64BIT, status), 0);
    EXPECT_EQ(pimDbSetProductInstallDir(session, code, "1.0", ZV_PROCESSOR_64BIT, "/", nullptr), 0);
    EXPECT_EQ(pimDbCloseSession(session), 0);
  }

  const std::string folder = machine / "Users/Shared/Velto/YELM";
  const std::string zvDatabase = machine / "Library/Application Support/Velto/caps/zvpim.db";
};

// --- The catalogue's copy ---

TEST_F(QZAppsLibTest, KeepsTheLatestCatalogue) {
  EXPECT_EQ(ProductInstallationInfo().getCachedFFCXml(), "");
  EXPECT_TRUE(CacheFFCxml("<first/>", true));
  ProductInstallationInfo info;
  EXPECT_EQ(info.getCachedFFCXml(), "<first/>");
  EXPECT_TRUE(CacheFFCxml(machine.write("downloaded.xml", "<second/>"), false));
  EXPECT_EQ(info.getCachedFFCXml(), "<first/>") << "read once";
  EXPECT_EQ(test::contentOf(folder + "/ffc"), "<second/>");
  EXPECT_FALSE(CacheFFCxml(machine / "none.xml", false));
  EXPECT_EQ(test::contentOf(folder + "/ffc"), "<second/>");

  const std::string other = machine.write("Users/Shared/Velto/YELM/other", "");
  EXPECT_TRUE(DeleteCachedFile());
  EXPECT_FALSE(std::filesystem::exists(folder + "/ffc"));
  EXPECT_TRUE(std::filesystem::exists(other));
  EXPECT_TRUE(std::filesystem::remove(other));
  EXPECT_TRUE(CacheFFCxml("<third/>", true));
  EXPECT_TRUE(DeleteCachedFile());
  EXPECT_FALSE(std::filesystem::exists(folder));

  machine.write("Users/Shared/Velto/YELM", "no folder");
  EXPECT_FALSE(CacheFFCxml("<fourth/>", true));
}

// Whoever asks may be another user than the one who downloaded the catalogue.
TEST_F(QZAppsLibTest, EveryUserCanReadTheCatalogue) {
  const std::string privateFile = machine.write("downloaded.xml", "<catalogue/>");
  std::filesystem::permissions(privateFile, std::filesystem::perms(0600));
  for (const bool isContent : {true, false}) {
    const mode_t mask = ::umask(077);
    EXPECT_TRUE(CacheFFCxml(isContent ? "<catalogue/>" : privateFile, isContent));
    ::umask(mask);
    const struct {
      std::string path;
      unsigned access;
    } cases[] = {{machine / "Users/Shared/Velto", 05}, {folder, 07}, {folder + "/ffc", 04}};
    for (const auto& [path, access] : cases) {
      struct stat attributes = {};
      EXPECT_EQ(::stat(path.c_str(), &attributes), 0);
      EXPECT_EQ(attributes.st_mode & 07, access) << path;
    }
    std::filesystem::remove_all(machine / "Users/Shared/Velto");
  }
}

TEST_F(QZAppsLibTest, EveryUsersPanelReplacesTheCatalogue) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  std::filesystem::create_directories(machine / "Users/Shared");
  std::filesystem::permissions(machine / "Users/Shared", std::filesystem::perms(01777));
  for (userId = test::kStranger; userId < test::kStranger + 2; ++userId) {
    const std::string catalogue = "<of" + std::to_string(userId) + "/>";
    const pid_t panel = ::fork();
    if (panel == 0) {
      const bool isChanged = ::setgroups(0, nullptr) == 0 &&
                             ::setresgid(userId, userId, userId) == 0 &&
                             ::setresuid(userId, userId, userId) == 0;
      ::_exit(isChanged && CacheFFCxml(catalogue, true) ? 0 : 1);
    }
    int status = 0;
    EXPECT_EQ(::waitpid(panel, &status, 0), panel);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(test::contentOf(folder + "/ffc"), catalogue);
  }
}

// The folder is another user's, who may change it at any moment.
TEST_F(QZAppsLibTest, ThePanelOpensNoPrivateFile) {
  const std::string secret = machine.write("secret", "");
  std::filesystem::permissions(secret, std::filesystem::perms(0600));
  const test::WhenMade swap(folder + "/ffc", [&] {
    std::filesystem::remove(folder + "/ffc");
    std::filesystem::create_symlink(secret, folder + "/ffc");
  });
  EXPECT_TRUE(CacheFFCxml("<catalogue/>", true));
  EXPECT_EQ(test::attributesOf(secret).st_mode & 0777, 0600U);
}

TEST_F(QZAppsLibTest, RootIsNotLedIntoItsOwnFolders) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const std::string own = machine.write("own/YELM/ffc", "root's");
  test::giveToStranger(std::filesystem::path(machine.write("Users/Shared/x", "")).parent_path());
  test::linkByStranger(machine / "own", machine / "Users/Shared/Velto");
  EXPECT_FALSE(CacheFFCxml("<catalogue/>", true));
  EXPECT_FALSE(DeleteCachedFile());
  EXPECT_EQ(test::contentOf(own), "root's");
}

// All may read the copy.
TEST_F(QZAppsLibTest, RootCopiesNoCatalogueThatItsOwnerCannotRead) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  const std::string secret = machine.write("secret", "root's"), own = machine.write("his/own", "");
  std::filesystem::permissions(secret, std::filesystem::perms(0600));
  test::giveToStranger(machine / "his");
  test::linkByStranger(secret, machine / "his/link");
  EXPECT_FALSE(CacheFFCxml(machine / "his/link", false));
  EXPECT_FALSE(std::filesystem::exists(folder + "/ffc"));
  EXPECT_TRUE(CacheFFCxml(own, false));
}

// Anybody may have put it there.
TEST_F(QZAppsLibTest, NobodyWaitsForACatalogueThatIsNoFile) {
  ASSERT_TRUE(CacheFFCxml("<catalogue/>", true));
  std::filesystem::remove(folder + "/ffc");
  ASSERT_EQ(::mkfifo((folder + "/ffc").c_str(), 0666), 0);
  EXPECT_FALSE(CanUninstallZarvik());
}

// As many texts as that, each with its number in the place of "#".
std::string repeat(int count, const std::string& text) {
  std::string all;
  for (int i = 0; i < count; ++i) {
    all += StringUtils::StringFindAndReplace(text, "#", std::to_string(i));
  }
  return all;
}

// It would keep root busy for hours, or take gigabytes.
TEST_F(QZAppsLibTest, WhatNoPanelMakesIsNotReadAndKeepsTheClient) {
  const std::string draw = "<channels><channel><products>" + product("", "productCode=\"{Draw}\"");
  const std::string end = "</products></channel></channels>";
  const std::string declared = "<!DOCTYPE x [<!ATTLIST x" + repeat(2000, " a# CDATA ''") + ">]>";
  const std::pair<const char*, std::string> cases[] = {
      {"attributes", draw + "<x" + repeat(2000, " a#=''") + "/>" + end},
      {"attributes behind a quote", draw + "<!--'--><x" + repeat(2000, " a#='>'") + "/>" + end},
      {"declared attributes", declared + draw + "<x/>" + end},
      {"namespaces", draw + repeat(20000, "<x xmlns:a#='u'/>") + end},
      {"size", draw + std::string(16 << 20, ' ') + end},
      {"more than anybody reads", draw + std::string(64 << 20, ' ') + end},
  };
  const std::string many = repeat(2000, "=#'");
  for (const std::string& text : {std::string(), "<!--" + many + "-->", "<x>" + many + "</x>",
                                  "<x><![CDATA[<!DOCTYPE html>" + many + "]]></x>"}) {
    ASSERT_TRUE(CacheFFCxml(draw + text + end, true));
    EXPECT_THAT(products(), ElementsAre("1 {Draw}  ")) << "an honest one " << text.substr(0, 20);
  }
  for (const auto& [name, copy] : cases) {
    ASSERT_TRUE(CacheFFCxml(copy, true));
    EXPECT_FALSE(CanUninstallZarvik()) << name;
    EXPECT_THAT(products(), IsEmpty()) << name;
  }
  std::filesystem::remove(folder + "/ffc");
  std::filesystem::create_symlink(machine.write("other", draw + end), folder + "/ffc");
  EXPECT_FALSE(CanUninstallZarvik()) << "a link";
}

TEST_F(QZAppsLibTest, ALongCatalogueIsNoWorkForMinutes) {
  for (int i = 0; i < 20; ++i) {
    machine.writeBundle("Applications/" + std::to_string(i) + ".app",
                        {{"CFBundleIdentifier", "org.edit"}, {"CFBundleVersion", "2.1"}});
  }
  constexpr int kCount = 30000;
  const std::string native = "productCode='veltoCode_NonZorb' bundleID='#'";
  cache(repeat(kCount, product("id='#'", native)), repeat(kCount, "<value>x#</value>"));
  const std::clock_t begin = std::clock();
  EXPECT_TRUE(CanUninstallZarvik());
  EXPECT_LT((std::clock() - begin) / CLOCKS_PER_SEC, 20) << "it took a minute";
}

TEST_F(QZAppsLibTest, LinesNameTheirFunction) {
  const test::LogCapture log;
  EXPECT_TRUE(DeleteCachedFile());
  auto lines = log.lines();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[1].text, "ffc file is not cached yet.");
  EXPECT_EQ(lines[1].level, 20);
  EXPECT_EQ(lines[1].component, "QZAppsLib");
  EXPECT_EQ(lines[1].function, "DeleteCachedFile");
  ProductInstallationInfo().getProductCodes();
  lines = log.lines();
  EXPECT_EQ(lines.back().text, "failed to initialize xmlparser using the ffc xml");
  EXPECT_EQ(lines.back().function, "getProductCodes");

  test::LoggerCapture former;
  ProductInstallationInfo info;
  info.setLogger(&former);
  auto* own = new test::LoggerCapture;  // deleted with the object
  info.setLogger(own);
  EXPECT_EQ(info.getCachedFFCXml(), "");
  EXPECT_THAT(own->lines, ElementsAre("log: cached ffcXml doest not exists"));
}

TEST_F(QZAppsLibTest, TellsProductsByTheirPackages) {
  const std::string native = "productCode=\"veltoCode_NonZorb\" packageType=\"application\" ";
  cache(product("", "productCode=\"{Draw}\"") + product("", "productCode=\"\"") +
        product("", native + "bundleID=\"org.edit\" bundleVersion=\"2.1\"") +
        product("", zvSet("{PNT-1.0-osx10-64}")) + product("", zvSet("{PNT-2.0-osx10-64}")) +
        product("", zvSet("{VID-1.0}")) + product("", zvSet("{VID}")) + product("", zvSet("")));
  EXPECT_THAT(products(), ElementsAre("2 PNT 1.0 osx10", "2 VID 1.0 osx10-64", "0 org.edit 2.1 ",
                                      "1 {Draw}  "));
}

TEST_F(QZAppsLibTest, LeavesExcludedProductsOut) {
  const std::string all =
      product("id=\"A\"", "productCode=\"{A}\"") + product("id=\"B\"", "productCode=\"{B}\"") +
      product("id='C\"'", "productCode=\"{C}\"") + product("", "productCode=\"{Nameless}\"");
  cache(all);
  EXPECT_THAT(products(), ElementsAre("1 {A}  ", "1 {B}  ", "1 {C}  ", "1 {Nameless}  "));
  cache(all, "<value>A</value><value>C\"</value>");
  EXPECT_THAT(products(), ElementsAre("1 {B}  "));
}

TEST_F(QZAppsLibTest, ThirtyTwoBitPlatforms) {
  for (const char* platform : {"osx", "OSX10", "win32", "32"}) {
    EXPECT_EQ(ProductInstallationInfo::platformToProcessorFamilyEnum(platform), 0) << platform;
  }
  for (const char* platform : {"osx10-64", "WIN64", "64", ""}) {
    EXPECT_EQ(ProductInstallationInfo::platformToProcessorFamilyEnum(platform), 1) << platform;
  }
}

// --- What is installed ---

TEST_F(QZAppsLibTest, AsksWhoeverInstalledTheProduct) {
  machine.writeBundle("Applications/Edit.app",
                      {{"CFBundleIdentifier", "org.edit"}, {"CFBundleVersion", "2.1"}});
  addPayload("{Draw}", 2);
  addPayload("{Half}", 1);
  addZvProduct("PNT", ZV_STATUS_INSTALLED);
  addZvProduct("OLD", ZV_STATUS_NOT_INSTALLED);
  ProductInstallationInfo info;
  const struct {
    ProductID id;
    int type;
    int state;
  } cases[] = {
      {{"{Draw}", "", ""}, ZORB_PACKAGE, 2},
      {{"{Half}", "", ""}, ZORB_PACKAGE, 1},
      {{"{None}", "", ""}, ZORB_PACKAGE, 0},
      {{"org.edit", "2", ""}, NATIVE_PACKAGE, 2},
      {{"org.edit", "3", ""}, NATIVE_PACKAGE, 0},
      {{"PNT", "1.0", "osx10-64"}, ZV_PACKAGE, 2},
      {{"PNT", "1.0", "osx10"}, ZV_PACKAGE, 0},
      {{"OLD", "1.0", "osx10-64"}, ZV_PACKAGE, 0},
      {{"{Draw}", "", ""}, 3, 0},
  };
  for (const auto& [id, type, state] : cases) {
    EXPECT_EQ(info.isProductInstalled(id, static_cast<ProductPackageType>(type)), state)
        << id.code << " " << id.version << " " << id.platform;
  }

  cache(product("", "productCode=\"{Draw}\"") + product("", "productCode=\"{Half}\"") +
        product("", zvSet("{PNT-1.0}")));
  EXPECT_THAT(info.getInstalledProductList(),
              ElementsAre(testing::Field(&ProductInfo::name, "DummyName"),
                          testing::Field(&ProductInfo::name, "DummyName")));
}

// --- Uninstalling the desktop client ---

TEST_F(QZAppsLibTest, TheClientStaysWhileAProductIsInstalled) {
  EXPECT_TRUE(CanUninstallZarvik()) << "there is nothing at all";
  cache(product("", "productCode=\"{Draw}\""));
  addPayload("{Other}", 2);
  addPayload("{Draw}", 0);
  EXPECT_TRUE(CanUninstallZarvik());
  for (const int state : {1, 2}) {
    rows(Store::Payloads, "UPDATE payloads SET installState = " + std::to_string(state));
    EXPECT_FALSE(CanUninstallZarvik()) << state;
  }
  rows(Store::Payloads, "UPDATE payloads SET installState = 3");
  EXPECT_TRUE(CanUninstallZarvik());

  addZvProduct("PNT", ZV_STATUS_NOT_INSTALLED);
  EXPECT_FALSE(CanUninstallZarvik()) << "the database knows a product";
  test::Database(zvDatabase).run("DELETE FROM product_installation_info");
  test::LoggerCapture logger;
  EXPECT_TRUE(CanUninstallZarvik(&logger));
  EXPECT_THAT(logger.lines,
              ElementsAre("log: Inside CanUninstallZarvik", "log: No FFC products installed.",
                          "log: Uninstallation can proceed."));
}

TEST_F(QZAppsLibTest, TheClientStaysWhileAnApplicationIsInstalled) {
  const std::string native = "productCode='veltoCode_NonZorb' packageType='application' ";
  const auto versions = [&](const std::string& identifier) {
    return product("", native + identifier + " bundleVersion='1.0'") +
           product("", native + identifier + " bundleVersion='2.0'");
  };
  machine.writeBundle("Applications/Edit.app",
                      {{"CFBundleIdentifier", "org.edit"}, {"CFBundleVersion", "2.0.1"}});
  const struct {
    std::string products;
    bool mayGo;
  } cases[] = {
      {versions("bundleId='org.edit'"), false},
      {versions("bundleID='org.edit'"), false},
      {versions("bundleId='org.draw'"), true},
      {product("", native + "bundleId='org.edit' bundleVersion='3.0'"), true},
  };
  for (const auto& [products, mayGo] : cases) {
    cache(products);
    EXPECT_EQ(CanUninstallZarvik(), mayGo) << products;
  }
}

// Some of the catalogue's products may be installed, or others.
TEST_F(QZAppsLibTest, TheClientStaysWhileThatIsUnknown) {
  cache(product("", "productCode=\"{Draw}\"") + product("", zvSet("{PNT-1.0}")));
  addPayload("{Other}", 2);
  addZvProduct("PNT", ZV_STATUS_NOT_INSTALLED);
  test::Database(zvDatabase).run("DELETE FROM product_installation_info");
  ASSERT_TRUE(CanUninstallZarvik());

  const test::EngineClock waits;
  const auto expectItStays = [](const std::string& why) {
    EXPECT_FALSE(CanUninstallZarvik()) << why;
  };
  for (const std::string& path : {pathOf(Store::Payloads), zvDatabase}) {
    test::Database other(path);
    other.run("BEGIN EXCLUSIVE");
    expectItStays(path);
    other.run("ROLLBACK");
    ASSERT_TRUE(CanUninstallZarvik());
  }
  const struct {
    std::string path;
    const char* newer;
  } newerOnes[] = {{pathOf(Store::Payloads), "UPDATE pcd_meta SET value = 9"},
                   {zvDatabase, "UPDATE pim_meta SET value = 9"}};
  for (const auto& [path, newer] : newerOnes) {
    const std::string content = test::contentOf(path);
    test::Database(path).run(newer);
    expectItStays(newer);
    std::ofstream(path, std::ios::binary) << content;
    ASSERT_TRUE(CanUninstallZarvik());
  }
  std::filesystem::resize_file(folder + "/ffc", 100);
  expectItStays("the catalogue is damaged");
}

TEST_F(QZAppsLibTest, TheClientStaysForWhomMayNotAsk) {
  if (::geteuid() != 0) GTEST_SKIP() << "only root can play two users";
  std::filesystem::permissions(machine.path, std::filesystem::perms(0755));
  addPayload("{Other}", 2);
  addZvProduct("PNT", ZV_STATUS_NOT_INSTALLED);
  test::Database(zvDatabase).run("DELETE FROM product_installation_info");
  const auto canUninstall = [&] {
    userId = test::kStranger;
    EXPECT_EQ(::seteuid(userId), 0);
    const bool answer = CanUninstallZarvik();
    userId = 0;
    EXPECT_EQ(::seteuid(userId), 0);
    return answer;
  };
  EXPECT_TRUE(canUninstall());
  const std::string caps = std::filesystem::path(zvDatabase).parent_path();
  for (const std::string& path : {pathOf(Store::Payloads), zvDatabase, caps}) {
    std::filesystem::permissions(path, std::filesystem::perms(0700));
    EXPECT_FALSE(canUninstall()) << path;
    std::filesystem::permissions(path, std::filesystem::perms(0755));
  }
}

// Else it could never go.
TEST_F(QZAppsLibTest, ADamagedDatabaseCountsAsEmpty) {
  cache(product("", "productCode=\"{Draw}\"") + product("", zvSet("{PNT-1.0}")));
  const auto run = [](const char* sql) {
    return [sql](const std::string& path) { test::Database(path).run(sql); };
  };
  const auto cutTo = [](int size) {
    return [size](const std::string& path) { std::filesystem::resize_file(path, size); };
  };
  const auto overwrite = [](const std::string& path) {
    std::ofstream(path) << std::string(5000, 'x');
  };
  const std::string payloads = pathOf(Store::Payloads);
  const struct {
    const char* what;
    std::string path;
    std::function<void(const std::string&)> damage;
  } cases[] = {
      {"no version", payloads, run("DELETE FROM pcd_meta WHERE key LIKE '%compat%'")},
      {"no payloads", payloads, run("DROP TABLE payloads")},
      {"only a header", payloads, cutTo(100)},
      {"a part", payloads, cutTo(5000)},
      {"something else", payloads, overwrite},
      {"no products", zvDatabase, run("DROP TABLE product_installation_info")},
      {"nothing", zvDatabase, cutTo(0)},
      {"only a header", zvDatabase, cutTo(100)},
      {"a part", zvDatabase, cutTo(5000)},
      {"something else", zvDatabase, overwrite},
  };
  for (const auto& [what, path, damage] : cases) {
    SCOPED_TRACE(path + " has " + what);
    std::filesystem::remove_all(std::filesystem::path(path).parent_path());
    if (path == payloads) addPayload("{Draw}", 2);
    if (path == zvDatabase) addZvProduct("PNT", ZV_STATUS_INSTALLED);
    ASSERT_FALSE(CanUninstallZarvik());
    damage(path);
    EXPECT_TRUE(CanUninstallZarvik());
  }
}

}  // namespace
}  // namespace QZAppsLib
