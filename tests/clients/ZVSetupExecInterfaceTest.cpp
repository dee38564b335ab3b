/*
 * Drives the interface against a real Setup process over named pipes, through orderly work, sudden
 * death, broken channels and failed starts. initialize() asks the scripted host for an elevated
 * task, and the fixture's answer runs the program and keeps its process number. What Setup says
 * reaches the worker when a test handles a message, and then stands in the shared text that the
 * helpers return. Tests therefore pump messages one by one until the expected one comes. Some
 * write a Setup.script beside the program to choose what it says to a request.
 */
#include "clients/ZVSetupExecInterface.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <optional>
#include <thread>

#include "clients/CommunicationManager.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "pimdb/PIMDBInterface.h"
#include "platform/Clock.h"
#include "platform/Launch.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Markup.h"
#include "tests/support/Participants.h"
#include "tests/support/ScriptedHost.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
using enum ZVSetupExecInterface::Result;

constexpr char kCreateSession[] = "<ZVSetupMsg><MsgName>zvpimCreateSession</MsgName></ZVSetupMsg>";
constexpr char kTerminateSession[] =
    "<ZVSetupMsg><MsgName>zvpimTerminateSession</MsgName><MsgData><sessionID>1</sessionID>"
    "</MsgData></ZVSetupMsg>";

// The request's name, and what it says besides the product.
std::string productRequest(const std::string& name, const std::string& info) {
  return "<ZVSetupMsg><MsgData><sessionID>1</sessionID><DeployInfo><DriverInfo><ProductInfo>"
         "<SAPCode>BBBB</SAPCode><CodexVersion>1.0</CodexVersion><Platform>OSX10-64</Platform>"
         "<BuildVersion>1.0.0.2</BuildVersion></ProductInfo><RequestInfo>" +
         info + "</RequestInfo></DriverInfo></DeployInfo></MsgData><MsgName>" + name +
         "</MsgName></ZVSetupMsg>";
}

// The driver with the real "Setup", which the host starts for it.
class ZVSetupExecInterfaceThreads : public testing::Test {
 protected:
  ZVSetupExecInterfaceThreads() {
    // A link in the machine's own folder makes Setup start from the place where tests put
    // Setup.script.
    std::filesystem::create_symlink(SETUP, setup);
    host.answer("ElevatedTaskRequest", [this](const MessageObject& message) -> std::string {
      JobReply request(message.xmlData);
      const std::string option = request.value("//cmdArg");
      // Waiting for the process here would block initialize(), which needs the host's answer while
      // Setup is running. The number is kept so that tests can stop or kill the process and see
      // whether it has ended.
      process = platform::run(request.value("//execPath"), {option}, {.wait = false}).processId;
      return "<output><result>success</result></output>";
    });
    FacadeWrapper::getInstance()->registerCommand("BL_DATAHANDLER", &worker);
  }
  ~ZVSetupExecInterfaceThreads() override {
    // The driver has to go before the check, as its end is what removes the pipes. As a member it
    // would be destroyed only after this body.
    driver.reset();
    expectNoPipes();
  }

  // Of any process so far. What is there all the same goes.
  void expectNoPipes() {
    for (const MessageObject& message : host.messages()) {
      const std::string option = JobReply(message.xmlData).value("//cmdArg");
      const std::string pipe = "/tmp/" + option.substr(option.find('=') + 1);
      for (const char* end : {"_IN", "_OUT"}) {
        // remove() returns true when there was something to delete, so one call both reports a
        // leftover and clears it away.
        EXPECT_FALSE(std::filesystem::remove(pipe + end)) << "is left over: " << pipe << end;
      }
    }
  }

  // What the worker gets next. Empty when nothing waits for it.
  std::string takeMessage() {
    // Cleared first, so that a message from before can't pass for a new one when nothing is
    // waiting.
    received.clear();
    CommunicationManager::getInstance()->getGlobalMessageHandler()->processSingleMessage();
    return received;
  }
  // Steps over messages whose text is empty, and waits without limit for one that has text.
  std::string nextMessage() {
    while (takeMessage().empty()) platform::sleepMs(1);
    return received;
  }
  // Drops the messages that don't contain the text and leaves the matching one in the received
  // text. A text that never comes hangs the test.
  void waitFor(const std::string& text) {
    while (nextMessage().find(text) == std::string::npos) continue;
  }

