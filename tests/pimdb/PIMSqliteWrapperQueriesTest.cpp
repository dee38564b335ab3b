/*
 * Runs inserts, deletes, counts and lookups on an open database and compares rows, outputs and log
 * lines. A map has two roles: as a condition, it gives columns and the values they must have; as a
 * result, its keys name the columns to fetch and its values are overwritten. The fixture's
 * constructor opens the file, add() puts in rows, and rows() reads them back with plain SQL. The
 * last test needs no rows, because it calls static functions that build text.
 */
#include "pimdb/ResultSet.h"
#include "tests/pimdb/WrapperFixture.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

class PIMSqliteWrapperQueriesTest : public test::WrapperFixture {
 protected:
  // Opening logs lines of its own, so the log is emptied afterwards for the tests that compare it
  // whole.
  PIMSqliteWrapperQueriesTest() {
    EXPECT_TRUE(open());
    logger.lines.clear();
  }

  // Leaves Status out, so it is NULL in the new row; the lookups below rely on that.
  bool add(const std::string& code, const std::string& version) {
    return wrapper.insertRecordWithMapIntoTable({{"SAPCode", code}, {"ProductVersion", version}},
                                                kProducts);
  }
};

TEST_F(PIMSqliteWrapperQueriesTest, RefusesWhatWouldConcernAWholeTable) {
  const std::string prefix = "logMessage: ERROR ";
  const std::string noTable = " invalid params: map or table name is null";
  const std::string emptyMap =
      prefix + "insertRecordWithMapIntoTable invalid params: map size is less than zero";
  Map result;
  // No count here could be 7, so finding it again proves that a refused call leaves its output
  // alone.
  int count = 7;
  EXPECT_FALSE(wrapper.insertRecordWithMapIntoTable({{"Key", "a"}}, nullptr));
  EXPECT_FALSE(wrapper.insertOrReplaceRecordWithMapIntoTable({{"Key", "a"}}, nullptr));
  EXPECT_FALSE(wrapper.insertRecordWithMapIntoTable({}, kProducts));
  EXPECT_FALSE(wrapper.insertOrReplaceRecordWithMapIntoTable({}, kProducts));
  EXPECT_FALSE(wrapper.deleteRecordWithMapFromDb({}, kProducts));
  // The missing table name is the reason for this refusal, not the empty map, which as a condition
  // means all rows.
  EXPECT_FALSE(wrapper.getNumberOfRowsWithMapInTable({}, nullptr, count));
  EXPECT_FALSE(
      wrapper.getMapValuesWithMapAndPredicatesFromTable({}, " == ", " AND ", nullptr, result));
  EXPECT_EQ(count, 7);
  // Seven refusals give seven lines, in call order. The delete, the count and the lookup also
  // report under the name of the insert function.
  EXPECT_THAT(logger.lines,
              ElementsAre(prefix + "insertRecordWithMapIntoTable" + noTable,
                          prefix + "insertOrReplaceRecordWithMapIntoTable" + noTable, emptyMap,
                          emptyMap, emptyMap, prefix + "insertRecordWithMapIntoTable" + noTable,
                          prefix + "insertRecordWithMapIntoTable" + noTable));
}

TEST_F(PIMSqliteWrapperQueriesTest, MatchesRowsByAllConditions) {
  // Pasted into a statement, the quotes could end a literal early; the value matches because it is
  // bound as a parameter.
  const std::string name = "it's \"B\" ?";
  ASSERT_TRUE(add("A", "1.0") && add("A", "2.0") && add(name, "1.0"));
  int count = 0;
  EXPECT_TRUE(wrapper.getNumberOfRowsWithMapInTable({}, kProducts, count));
  EXPECT_EQ(count, 3);
  EXPECT_TRUE(wrapper.getNumberOfRowsWithMapInTable({{"SAPCode", name}}, kProducts, count));
  EXPECT_EQ(count, 1);
  // Both conditions must hold, so "A|1.0" goes. Joined by OR they would match all three rows: two
  // by the code, the third by its version.
  EXPECT_TRUE(
      wrapper.deleteRecordWithMapFromDb({{"SAPCode", "A"}, {"ProductVersion", "1.0"}}, kProducts));
  EXPECT_THAT(rows("SELECT SAPCode, ProductVersion FROM product_installation_info"),
              UnorderedElementsAre("A|2.0", name + "|1.0"));
}

