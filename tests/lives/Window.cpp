#include "host/Desktop.h"
#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"
#include "tests/lives/ListText.h"
#include "tests/lives/World.h"

namespace test {
namespace {

// However late a window was opened, it shows what one shows that stayed open.
class Window : public Law {
 public:
  using Law::Law;

  // A row that has changed often may say more than its last change did. On a busy machine the
  // window may just be opening.
  void look() override {
    if (!evidence.world.isBusy) compareBy(modesText);
  }
  void judgeRest() override { compareBy(listText); }

 private:
  void compareBy(std::string (*textOf)(const host::ProductList&)) {
    const host::State& state = evidence.client.desktop.state;
    if (!state.isViewOpen || state.products.isSpinnerShown()) return;
    const std::string difference = compareLists(textOf(state.products), "a window that stayed open",
                                                textOf(evidence.client.toldToAll));
    if (!difference.empty()) evidence.complain(difference);
  }
};

}  // namespace

std::unique_ptr<Law> windowLaw(Evidence& evidence) {
  return std::make_unique<Window>(evidence);
}

}  // namespace test
