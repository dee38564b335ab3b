#include "stores/SQLiteWrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "dbcore/EngineCodes.h"
#include "tests/support/Database.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using Columns = dbcore::ColumnTexts;
using Row = std::vector<std::string>;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

class SQLiteWrapperTest : public testing::Test {
 protected:
  SQLiteWrapperTest() {
    EXPECT_EQ(wrapper.init(path), 0);
    EXPECT_EQ(wrapper.queryNoReturnVarArgs("CREATE TABLE t (name TEXT, value TEXT)"), 0);
  }

  // What another program sees.
  std::vector<std::string> rows() { return test::Database(path).run("SELECT * FROM t"); }

  const test::TemporaryFolder folder;
  const std::string path = folder / "new.db";
  SQLiteWrapper wrapper;
};

TEST_F(SQLiteWrapperTest, ChangesCountOnceTheyAreCommitted) {
  EXPECT_EQ(wrapper.commit(), -1);
  EXPECT_TRUE(wrapper.insertQuery(Row{"a", "1"}, "t"));
  EXPECT_TRUE(wrapper.insertQuery(Columns{{"value", "2"}, {"name", "b"}}, "t"));
  EXPECT_THAT(rows(), IsEmpty());
  EXPECT_EQ(wrapper.commit(), 0);
  EXPECT_EQ(wrapper.commit(), -1);
  EXPECT_THAT(rows(), ElementsAre("a|1", "b|2"));

  EXPECT_EQ(wrapper.queryNoReturnVarArgs("DELETE FROM t WHERE name = '%q'", "a"), 0);
  EXPECT_TRUE(wrapper.dbClose());
  EXPECT_THAT(rows(), ElementsAre("a|1", "b|2"));
}

TEST_F(SQLiteWrapperTest, ARefusedChangeLocksNobodyOut) {
  EXPECT_FALSE(wrapper.insertQuery(Row{"a"}, "t"));
  std::vector<std::string> values;
  EXPECT_EQ(wrapper.queryForListVarArgs(values, "SELECT * FROM t"), 0);
  EXPECT_THAT(test::Database(path).run("INSERT INTO t VALUES ('1', '2')"), IsEmpty());
}

TEST_F(SQLiteWrapperTest, StatementsFromMaps) {
  const std::string odd = "it's 100% \"odd\"";
  EXPECT_EQ(wrapper.queryNoReturnVarArgs("CREATE UNIQUE INDEX i ON t (name)"), 0);
  EXPECT_TRUE(wrapper.insertQuery(Row{odd, "1"}, "t"));
  EXPECT_TRUE(wrapper.insertQuery(Row{"b", "2"}, "t"));
  EXPECT_FALSE(wrapper.insertQuery(Row{"b", "3"}, "t"));
  EXPECT_TRUE(wrapper.insertOrReplaceQuery(Row{"b", "3"}, "t"));
  EXPECT_TRUE(wrapper.insertOrReplaceQuery(Columns{{"name", "c"}}, "t"));

  std::vector<std::string> values{"first"};
  EXPECT_TRUE(wrapper.getQueryResult("value", {{"name", odd}}, "t", values, "="));
  EXPECT_TRUE(wrapper.getQueryResult("name, value", {{"name", "a"}}, "t", values, ">"));
  EXPECT_THAT(values, ElementsAre("first", "1", "b", "3", "c", "", odd, "1"));

  EXPECT_FALSE(wrapper.deleteRecordquery({}, "t", "="));
  EXPECT_FALSE(wrapper.updateQueryWithEqualPredicate({{"value", "0"}}, {}, "t", "="));
  EXPECT_FALSE(wrapper.updateQueryWithEqualPredicate({}, {{"name", "b"}}, "t", "="));
  EXPECT_TRUE(wrapper.updateQueryWithEqualPredicate({{"name", "d"}, {"value", "4"}},
                                                    {{"name", "b"}, {"value", "3"}}, "t", "="));
  EXPECT_TRUE(wrapper.deleteRecordquery({{"name", odd}}, "t", "="));
  EXPECT_EQ(wrapper.commit(), 0);
  EXPECT_THAT(rows(), ElementsAre("d|4", "c|NULL"));
}

