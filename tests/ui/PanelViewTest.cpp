/*
 * Checks the two ways the panel talks to its surroundings: property changes for the product list
 * and a message to the container. The helpers build XML from their arguments, and the fakes record
 * it for comparison.
 */
#include "ui/PanelView.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::Pair;
namespace Utils = QZMGlobalCommonUtils;

TEST(PanelView, TellsTheProductListWhatToDo) {
  test::FakeManager manager;
  Utils::showSpinner();
  // The angle brackets must arrive escaped as &lt;1&gt;, or they would break the document. An
  // empty context still gives an empty prodContext element, while the spinner sends none at all.
  Utils::autoScrollProduct("row <1>");
  Utils::autoScrollProduct("");
  // The binding is a reference, so the recorded documents themselves are replaced before the
  // comparison.
  for (auto& [name, document] : manager.propertyChanges) document = test::markup(document);
  EXPECT_THAT(
      manager.propertyChanges,
      ElementsAre(Pair("productsAppListChanged",
                       "<productsInfo><databaseInfo/><actionDetails><ShowSpinner/></actionDetails>"
                       "</productsInfo>"),
                  Pair("productsAppListChanged",
                       "<productsInfo><databaseInfo/><actionDetails><autoScrollProduct/>"
                       "</actionDetails><prodContext>row &lt;1&gt;</prodContext></productsInfo>"),
                  Pair("productsAppListChanged",
                       "<productsInfo><databaseInfo/><actionDetails><autoScrollProduct/>"
                       "</actionDetails><prodContext/></productsInfo>")));
}

TEST(PanelView, AsksTheContainerForThePanelsTab) {
  test::ScriptedHost host;
  // Has to be set before the call, because the TabId in the message is taken from it.
  GetMessageManager()->appletID = "Panel";
  Utils::showSelfTab();
  const MessageObject message = host.messages().back();
  EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                           message.message, test::markup(message.xmlData)}),
              ElementsAre("Applet", "K7Container_BL", "1.0", "ShowTab",
                          "<data><TabId>Panel</TabId></data>"));
  EXPECT_FALSE(message.isAsync);
}

}  // namespace
}  // namespace velto::ProductsPanel
