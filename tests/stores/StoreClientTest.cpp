#include "platform/Launch.h"
#include "tests/stores/Medium.h"
#include "tests/stores/StoresFixture.h"

namespace velto::ProductsPanel {
namespace {

using StoreClientTest = test::StoresFixture;

TEST_F(StoreClientTest, AProgramInPlainCUsesEveryFunction) {
  // The program runs as whoever runs the tests, and only root makes folders.
  for (const Store store :
       {Store::Media, Store::Payloads, Store::DomainData, Store::DomainCache, Store::Caps}) {
    create(store);
  }
  std::filesystem::create_directory(machine / "Library/Application Support/Velto/backup");

  test::Medium medium;
  medium.add("Core", "normal", "");
  medium.relateToCode("Core", "upgrade", "{Old}");
  medium.run("INSERT INTO PayloadData VALUES ('{Core}', '0', 'ChannelID', 'App-1')");
  medium.run("CREATE TABLE Branding(ProductID, resource_type, resource_data)");
  medium.run("INSERT INTO Branding VALUES ('{App}', 'icon', 'picture')");
  medium.run("CREATE TABLE EULA_Ref(productID, langCode, eula_hash)");
  medium.run("INSERT INTO EULA_Ref VALUES ('{App}', 'en', 'hash')");
  medium.run("CREATE TABLE EULA_Content(eula_hash, Content)");
  medium.run("INSERT INTO EULA_Content VALUES ('hash', 'Agree')");
  EXPECT_TRUE(platform::run(CLIENT, {PLUGIN, medium.path}, {}).succeeded());
}

TEST_F(StoreClientTest, AProgramInCppIsLinkedWithTheLibrary) {
  EXPECT_EQ(platform::run(LINKED_CLIENT, {}, {}).exitStatus, 0);
}

}  // namespace
}  // namespace velto::ProductsPanel
