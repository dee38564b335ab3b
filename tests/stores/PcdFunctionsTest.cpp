#include "stores/PcdFunctions.h"

#include "tests/stores/FunctionsFixture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

class PcdFunctionsTest : public test::FunctionsFixture,
                         public testing::WithParamInterface<test::FirstComer> {
 protected:
  PcdFunctionsTest() : FunctionsFixture(Store::DomainData, GetParam()) {}
};

INSTANTIATE_TEST_SUITE_P(, PcdFunctionsTest, test::eachFirstComer, test::nameOf);

TEST_P(PcdFunctionsTest, KeepsDataByDomain) {
  EXPECT_EQ(pcdSetDomainData(session, 1, "it's", "Code", "old"), 0);
  EXPECT_EQ(pcdSetDomainData(session, 1, "it's", "Code", "x'y"), 0);
  EXPECT_EQ(pcdSetDomainData(session, 1, "it's", "Name", "Draw"), 0);
  EXPECT_EQ(pcdSetDomainData(session, 1, "{Edit}", "Code", "z"), 0);
  EXPECT_EQ(pcdSetDomainData(session, 2, "{Other}", "Code", "z"), 0);
  EXPECT_THAT(text(pcdGetDomainData, 1, "it's", "Code"), Pair(0, "x'y"));
  EXPECT_THAT(list(pcdGetDomainDataKeys, 1, "it's"), Pair(0, UnorderedElementsAre("Code", "Name")));
  EXPECT_THAT(list(pcdGetDomainDataSubdomains, 1), Pair(0, UnorderedElementsAre("it's", "{Edit}")));
  EXPECT_THAT(list(pcdGetDomainDataSubdomains, 3), Pair(8, IsEmpty()));

  EXPECT_EQ(pcdSetDomainData(session, 1, "it's", "Code", nullptr), 0);
  EXPECT_THAT(text(pcdGetDomainData, 1, "it's", "Code"), Pair(8, "(null)"));
  EXPECT_EQ(pcdRemoveDomainData(session, 1, "it's", "Code"), 0) << "there is none";
  EXPECT_THAT(text(pcdGetDomainData, 1, "{Edit}", "Code"), Pair(0, "z"));
}

TEST_P(PcdFunctionsTest, MakesTheCacheToo) {
  const std::string cache = pathOf(Store::DomainCache);
  StoreSession* opened = nullptr;
  userId = 501;
  EXPECT_EQ(pcdOpenSession(&opened, true), 10) << "only root can make the cache";
  ASSERT_NE(opened, nullptr);
  const char** keys = nullptr;
  EXPECT_EQ(pcdGetDomainDataKeys(opened, 1, "{Draw}", &keys), 8);
  EXPECT_EQ(pcdCloseSession(opened), 0);
  EXPECT_EQ(pcdOpenCacheSessionNoCreate(&opened, true), 8);

  userId = 0;
  ASSERT_EQ(pcdOpenSessionNoCreate(&opened, true), 0);
  EXPECT_EQ(pcdSetDomainData(opened, 1, "{Draw}", "Code", "x"), 11) << "it is read only";
  EXPECT_EQ(pcdCloseSession(opened), 0);
  ASSERT_EQ(pcdOpenCacheSessionNoCreate(&opened, false), 0);
  EXPECT_EQ(pcdSetDomainData(opened, 1, "{Draw}", "Code", "x"), 0);
  EXPECT_EQ(pcdCloseSession(opened), 0);
  EXPECT_THAT(rows(Store::DomainCache, "SELECT * FROM domain_data"),
              ElementsAre("1|{Draw}|Code|x"));
}

TEST_P(PcdFunctionsTest, NoticesThatTheCapsStoreIsLost) {
  EXPECT_EQ(capsVerifyIntegrity(), 0) << "there never was one";
  EXPECT_EQ(capsBackup(), 8);
  create(Store::Caps);
  EXPECT_EQ(capsBackup(), 0);
  EXPECT_EQ(capsVerifyIntegrity(), 0);
  std::filesystem::remove(pathOf(Store::Caps));
  EXPECT_EQ(capsVerifyIntegrity(), 5);
}

}  // namespace
}  // namespace velto::ProductsPanel
