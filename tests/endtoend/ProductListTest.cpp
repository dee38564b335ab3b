#include "tests/endtoend/RunningPanel.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

const std::vector<std::string> kStatesWithoutUser = {"INITIALIZE_BUSINESS_STATE",
                                                     "INIT_INTERFACE_STATE", "INIT_SESSIONS_STATE",
                                                     "PREPROCESS_APPLET_STATE",
                                                     "PRE_FETCH_ICONS_STATE"};
const std::vector<std::string> kStatesOfUser = {"READ_GLOBAL_PREF_STATE",
                                                "READ_UPDATES_PREF_STATE",
                                                "LOAD_PREFERENCES",
                                                "FETCH_ALL_PRODUCTS_INFORMATION_STATE",
                                                "FETCH_ALL_UPDATES_INFORMATION_STATE",
                                                "PARSE_ALL_UPDATES_INFORMATION_STATE",
                                                "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE",
                                                "DOWNLOAD_ZV_UPDATE_DESCRIPTIONS",
                                                "SHOW_ALL_PRODUCTS_INFO_STATE",
                                                "ADD_CHANNELS_IN_UPDATER_PREFS",
                                                "PROCESS_DOWNLOAD_REQUESTS_STATE"};
const std::vector<std::string> kStatesOfUpdates = {"INITIALIZE_BUSINESS_STATE",
                                                   "INIT_INTERFACE_STATE",
                                                   "PREPROCESS_APPLET_STATE",
                                                   "READ_GLOBAL_PREF_STATE",
                                                   "READ_UPDATES_PREF_STATE",
                                                   "LOAD_PREFERENCES",
                                                   "FETCH_ALL_UPDATES_INFORMATION_STATE",
                                                   "PARSE_ALL_UPDATES_INFORMATION_STATE",
                                                   "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE",
                                                   "SHOW_ALL_PRODUCTS_INFO_STATE",
                                                   "ADD_CHANNELS_IN_UPDATER_PREFS",
                                                   "PROCESS_DOWNLOAD_REQUESTS_STATE"};

class ProductList : public test::RunningPanel {
 protected:
  void signInAndWait(std::size_t runs) {
    desktop.openView();
    desktop.signIn();
    ASSERT_TRUE(waitForRuns(runs)) << testing::PrintToString(log());
  }
  // Those that came after so many others.
  std::vector<std::string> statesAfter(std::size_t count) const {
    std::vector<std::string> later = states();
    later.erase(later.begin(), later.begin() + count);
    return later;
  }
};

TEST_F(ProductList, AppearsOnceAUserIsThere) {
  ASSERT_TRUE(waitUntil([this] { return !logged("!globalDataProxy->isSignedIn").empty(); }));
  EXPECT_EQ(states(), kStatesWithoutUser);
  signInAndWait(1);
  EXPECT_EQ(statesAfter(kStatesWithoutUser.size()), kStatesOfUser);
  EXPECT_THAT(rows(), ElementsAre("AAAA_1.0 install", "BBBB_1.0 install", "CCCC_1.0 install",
                                  "DDDD_1.0 install"));
  EXPECT_EQ(desktop.state.products.rows().front()["section"], "newapp");
  EXPECT_TRUE(desktop.state.isQuitEnabled);
  EXPECT_TRUE(waitUntil([this] { return desktop.state.isSignOutEnabled.load(); }));
}

}  // namespace
