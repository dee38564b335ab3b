/*
 * Sends notifications through one facade and compares a shared list of strings with the expected
 * one, to see which handlers ran, how often and in what order. The commands and mediators are
 * small participants built around a lambda and registered by address; they stay the property of
 * the test. That makes it possible to destroy or remove them at awkward moments, such as in the
 * middle of a delivery, and to see that nobody calls them afterwards. The last test needs no
 * facade and looks at the text that a notification gives of itself.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

#include "panelmvc/Facade.h"
#include "panelmvc/MacroCommand.h"
#include "panelmvc/Notification.h"
#include "panelmvc/Observer.h"
#include "panelmvc/Registries.h"
#include "panelmvc/View.h"
#include "tests/support/Participants.h"

namespace PanelMVC {
namespace {

using Interfaces::INotification;
using Patterns::Facade;
using test::Command;
using test::Mediator;
using testing::ElementsAre;
using testing::IsEmpty;

class Delivery : public testing::Test {
 protected:
  // Body and type stay empty, so tests that use this depend on the name alone.
  void send(const std::string& name) { facade.sendNotification(name, nullptr, ""); }

  // A handler that writes down that it ran.
  test::Handler note(const std::string& text) {
    // The text is copied into the lambda, but `calls` is reached through `this`, so the handler
    // must not run after the fixture is gone.
    return [this, text](const INotification&) { calls.push_back(text); };
  }

  // Bound once, when the fixture is built. After destructPanelMVC() the reference must not be used
  // again, because it isn't looked up anew.
  Interfaces::IFacade& facade = *Facade::getInstance(Facade::DEFAULT_KEY);
  std::vector<std::string> calls;
};

TEST_F(Delivery, BringsNameBodyAndTypeToTheCommand) {
  const int body = 7;
  Command command([&](const INotification& notification) {
    EXPECT_EQ(notification.getName(), "OPEN");
    // Compares addresses, not values: the body travels as an untyped pointer and reaches the
    // command uncopied.
    EXPECT_EQ(notification.getBody(), &body);
    EXPECT_EQ(notification.getType(), "now");
    calls.push_back("open");
  });
  // A command learns its key when it is registered. Before that it has no core to send to, so
  // sending throws instead of being ignored.
  EXPECT_THROW(command.sendNotification("OPEN", &body, "now"), std::runtime_error)
      << "it doesn't know its core yet";
  facade.registerCommand("OPEN", &command);
  command.sendNotification("OPEN", &body, "now");
  // Names are case-sensitive. "open" matches no registration, which is why the list holds one
  // entry and not two.
  send("open");
  EXPECT_THAT(calls, ElementsAre("open"));
}

TEST_F(Delivery, EndsBeforeTheSenderGoesOn) {
  Command inner(note("inner"));
  // The lambda may name `outer` inside its own initializer because it runs only after the
  // construction is complete.
  Command outer([&](const INotification&) {
    calls.push_back("before");
    outer.sendNotification("INNER", nullptr, "");
    calls.push_back("after");
  });
  facade.registerCommand("INNER", &inner);
  facade.registerCommand("OUTER", &outer);
  send("OUTER");
  // "inner" stands between the two others because sendNotification() runs the handlers within the
  // call and returns when they are done.
  EXPECT_THAT(calls, ElementsAre("before", "inner", "after"));
}

TEST_F(Delivery, StopsAtAnExceptionAndWorksAgainAfterwards) {
  // Captured by reference, so that changing it later alters what the registered handler does.
  bool fails = true;
  Mediator first("first", {"SAVE"}, [&](const INotification&) {
    calls.push_back("first");
    if (fails) throw std::runtime_error("disk full");
  });
  Mediator second("second", {"SAVE"}, note("second"));
  facade.registerMediator(&first);
  facade.registerMediator(&second);
  // The exception passes through the framework up to the sender, and `second`, registered behind
  // `first`, isn't reached.
  EXPECT_THROW(send("SAVE"), std::runtime_error);
  EXPECT_THAT(calls, ElementsAre("first"));
  fails = false;
  send("SAVE");
  // The first "first" is from the failed send, the other two entries from the repeated one: the
  // exception cost neither mediator its registration.
  EXPECT_THAT(calls, ElementsAre("first", "first", "second"));
}

TEST_F(Delivery, OfAReplacedNameRunsOnlyTheNewCommand) {
  auto old = std::make_unique<Command>(note("old"));
  Command current(note("new"));
  facade.registerCommand("OPEN", old.get());
  facade.registerCommand("OPEN", &current);
  // Frees the replaced command before sending. If the registration still led to it, the send would
  // touch freed memory.
  old.reset();
  send("OPEN");
  EXPECT_THAT(calls, ElementsAre("new"));
  // Although two commands were registered, one removal empties the name: the second registration
  // replaced the first and didn't stack on it.
  EXPECT_EQ(facade.removeCommand("OPEN"), &current);
  EXPECT_EQ(facade.removeCommand("OPEN"), nullptr);
  send("OPEN");
  EXPECT_THAT(calls, ElementsAre("new"));
}

// The address sanitizer watches that nobody calls the mediator, or its observer, once it is gone.
TEST_F(Delivery, SkipsWhoWasRemovedMeanwhile) {
  auto doomed =
      std::make_unique<Mediator>("doomed", std::list<std::string>{"CLOSE"}, note("doomed"));
  // `first` is notified first and removes itself and the next in line while the delivery is still
  // going on. The order inside matters: `doomed` is unregistered while it is alive, and freed only
  // then. `last` must still be reached, so the removal may not disturb the rest of the walk.
  Mediator first("first", {"CLOSE"}, [&](const INotification&) {
    calls.push_back("first");
    EXPECT_EQ(facade.removeMediator("first"), &first);
    EXPECT_EQ(facade.removeMediator("doomed"), doomed.get());
    doomed.reset();
  });
  Mediator last("last", {"CLOSE"}, note("last"));
  facade.registerMediator(&first);
  facade.registerMediator(doomed.get());
  facade.registerMediator(&last);
  send("CLOSE");
  EXPECT_THAT(calls, ElementsAre("first", "last"));
}

TEST_F(Delivery, SurvivesTheEndOfItsCore) {
  // Tears everything down from inside a command that the core is running at that moment, so the
  // delivery must not touch the core's registries once the handler returns.
  Command quit([&](const INotification&) { destructPanelMVC(); });
  Mediator late("late", {"QUIT"}, note("late"));
  facade.registerCommand("QUIT", &quit);
  facade.registerMediator(&late);
  send("QUIT");
  // `late` wanted the same notification but was registered behind the command, and is no longer
  // told.
  EXPECT_THAT(calls, IsEmpty());
}

// An observer made outside the framework isn't in its registry, and stays its maker's.
TEST_F(Delivery, RemovesOneObserverAtATimeAndFreesOnlyItsOwn) {
  Mediator context("context", {}, note("call"));
  Patterns::Observer<Interfaces::IMediator> outside(&Interfaces::IMediator::handleNotification,
                                                    &context);
  // The observer holds its context as an IMediator*, so the address to compare must be that of the
  // same base subobject. Converting &context straight to void* could give another one.
  const void* const address = static_cast<Interfaces::IMediator*>(&context);
  Interfaces::IView& view = *Core::View::getInstance(Facade::DEFAULT_KEY);
  view.registerObserver("SHOW", &outside);
  view.registerObserver("SHOW", &outside);
  // Neither call finds a match: the first has a foreign context, the second a name without
  // observers. Both registrations survive, hence two calls from the next send.
  view.removeObserver("SHOW", this);
  view.removeObserver("HIDE", address);
  send("SHOW");
  EXPECT_EQ(calls.size(), 2u);
  // Takes away one of the two equal registrations. The next send therefore adds one call, from 2
  // to 3. The observer lives on the stack, so the view must not delete it.
  view.removeObserver("SHOW", address);
  send("SHOW");
  EXPECT_EQ(calls.size(), 3u);
}

TEST_F(Delivery, NeedsAContextAndAMethod) {
  using Observer = Patterns::Observer<Interfaces::IMediator>;
  const Patterns::Notification notification("SHOW", nullptr, "");
  Mediator context("context", {}, note("call"));
  // With both missing, the context is the one reported, which fixes the order of the two checks.
  const struct {
    Observer::Method method;
    Interfaces::IMediator* context;
    const char* message;
  } cases[] = {
      {nullptr, nullptr, "Notify context is null."},
      {&Interfaces::IMediator::handleNotification, nullptr, "Notify context is null."},
      {nullptr, &context, "Notify method is null."},
  };
  for (const auto& [method, context, message] : cases) {
    Observer observer(method, context);
    // An incomplete observer can be built; it refuses only when it is to notify.
    EXPECT_THAT([&] { observer.notifyObserver(notification); },
                testing::ThrowsMessage<std::runtime_error>(message));
  }
}

TEST_F(Delivery, MediatorsComeAndGoWithAllTheirInterests) {
  Mediator mediator("window", {"SHOW", "HIDE"}, [&](const INotification& notification) {
    calls.push_back(notification.getName());
  });
  // Has the name of the mediator that is registered before it, so its registration has no effect:
  // its counter stays 0 and its handler never runs.
  Mediator sameName("window", {"SHOW"}, note("ignored"));
  facade.registerMediator(&mediator);
  facade.registerMediator(&sameName);
  EXPECT_EQ(mediator.registrations, 1);
  EXPECT_EQ(sameName.registrations, 0);
  send("HIDE");
  send("SHOW");
  EXPECT_EQ(facade.removeMediator("window"), &mediator);
  // The counter falls back from 1 to 0, so it goes up on registration and down on removal.
  EXPECT_EQ(mediator.registrations, 0);
  send("SHOW");
  EXPECT_THAT(calls, ElementsAre("HIDE", "SHOW"));

  // A plain base-class mediator can be registered as well, and is found under the default name.
  Patterns::Mediator silent(Patterns::Mediator::NAME, nullptr);
  facade.registerMediator(&silent);
  EXPECT_EQ(facade.retrieveMediator("Mediator"), &silent);
}

TEST_F(Delivery, AMacroCommandUsesItsCommandsUp) {
  bool fails = true;
  Command a(note("a"));
  Command b([&](const INotification&) {
    b.sendNotification("DONE", nullptr, "");
    if (fails) throw std::runtime_error("not yet");
  });
  Command done(note("done"));
  Patterns::MacroCommand both({&a});
  // A null entry is accepted and passed over when the macro runs.
  both.addSubCommand(nullptr);
  both.addSubCommand(&b);
  facade.registerCommand("DONE", &done);
  facade.registerCommand("BOTH", &both);
  EXPECT_THROW(send("BOTH"), std::runtime_error);
  fails = false;
  send("BOTH");
  send("BOTH");
  // The first send runs `a`, then `b`, which sends DONE and throws. Only `a` is used up by then,
  // so the second send starts at `b` and gives the second "done". After that nothing is left and
  // the third send does nothing. `b` was never registered itself; it can send because the macro
  // passes its key on.
  EXPECT_THAT(calls, ElementsAre("a", "done", "done"));
}

TEST(Notification, DescribesItselfWithoutItsBody) {
  const int body = 7;
  Patterns::Notification notification("OPEN", nullptr, "now");
  const std::string description = notification.toString();
  // The body is described by its static type, not its value. The type's name depends on the
  // compiler, so it is computed here rather than spelled out.
  EXPECT_EQ(description, std::string("Notification Name: OPEN\nBody: ") +
                             typeid(const void*).name() + "\nType: now");
  notification.setBody(&body);
  std::string text = "old";
  // This overload replaces the content of the string: "old" is gone, and setting a body changed
  // nothing in the text.
  notification.toString(text);
  EXPECT_EQ(text, description);
}

}  // namespace
}  // namespace PanelMVC
