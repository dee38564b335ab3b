/*
 * Checks the documents that tell the installer what to remove. For a single product they are built
 * from those of its payloads that the host reports as installed, or from the proxy file of another
 * kind of package, and the session hands them out one after the other. For an install that
 * replaces older versions, the payloads to remove are gathered by media signature instead. That
 * step also reports whether one of those versions is being updated, in which case the update has
 * to end first.
 */
#include "operations/ProductSessionUninstallManagerDocuments.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/updates/UpdatingPanel.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

// A product of three payloads, one of which is missing on this machine.
class UninstallDocumentsTest : public testing::Test {
 protected:
  UninstallDocumentsTest() {
    languageSet.productCode = "{P}";
    languageSet.additionalProductCodes = {"{A}", "{B}"};
    // The same language set is reachable through the product and through the row. One test takes
    // the row's pointer away and leaves the product's.
    product.languageSetsByLocale["mul"] = row.localizedProduct = &languageSet;
    test::answerInstalled(host, installedCodes);
  }

  // Those that the session holds, from the next one on.
  std::vector<std::string> documents() {
    std::vector<std::string> documents;
    // With false the next document is only looked at, with true it is taken out. The session
    // therefore holds none afterwards, and a test can fill it again.
    while (!session.uninstallData.getUninstallXML(false).empty()) {
      documents.push_back(test::markup(session.uninstallData.getUninstallXML(true)));
    }
    return documents;
  }

  test::FakeManager manager;
  test::ScriptedHost host;
  // {A} is the missing one, so it must not turn up in any document.
  const std::set<std::string> installedCodes{"{B}", "{P}"};
  BaseProduct product;
  LocalizedProduct languageSet{"", &product};
  ProductSessionData row{&product};
  SingleProductSession session{&row, {}};
};

TEST_F(UninstallDocumentsTest, RemovesWhatIsInstalledOfAProduct) {
  for (const bool keepsPreferences : {true, false}) {
    session.keepUserPreferences = keepsPreferences;
    addUninstallInfo(session);
    // The product's own code comes first and also serves as the media signature, although {B}
    // sorts before it. Keeping the preferences gives removeUserPrefs the value 0, removing them
    // gives 1.
    EXPECT_THAT(
        documents(),
        ElementsAre("<Deployment><Properties><Property name=\"removeUserPrefs\">" +
                    std::string(keepsPreferences ? "0" : "1") +
                    "</Property><Property name=\"mediaSignature\">{P}</Property></Properties>"
                    "<Payloads><Payload veltoCode=\"{P}\"><Action>remove</Action></Payload>"
                    "<Payload veltoCode=\"{B}\"><Action>remove</Action></Payload></Payloads>"
                    "</Deployment>"));
    // Still true after all the documents have been taken out.
    EXPECT_TRUE(session.uninstallData.isProductGetttingUninstalled());
  }
}

TEST_F(UninstallDocumentsTest, WithoutAProductCodeEachPayloadGoesAlone) {
  // The payloads are then found through the product's language sets. With no code to group them
  // under, each gets a document of its own, in the order of the codes.
  row.localizedProduct = nullptr;
  addUninstallInfo(session);
  EXPECT_THAT(documents(), ElementsAre(HasSubstr("<Payloads><Payload veltoCode=\"{B}\"><Action>"
                                                 "remove</Action></Payload></Payloads>"),
                                       HasSubstr("<Payloads><Payload veltoCode=\"{P}\"><Action>"
                                                 "remove</Action></Payload></Payloads>")));
}

TEST_F(UninstallDocumentsTest, LeadsToTheFileThatDescribesAnotherPackage) {
  addUninstallInfo(session);
  // Replaces what the call before it has put in, so a single document comes out. Without a proxy
  // file its properties stay empty.
  addNonZorbUninstallInfo(session);
  EXPECT_THAT(documents(), ElementsAre("<Deployment><Properties/><Payloads><Payload><Action>remove"
                                       "</Action></Payload></Payloads></Deployment>"));
  // The ampersand shows that the path is escaped when it is written into the document.
  row.setNonZorbProxyFilePath("/a & b.xml");
  addNonZorbUninstallInfo(session);
  EXPECT_THAT(documents(),
              ElementsAre("<Deployment><Properties>"
                          "<Property name=\"proxyFile\">/a &amp; b.xml</Property>"
                          "<Property name=\"proxyBackupPath\">/a &amp; b.xml</Property>"
                          "</Properties><Payloads><Payload><Action>remove</Action></Payload>"
                          "</Payloads></Deployment>"));
  // Unlike the first call, the one for other packages doesn't leave the product marked as being
  // uninstalled.
  EXPECT_FALSE(session.uninstallData.isProductGetttingUninstalled());
}