  bool hasSetupEnded() const {
    // A process that has ended but was not waited for still has its entry under /proc, with an
    // empty command line, so it counts as ended too.
    return test::contentOf("/proc/" + std::to_string(process) + "/cmdline").empty();
  }
  void waitForEndOfSetup() const {
    while (!hasSetupEnded()) platform::sleepMs(1);
  }

  // With the driver's session, and the process that says it.
  std::string messageWith(const std::string& content) const {
    return "<ZVSetupMsg>" + content + "<context>" + toText(session) + "</context><process>" +
           std::to_string(driver->currentProcess()) + "</process></ZVSetupMsg>";
  }

  const test::Machine machine;
  const SessionNumber session = newSessionNumber();
  const std::string setup = machine / "Setup";
  test::ScriptedHost host;
  pid_t process = 0;
  std::string received;
  test::Command worker{[this](const auto& notification) {
    const auto* record = test::bodyAs<const NotificationDataVO>(notification);
    EXPECT_EQ(record->messageName, "ZVSetupMessage");
    received = markup(record->messageData);
  }};
  // Set when nobody is there for whom the bridge has patience.
  std::atomic<bool> isHasty = false;
  // The waits are real by default, since a real process needs time to answer. The flag is atomic
  // because the driver may wait on another thread than the one that sets it.
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([this](double ms) {
        if (isHasty) ms = 0;
        std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(ms));
      });
  // Optional, so that a test can end the driver early, and declared last, so that it is built
  // after the clock is replaced and destroyed before the worker.
  std::optional<ZVSetupExecInterface> driver{std::in_place};
};

TEST_F(ZVSetupExecInterfaceThreads, InstallsAndRemovesAProduct) {
  const test::LogCapture log;
  const std::string folder = machine / "Elsewhere/BBBB 1.0";
  // The second pass removes what the first one installed, with the same driver and a new Setup
  // process.
  for (const bool isInstall : {true, false}) {
    ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
    EXPECT_TRUE(driver->isOperating());
    EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS);
    EXPECT_EQ(nextMessage(),
              messageWith("<MsgName>zvpimCreateSessionResponse</MsgName><MsgData>"
                          "<sessionID>1</sessionID><status>success</status></MsgData>"));

    const std::string name = isInstall ? "zvpimInstallProduct" : "zvpimUnInstallProduct";
    const std::string info = "<InstallLanguage>en_US</InstallLanguage><InstallDir>" +
                             (machine / "Elsewhere") +
                             "</InstallDir><ProxyPassword>p&lt;ss</ProxyPassword>";
    EXPECT_EQ(driver->sendMessageToSetup(productRequest(name, info)), SUCCESS);
    EXPECT_THAT(nextMessage(), HasSubstr(name + "Response"));
    EXPECT_THAT(nextMessage(), HasSubstr("<overallProgressPercentage>10<"));
    // Only after this message are the disk and the database looked at, since the work is still
    // going on while percentages are reported.
    waitFor("<progressType>2<");
    EXPECT_EQ(std::filesystem::exists(folder), isInstall);
    // Opened anew in each pass, after the work is done. The first pass expects the build version
    // of the request, the second an empty one.
    const PIMDBInterface database(DB_READ_ONLY);
    EXPECT_EQ(database.getInstalledBuildVersion("BBBB", "1.0", "OSX10-64"),
              isInstall ? "1.0.0.2" : "");
    EXPECT_EQ(std::filesystem::exists(database.getAppLaunchPath("BBBB", "1.0", "OSX10-64")),
              isInstall);

    EXPECT_EQ(driver->sendMessageToSetup(kTerminateSession), SUCCESS);
    EXPECT_THAT(nextMessage(), HasSubstr("zvpimTerminateSessionResponse"));
    // An end that was asked for is not reported: after finalize() and the end of the process no
    // zvSetupTerminated may be waiting.
    driver->finalize();
    waitForEndOfSetup();
    EXPECT_FALSE(driver->isOperating());
    EXPECT_EQ(takeMessage(), "") << "the end was asked for";
  }
  // No channel is open any more, yet the request is logged. With the two product requests of the
  // loop that makes the three masked passwords expected below.
  EXPECT_EQ(
      driver->sendMessageToSetup(productRequest("", "<ProxyPassword>p&lt;ss</ProxyPassword>")), 0);
  EXPECT_THAT(log.texts(), Contains(HasSubstr("<ProxyPassword>***</ProxyPassword>")).Times(3));
  EXPECT_THAT(log.texts(), Not(Contains(HasSubstr("p&lt;ss"))));
}

