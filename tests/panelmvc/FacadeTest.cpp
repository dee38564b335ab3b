/*
 * Checks the cores that are kept under string keys: that a key has one facade, controller, model
 * and view, what registering, finding and removing do at their edges, and what is left once a core
 * is removed or everything is shut down. Most tests use the key "K" and count on finding nothing
 * registered under it. Proxies, commands and mediators belong to the tests throughout, while a
 * facade belongs to the library until somebody takes it over. The last two tests let two threads
 * work on the same registries.
 */
#include "panelmvc/Facade.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "panelmvc/Controller.h"
#include "panelmvc/Model.h"
#include "panelmvc/Proxy.h"
#include "panelmvc/Registries.h"
#include "panelmvc/View.h"
#include "tests/support/Participants.h"

namespace PanelMVC {
namespace {

using Interfaces::IFacade;
using Interfaces::INotification;
using Patterns::Facade;
using test::Command;
using testing::ElementsAre;
using testing::ThrowsMessage;

// A facade as the program derives it.
class Subclass : public virtual IFacade, public Facade {
 public:
  // Facade receives the address of the object along with its key. A lookup of that key later gives
  // a pointer that can be cast back to Subclass.
  Subclass(const std::string& key, int& deletions) : Facade(this, key), deletions(deletions) {}
  ~Subclass() override { ++deletions; }

  // Lets go of the three parts that the base class holds, which leaves a living facade whose every
  // pointer to its core is null.
  void dropCore() {
    view.reset();
    model.reset();
    controller.reset();
  }

