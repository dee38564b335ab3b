#include <functional>
#include <string>
#include <utility>

#include "tests/core/ServedPanel.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

using testing::HasSubstr;

// What others say about the products of the catalogue.
class ProductListMutations : public test::ServedPanel {
 protected:
  // As the next user gets it.
  std::string list() {
    takeMessages();
    restart();
    std::string list;
    for (const Message& message : takeMessages()) {
      if (message.xmlData.find("<RefreshAll/>") != std::string::npos) list = message.xmlData;
    }
    return list;
  }

  // Has damaged copies said, and then the valid text, which the list shows as before.
  void damage(const std::string& valid, const char* shown,
              const std::function<void(const std::string&)>& say) {
    say(valid);
    const std::string before = list();
    EXPECT_THAT(before, HasSubstr(shown));
    test::forEachMutation(valid, 25, [&](const std::string& damaged) {
      say(damaged);
      restart();
      takeSent();
    });
    say(valid);
    EXPECT_EQ(list(), before);
  }
  void damageReply(const char* request, const std::string& valid, const char* shown) {
    SCOPED_TRACE(request);
    damage(valid, shown, [&](const std::string& reply) { host.answer(request, reply); });
  }
};

TEST_F(ProductListMutations, OfIcons) {
  damage(
      "<icons><icon size=\"96x96\"><productIcon sapCode=\"FILM\" version=\"1.0\"><iconPayload>AAAA"
      "</iconPayload></productIcon></icon></icons>",
      "base64,AAAA", [this](const std::string& text) { icons = text; });
}

TEST_F(ProductListMutations, OfUpdates) {
  damage("<Updates>" +
             test::update("FILM/1.1", {"F", "G"},
                          "<InstallFiles><File><Size>100</Size></File></InstallFiles>"
                          "<NeedsReboot>1</NeedsReboot>") +
             "</Updates>",
         "FILM/1.1: Fixes", [this](const std::string& text) { updates = text; });
}

TEST_F(ProductListMutations, OfChannels) {
  damage(preferences, "FILM/1.1", [this](const std::string& text) { preferences = text; });
  damageReply("getApplicableVeltoCodes", test::channelReply("{FILM}"), "FILM/1.1");
  damageReply("getChannelIDFromVeltoCode", "<output><ChannelID>F</ChannelID></output>", "FILM/1.1");
}

TEST_F(ProductListMutations, OfInstalledProducts) {
  damageReply("getIfProdInstalledInLang", test::kInstalled, "FILM/1.1");
  damageReply("getLaunchPathForZORBProductCodes",
              "<output><launchPath>" + machine.path + "</launchPath></output>", "isLaunchable");
  damageReply("getMediaSignatureOfInstalledPayload",
              "<output><mediaSignature>{SUITE}</mediaSignature></output>", "UninstallUnavailable");
  damageReply("isPatchApplied", "<result><patchApplied>true</patchApplied></result>",
              "<previousVersionsContext>FILM_1.0{|}");
}

}  // namespace
}  // namespace velto::ProductsPanel