TEST_F(ZVSetupExecInterfaceThreads, RemovesNoFolderThatOthersUse) {
  machine.write("Applications/BBBB.app/x", "");
  machine.write("Applications/Other.app/x", "");
  test::installProduct(machine, "BBBB", "1.0");
  // Makes the shared folder the product's own install folder, so that a removal which deletes that
  // folder as a whole would take Other.app with it.
  pimDbSetProductInstallDir(test::Session(), "BBBB", "1.0", test::k64,
                            (machine / "Applications").c_str(), nullptr);
  ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
  // Names no folder, so Setup has to go by the one recorded in the database.
  EXPECT_EQ(driver->sendMessageToSetup(productRequest("zvpimUnInstallProduct", "")), SUCCESS);
  waitFor("<progressType>2<");
  EXPECT_FALSE(std::filesystem::exists(machine / "Applications/BBBB.app"));
  EXPECT_TRUE(std::filesystem::exists(machine / "Applications/Other.app"));
}

TEST_F(ZVSetupExecInterfaceThreads, RetriesOrCancelsWorkThatIsHeld) {
  // Makes Setup answer the install request with an error that holds the work until the test
  // decides how it goes on.
  machine.write("Setup.script",
                "zvpimInstallProduct <ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData>"
                "<sessionID>1</sessionID><progressType>16</progressType><errorCode>131</errorCode>"
                "</MsgData></ZVSetupMsg>");
  // Cancelling ends with progress type 4. The first retry fails with error 140, because its
  // install folder is really a file, and the second goes through to type 2.
  const struct {
    const char* action;
    const char* end;
    std::string folder;
  } cases[] = {
      {"ZVPIM_DO_CANCEL", "<progressType>4<", machine / "A"},
      {"ZVPIM_DO_RETRY", "<progressType>8</progressType><errorCode>140<", machine / "Setup.script"},
      {"ZVPIM_DO_RETRY", "<progressType>2<", machine / "B"},
  };
  for (const auto& [action, end, folder] : cases) {
    // The cases don't call finalize(), so each start also has to replace the channel of the case
    // before.
    ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
    EXPECT_EQ(driver->sendMessageToSetup(
                  productRequest("zvpimInstallProduct", "<InstallDir>" + folder + "</InstallDir>")),
              SUCCESS);
    EXPECT_THAT(nextMessage(), HasSubstr("<errorCode>131<"));
    EXPECT_EQ(
        driver->sendMessageToSetup(
            "<ZVSetupMsg><MsgName>zvpimControlProgress</MsgName><MsgData><sessionID>1</sessionID>"
            "<progressAction>" +
            std::string(action) + "</progressAction></MsgData></ZVSetupMsg>"),
        SUCCESS);
    EXPECT_THAT(nextMessage(), HasSubstr("zvpimControlProgressResponse"));
    waitFor(end);
  }
  // The cancelled install left no folder. The finished one has a subfolder made of the product's
  // code and version.
  EXPECT_FALSE(std::filesystem::exists(machine / "A"));
  EXPECT_TRUE(std::filesystem::exists(machine / "B/BBBB 1.0"));
}

