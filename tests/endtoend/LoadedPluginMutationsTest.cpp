#include "host/companions/SessionWork.h"
#include "tests/endtoend/UsedPanel.h"
#include "tests/support/Mutations.h"

namespace {

class LoadedPluginMutations : public test::UsedPanel {};

TEST_F(LoadedPluginMutations, LeaveTheProductsInOrder) {
  const std::pair<const char*, std::string> messages[] = {
      {"Init", "<data><reloadData>true</reloadData></data>"},
      {"ShowView", "<data><isvisible>1</isvisible></data>"},
      {"GetProductInfo", "<productInfo><sapCode>AAAA</sapCode></productInfo>"},
      {"UserAction",
       "<propertyChange><propertyID>userActionProperty</propertyID><data><applet>"
       "<CommandLineArguments><context>AAAA_1.0</context><event>click</event>"
       "<componentMode>moreInfoLink</componentMode></CommandLineArguments></applet></data>"
       "</propertyChange>"},
      {"HandlePrefMessagesFromUI",
       "<data><UserAction>appsShowTimelineEvents</UserAction><Value>1</Value></data>"},
      {"DownloadProgress",
       "<output><SessionKey>1</SessionKey><bytesDownloaded>1</bytesDownloaded></output>"},
  };
  const std::vector<std::string> before = rows();
  for (const auto& [name, data] : messages) {
    test::forEachMutation(data, 50,
                          [&](const std::string& damaged) { desktop.ask(name, damaged); });
  }

  // The installer reports nonsense while it works.
  desktop.replaceAnswer("startInstallation", [this](const host::Message& job) {
    const std::string progress = "<output><SessionKey>" + host::sessionOf(job) +
                                 "</SessionKey><installationPercent>40</installationPercent>"
                                 "</output>";
    test::forEachMutation(progress, 100, [&](const std::string& damaged) {
      desktop.deliver("InstallProgress", damaged);
    });
    desktop.replaceAnswer(job.name, {});
    return desktop.answer(job);
  });
  install("AAAA_1.0");
  EXPECT_EQ(rows().size(), before.size());
}

}  // namespace
