/*
 * Drives the loaded plug-in through the client's own windows and checks what they show. The tests
 * read two channels: the return value of desktop.ask, and the messages that the plug-in sent
 * meanwhile, which the fixture searches by name. A dialog is answered by sending its own texts
 * back.
 */
#include "host/Documents.h"
#include "tests/endtoend/LoadedPlugin.h"

namespace {

// What the panel says in the client's own windows.
class Dialogs : public test::LoadedPlugin {
 protected:
  // Returns a text from the first message with this name.
  std::string shown(const std::string& message, const std::string& query) const {
    // A later message of the same name is never looked at.
    for (const host::Message& received : desktop.received()) {
      if (received.name == message) return host::textAt(received.data, query);
    }
    // Names the message, so that a failed comparison tells a missing message from a query without
    // a result.
    return "no " + message;
  }
};

TEST_F(Dialogs, KnowNoProductBeforeTheListIsThere) {
  const std::string menu = desktop.ask("GetMenuList");
  EXPECT_EQ(host::textAt(menu, "//menuitem/displayText"), "Refresh");
  EXPECT_EQ(host::textAt(menu, "//menuitem/enabled"), "false");
  const std::string question = "<productInfo><sapCode>AAAA</sapCode></productInfo>";
  EXPECT_EQ(host::textAt(desktop.ask("GetProductInfo", question), "/output/reason"),
            "NotInitalized");
}

TEST_F(Dialogs, RefuseAFolderAndTakeTheAnswer) {
  // The answer is the same for any folder, since the message is ignored.
  desktop.replaceAnswer("checkErrorInInstallLoc", [](const host::Message&) {
    return "<result><browseErrorCode>6</browseErrorCode></result>";
  });
  EXPECT_EQ(desktop.ask("CreatePrefsView"), "Success");
  EXPECT_EQ(shown("CreatePrefView", "//installLocationValue"), "Default location...");
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", "/locked"), "Success");
  EXPECT_EQ(shown("ShowAlertWithList", "//subHeading"),
            "Installation to a locked location is not supported.");
  EXPECT_EQ(shown("ShowAlertWithList", "//okText"), "Done");

  // The alert itself says which message and context its button sends, so the click returns both
  // unchanged.
  desktop.ask(shown("ShowAlertWithList", "//onActionMessage"),
              shown("ShowAlertWithList", "/AlertWithList/context"));
  const std::vector<host::Message> clicks = sentTo("HEX_UIX");
  ASSERT_EQ(clicks.size(), 1u);
  EXPECT_EQ(host::textAt(clicks.front().data, "//componentID"), "4004")
      << "it is no error of the whole panel";
}

}  // namespace
