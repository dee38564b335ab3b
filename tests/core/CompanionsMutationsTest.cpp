#include "tests/core/ServedPanel.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

class CompanionsMutations : public test::ServedPanel {
 protected:
  // Whatever the panel asks the interface layer for. Answers what it sent meanwhile.
  std::vector<std::string> useEverything() {
    takeSent();
    restart();
    tell("UserAction", clickIn("DRAW_1.0", "download"));
    tell("UserAction", clickIn("DRAW_1.0", "Uninstall"));
    confirmDialog();
    tell("UserAction", clickIn("FILM_1.0", "update"));
    return takeSent();
  }
};

// Damaged copies come before two of the results: the work is done, or fails, and the next succeeds.
TEST_F(CompanionsMutations, ReportStrangeResults) {
  useEverything();
  int count = 0;
  beforeResult = [&](const Result&) { ++count; };
  const std::vector<std::string> sent = useEverything();
  const int half = (count + 1) / 2;
  for (int chosen = 0; chosen < half; ++chosen) {
    int number = 0;
    beforeResult = [&](const Result& result) {
      if (number++ % half != chosen) return;
      SCOPED_TRACE(result.messageName);
      test::forEachMutation(result.messageData, 12, [&](const std::string& damaged) {
        handle(result.messageName, damaged);
      });
    };
    useEverything();
    for (const char* row : {"DRAW_1.0", "FILM_1.0"}) tell("UserAction", clickIn(row, "cancel"));
    EXPECT_EQ(ask("canQuit", ""), "<response><canQuit>1</canQuit></response>") << chosen;
  }
  beforeResult = {};
  EXPECT_EQ(useEverything(), sent);
}

}  // namespace
}  // namespace velto::ProductsPanel