TEST_F(PIMSqliteWrapperQueriesTest, FillsResultSetsAndMaps) {
  ASSERT_TRUE(add("A", "1.0") && add("A", "2.0"));
  ResultSet set({"ProductVersion", "Status", "SAPCode"});
  // Queries append to the set, so this record has to keep index 0.
  ASSERT_TRUE(set.addRecord({"0", "0", "0"}));
  std::vector<std::string> row;
  EXPECT_TRUE(wrapper.getResultSetFromTableWithMapAndPredicatesOrderBy(
      {{"SAPCode", "A"}}, " == ", " AND ", kProducts, "ProductVersion",
      PIMSqliteSortOrder::Descending, set));
  EXPECT_TRUE(wrapper.getResultSetFromTableWithMapAndPredicatesOrderBy(
      {{"SAPCode", "B"}, {"ProductVersion", "1.0"}}, " == ", " OR ", kProducts, "ProductVersion",
      PIMSqliteSortOrder::Unsorted, set));
  // Index 0 is the zeros, 1 and 2 are versions 2.0 and 1.0 in descending order, and 3 comes from
  // the OR query, where just the version matches. Values follow the set's column order, and NULL
  // becomes an empty text.
  ASSERT_EQ(set.getNumberOfRows(), 4);
  EXPECT_TRUE(set.getRecordAtIndex(1, row));
  EXPECT_THAT(row, ElementsAre("2.0", "", "A"));
  EXPECT_TRUE(set.getRecordAtIndex(3, row));
  EXPECT_THAT(row, ElementsAre("1.0", "", "A"));

  // Rows are counted even if no column is wanted.
  ResultSet withoutColumns({});
  EXPECT_TRUE(wrapper.getResultSetFromTableWithMapAndPredicates({}, " == ", " AND ", kProducts,
                                                                withoutColumns));
  EXPECT_EQ(withoutColumns.getNumberOfRows(), 2);
  EXPECT_FALSE(wrapper.getResultSetFromTableWithMapAndPredicates({}, " == ", " AND ", "missing",
                                                                 withoutColumns));
  EXPECT_EQ(wrapper.getLastSqliteError(), 1);

  // "Other" is no column of the table and keeps its value, while the NULL in Status replaces the
  // question mark.
  Map result{{"ProductVersion", "?"}, {"Status", "?"}, {"Other", "?"}};
  EXPECT_TRUE(wrapper.getMapValuesWithMapAndPredicatesFromTable(
      {{"ProductVersion", "2.0"}}, " == ", " AND ", kProducts, result));
  EXPECT_THAT(result,
              ElementsAre(Pair("Other", "?"), Pair("ProductVersion", "2.0"), Pair("Status", "")));
  // Finding no row is a success that leaves the map as it was.
  EXPECT_TRUE(wrapper.getMapValuesWithMapAndPredicatesFromTable(
      {{"ProductVersion", "3.0"}}, " == ", " AND ", kProducts, result));
  EXPECT_EQ(result["ProductVersion"], "2.0");
}

// One condition has room for 990 values; only the form that takes a list goes on after that.
TEST_F(PIMSqliteWrapperQueriesTest, FindsOneOfManyValues) {
  ASSERT_TRUE(add("999", "1.0"));
  std::vector<std::string> values;
  std::vector<const char*> pointers;
  for (int i = 0; i < 2000; ++i) values.push_back(std::to_string(i));
  // Pointers are taken once the list is complete, since growing it could move the strings and
  // leave them dangling.
  for (const std::string& value : values) pointers.push_back(value.c_str());

  // Tells a failed call ("failed") from one that found no row (an empty text).
  const auto find = [&](const auto& among, int count) {
    Map result{{"ProductVersion", ""}};
    const bool isDone = wrapper.getMapValuesWithStringsAndPredicatesFromTableForField(
        among, count, " == ", " OR ", kProducts, "SAPCode", result);
    return isDone ? result["ProductVersion"] : "failed";
  };
  EXPECT_EQ(find(values, 2000), "1.0");
  // The stored "999" is at index 999, in the second batch of 990. A count of 999 ends at "998" and
  // misses it.
  EXPECT_EQ(find(values, 1000), "1.0");
  EXPECT_EQ(find(values, 999), "");
  EXPECT_EQ(find(values, 0), "");
  EXPECT_EQ(find(pointers.data() + 500, 500), "1.0");
  EXPECT_EQ(find(pointers.data(), 999), "");
  EXPECT_EQ(find(pointers.data(), 0), "");
  EXPECT_THAT(logger.lines, IsEmpty());
  EXPECT_EQ(find(pointers.data(), 2000), "failed");
}

TEST_F(PIMSqliteWrapperQueriesTest, BuildsPartsOfStatements) {
  const Map row{{"Status", "1"}, {"SAPCode", "A"}, {"ProcessorFamily", "64Bit"}};
  // The texts start filled to show what becomes of them: the insert and a non-empty condition are
  // appended, an empty condition clears the text, and an empty selection leaves it.
  std::string insert = "-- ", where = "DELETE", select = "unchanged", empty = "text";
  EXPECT_TRUE(PIMSqliteWrapper::constructInsertORReplaceRecordSQLQueryWithMapForTable(
      row, "t", "INSERT INTO ", insert));
  // Names come out in the map's sorted order, which the values bound to the question marks must
  // follow too.
  EXPECT_EQ(insert, "-- INSERT INTO t( ProcessorFamily, SAPCode, Status ) VALUES ( ?, ?, ? )");
  EXPECT_TRUE(PIMSqliteWrapper::constructWhereSQLQueryFromMap(row, where));
  EXPECT_EQ(where, "DELETE WHERE ProcessorFamily == ? AND SAPCode == ? AND Status == ?");
  EXPECT_TRUE(PIMSqliteWrapper::constructWhereSQLQueryFromMap({}, empty));
  EXPECT_EQ(empty, "");
  EXPECT_TRUE(PIMSqliteWrapper::constructSelectStringFromMap({}, select));
  EXPECT_EQ(select, "unchanged");
  EXPECT_TRUE(PIMSqliteWrapper::constructSelectStringFromMap({"b", "a"}, select));
  EXPECT_EQ(select, " b, a ");
}

}  // namespace