 private:
  // Kept outside the object because it is read after the object has been deleted; it must outlive
  // the facade.
  int& deletions;
};

// Counts the calls of the two hooks. All instances are named "data", so any two of them compete
// for the same place in a model.
class CountingProxy : public Patterns::Proxy {
 public:
  CountingProxy() : Proxy("data", nullptr) {}
  void onRegister() override { ++registrations; }
  void onRemove() override { ++removals; }
  int registrations = 0;
  int removals = 0;
};

std::vector<std::string> textsOf(const Interfaces::NameList& names) {
  std::vector<std::string> texts;
  // A fresh iterator stands before the first name, so moveNext() has to come before each
  // getCurrent(). An empty list gives an empty vector.
  const auto name = names->getIterator();
  while (name->moveNext()) texts.push_back(name->getCurrent());
  return texts;
}

TEST(Facade, IsTheOnlyOneOfItsKey) {
  IFacade* const facade = Facade::getInstance("K");
  EXPECT_EQ(Facade::getInstance("K"), facade);
  // getInstance() returns what exists, while a constructor insists on making something new and
  // therefore throws for a key in use.
  EXPECT_THAT([] { Facade("K"); },
              ThrowsMessage<std::runtime_error>(
                  "Facade instance for this Multiton key already constructed!"));
  EXPECT_THAT([] { Core::Controller("K"); },
              ThrowsMessage<std::runtime_error>(
                  "Controller instance for this Multiton key already constructed!"));
  EXPECT_THAT([] { Core::Model("K"); },
              ThrowsMessage<std::runtime_error>(
                  "Model instance for this Multiton key already constructed!"));
  EXPECT_THAT([] { Core::View("K"); },
              ThrowsMessage<std::runtime_error>(
                  "View instance for this Multiton key already constructed!"));

  CountingProxy proxy;
  // Registered after the four refusals: had a failed constructor cleared or replaced an entry on
  // its way out, the model found below would not know this proxy.
  facade->registerProxy(&proxy);
  EXPECT_EQ(Facade::getInstance("K"), facade);
  EXPECT_EQ(Core::Model::getInstance("K")->retrieveProxy("data"), &proxy)
      << "the refused ones left the core alone";
  // With the view gone but the controller still there, the refusal must come before the controller
  // looks for its view. find() is used for the check because getInstance() would create one.
  Core::View::removeView("K");
  EXPECT_THROW(Core::Controller("K"), std::runtime_error);
  EXPECT_EQ(Core::View::find("K"), nullptr) << "a refused controller makes no `View`";
}

TEST(Facade, KeepsTheFirstProxyOfAName) {
  IFacade& facade = *Facade::getInstance("K");
  CountingProxy first, second;
  facade.registerProxy(&first);
  facade.registerProxy(&second);
  EXPECT_EQ(facade.retrieveProxy("data"), &first);
  // The second proxy is still given its key and told of its registration, even though the model
  // keeps the first one.
  EXPECT_EQ(second.registrations, 1);
  EXPECT_EQ(second.getMultitonKey(), "K");

  EXPECT_EQ(facade.removeProxy("data"), &first);
  // Removing an unknown name gives null, and the hook ran once, for the proxy that was really
  // held.
  EXPECT_EQ(facade.removeProxy("data"), nullptr);
  EXPECT_EQ(first.removals, 1);
  EXPECT_EQ(second.removals, 0);
}

TEST(Facade, SaysWhatIsMissing) {
  IFacade& facade = *Facade::getInstance("K");
  // Retrieving is stricter than removing: an unknown name throws and is quoted in the message.
  EXPECT_THAT([&] { facade.retrieveProxy("p"); },
              ThrowsMessage<std::runtime_error>("Cannot find any proxy with name: [p]."));
  EXPECT_THAT(
      [&] { facade.retrieveCommand("c"); },
      ThrowsMessage<std::runtime_error>("Cannot find any command with notification name: [c]."));
  EXPECT_THAT([&] { facade.retrieveMediator("m"); },
              ThrowsMessage<std::runtime_error>("Cannot find any mediator with name: [m]."));
}

TEST(Facade, WithoutItsCoreRefusesEverythingButNotifications) {
  int deletions = 0;
  Subclass facade("K", deletions);
  facade.dropCore();
  CountingProxy proxy;
  Patterns::Mediator mediator("window", nullptr);
  // Each row pairs a call with its complete message. The two rows that also pass a null
  // participant show "[NULL]" where the name would stand, so the name isn't read through the null
  // pointer.
  const struct {
    std::function<void()> call;
    const char* message;
  } cases[] = {
      {[&] { facade.registerCommand("x", nullptr); },
       "Cannot register command [x]. Controller is null."},
      {[&] { facade.removeCommand("x"); }, "Cannot remove command [x]. Controller is null."},
      {[&] { facade.retrieveCommand("x"); }, "Cannot retrieve command [x]. Controller is null."},
      {[&] { facade.hasCommand("x"); }, "Cannot find command [x]. Controller is null."},
      {[&] { facade.registerProxy(&proxy); }, "Cannot register proxy [data]. Model is null."},
      {[&] { facade.registerProxy(nullptr); }, "Cannot register proxy [NULL]. Model is null."},
      {[&] { facade.retrieveProxy("x"); }, "Cannot retrieve proxy [x]. Model is null."},
      {[&] { facade.removeProxy("x"); }, "Cannot remove proxy [x]. Model is null."},
      {[&] { facade.hasProxy("x"); }, "Cannot find proxy [x]. Model is null."},
      {[&] { facade.registerMediator(&mediator); },
       "Cannot register mediator [window]. View is null."},
      {[&] { facade.registerMediator(nullptr); }, "Cannot register mediator [NULL]. View is null."},
      {[&] { facade.retrieveMediator("x"); }, "Cannot retrieve mediator [x]. View is null."},
      {[&] { facade.removeMediator("x"); }, "Cannot remove mediator [x]. View is null."},
      {[&] { facade.hasMediator("x"); }, "Cannot find mediator [x]. View is null."},
  };
  for (const auto& [call, message] : cases) {
    EXPECT_THAT(call, ThrowsMessage<std::runtime_error>(message));
  }
  // Doesn't throw: without a view there is nobody to notify, and the call simply ends. An
  // exception here would fail the test.
  facade.sendNotification("x", nullptr, "");
}

TEST(Facade, EndsOnceAndLeavesProxiesAndCommandsToTheirOwners) {
  constructPanelMVC();
  int deletions = 0, calls = 0;
  auto proxy = std::make_unique<CountingProxy>();
  auto command = std::make_unique<Command>([&](const INotification&) { ++calls; });
  // release() gives up the ownership. The library deletes the facade at the shutdown, as the count
  // of deletions shows.
  auto* const facade = std::make_unique<Subclass>("K", deletions).release();
  // IFacade is a virtual base, from which static_cast can't go down to the derived class.
  EXPECT_EQ(dynamic_cast<Subclass*>(Facade::getInstance("K")), facade);
  facade->registerProxy(proxy.get());
  facade->registerCommand("OPEN", command.get());

  destructPanelMVC();
  // A second shutdown finds nothing left to delete, so the count stays 1.
  destructPanelMVC();
  EXPECT_EQ(deletions, 1);
  // The proxy isn't told of the shutdown through onRemove(), and it still exists, since the test
  // owns it.
  EXPECT_EQ(proxy->removals, 0);
  EXPECT_FALSE(Facade::hasCore("K"));

  // The command still remembers "K". Sending creates that core again, but without the registration
  // of "OPEN", so nothing is called.
  command->sendNotification("OPEN", nullptr, "");
  EXPECT_EQ(calls, 0) << "whoever sends later gets a new, empty core";
  EXPECT_FALSE(Facade::getInstance("K")->hasProxy("data"));
}

TEST(Facade, OfARemovedCoreMakesRoomForANewOne) {
  int calls = 0;
  Command command([&](const INotification&) { ++calls; });
  // Takes over the facade, because removeCore() only strikes the key from the registries and
  // doesn't delete it.
  std::unique_ptr<IFacade> old(Facade::getInstance("K"));
  old->registerCommand("OPEN", &command);
  Facade::removeCore("K");
  // Removing a key that is no longer there does nothing.
  Facade::removeCore("K");
  EXPECT_FALSE(Facade::hasCore("K"));

  IFacade* const current = Facade::getInstance("K");
  EXPECT_FALSE(current->hasCommand("OPEN"));
  // The old facade keeps its own controller and view alive, so its registration still works beside
  // the new core of the same key.
  old->sendNotification("OPEN", nullptr, "");
  EXPECT_EQ(calls, 1);

  // Destroying the old facade must not clear the entries of "K", which by now belong to its
  // successor. The lines below check the facade and the controller.
  old.reset();
  EXPECT_EQ(Facade::getInstance("K"), current);
  current->registerCommand("OPEN", &command);
  EXPECT_TRUE(Core::Controller::getInstance("K")->hasCommand("OPEN"));
}

TEST(Facade, BroadcastsToEveryCoreWithoutALock) {
  std::vector<std::string> calls;
  Command inner([&](const INotification&) { calls.push_back("inner"); });
  std::vector<std::unique_ptr<Command>> commands;
  for (const std::string key : {"b", "a"}) {
    // `key` is captured by value because the loop variable is gone when the handler runs.
    commands.push_back(std::make_unique<Command>([&, key](const INotification&) {
      calls.push_back(key);
      // Looks up another core in the middle of the broadcast. If the broadcast held the registry's
      // lock while it notifies, this could block forever.
      Facade::getInstance("c")->sendNotification("INNER", nullptr, "");
    }));
    Facade::getInstance(key)->registerCommand("ALL", commands.back().get());
  }
  Facade::getInstance("c")->registerCommand("INNER", &inner);
  Facade::broadcastNotification("ALL", nullptr, "");
  // Cores are visited in the order of their keys, not of their creation: "b" was made first, yet
  // "a" comes first. "c" has no command for "ALL" and adds nothing by itself.
  EXPECT_THAT(calls, ElementsAre("a", "inner", "b", "inner"));
  EXPECT_THAT(textsOf(Facade::listCores()), ElementsAre("a", "b", "c"));
}

TEST(Facade, ListsWhatIsRegistered) {
  Facade::getInstance("K");
  // The lists are fetched while the core is still empty, but show what is registered later, so
  // they are views and not copies.
  const Interfaces::NameList commands = Core::Controller::getInstance("K")->listNotificationNames();
  const Interfaces::NameList proxies = Core::Model::getInstance("K")->listProxyNames();
  const Interfaces::NameList mediators = Core::View::getInstance("K")->listMediatorNames();
  Patterns::SimpleCommand command;
  Patterns::Proxy proxy("proxy", nullptr);
  Patterns::Mediator mediator("mediator", nullptr);
  for (const char* name : {"b", "B", "a"}) {
    Facade::getInstance("K")->registerCommand(name, &command);
  }
  Facade::getInstance("K")->registerProxy(&proxy);
  Facade::getInstance("K")->registerMediator(&mediator);
  // The order is by character code, in which capitals precede small letters.
  EXPECT_THAT(textsOf(commands), ElementsAre("B", "a", "b"));
  EXPECT_THAT(textsOf(proxies), ElementsAre("proxy"));
  EXPECT_THAT(textsOf(mediators), ElementsAre("mediator"));
}

// The plug-in's manager lives until the process exits, and asks for its facade in its destructor.
TEST(Facade, CanBeAskedForWhileTheProcessExits) {
  // Statics are destroyed in reverse order of their construction. The manager is built before this
  // function asks for the core, so a registry first made afterwards as an ordinary static would
  // already be gone when the destructor asks. The answer goes to stderr because that is what
  // EXPECT_EXIT matches.
  struct Manager {
    ~Manager() { std::fputs(Facade::hasCore("K") ? "still there" : "gone", stderr); }
  };
  const auto exitWithCore = [] {
    static Manager manager;
    Facade::getInstance("K");
    // std::exit() runs the destructors of static objects, which this test depends on.
    std::exit(0);
  };
  EXPECT_EXIT(exitWithCore(), testing::ExitedWithCode(0), "still there");
}

// A command is also registered for further names while another thread sends with it.
TEST(FacadeThreads, SendAndRegisterAtOnce) {
  constexpr int kRounds = 2000;
  IFacade& facade = *Facade::getInstance("K");
  std::atomic<int> calls = 0;
  Command inner([&](const INotification&) { ++calls; });
  Command outer([&](const INotification&) { outer.sendNotification("INNER", nullptr, ""); });
  facade.registerCommand("INNER", &inner);
  facade.registerCommand("OUTER", &outer);
  // Each thread has its own name, proxy and mediator, so the removals below have a definite
  // result, while the facade and both commands are shared.
  const auto work = [&](const std::string& own) {
    Patterns::Proxy proxy(own, nullptr);
    test::Mediator mediator(own, {own}, [&](const INotification&) { ++calls; });
    for (int i = 0; i < kRounds; ++i) {
      facade.registerCommand(own, &outer);
      facade.registerProxy(&proxy);
      facade.registerMediator(&mediator);
      facade.sendNotification(own, nullptr, "");
      facade.sendNotification("OUTER", nullptr, "");
      EXPECT_EQ(facade.removeMediator(own), &mediator);
      EXPECT_EQ(facade.removeProxy(own), &proxy);
      EXPECT_EQ(facade.removeCommand(own), &outer);
    }
  };
  std::thread other(work, "other");
  work("this");
  // Must come before the counter is read and before the locals that the other thread refers to go
  // away.
  other.join();
  // A round gives three calls: the thread's own name reaches `inner` through `outer` and also the
  // mediator, and "OUTER" reaches `inner` once more. Two threads with 2000 rounds each make 12000.
  EXPECT_EQ(calls, 6 * kRounds);
}

TEST(FacadeThreads, AskWhileTheRegistriesAreEmptied) {
  std::atomic<bool> isDone = false;
  // The answer is the same throughout, since nobody creates "K". What counts is that asking works
  // while the other thread sets up and clears the registries.
  std::thread other([&] {
    while (!isDone) EXPECT_FALSE(Facade::hasCore("K"));
  });
  for (int i = 0; i < 5000; ++i) {
    constructPanelMVC();
    destructPanelMVC();
  }
  isDone = true;
  other.join();
}

}  // namespace
}  // namespace PanelMVC
