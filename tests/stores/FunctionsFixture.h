#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tests/stores/StoresFixture.h"

namespace test {

// A machine with an open session of one store, and what the plain functions hand out.
class FunctionsFixture : public StoresFixture {
 protected:
  // The result, and the texts up to the null.
  using List = std::pair<int, std::vector<std::string>>;
  using Text = std::pair<int, std::string>;

  explicit FunctionsFixture(Store store, FirstComer first = FirstComer::Root)
      : StoresFixture(first) {
    EXPECT_EQ(velto::ProductsPanel::openSession(store, &session, dbcore::kOpenOrCreate), 0);
  }
  ~FunctionsFixture() { velto::ProductsPanel::closeSession(session); }

  template <typename Function, typename... Arguments>
  List list(Function function, Arguments... arguments) {
    const char** texts = nullptr;
    List answer{function(session, arguments..., &texts), {}};
    for (; texts && *texts; ++texts) answer.second.push_back(*texts);
    return answer;
  }
  template <typename Function, typename... Arguments>
  Text text(Function function, Arguments... arguments) {
    const char* value = nullptr;
    const int result = function(session, arguments..., &value);
    return {result, value ? value : "(null)"};
  }

  StoreSession* session = nullptr;
};

}  // namespace test
