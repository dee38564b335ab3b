#include "core/base/FacadeWrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/base/BaseCommand.h"
#include "core/base/Notify.h"
#include "panelmvc/Proxy.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

struct ScreenProxy : PanelMVC::Patterns::Proxy {
  static constexpr char NAME[] = "ScreenProxy";
  ScreenProxy() : Proxy(NAME, nullptr) {}
};

class Door : public BaseCommand {
 public:
  Door() { addHandlers(kHandlers); }
  void execute(const INotification& notification) override {
    runHandler(*this, kHandlers, notification);
  }

  std::vector<std::string> steps;

 private:
  void open(const INotification& notification) {
    steps.push_back("open " + *bodyAs<const std::string>(notification));
  }
  void close(const INotification&) { steps.push_back("close"); }

  static constexpr Handler<Door> kHandlers[] = {
      {"OPEN", &Door::open}, {"CLOSE ", &Door::close}, {"OPEN", &Door::close}};
};

TEST(FacadeWrapper, LogsEveryNotificationBeforeItIsAnswered) {
  const test::LogCapture log;
  test::Command inner([&](const auto&) { EXPECT_TRUE(log.has(10, "sendNotification: INNER")); });
  test::Command outer([&](const auto&) { outer.sendNotification("INNER", nullptr, ""); });
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  facade->registerCommand("INNER", &inner);
  facade->registerCommand("OUTER", &outer);
  notify("OUTER");
  notify("UNKNOWN");
  EXPECT_THAT(log.texts(), ElementsAre("sendNotification: OUTER", "sendNotification: INNER",
                                       "sendNotification: UNKNOWN"));
}

TEST(FacadeWrapper, FindsAProxyOrNull) {
  EXPECT_EQ(findProxy<ScreenProxy>(), nullptr);
  ScreenProxy proxy;
  FacadeWrapper::getInstance()->registerProxy(&proxy);
  EXPECT_EQ(findProxy<ScreenProxy>(), &proxy);
}

// Names are compared to the last blank, and the first entry for a name counts.
TEST(BaseCommand, RunsTheHandlerOfTheName) {
  Door door;
  const std::string key = "with a key";
  for (const char* name : {"OPEN", "CLOSE ", "CLOSE", "open", ""}) {
    FacadeWrapper::getInstance()->registerCommand(name, &door);
    notify(name, &key);
  }
  EXPECT_THAT(door.steps, ElementsAre("open with a key", "close"));
  EXPECT_EQ(door.ENUM_FROM_COMMAND("CLOSE"), 10000);
}

}  // namespace
}  // namespace velto::ProductsPanel
