#include "dbcore/Statement.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "dbcore/Connection.h"
#include "dbcore/EngineCodes.h"
#include "dbcore/RowBuilder.h"
#include "dbcore/StringPool.h"

namespace dbcore {
namespace {

using testing::ElementsAre;

class StatementTest : public testing::Test {
 protected:
  StatementTest() { EXPECT_EQ(connection.open(":memory:", kOpenOrCreate, 0), kEngineOk); }

  int run(const std::string& sql, const std::vector<std::string>& values = {}) {
    Statement statement(connection, sql, values);
    while (statement.step()) {
    }
    return statement.finalize();
  }

  Connection connection;
};

TEST_F(StatementTest, ValuesComeBackAsTheyWere) {
  const ColumnTexts row{{"b", "it's \"quoted\" ?"}, {"a", "\u00FC%s"}, {"C", ""}};
  ASSERT_EQ(run("CREATE TABLE t (C, a, b, d)"), kEngineOk);
  EXPECT_EQ(insertPart(row, "`"), "( `C`, `a`, `b` ) VALUES ( ?, ?, ? )");
  ASSERT_EQ(run("INSERT INTO t" + insertPart(row), textsOf(row)), kEngineOk);

  EXPECT_EQ(conditionPart(row, " == ", " AND "), "C == ? AND a == ? AND b == ?");
  Statement found(connection, "SELECT * FROM t WHERE " + conditionPart(row, " == ", " AND "),
                  textsOf(row));
  ASSERT_TRUE(found.step());
  ASSERT_EQ(found.columnCount(), 4);
  EXPECT_STREQ(found.name(0), "C");
  EXPECT_STREQ(found.text(0), "");
  EXPECT_STREQ(found.text(1), "\u00FC%s");
  EXPECT_STREQ(found.text(2), "it's \"quoted\" ?");
  EXPECT_EQ(found.text(3), nullptr);
  EXPECT_FALSE(found.step());
  EXPECT_FALSE(found.step());
  EXPECT_EQ(found.finalize(), kEngineOk);
}

// The same text again, also while the first one runs, and after the table has changed.
TEST_F(StatementTest, EachHasValuesOfItsOwn) {
  ASSERT_EQ(run("CREATE TABLE t AS SELECT 1 a UNION SELECT 2"), kEngineOk);
  const std::string sql = "SELECT a || ? FROM t";
  for (int round = 0; round < 3; ++round) {
    Statement outer(connection, sql, {"x"}), inner(connection, sql, {"y"});
    ASSERT_TRUE(outer.step());
    ASSERT_TRUE(inner.step());
    EXPECT_STREQ(outer.text(0), "1x");
    EXPECT_STREQ(inner.text(0), "1y");
    ASSERT_TRUE(outer.step());
    EXPECT_STREQ(outer.text(0), "2x");
  }
  ASSERT_EQ(run("DROP TABLE t"), kEngineOk);
  EXPECT_EQ(run(sql, {"x"}), kEngineError);
  ASSERT_EQ(run("CREATE TABLE t AS SELECT 3 a"), kEngineOk);
  Statement later(connection, sql, {"z"});
  ASSERT_TRUE(later.step());
  EXPECT_STREQ(later.text(0), "3z");
  EXPECT_EQ(later.finalize(), kEngineOk);
  EXPECT_EQ(connection.close(), kEngineOk) << "nothing may hold it";
}

std::string format(const char* text, ...) {
  va_list arguments;
  va_start(arguments, text);
  const std::string sql = formatSql(text, arguments);
  va_end(arguments);
  return sql;
}

TEST_F(StatementTest, AFormatQuotesTextsForTheEngine) {
  Statement found(connection, format("SELECT '%q', %d", "it's 100%", 7));
  ASSERT_TRUE(found.step());
  EXPECT_STREQ(found.text(0), "it's 100%");
  EXPECT_STREQ(found.text(1), "7");
}

TEST_F(StatementTest, FailuresEndInTheirCode) {
  ASSERT_EQ(run("CREATE TABLE t (a UNIQUE)"), kEngineOk);
  ASSERT_EQ(run("INSERT INTO t VALUES (?)", {"1"}), kEngineOk);
  EXPECT_EQ(run("SELECT * FROM missing"), kEngineError);
  EXPECT_EQ(engineResult(run("INSERT INTO t VALUES (?)", {"1"})), EngineResult::Constraint);
  EXPECT_EQ(connection.errorText(), "UNIQUE constraint failed: t.a");
  EXPECT_EQ(engineResult(run("SELECT ?", {"1", "one too many"})), EngineResult::Other);
}

TEST(EngineCodes, FallIntoNineGroups) {
  const struct {
    EngineResult result;
    std::vector<int> codes;
  } groups[] = {
      {EngineResult::Success, {0, 100, 101}},
      {EngineResult::AccessDenied, {3, 8, 14, 23}},
      {EngineResult::Busy, {5}},
      {EngineResult::OutOfMemory, {7}},
      {EngineResult::IoError, {10, 13, 26}},
      {EngineResult::Corrupt, {11}},
      {EngineResult::NotFound, {12, 16}},
      {EngineResult::Constraint, {19}},
      {EngineResult::Other, {1, 4, 6, 21, 27}},
  };
  for (const auto& [result, codes] : groups) {
    for (const int code : codes) EXPECT_EQ(engineResult(code), result) << code;
  }
}

// The address sanitizer watches that everything is freed, once.
TEST(StringPool, OwnsWhatItHandsOut) {
  StringPool pool;
  const char* text = pool.copy("text");
  int* numbers = pool.allocate<int>(3);
  pool.adopt(std::malloc(10));
  for (int i = 0; i < 1000; ++i) EXPECT_STREQ(pool.copy(""), "");
  EXPECT_STREQ(text, "text");
  EXPECT_EQ(numbers[2], 0);
  pool.clear();
  EXPECT_STREQ(pool.copy("again"), "again");
}

}  // namespace
}  // namespace dbcore
