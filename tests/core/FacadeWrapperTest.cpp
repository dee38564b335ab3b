/*
 * Checks how notifications get from a sender to a command. The static assertions fix at compile
 * time which bodies a signal accepts. The tests then follow a notification through the facade,
 * which logs it and hands it to the registered command, and through BaseCommand, which picks a
 * handler by name and type. FacadeWrapper is a shared instance that also has to be there again
 * after the whole MVC core was destroyed.
 */
#include "core/base/FacadeWrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstddef>
#include <stdexcept>
#include <type_traits>

#include "core/base/BaseCommand.h"
#include "core/base/Notify.h"
#include "panelmvc/Proxy.h"
#include "panelmvc/Registries.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

struct ScreenProxy : PanelMVC::Patterns::Proxy {
  static constexpr char NAME[] = "ScreenProxy";
  ScreenProxy() : Proxy(NAME, nullptr) {}
};

// What a signal lets its senders do.
template <typename Signal, typename... Body>
concept Sends = requires(Signal signal, Body... body) {
  notify(signal, body...);
};
// A signal without a body takes none, and one with a body takes a pointer to just that type.
static_assert(Sends<Signal<void>> && !Sends<Signal<void>, int*>);
static_assert(Sends<Signal<int>, int*> && !Sends<Signal<int>, float*>);
// Leaving the body out, or passing a literal null, doesn't compile unless the signal is optional.
static_assert(!Sends<Signal<int>> && !Sends<Signal<int>, std::nullptr_t>);
// Constness may be added on the way to the handler but not dropped.
static_assert(!Sends<Signal<int>, const int*> && Sends<Signal<const int>, int*>);
static_assert(Sends<OptionalSignal<int>> && Sends<OptionalSignal<int>, int*>);
static_assert(!std::is_constructible_v<PendingNotification, Signal<int>, const int*>);

class Door : public BaseCommand {
 public:
  Door() {
    on(Signal<const std::string>{"OPEN"}, &Door::open);
    // The blank at the end belongs to the name. The handler takes no body although the signal
    // carries one, which is allowed.
    on(Signal<const std::string>{"CLOSE "}, &Door::close);
    on(Signal<const std::string>{"OPEN", "by force"}, &Door::breakOpen);
  }
  // OPEN without a type has its handler since the constructor, so this second one is refused with
  // an exception.
  void answerTwice() { on(Signal<void>{"OPEN"}, &Door::close); }

  std::vector<std::string> steps;

 private:
  void open(const std::string* key) { steps.push_back("open " + *key); }
  void breakOpen() { steps.push_back("break"); }
  void close() { steps.push_back("close"); }
};

TEST(FacadeWrapper, LogsEveryNotificationBeforeItIsAnswered) {
  const test::LogCapture log;
  // Looks at the log while the command is running, which proves that the line was written before
  // the command was called.
  test::Command inner([&](const auto&) { EXPECT_TRUE(log.has(10, "sendNotification: INNER")); });
  test::Command outer([&](const auto&) { outer.sendNotification("INNER", nullptr, ""); });
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  facade->registerCommand("INNER", &inner);
  facade->registerCommand("OUTER", &outer);
  test::send("OUTER");
  test::send("UNKNOWN");
  EXPECT_THAT(log.texts(), ElementsAre("sendNotification: OUTER", "sendNotification: INNER",
                                       "sendNotification: UNKNOWN"));
}

// Whoever sends after the end of all cores gets a plain facade.
TEST(FacadeWrapper, TakesThePlaceOfAPlainFacade) {
  test::Command command([](const auto&) {});
  FacadeWrapper::getInstance()->registerCommand("OPEN", &command);
  destructPanelMVC();
  // This creates the plain facade, so getInstance() finds the place taken by an object of another
  // type and has to put a wrapper there.
  command.sendNotification("OPEN", nullptr, "");
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  ASSERT_NE(facade, nullptr);
  EXPECT_EQ(FacadeWrapper::getInstance(), facade);
}

TEST(FacadeWrapper, FindsAProxyOrNull) {
  EXPECT_EQ(findProxy<ScreenProxy>(), nullptr);
  ScreenProxy proxy;
  FacadeWrapper::getInstance()->registerProxy(&proxy);
  EXPECT_EQ(findProxy<ScreenProxy>(), &proxy);
}

// Names are compared to the last blank.
TEST(BaseCommand, RunsTheHandlerOfNameAndType) {
  const test::LogCapture log;
  Door door;
  const std::string key = "with a key";
  // One door is registered under five names, but it has handlers for two of them. The other three
  // reach it and add no step.
  for (const char* name : {"OPEN", "CLOSE ", "CLOSE", "open", ""}) {
    FacadeWrapper::getInstance()->registerCommand(name, &door);
    test::send(name, &key);
  }
  FacadeWrapper::getInstance()->sendNotification("OPEN", nullptr, "by force");
  EXPECT_THAT(door.steps, ElementsAre("open with a key", "close", "break"));
  // A known name with an unknown type doesn't fall back to the handler without a type. It is
  // logged instead.
  FacadeWrapper::getInstance()->sendNotification("OPEN", nullptr, "by magic");
  EXPECT_TRUE(log.has(40, "No handler for OPEN [by magic]"));
  EXPECT_THROW(door.answerTwice(), std::runtime_error);
  EXPECT_EQ(door.ENUM_FROM_COMMAND("CLOSE"), 10000);
}

}  // namespace
}  // namespace velto::ProductsPanel
