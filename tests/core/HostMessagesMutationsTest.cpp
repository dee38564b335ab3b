/*
 * Sends the panel damaged copies of messages that it normally understands and checks that it
 * recovers. For each message the fixture first records what the intact text makes a restarted
 * panel send, then feeds in the damaged copies, and at last repeats the first step and expects the
 * same list. What a damaged copy itself causes is not judged. The tests differ in the way in:
 * through ask, through tell, or in a file whose path a tell message names.
 */
#include "tests/core/ServedPanel.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

using Messages = std::vector<std::pair<std::string, std::string>>;

class HostMessagesMutations : public test::ServedPanel {
 protected:
  // What the panel sends because of the message, when it begins anew.
  template <typename Send>
  std::vector<std::string> effectsOf(Send send) {
    // The restart gives both measurements of a message the same starting point. Without it the
    // second one would run on whatever state the damaged copies had left.
    restart();
    // Throws away what the restart itself sent, so that the returned list holds just what came
    // after it.
    takeSent();
    send();
    return takeSent();
  }

  // Sends damaged copies, and then the valid one as before.
  void damageEach(const Messages& messages, int count,
                  const std::function<void(const std::string&, const std::string&)>& send) {
    for (const auto& [name, data] : messages) {
      SCOPED_TRACE(name);
      const auto sendValid = [&] { send(name, data); };
      const std::vector<std::string> effects = effectsOf(sendValid);
      // No restart comes between the copies, so each one meets the state that those before it
      // left.
      test::forEachMutation(data, count, [&](const std::string& damaged) {
        send(name, damaged);
        // Empties the record after each copy. The content is ignored, as there is no expectation
        // for a damaged message.
        takeSent();
      });
      // An EXPECT lets the remaining messages run after a failure, and the trace above says which
      // message it was.
      EXPECT_EQ(effectsOf(sendValid), effects);
    }
  }
};

TEST_F(HostMessagesMutations, AreAnsweredAtOnce) {
  const Messages messages = {
      {"Init", "<data><reloadData>true</reloadData></data>"},
      {"ShowView", "<data><isvisible>1</isvisible></data>"},
      {"GetProductInfo", "<productInfo><sapCode>FILM</sapCode></productInfo>"},
      {"SigningOut", "<xmlData><guid>G</guid><explicit>1</explicit></xmlData>"},
      {"ShowFileOpenDialog_Response", "/Apps"},
      {"ErrorDialogCallbackHandler", "FILM_1.0"},
      {"ErrorDescriptionLinkClick", "FILM_1.0"},
      {"productsAppPopup",
       "<propertyChange><propertyID>productsAppPopup</propertyID><data><object>"
       "<context>FILM_1.0</context><errorTitle>T</errorTitle><errorDescription>D"
       "</errorDescription><errorLink type=\"file\">C:\\a</errorLink></object></data>"
       "</propertyChange>"},
  };
  damageEach(messages, 60,
             [this](const std::string& name, const std::string& data) { ask(name, data, "view"); });
}

TEST_F(HostMessagesMutations, ReachTheWorker) {
  // UserAction stands here three times with different contents, which a list of pairs allows and a
  // map keyed by name would not.
  const Messages messages = {
      {"UserAction", clickIn("DRAW_1.0", "download")},
      {"UserAction", clickIn("FILM_1.0", "update")},
      {"UserAction",
       userAction("userActionUpdatePref",
                  "<currentInstallPath>/Apps</currentInstallPath><selectedLanguage>"
                  "en_US</selectedLanguage><removeOldVersions>true</removeOldVersions>"
                  "<showOSNotification>1</showOSNotification>")},
      {"ProcessCommandLine",
       "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>DRAW</sapCode>"
       "<productVersion>1.0</productVersion></args>"},
      {"TabSwitchNotification", "<data><isvisible>1</isvisible></data>"},
      {"proxyCredentialsUpdated",
       "<proxy-preferences><proxy-user>u</proxy-user><proxy-password>p</proxy-password>"
       "</proxy-preferences>"},
      {"UserContextData",
       "<feature-response><feature-entry id=\"com.velto.yelm.dxv.v1.conflictingProcess."
       "quitTimeOutSec\" state=\"ON\"><data>30</data></feature-entry></feature-response>"},
      {"SelfUpdate", "<output><selfUpdate>yes</selfUpdate></output>"},
      {"ContainerMenuItemClicked", "<data><context>AppsRefresh</context></data>"},
      {"HandlePrefMessagesFromUI",
       "<data><UserAction>ChangeAppLanguage</UserAction><Value>de_DE</Value></data>"},
      {"vorq.apps.BL.handleAppsNotification",
       "<data><notification-ids><notification-id>1</notification-id></notification-ids></data>"},
      {"vorq.apps.BL.checkAndTriggerAppsNotification",
       "<notifications><notification><sub-type>action.new.product.version</sub-type><payload>"
       "{\"filter-info\":{\"additional-info\":{\"start-timestamp\":\"4102444800000\"}}}"
       "</payload></notification></notifications>"},
      {"ZVSetupMessage",
       "<ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
       "<progressType>2</progressType></MsgData><context>12345678</context></ZVSetupMsg>"},
  };
  damageEach(messages, 20,
             [this](const std::string& name, const std::string& data) { tell(name, data); });
}

TEST_F(HostMessagesMutations, NameAFileThatAsksForAProduct) {
  const Messages files = {
      {"request.xml",
       "<productInfo><SAPCode>DRAW</SAPCode><productVersion>1.0</productVersion>"
       "<locale>en_US</locale><actionList>a</actionList></productInfo>"},
  };
  // Here a pair is a file name and its content. Just the content is damaged; the command line
  // around it is built from the path that write returns and stays well formed, so the damage first
  // shows when the file is read.
  damageEach(files, 60, [this](const std::string& name, const std::string& content) {
    tell("ProcessCommandLine", "<args relaunch=\"true\"><inputXmlPath>" +
                                   machine.write(name, content) + "</inputXmlPath></args>");
  });
}

}  // namespace
}  // namespace velto::ProductsPanel
