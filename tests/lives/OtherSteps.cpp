#include <algorithm>
#include <filesystem>
#include <tuple>

#include "host/Desktop.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "tests/lives/OtherPrograms.h"
#include "tests/lives/Rest.h"
#include "tests/lives/StepKinds.h"
#include "tests/lives/Troubles.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// What happens around the panel.
namespace test {
namespace {

bool wait(Scene&, const std::string& milliseconds) {
  platform::sleepMs(std::stoi(milliseconds));
  return true;
}

// The panel refreshes itself once a day, when the client reminds it.
bool sleepMachine(Scene& scene, const std::string&) {
  scene.laws.hear({Deed::SLEEP});
  scene.client.sleep();
  scene.isListOld = scene.isCopyOld;  // the panel has to find out all else by itself
  scene.desktop.deliver("PeriodicRefresh", "<data/>");
  return true;
}

bool restAwhile(Scene& scene, const std::string&) {
  scene.failure = comeToRest(scene);
  return true;
}

// --- The client ---

// Ends the user's sign-in. Until the next user signs in, there is only the client's login page. The
// step names him.
template <bool isExplicit>
bool endSession(Scene& scene, const std::string& nextUser) {
  if (!scene.desktop.state.isUserThere) return false;
  scene.failure = timed(scene, "signing out", [&] { scene.desktop.signOut(isExplicit); });
  const bool isSame = nextUser.empty() || nextUser == scene.world.user;
  scene.laws.hear({.kind = Deed::SIGNED_OUT, .isReturning = isSame});
  scene.nextUser = nextUser;
  return true;
}

bool signIn(Scene& scene, const std::string&) {
  if (scene.desktop.state.isUserThere) return false;
  scene.isListOld |= scene.isStoreSilent;  // the panel asks again when it refreshes the list
  scene.world.signIn(scene.nextUser);
  scene.world.showTo(scene.desktop);
  scene.desktop.openView();
  scene.desktop.signIn(scene.world.user);
  if (scene.isStoreSilent) scene.laws.hear({Deed::LOSE_PREFERENCES});
  return true;
}

// The client signs in the user who is there once more, since his access token has expired.
bool renewSignIn(Scene& scene, const std::string&) {
  if (!scene.desktop.state.isUserThere) return false;
  scene.desktop.signIn();
  return true;
}

template <bool isExplicit>
bool changeUser(Scene& scene, const std::string& name) {
  return endSession<isExplicit>(scene, name) && signIn(scene, "");
}

bool closeWindow(Scene& scene, const std::string&) {
  if (!scene.desktop.state.isViewOpen) return false;
  scene.desktop.closeView();
  scene.laws.hear({Deed::CLOSED_WINDOW});
  return true;
}

// The window's process dies.
bool killWindow(Scene& scene, const std::string&) {
  if (!scene.desktop.state.isViewOpen) return false;
  scene.desktop.killView();
  scene.laws.hear({Deed::CLOSED_WINDOW});
  return true;
}

bool reloadWindow(Scene& scene, const std::string&) {
  const host::State& state = scene.desktop.state;
  if (!state.isViewOpen) return false;
  const auto look = [&] {
    return std::tuple(state.globalError.get(), state.products.isSpinnerShown(),
                      scene.client.headerBar);
  };
  const auto isSameAnew = [&] {
    const auto before = look();
    scene.desktop.openView();
    return look() == before;
  };
  if (isSameAnew()) return true;
  platform::sleepMs(1000);  // the panel may not yet have taken up the last click
  if (!isSameAnew()) {
    scene.failure = "a window that loads anew has another error, spinner or header bar";
  }
  return true;
}

bool openWindow(Scene& scene, const std::string&) {
  if (scene.desktop.state.isViewOpen || !scene.desktop.state.isUserThere) return false;
  scene.desktop.openView();
  return true;
}

bool tell(Scene& scene, const std::string& message) {
  scene.desktop.deliver(message, "<data/>");
  return true;
}

// Another program asks the client for something, and the client hands that on. It also opens the
// whole client.
void relaunch(Scene& scene, const YELMUtils::XmlFields& arguments) {
  scene.world.launchMode.clear();
  YELMUtils::XmlBuilder message("<args relaunch=\"true\"/>");
  for (const auto& [name, value] : arguments) message.add(name, value);
  scene.desktop.deliver("ProcessCommandLine", message.text());
}

bool openClient(Scene& scene, const std::string&) {
  if (scene.world.launchMode.empty()) return false;
  if (scene.world.launchMode == kInstaller) {
    scene.isListOld = scene.isCopyOld;  // what an installer doesn't need, the panel loads now
    // Its task ends if the maker has no such product by then.
    const std::string task = scene.world.launchTask();
    if (!scene.world.isOffered(task)) scene.laws.hear({Deed::CANCEL, task});
  }
  relaunch(scene, {});
  return true;
}

constexpr char kChangeLanguage[] = "ChangeAppLanguage";

// The user chooses something in the client's preferences window, which has a tab for the panel.
bool chooseInClient(Scene& scene, const std::string& choice) {
  const host::State& state = scene.desktop.state;
  if (!state.isUserThere || !state.arePreferencesEnabled) return false;
  const std::size_t end = choice.find(' ');
  const std::string value = choice.substr(end + 1);
  if (choice.starts_with(kChangeLanguage)) {
    scene.laws.hear({.kind = Deed::PREFER, .preference = "selectedLanguage", .value = value});
  }
  scene.desktop.ask(
      "HandlePrefMessagesFromUI",
      YELMUtils::buildXml("data", {{"UserAction", choice.substr(0, end)}, {"Value", value}}));
  return true;
}

// The user chooses a folder in the client's preferences window, and the client tells the panel.
bool browseInClient(Scene& scene, const std::string& folder) {
  const std::string path = platform::root() + "/" + folder;
  std::filesystem::create_directories(path);
  scene.desktop.replaceAnswer("ShowFileOpenDialog", [&, path](const host::Message&) {
    scene.desktop.runLater([&, path, user = scene.world.user] {
      if (scene.world.user != user) return;  // the dialog closes when he signs out
      scene.laws.hear({.kind = Deed::PREFER, .preference = "currentInstallPath", .value = path});
      scene.desktop.ask("ShowFileOpenDialog_Response", path);
    });
    return "true";
  });
  return chooseInClient(scene, "ChangeInstallLocation true");
}

// The client may have an update for itself. It waits until the panel lets the client quit.
bool updateClient(Scene& scene, const std::string& isThere) {
  scene.desktop.deliver("SelfUpdate", YELMUtils::buildXml("output", {{"selfUpdate", isThere}}));
  return true;
}

YELMUtils::XmlFields versionFields(const std::string& row, const char* codeName) {
  const std::size_t end = row.find('_');
  return {{codeName, row.substr(0, end)}, {"productVersion", row.substr(end + 1)}};
}

template <Deed::Kind kind>
bool request(Scene& scene, const std::string& row) {
  scene.laws.hear({.kind = kind, .row = row, .isOfAnotherProgram = true});
  YELMUtils::XmlFields arguments = versionFields(row, "sapCode");
  arguments.emplace_back("appMode", kind == Deed::REMOVAL ? "Uninstall" : "Install");
  relaunch(scene, arguments);
  return true;
}

constexpr char kNoActions[] = "";

// Writes a request for an install into a file, which the panel deletes. `actions` names a list of
// the client's with what is to happen beside the install.
YELMUtils::XmlFields fileRequest(Scene& scene, const std::string& row, const char* actions) {
  scene.laws.hear({.kind = Deed::INSTALL,
                   .row = row,
                   .isOfAnotherProgram = true,
                   .isToOpen = actions == kOpening});
  YELMUtils::XmlFields request = versionFields(row, "SAPCode");
  request.emplace_back("actionList", actions);
  std::string name;
  StringUtils::GUIDString(name);
  const std::string path = scene.desktop.state.folder + "/" + name;
  if (platform::replaceFile(path, YELMUtils::buildXml("productInfo", request)) != 0) return {};
  return {{"inputXmlPath", path}};
}

template <const char* actions>
bool requestInFile(Scene& scene, const std::string& row) {
  relaunch(scene, fileRequest(scene, row, actions));
  return true;
}

// --- The maker ---

// Shows the client that the maker has changed his offer. Nobody tells the panel.
void showOffer(Scene& scene) {
  scene.isListOld = true;
  scene.isCopyOld = !scene.world.copy.empty();
  scene.world.showTo(scene.desktop);
}

bool publish(Scene& scene, const std::string&) {
  if (scene.world.edition == World::kEditions - 1) return false;
  ++scene.world.edition;
  showOffer(scene);
  return true;
}

bool changeOffer(Scene& scene, const std::string& change) {
  scene.world.change(change);
  scene.keepsTurn |= scene.world.isEmpty;  // downloads that fail may work again later
  showOffer(scene);
  if (scene.desktop.state.isUserThere) scene.desktop.tellFeatures();
  if (change == kCopy) scene.isCopyOld = false;
  return true;
}

bool withdraw(Scene& scene, const std::string& row) {
  if (scene.world.find(row)->isWithdrawn) return false;
  scene.keepsTurn = true;  // a download that fails may work again later
  scene.world.withdraw(row);
  showOffer(scene);
  return true;
}

constexpr char kVersion[] = "version";

bool trigger(Scene& scene, const std::string& what) {
  // The panel has to find out all by itself.
  if (what == kVersion) scene.isListOld = scene.isCopyOld = false;
  scene.desktop.announce(what);
  return true;
}

// --- The machine and the companions ---

bool repeatMessages(Scene& scene, const std::string& copies) {
  scene.desktop.state.copies = std::stoi(copies);
  return true;
}

bool slowDown(Scene& scene, const std::string& milliseconds) {
  scene.desktop.state.latencyMs = std::stoi(milliseconds);
  return true;
}

// The next message with this name waits for its answer, as if an administrator had to enter his
// password.
bool answerLate(Scene& scene, const std::string& messageAndDelay) {
  const std::size_t end = messageAndDelay.find(' ');
  const std::string name = messageAndDelay.substr(0, end);
  const int milliseconds = std::stoi(messageAndDelay.substr(end + 1));
  scene.desktop.replaceAnswer(name, [=, &desktop = scene.desktop](const host::Message& message) {
    desktop.replaceAnswer(name, {});
    platform::sleepMs(milliseconds);
    return desktop.answer(message);
  });
  return scene.isPeerBroken = scene.quitsSlowly = true;
}

template <bool (*change)(host::Desktop& desktop, const Version& version)>
bool changeMachine(Scene& scene, const std::string& row) {
  scene.isListOld = true;
  const bool isChanged = change(scene.desktop, *scene.world.find(row));
  scene.laws.hear({Deed::OTHERS_CHANGED, row});
  return isChanged;
}

template <bool (*change)(const std::string& application)>
bool changeByHand(Scene& scene, const std::string& row) {
  const auto applications = installedApplications(scene.world, scene.desktop);
  const auto found = applications.find(row);
  if (found == applications.end() || !change(found->second.path)) return false;
  scene.isListOld = true;
  scene.laws.hear({Deed::OTHERS_CHANGED, row});
  return true;
}

// The program runs until the user closes it, or until all comes to rest.
bool runProgram(Scene& scene, const std::string& name) {
  scene.isPeerBroken = true;
  const Program& program = *std::ranges::find(scene.world.programs, name, &Program::name);
  scene.quitsSlowly |= !program.ignored.empty();
  scene.client.start(program);
  return true;
}

bool closeProgram(Scene& scene, const std::string& name) {
  return scene.client.close(name);
}

std::vector<std::string> programs() {
  std::vector<std::string> names;
  for (const Program& program : World().programs) names.push_back(program.name);
  return names;
}

bool repair(Scene& scene, const std::string&) {
  return repairAll(scene);
}

bool killSetup(Scene& scene, const std::string&) {
  scene.laws.hear({Deed::FAIL_REMOVALS});  // it may be at one
  return scene.client.endSetups();
}

}  // namespace

void launch(Scene& scene) {
  const World& world = scene.world;
  if (world.launchMode.empty()) return;
  scene.desktop.replaceAnswer("RegisterProperties", [&](const host::Message&) {
    YELMUtils::XmlFields arguments;
    if (!world.launchRequest.empty()) {
      arguments = fileRequest(scene, world.launchRequest, kNoActions);
    }
    arguments.emplace_back("mode", world.launchMode);
    scene.desktop.ask("ProcessCommandLine", YELMUtils::buildXml("args", arguments));
    return "";
  });
}

std::vector<StepKind> otherSteps() {
  return {
      {"wait", wait, {"3000", "1000", "500", "200", "50", "10"}, 10},
      {kRest, restAwhile, {""}, 1},
      {kSleep, sleepMachine, {""}, 1},
      {kChangeUser, changeUser<true>, {"", "Ben", "Ann"}, 2},
      {kExpireSession, changeUser<false>, {"", "Ben", "Ann"}, 1},
      {kSignOut, endSession<true>, {"", "Ben", "Ann"}, 1},
      {kLoseSession, endSession<false>, {"", "Ben", "Ann"}, 1},
      {kSignIn, signIn, {""}, 8},
      {"renew-sign-in", renewSignIn, {""}, 1},
      {"close-window", closeWindow, {""}, 2},
      {"kill-window", killWindow, {""}, 1},
      {"reload-window", reloadWindow, {""}, 2},
      {kOpenWindow, openWindow, {""}, 8},
      {"tell",
       tell,
       {"ShowView", "freezePanel", "unFreezePanel", "PeriodicRefresh",
        "vorq.localapps.panel.refresh.deployment", "vorq.localapps.panel.refresh.updates"},
       3},
      {kOpenClient, openClient, {""}, 0},  // see Life.cpp
      {"choose-in-client",
       chooseInClient,
       {"ChangeAppLanguage de_DE", "ChangeAppLanguage en_US", "appsShowOSNotifications false",
        "appsShowTimelineEvents false"},
       2},
      {"browse-in-client", browseInClient, {"Applications", "Games"}, 1},
      {"update-client", updateClient, {"no", "yes"}, 1},
      {"request-install", request<Deed::INSTALL>, {kRow}, 1},
      {"request-removal", request<Deed::REMOVAL>, {kRow}, 1},
      {"request-in-file", requestInFile<kNoActions>, {kRow}, 1},
      {"request-to-open", requestInFile<kOpening>, {kRow}, 1},
      // These steps are done in Life.cpp.
      {kWorld, [](Scene&, const std::string&) { return false; }, World::dimensions(), 0},
      {kPublish, publish, {""}, 1},
      // Stories may also have "no-products". A random life would have little to do after it.
      {kOffer,
       changeOffer,
       {"no-update-dialogs", "update-dialogs", "no-setup-for-film", "setup-for-film",
        "no-launching", "launching", "no-uninstalling", "uninstalling", "copy", "no-copy",
        "updates", "no-updates", "channel", "no-channel", "components", "no-components"},
       1},
      {kWithdraw, withdraw, {kRow}, 1},
      {"trigger", trigger, {kVersion, "update"}, 1},
      {"appear", changeMachine<installByOthers>, {kRow}, 1},
      {"vanish", changeMachine<removeByOthers>, {kRow}, 1},
      {"patch", changeMachine<patchByOthers>, {kRow}, 1},
      {"throw-away", changeByHand<throwAway>, {kRow}, 1},
      {"throw-away-folder", changeByHand<throwAwayFolder>, {kRow}, 1},
      {"move-folder", changeByHand<moveFolder>, {kRow}, 1},
      {"restore-folder", changeByHand<restoreFolder>, {kRow}, 1},
      {"latency", slowDown, {"50", "200", "1000"}, 1},
      {"copies", repeatMessages, {"2", "1"}, 1},
      // A story may name any message here. Random lives don't have this step: they would do little
      // else than wait.
      {"once", answerLate, {"LaunchLumoraHelper 200000"}, 0},
      {"break", breakPeer, troubles(), 2},
      {"run", runProgram, programs(), 2},
      {"close", closeProgram, programs(), 1},
      {"repair", repair, {""}, 2},
      {"kill-setup", killSetup, {""}, 1},
  };
}

}  // namespace test
