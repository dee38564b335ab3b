#include "operations/ProductSessionUninstallManagerDocuments.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/FakeManager.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A product of three payloads, one of which is missing on this machine.
class UninstallDocumentsTest : public testing::Test {
 protected:
  UninstallDocumentsTest() {
    languageSet.productCode = "{P}";
    languageSet.additionalProductCodes = {"{A}", "{B}"};
    product.languageSetsByLocale["mul"] = row.localizedProduct = &languageSet;
    test::answerInstalled(host, installedCodes);
  }

  // Those that the session holds, from the next one on.
  std::vector<std::string> documents() {
    std::vector<std::string> documents;
    while (!session.uninstallData.getUninstallXML(false).empty()) {
      documents.push_back(test::markup(session.uninstallData.getUninstallXML(true)));
    }
    return documents;
  }

  test::FakeManager manager;
  test::ScriptedHost host;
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
    EXPECT_THAT(
        documents(),
        ElementsAre("<Deployment><Properties><Property name=\"removeUserPrefs\">" +
                    std::string(keepsPreferences ? "0" : "1") +
                    "</Property><Property name=\"mediaSignature\">{P}</Property></Properties>"
                    "<Payloads><Payload veltoCode=\"{P}\"><Action>remove</Action></Payload>"
                    "<Payload veltoCode=\"{B}\"><Action>remove</Action></Payload></Payloads>"
                    "</Deployment>"));
    EXPECT_TRUE(session.uninstallData.isProductGetttingUninstalled());
  }
}

TEST_F(UninstallDocumentsTest, WithoutAProductCodeEachPayloadGoesAlone) {
  row.localizedProduct = nullptr;
  addUninstallInfo(session);
  EXPECT_THAT(documents(), ElementsAre(HasSubstr("<Payloads><Payload veltoCode=\"{B}\"><Action>"
                                                 "remove</Action></Payload></Payloads>"),
                                       HasSubstr("<Payloads><Payload veltoCode=\"{P}\"><Action>"
                                                 "remove</Action></Payload></Payloads>")));
}

TEST_F(UninstallDocumentsTest, LeadsToTheFileThatDescribesAnotherPackage) {
  addUninstallInfo(session);
  addNonZorbUninstallInfo(session);
  EXPECT_THAT(documents(), ElementsAre("<Deployment><Properties/><Payloads><Payload><Action>remove"
                                       "</Action></Payload></Payloads></Deployment>"));
  row.setNonZorbProxyFilePath("/a & b.xml");
  addNonZorbUninstallInfo(session);
  EXPECT_THAT(documents(),
              ElementsAre("<Deployment><Properties>"
                          "<Property name=\"proxyFile\">/a &amp; b.xml</Property>"
                          "<Property name=\"proxyBackupPath\">/a &amp; b.xml</Property>"
                          "</Properties><Payloads><Payload><Action>remove</Action></Payload>"
                          "</Payloads></Deployment>"));
  EXPECT_FALSE(session.uninstallData.isProductGetttingUninstalled());
}

TEST_F(UninstallDocumentsTest, ASessionWithoutARowRemovesNothing) {
  session.getCurrSessionData()->setProductSessionDataForSession(nullptr);
  addUninstallInfo(session);
  addNonZorbUninstallInfo(session);
  EXPECT_EQ(session.uninstallData.getUninstallXMLCount(), 0);
}

}  // namespace
}  // namespace velto::ProductsPanel
