#include "catalog/Versions.h"

#include <gtest/gtest.h>

namespace velto::ProductsPanel {
namespace {

TEST(Versions, AreComparedNumberByNumber) {
  const struct {
    const char* a;
    const char* b;
    int order;
  } cases[] = {
      {"2.0", "2.0", 0},  {"1.0", "1.0.0", -1}, {"3.0", "3", 1},
      {"10.1", "9.9", 1}, {"2.x", "2.0", 0},    {"1.2.3", "1.3", -1},
      {"", "0", 0},       {"", "0.1", -1},      {"1.2b", "1.2", 0},
  };
  for (const auto& [a, b, order] : cases) {
    EXPECT_EQ(QZMGlobalCommonUtils::CompareUpdateNumericalVersion(a, b), order) << a << " " << b;
    EXPECT_EQ(QZMGlobalCommonUtils::CompareUpdateNumericalVersion(b, a), -order) << b << " " << a;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
