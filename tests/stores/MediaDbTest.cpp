#include "stores/MediaDb.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/stores/Medium.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class MediaDbTest : public testing::Test {
 protected:
  MediaDbTest() { EXPECT_TRUE(database.open()); }

  std::vector<std::string> dependencyTypes(bool includeConflicts) {
    std::vector<DependencyTableData> rows;
    EXPECT_TRUE(database.getPayloadDependencyData("{App}", includeConflicts, rows));
    std::vector<std::string> types;
    for (const DependencyTableData& row : rows) types.push_back(row.type);
    return types;
  }

  test::Medium medium;
  MediaDb database{medium / "payloads/Media_db.db"};
};

TEST_F(MediaDbTest, ListsTheSuitesPayloadsByCode) {
  medium.add("Core", "normal", "");
  medium.add("App", "protected", "");
  medium.run("INSERT INTO SuitePayloads VALUES ('{App}', '{Missing}')");
  medium.run("INSERT INTO SuitePayloads VALUES ('it''s another', '{Core}')");

  std::vector<PayloadsTableData> rows;
  EXPECT_TRUE(database.getPayloadListForMediaSignature("{App}", rows));
  EXPECT_THAT(rows, ElementsAre(Field(&PayloadsTableData::name, "App"),
                                Field(&PayloadsTableData::name, "Core")));
  EXPECT_EQ(rows[0].payloadId, "{App}");
  EXPECT_EQ(rows[0].family, "Suite");
  EXPECT_EQ(rows[0].version, "1.0");
  EXPECT_EQ(rows[0].type, "protected");
  rows.clear();
  EXPECT_TRUE(database.getPayloadListForMediaSignature("it's another", rows));
  EXPECT_THAT(rows, ElementsAre(Field(&PayloadsTableData::name, "Core")));
}

// A row without a code doesn't hide those behind it.
TEST_F(MediaDbTest, DependenciesWithAndWithoutConflicts) {
  EXPECT_THAT(dependencyTypes(true), IsEmpty());
  medium.relate("App", "required", "Core");
  medium.relateToCode("App", "conflict", "{Beta}");
  medium.relateToCode("App", "upgrade", "{Old}");
  medium.relateToCode("App", "patch", "{Other}");
  EXPECT_THAT(dependencyTypes(true), UnorderedElementsAre("required", "conflict", "patch"));
  EXPECT_THAT(dependencyTypes(false), UnorderedElementsAre("required", "patch"));
}

TEST_F(MediaDbTest, AnEmptyPayloadInfoIsNone) {
  medium.run("INSERT INTO PayloadData VALUES ('{App}', '0', 'Other', 'x')");
  std::string info = "unchanged";
  EXPECT_FALSE(database.getPayloadProxy("{App}", info));
  medium.run("INSERT INTO PayloadData VALUES ('{App}', '0', 'PayloadInfo', '')");
  EXPECT_FALSE(database.getPayloadProxy("{App}", info));
  EXPECT_EQ(info, "unchanged");
  medium.run("UPDATE PayloadData SET value = '<PayloadInfo/>'");
  EXPECT_TRUE(database.getPayloadProxy("{App}", info));
  EXPECT_EQ(info, "<PayloadInfo/>");
}

// Others have written it, though the user has unpacked it.
TEST_F(MediaDbTest, AMediumThatHasNoEndIsDamaged) {
  medium.add("Core", "normal", "");
  test::makeEndless(medium / "payloads/Media_db.db", "SuitePayloads");
  std::vector<PayloadsTableData> rows;
  EXPECT_FALSE(database.getPayloadListForMediaSignature("{App}", rows));
}

}  // namespace
}  // namespace velto::ProductsPanel