TEST_F(ZVSetupExecInterfaceThreads, TellsOnceWhenSetupIsGone) {
  // Setup is killed right after the start, with an open session, halfway through an install, and
  // after an install is done.
  const std::function<void()> points[] = {
      [] {},
      [this] {
        EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS);
        nextMessage();
      },
      [this] {
        EXPECT_EQ(driver->sendMessageToSetup(productRequest("zvpimInstallProduct", "")), SUCCESS);
        waitFor("<overallProgressPercentage>50<");
      },
      [this] {
        EXPECT_EQ(driver->sendMessageToSetup(productRequest("zvpimInstallProduct", "")), SUCCESS);
        waitFor("<progressType>2<");
      },
  };
  for (const auto& reachPoint : points) {
    ASSERT_EQ(driver->initialize(setup, session), SUCCESS)
        << "also after the process before was killed";
    reachPoint();
    ::kill(process, SIGKILL);
    // Set only after the kill: while Setup lives it needs the real waits, and once it is dead they
    // would merely slow the test.
    isHasty = true;
    waitFor("zvSetupTerminated");
    EXPECT_EQ(received, messageWith("<MsgName>zvSetupTerminated</MsgName>"));
    EXPECT_FALSE(driver->isOperating());
    expectNoPipes();
    EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS) << "is dropped";
    driver->finalize();
    // The end was reported once already, and finalize() must not lead to a second report.
    EXPECT_EQ(takeMessage(), "");
    // The next pass starts a real Setup again, which might not connect in time without waits.
    isHasty = false;
  }
}

TEST_F(ZVSetupExecInterfaceThreads, EndsWithTheChannel) {
  // Each of these texts ends the channel, though nobody kills the process. The script has a second
  // answer to the same request, and nothing of it may be left waiting after finalize().
  for (const char* text : {"Terminate channel", "Error in reading data from the pipe", "exit"}) {
    machine.write("Setup.script",
                  "zvpimCreateSession " + std::string(text) + "\nzvpimCreateSession <ZVSetupMsg/>");
    ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
    EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS);
    waitFor("zvSetupTerminated");
    EXPECT_FALSE(driver->isOperating()) << text;
    driver->finalize();
    EXPECT_EQ(takeMessage(), "") << text;
  }
}

TEST_F(ZVSetupExecInterfaceThreads, NamesTheSessionItself) {
  // One request gets four answers. Contexts and process numbers that Setup writes itself have to
  // give way to the driver's: the first answer brings 0x1 and 0x2 and comes out with the session's
  // context alone, the last one loses its process 9.
  machine.write("Setup.script",
                "zvpimCreateSession <ZVSetupMsg><context>0x1</context><MsgName>A</MsgName>"
                "<context>0x2</context></ZVSetupMsg>\n"
                "zvpimCreateSession no markup\n"
                "zvpimCreateSession <ZVSetupMsg xmlns=\"a\"><context>0x1</context></ZVSetupMsg>\n"
                "zvpimCreateSession <ZVSetupMsg><MsgName>B</MsgName><process>9</process>"
                "</ZVSetupMsg>");
  ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
  EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS);
  EXPECT_EQ(nextMessage(), messageWith("<MsgName>A</MsgName>"));
  // Already the third answer, as nextMessage() steps over the empty message that the text without
  // markup leads to. Its namespace must not keep the foreign context from being found.
  EXPECT_THAT(nextMessage(), Not(HasSubstr("0x1<"))) << "the one before has no payload";
  EXPECT_EQ(nextMessage(), messageWith("<MsgName>B</MsgName>"));
}

TEST_F(ZVSetupExecInterfaceThreads, FailsWhenAMessageCannotBeSent) {
  ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
  EXPECT_EQ(driver->sendMessageToSetup(std::string(102400, 'x')), CHANNEL_FAILED);
  EXPECT_FALSE(driver->isOperating());
  // The failed send has closed the channel, so a new start is needed before anything can be sent.
  // The answer shows that the failure doesn't stick to the driver.
  ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
  EXPECT_EQ(driver->sendMessageToSetup(kCreateSession), SUCCESS);
  EXPECT_THAT(nextMessage(), HasSubstr("zvpimCreateSessionResponse"));
}