TEST_F(UninstallDocumentsTest, ASessionWithoutARowRemovesNothing) {
  // Both calls must cope with a missing row and add no document.
  session.getCurrSessionData()->setProductSessionDataForSession(nullptr);
  addUninstallInfo(session);
  addNonZorbUninstallInfo(session);
  EXPECT_EQ(session.uninstallData.getUninstallXMLCount(), 0);
}

class ReplacedVersionsTest : public testing::Test {
 protected:
  test::Panel panel;
  const test::LogCapture log;
};

TEST_F(ReplacedVersionsTest, RemovesTheVersionsThatAnInstallReplaces) {
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  // The payloads {1} and {2} share the signature {S}, while {3} gets a reply without one.
  panel.host.answer("getMediaSignatureOfInstalledPayload", [](const MessageObject& message) {
    if (test::asksAbout(message, "{3}")) return "<output/>";
    return "<output><mediaSignature>{S}</mediaSignature></output>";
  });
  ProductSessionData* row = panel.addRow("AAAA", "9.0");
  for (const std::string version : {"1", "2", "3"}) {
    panel.addRow("AAAA", version)->localizedProduct->productCode = "{" + version + "}";
    row->uninstallSet.insert({{"AAAA", version}, false});
  }
  // No row exists for this version. It is skipped with a log entry, and the others are still
  // handled.
  row->uninstallSet.insert({{"AAAA", "4"}, false});

  // Starts as true, so the check below proves that the call writes its answer even when there is
  // no update.
  bool found = true;
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  QZMGlobalCommonUtils::addPrevVersionForUninstallation(&session, found);
  EXPECT_FALSE(found) << "none has an update";
  std::map<std::string, std::vector<std::string>> codes;
  for (const auto& [signature, payloads] : session.uninstallData.payloadsByMediaSignature) {
    for (const UninstallPayloadInfo& payload : payloads) {
      EXPECT_EQ(payload.payloadType, 2);
      codes[signature].push_back(payload.payloadCode);
    }
  }
  // A payload without a signature is filed under its own code, as {3} is here.
  EXPECT_THAT(codes,
              ElementsAre(Pair("{3}", ElementsAre("{3}")), Pair("{S}", ElementsAre("{1}", "{2}"))));
  EXPECT_TRUE(log.has(40, "No prod session available for SAP: AAAA and Version: 4"));
}

TEST(ReplacedVersionUpdateTest, EndsWhenItHasFailed) {
  test::UpdatingPanel panel;
  panel.host.answer("getIfProdInstalledInLang", test::kInstalled);
  const SingleUpdateSession* updates = panel.startUpdate("DRAW");
  const ProductSessionData* older = updates->productSessionData;
  older->localizedProduct->productCode = "{1}";
  ProductSessionData* row = panel.addRow("DRAW", "2.0");
  row->uninstallSet.insert({{"DRAW", "1.0"}, false});
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);

  // Starts as false this time, because the running update of the older version must turn it to
  // true.
  bool found = false;
  QZMGlobalCommonUtils::addPrevVersionForUninstallation(&session, found);
  EXPECT_TRUE(found);
  // Asking to replace the version doesn't stop its update at once.
  EXPECT_TRUE(updates->isGoingOn());
  panel.report(updates, "UpdateDownloadError");
  // Asked again between the failure and the report that the session has closed. After that report
  // the older version must not be left with an active workflow.
  QZMGlobalCommonUtils::addPrevVersionForUninstallation(&session, found);
  panel.report(updates, "CloseSessionResult");
  EXPECT_FALSE(older->isWorkflowActive());
}

}  // namespace
}  // namespace velto::ProductsPanel
