/*
 * Checks which of a product's referenced products are installed along with it, and that the
 * session's preset options go with them. One session's product refers to rows in different
 * conditions, and only the row that is missing and idle may be started.
 */
#include "sessions/ReferencedProducts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(ReferencedProducts, AreInstalledWithTheSameOptions) {
  test::Panel panel;
  SingleProductSession* session = test::openSession(panel, "1.0");
  ProductSessionData* missing = panel.addRow("FONT", "1.0");
  missing->productMode = ProductMode::INSTALL;
  panel.addRow("FILM", "1.0");  // is installed
  // Not installed either, but its workflow is already busy, so it must not be started a second
  // time.
  ProductSessionData* busy = panel.addRow("NOTE", "1.0");
  busy->productMode = ProductMode::INSTALL;
  test::keepBusy(*busy);
  panel.addRow("PLAN", "1.0")->productMode = ProductMode::INSTALL;
  // Of the four entries to install before, FILM is installed, the first NOTE is busy and the
  // second has no row for its version. PLAN could be installed, but belongs to AFTER.
  session->row()->baseProduct->referencedProducts = {
      {InstallSequence::BEFORE,
       {{"FONT", "1.0"}, {"FILM", "1.0"}, {"NOTE", "1.0"}, {"NOTE", "unknown"}}},
      {InstallSequence::AFTER, {{"PLAN", "1.0"}}}};
  session->request.presetOptions = {{DialogOption::IMPORT_PREFERENCES, true},
                                    {DialogOption::REMOVE_OLD, false}};

  std::vector<const void*> started;
  InstallRequest request;
  test::Command install([&](const auto& notification) {
    started.push_back(notification.getBody());
    // Copied on arrival, as the request belongs to the row.
    request = test::bodyAs<const ProductSessionData>(notification)->nextRequest;
  });
  FacadeWrapper::getInstance()->registerCommand("INIT_DOWNLOAD_WORKFLOW", &install);
  HandleReferenceAppsIfAny(session, session->row(), InstallSequence::BEFORE);
  EXPECT_THAT(started, ElementsAre(missing));
  EXPECT_TRUE(request.isReferencedInstall);
  // The option that is switched off must be passed on too, not only the one that is on.
  EXPECT_THAT(request.presetOptions, ElementsAre(Pair(DialogOption::IMPORT_PREFERENCES, true),
                                                 Pair(DialogOption::REMOVE_OLD, false)));
}

}  // namespace
}  // namespace velto::ProductsPanel
