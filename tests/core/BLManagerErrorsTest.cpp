/*
 * Checks the way of an error to the user and back. The manager turns a popup's XML or the error of
 * a row into an alert that the container is asked to show, and the container's answer comes in as
 * another message, which becomes a click sent to the applet or opens a link. The alert's context
 * ties the two together: it names the row or popup, and is empty where neither is meant. The host
 * records whatever is sent, and alerts() and sent() read it back.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "clients/ContainerAlerts.h"
#include "platform/Launch.h"
#include "tests/core/HostedManager.h"
#include "tests/support/Markup.h"
#include "ui/BaseProdViewMode.h"
#include "ui/ProductErrorVo.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class BLManagerErrorsTest : public test::AnsweringManager {
 protected:
  // A row that the list shows with this error.
  ProductSessionData* addRow(const std::string& errorXml = "<object/>") {
    // Name and version make up the context "DRAW_2.0" by which messages find this row. The
    // ampersand in the display name shows whether headings survive the way through XML.
    ProductSessionData* const row = panel.addRow("DRAW", "2.0");
    row->baseProduct->displayName = "Draw & more";
    row->currentView = std::make_unique<ProdErrorMode>();
    row->currentView->rowXml = errorXml;
    panel.session.productsContainer->addProdSessionInViewList(row);
    return row;
  }

  // The alerts that the container was to show.
  std::vector<AlertWithListData> alerts() const {
    // Parses all recorded alerts anew on each call, so back() is the one shown last.
    std::vector<AlertWithListData> alerts;
    for (const MessageObject& message : sent("ShowAlertWithList")) {
      alerts.emplace_back(message.xmlData);
    }
    return alerts;
  }
};

using AlertType = AlertWithListData::AlertType;

TEST_F(BLManagerErrorsTest, ShowsAPopupAsAModalAlert) {
  // The details go into the same popup each time. Only the exact text "true" makes it opaque;
  // "True" doesn't. A list of descriptions also gives the plain modal type and moves the texts
  // down by one: the title becomes the heading, the description the sub-heading, and the sub-title
  // is left out. Each list row joins prefix and value, so "a: " and "1" give "a: 1".
  const struct {
    const char* details;
    AlertType type;
    std::vector<std::string> texts;  // title, heading, sub-heading
    std::vector<std::string> rows;
  } cases[] = {
      {"", AlertType::MODAL_NO_TITLE, {"Oh no", "It's full", "SubTitle"}, {}},
      {"<errorData><nonTransparent>true</nonTransparent></errorData>",
       AlertType::MODAL,
       {"Oh no", "It's full", "SubTitle"},
       {}},
      {"<errorData><nonTransparent>True</nonTransparent></errorData>",
       AlertType::MODAL_NO_TITLE,
       {"Oh no", "It's full", "SubTitle"},
       {}},
      {"<errorDescList><description><prefixParameter>a: </prefixParameter><valueParameter>1"
       "</valueParameter></description><description><prefixParameter>b: </prefixParameter>"
       "<valueParameter>2</valueParameter></description></errorDescList>",
       AlertType::MODAL,
       {"", "Oh no", "It's full"},
       {"a: 1", "b: 2"}},
  };
  for (const auto& [details, type, texts, rows] : cases) {
    EXPECT_EQ(ask("productsAppPopup",
                  "<propertyChange><propertyID>productsAppPopup</propertyID><data>\n<object>"
                  "<context>popup</context><isModal>true</isModal><errTitle>Oh no</errTitle>"
                  "<errDesc>It's full</errDesc><subTitleZstrID>SubTitle</subTitleZstrID>"
                  "<primaryButtonZstrID>Retry</primaryButtonZstrID>"
                  "<secondaryButtonZstrID>Cancel</secondaryButtonZstrID>"
                  "<tertiaryButtonZstrID>Skip</tertiaryButtonZstrID>"
                  "<errorLink textZstringId=\"Help\">Address</errorLink>" +
                      std::string(details) + "</object></data></propertyChange>"),
              "");
    const AlertWithListData alert = alerts().back();
    EXPECT_EQ(alert.type, type) << details;
    EXPECT_THAT((std::vector{alert.title, alert.heading, alert.subHeading}), texts);
    std::vector<std::string> headings;
    for (const auto& row : alert.messages) headings.push_back(row.heading);
    EXPECT_EQ(headings, rows);
    EXPECT_THAT((std::vector{alert.okText, alert.cancelText, alert.tertiatyButtonText}),
                ElementsAre("Retry", "Cancel", "Skip"));
    EXPECT_EQ(alert.linkText, "Help");
    EXPECT_EQ(alert.onActionMessage, "ErrorDialogCallbackHandler");
    EXPECT_EQ(alert.context, "popup") << "by which the answer finds the popup";
  }
}

// Each document breaks the expected shape at a different point: no text, no XML, no data, no
// object in the data. The last has a complete object, but under the wrong root.
TEST_F(BLManagerErrorsTest, IgnoresWhatIsNoError) {
  for (const char* data :
       {"", "no XML", "<propertyChange/>", "<propertyChange><data/></propertyChange>",
        "<propertyChange><data>text</data></propertyChange>",
        "<other><data><object><isModal>true</isModal></object></data></other>"}) {
    EXPECT_EQ(ask("productsAppPopup", data), "");
  }
  EXPECT_THAT(alerts(), IsEmpty());
}

TEST_F(BLManagerErrorsTest, ExplainsTheErrorOfARow) {
  // The context names a row that doesn't exist yet, so the first call returns false and sends no
  // alert. The same error is used again once the row is there.
  ProductErrorVo error(&manager.getLocalizationManager());
  error.title = "Failed";
  error.description = "The disk is full";
  error.context = "DRAW_2.0";
  error.link.text = "Details";
  error.customerSupportLink = "https://help.test/?a=1&b=2";
  EXPECT_FALSE(manager.ShowErrorDialog(error)) << "there is no such row";
  EXPECT_THAT(alerts(), IsEmpty());

  host.answer("ShowAlertWithList", "true");
  ProductSessionData* const row = addRow();
  // Either an application update or at least one applicable update turns "installing" into
  // "updating". A sub-title overrules both: the text after its "=" is used, with {0} replaced by
  // the display name.
  const struct {
    bool isAppUpdate;
    int updates;
    const char* subTitle;
    bool hasSupportLink;
    const char* heading;
  } cases[] = {
      {false, 0, "", false, "There was a problem installing Draw & more"},
      {true, 0, "", false, "There was a problem updating Draw & more"},
      {false, 2, "", true, "There was a problem updating Draw & more"},
      {true, 2, "ErrorUninstalling=Can't remove {0}", true, "Can't remove Draw & more"},
  };
  for (const auto& [isAppUpdate, updates, subTitle, hasSupportLink, heading] : cases) {
    row->isAppUpdate = isAppUpdate;
    row->updateData.applicableUpdateCount = updates;
    error.subTitleZstrID = subTitle;
    error.showCustomerSupportLink = hasSupportLink;
    EXPECT_TRUE(manager.ShowErrorDialog(error));
    const AlertWithListData alert = alerts().back();
    EXPECT_EQ(alert.type, AlertType::FLOAT);
    EXPECT_EQ(alert.heading, heading);
    EXPECT_EQ(alert.subHeading, "For more information see the specific error below.");
    // The address is set in the error for all rows, but the alert gets it only when the support
    // link is to be shown. It then travels as the context, beside the name of the message that
    // reports the click.
    EXPECT_EQ(alert.onActionMessage, hasSupportLink ? "ErrorHeaderLinkClick" : "");
    EXPECT_EQ(alert.linkText, hasSupportLink ? "Get help" : "");
    EXPECT_EQ(alert.context, hasSupportLink ? error.customerSupportLink : "");
    EXPECT_EQ(alert.okText, "Done");
    // Stops the test here if there is no message, as front() needs one.
    ASSERT_EQ(alert.messages.size(), 1u);
    const auto& message = alert.messages.front();
    // The row's context goes with the message, so a click on its link comes back with "DRAW_2.0",
    // as OpensTheLinkOfARowsError sends it.
    EXPECT_THAT((std::vector{message.heading, message.subHeading, message.context, message.linkText,
                             message.onActionMessage}),
                ElementsAre("Failed", "The disk is full", "DRAW_2.0", "Details",
                            "ErrorDescriptionLinkClick"));
    EXPECT_EQ(message.iconType, AlertWithListData::AlertTextIcon::NONE);
  }
}

TEST_F(BLManagerErrorsTest, TurnsAnAnswerIntoAClick) {
  ask("Init", "<data/>", "view");
  // The ending of the message name picks the button, and the context decides the rest. A primary
  // answer for a row gives 4004, one without a context 4006 and a spinner before the click.
  // Cancelling gives 4005 with a context; without one it gives 0, and the global error is shown
  // after the click. The OnSkimErrorClose messages lead to the same clicks as their
  // ErrorDialogCallbackHandler counterparts.
  const struct {
    const char* message;
    const char* context;
    const char* button;
    const char* componentID;
    const char* mode;
    const char* sent;
  } cases[] = {
      {"ErrorDialogCallbackHandler", "DRAW_2.0", "primary", "4004", "retry", "PropertyChange "},
      {"ErrorDialogCallbackHandler", "", "primary", "4006", "retry", "ShowSpinner PropertyChange "},
      {"ErrorDialogCallbackHandlerTertiary", "", "tertiary", "4006", "retry",
       "ShowSpinner PropertyChange "},
      {"ErrorDialogCallbackHandlerCancel", "A&B", "secondary", "4005", "cancel", "PropertyChange "},
      {"ErrorDialogCallbackHandlerCancel", "", "secondary", "0", "cancel",
       "PropertyChange ShowGlobalError "},
      {"ErrorDialogCallbackHandlerLink", "", "link", "4006", "link", "PropertyChange "},
      {"OnSkimErrorClose", "DRAW_2.0", "primary", "4004", "retry", "PropertyChange "},
      {"OnSkimErrorCloseCancel", "", "secondary", "0", "cancel", "PropertyChange ShowGlobalError "},
  };
  for (const auto& [name, context, button, componentID, mode, sent] : cases) {
    SCOPED_TRACE(name);
    // Marks where this row's messages begin; what the host recorded earlier is cut off below.
    const std::size_t before = host.messages().size();
    EXPECT_EQ(ask(name, context), "");
    std::vector<MessageObject> messages = host.messages();
    messages.erase(messages.begin(), messages.begin() + before);
    std::string names;
    for (const MessageObject& message : messages) names += message.message + " ";
    // Has to stop the test on a mismatch: each expected list contains PropertyChange, so the
    // search below is sure to find one and its result can be dereferenced.
    ASSERT_EQ(names, sent);
    const MessageObject& click =
        *std::ranges::find(messages, "PropertyChange", &MessageObject::message);
    EXPECT_EQ(click.targetType + click.targetID + click.targetVersion + click.message,
              "AppletHEX_UIX1.0PropertyChange");
    // The context arrives as plain text and has to be escaped in the click: A&B becomes A&amp;B.
    // An empty one leaves an empty element.
    const std::string text = YELMUtils::escapeXml(context);
    EXPECT_EQ(test::markup(click.xmlData),
              "<applet><CommandLineArguments><appletID>AppsPanel_UI</appletID>"
              "<appletVersion>1.0</appletVersion><buttonClicked>" +
                  std::string(button) + "</buttonClicked><componentID>" + componentID +
                  "</componentID><componentMode>" + mode + "</componentMode>" +
                  (text.empty() ? "<context/>" : "<context>" + text + "</context>") +
                  "<event>click</event><isRecoverable>true</isRecoverable>"
                  "</CommandLineArguments></applet>");
  }
}

TEST_F(BLManagerErrorsTest, KeepsTheScrimWhileAProductIsBusy) {
  ProductSessionData* const row = addRow();
  // As long as the row is claimed for an installation, cancelling sends no click. It isn't made up
  // for later either: after the claim is given back, the second cancel accounts for the single
  // click found.
  RowClaim install(row->workers, RowWork::INSTALL);
  EXPECT_EQ(ask("OnSkimErrorCloseCancel", ""), "");
  EXPECT_THAT(sent("PropertyChange"), IsEmpty());
  install.giveBack();
  ask("OnSkimErrorCloseCancel", "");
  EXPECT_EQ(sent("PropertyChange").size(), 1u);
}

TEST_F(BLManagerErrorsTest, OpensTheLinkOfARowsError) {
  std::vector<std::string> opened;
  // Stands in for the system's browser while this object lives, and keeps the addresses instead of
  // opening them.
  const auto browser = platform::openDefault.replaceWith([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  ask("ErrorDescriptionLinkClick", "DRAW_2.0");
  ProductSessionData* const row = addRow();
  // The first two errors have no address and open nothing, just like the request made before the
  // row exists. A file path becomes a file address with forward slashes and its &amp; decoded. Of
  // a URL, the part up to the first "=" is cut off, while the one inside the address stays.
  const char* const errors[] = {
      "<object/>",
      "<object><errorLink textZstringId=\"Help\"/></object>",
      R"(<object><errorLink type="file">C:\logs\a&amp;b.log</errorLink></object>)",
      "<object><errorLink type=\"URL\">HelpLink=https://help.test/?a=1</errorLink></object>",
  };
  for (const char* error : errors) {
    row->currentView->rowXml = error;
    EXPECT_EQ(ask("ErrorDescriptionLinkClick", "DRAW_2.0"), "");
  }
  EXPECT_THAT(opened, ElementsAre("file:///C:/logs/a&b.log", "https://help.test/?a=1"));

  // The link in the header needs no row: its text goes on to the host unchanged.
  EXPECT_EQ(ask("ErrorHeaderLinkClick", "<a/>"), "");
  EXPECT_EQ(sent("LaunchQWSJumpURL").at(0).xmlData, "<a/>");
}

// The proxy error belongs to no row, so it is sent as a change of the global error property, with
// 124 as both type and code. Only these parts are compared; the rest of the document is left open.
TEST_F(BLManagerErrorsTest, ReportsTheProxyAsTheErrorOfThePanel) {
  manager.showProxyError();
  const std::string document = test::markup(sent("PropertyChange").at(0).xmlData);
  for (const char* part : {"<propertyID>productsAppErrorGlobal</propertyID><data><object>",
                           "<errType>124</errType><errCode>124</errCode>"}) {
    EXPECT_THAT(document, testing::HasSubstr(part));
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
