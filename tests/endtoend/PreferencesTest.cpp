#include <chrono>
#include <filesystem>
#include <future>
#include <ostream>

#include "tests/endtoend/TroubledPanel.h"

// What the user chooses in the preferences counts for whatever starts afterwards.
namespace {

using namespace velto::ProductsPanel;
using test::failure;
using test::Fault;
using test::kAlpha;
using test::kBeta;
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

// The user reads: select another install location, and try again.
class FullFolder : public ChosenFolder, public testing::WithParamInterface<Fault> {};

TEST_P(FullFolder, IsReplacedByTheOneThatIsChosenBeforeTheRetry) {
  const std::string row = GetParam().row;
  cause(GetParam());
  click(row, "download");
  ASSERT_TRUE(waitForMode(row, "error")) << story();
  repair(GetParam());
  choose();
  ASSERT_EQ(shown(row, "mode"), "error") << story();
  click(row, "retry");
  EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_FALSE(std::filesystem::is_empty(folder()));
}

INSTANTIATE_TEST_SUITE_P(
    , FullFolder,
    Values(Fault{.name = "OfTheInterfaceLayer", .row = kAlpha, .installerError = 30},
           Fault{"OfSetupWhichWaits", kBeta,
                 failure("zvpimInstallProduct", ZVProgressType::FAILED_RETRYABLE, 120)},
           Fault{"OfSetupWhichGivesUp", kBeta,
                 failure("zvpimInstallProduct", ZVProgressType::FAILED, 133)}),
    test::kNameOfFault);

}  // namespace
