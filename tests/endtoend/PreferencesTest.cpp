#include <chrono>
#include <filesystem>
#include <future>

#include "tests/endtoend/TroubledPanel.h"

// What the user chooses in the preferences counts for whatever starts afterwards.
namespace {

using namespace velto::ProductsPanel;
using test::kAlpha;
using testing::Values;

class ChosenFolder : public test::TroubledPanel {
 protected:
  void choose() { EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", folder()), "Success"); }
  // An empty one, until a product is installed there.
  std::string folder() const {
    const std::string path = machine / "Large";
    std::filesystem::create_directories(path);
    return path;
  }
  void refresh() {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

// By the message that the store gets meanwhile.
class BusyStore : public ChosenFolder, public testing::WithParamInterface<const char*> {};

TEST_P(BusyStore, LosesNoFolder) {
  std::future<void> dialog;
  desktop.replaceAnswer(GetParam(), [&](const host::Message& request) {
    desktop.replaceAnswer(GetParam(), {});
    EXPECT_EQ(host::textAt(request.data, "//key"), "Apps_Panel_Pref");
    const std::string stored = request.name == "GetValue" ? desktop.answer(request) : "";
    dialog = std::async(std::launch::async, [this] { choose(); });
    dialog.wait_for(std::chrono::milliseconds(500));
    return request.name == "GetValue" ? stored : desktop.answer(request);
  });
  host::setPreference(desktop, "removeOldVersions", "true");
  refresh();
  ASSERT_TRUE(dialog.valid());
  dialog.wait();
  // It is known, and it is stored.
  install(kAlpha);
  refresh();
  install("CCCC_1.0");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder()), {}), 2);
}

INSTANTIATE_TEST_SUITE_P(, BusyStore, Values("GetValue", "SetValue"),
                         [](const auto& info) { return std::string(info.param); });

}  // namespace
