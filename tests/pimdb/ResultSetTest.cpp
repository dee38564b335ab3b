/*
 * Checks a table of texts whose columns are fixed when it is made. One test fills rows and reads
 * them back by position, by column name and as a whole; the other asks for places and names that
 * the table lacks. Refusals come back as false or -1, and must leave both the table and the
 * caller's variables as they were.
 */
#include "pimdb/ResultSet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(ResultSet, HoldsOneTextForEachColumn) {
  ResultSet set({"SAPCode", "Version"});
  int row = -1;
  EXPECT_TRUE(set.addNewRecord(row));
  EXPECT_EQ(row, 0);
  EXPECT_TRUE(set.addRecord({"A", "1.0"}));
  EXPECT_FALSE(set.addRecord({"A", "1.0", "x"}));
  // An index that already has a row is refused, and so is an entity that lacks a column. Neither
  // leaves a row behind, so the count stays at two.
  EXPECT_FALSE(set.addRecordAtIndex({"A", "1.0"}, 0));
  EXPECT_FALSE(set.addEntity({{"SAPCode", "A"}}));
  EXPECT_EQ(set.getNumberOfRows(), 2);
  EXPECT_EQ(set.getNumberOfColumns(), 2);

  EXPECT_TRUE(set.setValueForKeyAtRow("Version", 0, "2.0"));
  EXPECT_TRUE(set.setValueAtRowAndColumn(0, 0, "B"));
  // Starts with an entry to show that column values are appended, not put in place of what is
  // there.
  std::vector<std::string> record, versions{"0"};
  EXPECT_TRUE(set.getRecordAtIndex(0, record));
  EXPECT_THAT(record, ElementsAre("B", "2.0"));
  EXPECT_TRUE(set.getColumnValues("Version", versions));
  EXPECT_THAT(versions, ElementsAre("0", "2.0", "1.0"));

  // A key that the map already has keeps its value; only missing ones are added.
  std::map<std::string, std::string> entity{{"SAPCode", "kept"}};
  EXPECT_TRUE(set.getEntityAtRow(0, entity));
  EXPECT_THAT(entity, ElementsAre(Pair("SAPCode", "kept"), Pair("Version", "2.0")));
}

TEST(ResultSet, RefusesWhatItDoesNotHave) {
  ResultSet set({"SAPCode", "Version"});
  ASSERT_TRUE(set.addRecord({"A", "1.0"}));
  std::string value = "unchanged";
  // With one row and two columns, each place is just one step outside the table.
  const std::pair<int, int> places[] = {{1, 0}, {-1, 0}, {0, 2}, {0, -1}};
  for (const auto& [row, column] : places) {
    EXPECT_FALSE(set.getValueAtRowAndColumn(row, column, value));
    EXPECT_FALSE(set.setValueAtRowAndColumn(row, column, "x"));
  }
  EXPECT_EQ(set.getColumnIndex("sapcode"), -1);
  EXPECT_FALSE(set.getValueForKeyAtRow("sapcode", 0, value));
  EXPECT_FALSE(set.setValueForKeyAtRow("Version", 1, "x"));
  EXPECT_EQ(value, "unchanged");

  std::vector<std::string> values{"0"};
  std::map<std::string, std::string> entity;
  EXPECT_FALSE(set.getColumnValues("sapcode", values));
  EXPECT_FALSE(set.getRecordAtIndex(1, values));
  EXPECT_THAT(values, ElementsAre("0"));
  EXPECT_FALSE(set.getEntityAtRow(1, entity));
}

}  // namespace
