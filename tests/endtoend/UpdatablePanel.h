#pragma once

#include <string>
#include <vector>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"

namespace test {

inline constexpr char kDraw[] = "DRAW_1.0";
inline constexpr char kFilm[] = "FILM_1.0";
inline constexpr char kNote[] = "NOTE_1.0";

// Returns the updater's document with these updates. "DRAW/1.2" stands for an update of DRAW 1.0.
// Its id begins with its channel, "DRAW-1.0".
inline std::string updates(const std::vector<std::string>& names) {
  std::string markup;
  for (const std::string& name : names) {
    const std::size_t end = name.find('/');
    const std::string channel = name.substr(0, end) + "-" + name[end + 1] + ".0";
    markup += "<UpdateRef RefID='" + channel + name.substr(end) +
              "'><DisplayName default='en_US'><en_US>" + name +
              "</en_US></DisplayName><Description default='en_US'><en_US>Fixes</en_US>"
              "</Description><InstallFiles><File><Size>1000</Size></File></InstallFiles>"
              "<RecommendationList><Recommendation><ChannelID>" +
              channel + "</ChannelID></Recommendation></RecommendationList></UpdateRef>";
  }
  return "<Updates>" + markup + "</Updates>";
}

// Three products that are installed, with updates on offer.
class UpdatablePanel : public TroubledPanel {
 protected:
  UpdatablePanel() {
    desktop.state.updates = updates({"DRAW/1.10", "DRAW/1.9", "FILM/1.1", "NOTE/1.1"});
  }
  void SetUp() override {
    std::string products;
    for (const std::string code : {"DRAW", "FILM", "NOTE"}) {
      ASSERT_NO_FATAL_FAILURE(addInstalled(desktop, "{" + code + "}", code));
      const std::string build = "packageType='ZORB' productCode='{" + code + "}'";
      products += product(code, "1.0", {}, platform("OSX10-64", languageSet(build)),
                          "<groups>" + group + "</groups>");
    }
    desktop.state.catalogue =
        "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
        products + moreProducts + "</products></channel></channels>";
    UsedPanel::SetUp();
    for (const char* row : {kDraw, kFilm, kNote}) {
      ASSERT_EQ(shown(row, "mode"), "update") << story();
    }
    ASSERT_TRUE(waitForRest()) << story();  // the run's last messages follow its list
    sentBefore = desktop.received().size();
  }

  // Updates the row's product.
  void update(const std::string& row) {
    click(row, "update");
    EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  }

  // Returns how many messages with this name the panel has sent since the test began.
  int count(const std::string& name) const {
    return static_cast<int>(std::ranges::count(sent(), name, &host::Message::name));
  }
  // Waits until the panel has sent a message with this name since the test began.
  bool waitForRequest(const std::string& name) {
    return waitUntil([&] { return count(name) > 0; });
  }
  // Returns all messages that the panel has sent since the test began.
  std::vector<host::Message> sent() const {
    std::vector<host::Message> messages = desktop.received();
    messages.erase(messages.begin(), messages.begin() + static_cast<std::ptrdiff_t>(sentBefore));
    return messages;
  }

  std::string group = "2015";  // of the three products; 2015 is that of the current versions
  std::string moreProducts;    // markup for the catalogue

 private:
  std::size_t sentBefore = 0;
};

}  // namespace test