TEST_F(ZVSetupExecInterfaceThreads, QuitsWhenItsSessionIsDeleted) {
  ASSERT_EQ(driver->initialize(setup, session), SUCCESS);
  EXPECT_EQ(driver->sendMessageToSetup(productRequest("zvpimInstallProduct", "")), SUCCESS);
  waitFor("<overallProgressPercentage>10<");
  ::kill(process, SIGSTOP);
  // Setup is stopped at this point and can't help, so the pipes have to disappear by the driver's
  // doing alone.
  driver.reset();
  expectNoPipes();
  ::kill(process, SIGCONT);
  // Once it runs again, Setup has to quit by itself, as it gets no signal to end. Messages that
  // were already on their way may still arrive, but no report of the end.
  waitForEndOfSetup();
  while (!takeMessage().empty()) EXPECT_THAT(received, Not(HasSubstr("zvSetupTerminated")));
}

// While the user is asked for a password, everybody can read what "Setup" will be told.
TEST_F(ZVSetupExecInterfaceThreads, KeepsTheNameOfThePipes) {
  std::string path;
  // Replaces the fixture's answer, so no process is started. The check runs inside the request,
  // which proves that both pipes exist before the launch is decided.
  host.answer("ElevatedTaskRequest", [&](const MessageObject& message) {
    const std::string option = JobReply(message.xmlData).value("//cmdArg");
    path = "/tmp/" + option.substr(option.find('=') + 1);
    for (const char* end : {"_IN", "_OUT"}) {
      struct stat pipe;
      EXPECT_EQ(::stat((path + end).c_str(), &pipe), 0);
      // The mode holds the file type as well as the permissions, so this asks for a pipe that its
      // owner alone can read and write.
      EXPECT_EQ(pipe.st_mode, static_cast<mode_t>(S_IFIFO | 0600));
    }
    return "<output><result>failed</result></output>";
  });
  EXPECT_EQ(driver->initialize(setup, session), LAUNCH_FAILED);
  // A launch that fails has to take the pipes away again.
  for (const char* end : {"_IN", "_OUT"}) EXPECT_FALSE(std::filesystem::exists(path + end));
}

TEST_F(ZVSetupExecInterfaceThreads, TellsWhySetupDoesNotStart) {
  // The result has to be exactly "success"; a capital letter already makes it a failed launch.
  // Only two error types have a result of their own, and any other reply, even an empty one, falls
  // back to LAUNCH_FAILED.
  const struct {
    const char* reply;
    ZVSetupExecInterface::Result result;
  } cases[] = {
      {"<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>",
       ADMIN_RIGHTS_REFUSED},
      {"<output><result>failed</result><errorType>RUVCorrupt</errorType></output>", SETUP_CORRUPT},
      {"<output><result>failed</result><errorType>other</errorType></output>", LAUNCH_FAILED},
      {"<output><result>Success</result></output>", LAUNCH_FAILED},
      {"<output/>", LAUNCH_FAILED},
      {"no markup", LAUNCH_FAILED},
      {"", LAUNCH_FAILED},
      // It starts, but doesn't connect.
      {"<output><result>success</result></output>", CHANNEL_FAILED},
  };
  // In the last case no process is started although the host reports success, so the driver would
  // otherwise spend its full patience on a connection that never comes.
  isHasty = true;
  for (const auto& [reply, result] : cases) {
    host.answer("ElevatedTaskRequest", reply);
    EXPECT_EQ(driver->initialize(setup, session), result) << reply;
    EXPECT_FALSE(driver->isOperating());
  }
  EXPECT_THAT(host.lastDocument(), AllOf(HasSubstr("<execPath>" + setup + "</execPath>"),
                                         HasSubstr("<waitForFinish>False</waitForFinish>")));
}

}  // namespace
}  // namespace velto::ProductsPanel