// The address sanitizer watches that what was handed out can be freed.
TEST_F(SQLiteWrapperTest, ListsAndTextsBelongToTheCaller) {
  EXPECT_TRUE(wrapper.insertOrReplaceQuery(Columns{{"value", "1"}}, "t"));
  const char** list = nullptr;
  ASSERT_EQ(wrapper.queryForListVarArgs(&list, "SELECT * FROM t WHERE value = %d", 1), 0);
  ASSERT_STREQ(list[0], "");
  EXPECT_STREQ(list[1], "1");
  EXPECT_EQ(list[2], nullptr);
  for (const char** text = list; *text; ++text) std::free(const_cast<char*>(*text));
  std::free(list);

  const char* text = nullptr;
  ASSERT_EQ(wrapper.queryForSingleVarArgs(&text, "SELECT value FROM t"), 0);
  EXPECT_STREQ(text, "1");
  std::free(const_cast<char*>(text));
  EXPECT_EQ(wrapper.queryForSingleVarArgs(&text, "SELECT value FROM t WHERE name = 1"), 0);
  EXPECT_EQ(text, nullptr);

  std::string value = "unchanged";
  EXPECT_EQ(wrapper.queryForSingleVarArgs(value, "SELECT value FROM t WHERE name = 1"), 0);
  EXPECT_EQ(value, "unchanged");
  EXPECT_EQ(wrapper.queryForSingleVarArgs(value, "SELECT value, name FROM t"), 0);
  EXPECT_EQ(value, "1");
}

// The second row can't be computed.
TEST_F(SQLiteWrapperTest, AListIsWholeOrMissing) {
  std::vector<std::string> values;
  EXPECT_EQ(wrapper.queryForListVarArgs(
                values, "SELECT abs(column1) FROM (VALUES (-1), (-9223372036854775807 - 1))"),
            dbcore::kEngineError);
  EXPECT_THAT(values, IsEmpty());
}

TEST_F(SQLiteWrapperTest, FailuresLeaveNothingToFree) {
  const char** list = nullptr;
  const char* text = nullptr;
  std::vector<std::string> values;
  const auto expectFailures = [&](int code) {
    EXPECT_EQ(wrapper.queryForListVarArgs(&list, "SELECT * FROM missing"), code);
    EXPECT_EQ(list[0], nullptr);
    EXPECT_EQ(wrapper.queryForSingleVarArgs(&text, "SELECT * FROM missing"), code);
    EXPECT_STREQ(text, "");
    EXPECT_EQ(wrapper.queryNoReturnVarArgs("DROP TABLE missing"), code);
    EXPECT_FALSE(wrapper.getQueryResult("*", {}, "missing", values, "="));
    EXPECT_FALSE(wrapper.insertQuery(Row{"a"}, "missing"));
  };
  expectFailures(dbcore::kEngineError);
  EXPECT_EQ(wrapper.getErrMsg(), "");
  EXPECT_EQ(wrapper.queryForListVarArgs(static_cast<const char***>(nullptr), "SELECT 1"), -1);
  EXPECT_EQ(wrapper.queryForSingleVarArgs(static_cast<const char**>(nullptr), "SELECT 1"), -1);

  EXPECT_EQ(wrapper.init(folder.path), 14);
  EXPECT_THAT(wrapper.getErrMsg(), StartsWith("Error opening the database - unable to open"));
  expectFailures(-1);
  EXPECT_EQ(wrapper.getErrMsg(), "db is not initialized");
  EXPECT_TRUE(wrapper.dbClose());
}

}  // namespace
}  // namespace velto::ProductsPanel
