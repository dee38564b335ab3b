#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UsedPanel.h"

namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Ann uses the panel, and then Ben.
class ChangeOfUser : public test::UsedPanel {
 protected:
  ChangeOfUser() {
    ann.proxyUser.set("Ann");
    ann.proxyPassword.set("secret of Ann");
    ann.features["dxv.v1.launchApp"].isOn = false;
  }

  void change(const std::string& user) {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.signOut();
    sentBefore = desktop.received().size();
    desktop.openView();
    desktop.signIn(user);
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
  // All that the panel sent since the last user went.
  std::vector<std::string> sent() const {
    std::vector<std::string> texts;
    for (const host::Message& message : desktop.received()) texts.push_back(message.data);
    texts.erase(texts.begin(), texts.begin() + static_cast<std::ptrdiff_t>(sentBefore));
    return texts;
  }

  host::Account& ann = desktop.state.user();
  host::Account& ben = desktop.state.accountOf("Ben");

 private:
  std::size_t sentBefore = 0;
};

TEST_F(ChangeOfUser, ShowsWhatTheMakerOffersHim) {
  ben.catalogue = "<channels>" + test::channel("qzm", test::product("FILM", "1.0")) + "</channels>";
  change("Ben");
  EXPECT_THAT(rows(), ElementsAre("FILM_1.0 install"));
}

TEST_F(ChangeOfUser, BringsHisFeaturesAndHersAgain) {
  install("AAAA_1.0");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "");
  change("Ben");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "True");
  change("Ann");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "");
}

TEST_F(ChangeOfUser, TellsNobodyOfTheOneBefore) {
  EXPECT_THAT(sent(), Contains(HasSubstr(ann.token)));
  EXPECT_THAT(sent(), Contains(HasSubstr("secret of Ann")));
  change("Ben");
  EXPECT_THAT(sent(), Contains(HasSubstr(ben.token)));
  EXPECT_THAT(sent(), Each(Not(HasSubstr("Ann"))));
}

}  // namespace
