#include "clients/ContainerPayload.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "clients/ContainerAlerts.h"
#include "clients/ContainerBars.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;

template <typename Payload>
std::string rewritten(const std::string& xml) {
  return markup(Payload(xml).toXmlString());
}

TEST(ContainerPayload, WritesItsDefaults) {
  const std::string receiver =
      "<ActionReceiverClientInfo><id/><version/><instanceId/></ActionReceiverClientInfo>";
  const struct {
    std::string written;
    std::string document;
  } cases[] = {
      {AlertData().toXmlString(),
       "<AlertData><showIcon>false</showIcon><iconType>panel</iconType><titleText/><alertText/>"
       "<isModal>false</isModal><onActionMessage/><context/><okText/><cancelText/>"
       "<visibilityState>no_network</visibilityState>" +
           receiver + "</AlertData>"},
      {AlertWithListData().toXmlString(),
       "<AlertWithList><type>modal</type><title/><heading/><subHeading/><picture/><linkText/>"
       "<iconType>AppsError</iconType><onActionMessage/>"
       "<sendViaMainThread>false</sendViaMainThread><context/>" +
           receiver + "<okText/><cancelText/><tertiatyButtonText/><messages/></AlertWithList>"},
      {StatusBarData().toXmlString(),
       "<StatusBar><message/><progress/><actionText/><imageType>none</imageType>"
       "<actionType>none</actionType><onActionMessage/><context/>" +
           receiver + "</StatusBar>"},
      {TrayNotificationData().toXmlString(),
       "<TrayNotificationData><iconType>info</iconType><title/><message/><onActionMessage/>"
       "<context/><contextHasLocalizationInfo>false</contextHasLocalizationInfo>" +
           receiver + "</TrayNotificationData>"},
      {DockData().toXmlString(), "<Dock><showCount>true</showCount><count>0</count></Dock>"},
      {HeaderBarData().toXmlString(),
       "<HeaderBar><progress/><showButton>false</showButton><buttonText/>"
       "<glowIcon>false</glowIcon><color>0</color><headerBarState>0</headerBarState></HeaderBar>"},
      {NotificationIconData().toXmlString(),
       "<NotificationIconData><iconType>normal</iconType><showCount>false</showCount>"
       "<count>0</count></NotificationIconData>"},
      {PinData().toXmlString(), "<PinData><type>none</type><index>-1</index></PinData>"},
  };
  for (const auto& [written, document] : cases) EXPECT_EQ(markup(written), document);
}

// Each document holds another value in every field. Writing it again shows that nothing is lost,
// the fields that nothing is in another's place.

TEST(ContainerPayload, ReadsAnAlert) {
  const std::string xml =
      "<AlertData><showIcon>true</showIcon><iconType>warn</iconType>"
      "<titleText>a &lt; b &amp; c</titleText><alertText>text</alertText><isModal>true</isModal>"
      "<onActionMessage>action</onActionMessage><context>row</context><okText>ok</okText>"
      "<cancelText>cancel</cancelText><visibilityState>signin</visibilityState>"
      "<ActionReceiverClientInfo><id>Apps</id><version>2.0</version><instanceId>7</instanceId>"
      "</ActionReceiverClientInfo></AlertData>";
  const AlertData alert(xml);
  EXPECT_THAT((std::vector{alert.titleText, alert.alertText, alert.onActionMessage, alert.context,
                           alert.okText, alert.cancelText}),
              ElementsAre("a < b & c", "text", "action", "row", "ok", "cancel"));
  EXPECT_THAT((std::vector{alert.actionReceiver.id, alert.actionReceiver.version,
                           alert.actionReceiver.instanceId}),
              ElementsAre("Apps", "2.0", "7"));
  EXPECT_TRUE(alert.showIcon);
  EXPECT_TRUE(alert.isModal);
  EXPECT_EQ(alert.iconType, AlertData::AlertIconType::WARN);
  EXPECT_EQ(alert.visibilityState, AlertData::ScrimType::SIGNIN);
  EXPECT_EQ(markup(alert.toXmlString()), xml);
}

TEST(ContainerPayload, ReadsAnAlertWithAList) {
  const std::string xml =
      "<AlertWithList><type>float</type><title>title</title><heading>heading</heading>"
      "<subHeading>sub</subHeading><picture>picture</picture><linkText>link</linkText>"
      "<iconType>App</iconType><onActionMessage>action</onActionMessage>"
      "<sendViaMainThread>true</sendViaMainThread><context>row</context>"
      "<ActionReceiverClientInfo><id>Apps</id><version>2.0</version><instanceId>7</instanceId>"
      "</ActionReceiverClientInfo><okText>ok</okText><cancelText>cancel</cancelText>"
      "<tertiatyButtonText>third</tertiatyButtonText><messages>"
      "<message><heading>h</heading><subHeading>s</subHeading><linkText>l</linkText>"
      "<iconType>warning</iconType><context>c</context><onActionMessage>a</onActionMessage>"
      "</message>"
      "<message><heading>second</heading><subHeading/><linkText/><iconType>none</iconType>"
      "<context/><onActionMessage/></message></messages></AlertWithList>";
  const AlertWithListData alert(xml);
  EXPECT_THAT((std::vector{alert.title, alert.heading, alert.subHeading, alert.picture,
                           alert.linkText, alert.onActionMessage, alert.context, alert.okText,
                           alert.cancelText, alert.tertiatyButtonText, alert.actionReceiver.id}),
              ElementsAre("title", "heading", "sub", "picture", "link", "action", "row", "ok",
                          "cancel", "third", "Apps"));
  EXPECT_TRUE(alert.sendViaMainThread);
  EXPECT_EQ(alert.type, AlertWithListData::AlertType::FLOAT);
  EXPECT_EQ(alert.iconType, AlertWithListData::AlertWithListIconType::APP);
  ASSERT_EQ(alert.messages.size(), 2u);
  const AlertWithListData::MessageDetails& row = alert.messages[0];
  EXPECT_THAT(
      (std::vector{row.heading, row.subHeading, row.linkText, row.context, row.onActionMessage}),
      ElementsAre("h", "s", "l", "c", "a"));
  EXPECT_EQ(row.iconType, AlertWithListData::AlertTextIcon::WARNING);
  EXPECT_EQ(markup(alert.toXmlString()), xml);
}

TEST(ContainerPayload, ReadsAStatusBar) {
  const std::string xml =
      "<StatusBar><message>message</message><progress>half</progress><actionText>stop</actionText>"
      "<imageType>pause</imageType><actionType>pause</actionType>"
      "<onActionMessage>action</onActionMessage><context>row</context>"
      "<ActionReceiverClientInfo><id>Apps</id><version>2.0</version><instanceId>7</instanceId>"
      "</ActionReceiverClientInfo></StatusBar>";
  const StatusBarData bar(xml);
  EXPECT_THAT((std::vector{bar.message, bar.progress, bar.actionText, bar.onActionMessage,
                           bar.context, bar.actionReceiver.id}),
              ElementsAre("message", "half", "stop", "action", "row", "Apps"));
  EXPECT_EQ(bar.imageType, StatusBarData::ImageType::PAUSE);
  EXPECT_EQ(bar.actionType, StatusBarData::ActionType::PAUSE);
  EXPECT_EQ(markup(bar.toXmlString()), xml);
}

TEST(ContainerPayload, ReadsATrayNotification) {
  const std::string xml =
      "<TrayNotificationData><iconType>error</iconType><title>title</title>"
      "<message>message</message><onActionMessage>action</onActionMessage><context>row</context>"
      "<contextHasLocalizationInfo>true</contextHasLocalizationInfo>"
      "<ActionReceiverClientInfo><id>Apps</id><version>2.0</version><instanceId>7</instanceId>"
      "</ActionReceiverClientInfo></TrayNotificationData>";
  const TrayNotificationData notification(xml);
  EXPECT_THAT((std::vector{notification.title, notification.message, notification.onActionMessage,
                           notification.context, notification.actionReceiver.id}),
              ElementsAre("title", "message", "action", "row", "Apps"));
  EXPECT_EQ(notification.iconType, TrayNotificationData::NotificationIconType::ERROR);
  EXPECT_TRUE(notification.contextHasLocalizationInfo);
  EXPECT_EQ(markup(notification.toXmlString()), xml);
}

TEST(ContainerPayload, ReadsTheMarksOnIconsAndTabs) {
  const std::string dockXml = "<Dock><showCount>false</showCount><count>3</count></Dock>";
  const DockData dock(dockXml);
  EXPECT_FALSE(dock.showCount);
  EXPECT_EQ(dock.count, 3);
  EXPECT_EQ(markup(dock.toXmlString()), dockXml);

  const std::string iconXml =
      "<NotificationIconData><iconType>offline</iconType><showCount>true</showCount>"
      "<count>3</count></NotificationIconData>";
  const NotificationIconData icon(iconXml);
  EXPECT_EQ(icon.iconType, NotificationIconData::NotificationIconType::OFFLINE);
  EXPECT_TRUE(icon.showCount);
  EXPECT_EQ(icon.count, 3);
  EXPECT_EQ(markup(icon.toXmlString()), iconXml);

  const std::string pinXml = "<PinData><type>error</type><index>3</index></PinData>";
  const PinData pin(pinXml);
  EXPECT_EQ(pin.type, PinData::PinType::ERROR);
  EXPECT_EQ(pin.index, 3);
  EXPECT_EQ(markup(pin.toXmlString()), pinXml);
}

TEST(ContainerPayload, AHeaderBarCarriesFurtherTexts) {
  HeaderBarData bar;
  bar.progress = "half";
  bar.showButton = true;
  bar.buttonText = "stop";
  bar.headerBarState = HeaderBarData::FINISHED;
  bar.glowIcon = true;
  bar.color = 5;
  const std::string fields =
      "<progress>half</progress><showButton>true</showButton><buttonText>stop</buttonText>"
      "<glowIcon>true</glowIcon><color>5</color><headerBarState>3</headerBarState>";
  EXPECT_EQ(markup(bar.toXmlString()), "<HeaderBar>" + fields + "</HeaderBar>");
  EXPECT_FALSE(bar.hasActionReceiver());

  bar.data = {{"row", "AAAA"}, {"actionMessage", "stopped"}};
  const std::string xml =
      "<HeaderBar><actionMessage>stopped</actionMessage><row>AAAA</row>" + fields + "</HeaderBar>";
  EXPECT_EQ(markup(bar.toXmlString()), xml);
  EXPECT_TRUE(bar.hasActionReceiver());
  EXPECT_EQ(bar.getData("row"), "AAAA");
  EXPECT_EQ(bar.getData("none"), "");

  // The container's own fields become further texts too, and so are written twice.
  const HeaderBarData readBack(xml);
  EXPECT_EQ(readBack.data.size(), 8u);
  EXPECT_EQ(readBack.getData("color"), "5");
  EXPECT_EQ(markup(readBack.toXmlString()),
            "<HeaderBar><actionMessage>stopped</actionMessage><buttonText>stop</buttonText>"
            "<color>5</color><glowIcon>true</glowIcon><headerBarState>3</headerBarState>"
            "<progress>half</progress><row>AAAA</row><showButton>true</showButton>" +
                fields + "</HeaderBar>");
  EXPECT_EQ(rewritten<HeaderBarData>(readBack.toXmlString()), markup(readBack.toXmlString()));
}

// What a field becomes that is missing, or that holds what it can't.
TEST(ContainerPayload, ReadsWhatIsNotAsExpected) {
  const struct {
    std::string (*rewrite)(const std::string&);
    const char* document;
    const char* element;
    const char* text;
  } cases[] = {
      {rewritten<AlertData>, "<AlertData/>", "visibilityState", "no_network"},
      {rewritten<AlertData>, "<AlertData><visibilityState>Modal</visibilityState></AlertData>",
       "visibilityState", "no_network"},
      {rewritten<AlertData>, "<AlertData><iconType/></AlertData>", "iconType", "panel"},
      {rewritten<AlertData>, "<AlertData><showIcon>True</showIcon></AlertData>", "showIcon",
       "false"},
      {rewritten<AlertData>, "<AlertData><showIcon>1</showIcon></AlertData>", "showIcon", "false"},
      {rewritten<AlertData>, "<AlertData><okText>a</okText><okText>b</okText></AlertData>",
       "okText", "a"},
      {rewritten<AlertData>, "<Alert><okText>a</okText></Alert>", "okText", ""},
      {rewritten<AlertData>,
       "<Alert><a><ActionReceiverClientInfo><id>7</id></ActionReceiverClientInfo></a></Alert>",
       "id", "7"},
      {rewritten<AlertData>, "<AlertData><okText>a</okText>", "okText", ""},
      {rewritten<StatusBarData>, "<StatusBar><actionType>Pause</actionType></StatusBar>",
       "actionType", "none"},
      {rewritten<TrayNotificationData>, "<TrayNotificationData/>", "iconType", "info"},
      {rewritten<DockData>, "", "showCount", "true"},
      {rewritten<DockData>, "<Dock/>", "showCount", "false"},
      {rewritten<DockData>, "<Dock><count>12abc</count></Dock>", "count", "12"},
      {rewritten<DockData>, "<Dock><count>  -12</count></Dock>", "count", "-12"},
      {rewritten<DockData>, "<Dock><count> -abc</count></Dock>", "count", "0"},
      {rewritten<PinData>, "", "index", "-1"},
      {rewritten<PinData>, "<PinData/>", "index", "0"},
      {rewritten<NotificationIconData>, "<NotificationIconData/>", "iconType", "normal"},
      {rewritten<HeaderBarData>, "<HeaderBar><headerBarState>03</headerBarState></HeaderBar>",
       "headerBarState[2]", "0"},
      {rewritten<HeaderBarData>, "<Bar><color>5</color></Bar>", "color[1]", "5"},
      {rewritten<HeaderBarData>, "<Bar><color>5</color></Bar>", "color[2]", "0"},
  };
  for (const auto& [rewrite, document, element, text] : cases) {
    YELMUtils::XMLParser written;
    std::string value = "no element";
    written.initWithXMLString(rewrite(document));
    written.stringValueForXQuery(std::string("//") + element, value);
    EXPECT_EQ(value, text) << document << " " << element;
  }
}

TEST(ContainerPayload, EveryRowOfAListCounts) {
  const AlertWithListData alert(
      "<AlertWithList><messages><message><heading>a</heading><heading>b</heading></message>"
      "<message><iconType/></message><message><other/></message></messages></AlertWithList>");
  using AlertTextIcon = AlertWithListData::AlertTextIcon;
  ASSERT_EQ(alert.messages.size(), 3u);
  EXPECT_EQ(alert.messages[0].heading, "a");
  EXPECT_EQ(alert.messages[0].iconType, AlertTextIcon::NONE);
  EXPECT_EQ(alert.messages[1].iconType, AlertTextIcon::WARNING);
  EXPECT_EQ(alert.messages[2].iconType, AlertTextIcon::NONE);
}

// `texts` are those of the values from 0 on, null where a value has none.
template <typename Value>
void expectTexts(Value (*valueOf)(const std::string&), std::string (*textOf)(Value), int fallback,
                 const std::vector<const char*>& texts) {
  for (int i = -1; i <= std::ssize(texts); ++i) {
    const bool isKnown = i >= 0 && i < std::ssize(texts) && texts[i] != nullptr;
    const char* text = texts[isKnown ? i : fallback];
    EXPECT_EQ(textOf(static_cast<Value>(i)), text);
    EXPECT_EQ(static_cast<int>(valueOf(text)), isKnown ? i : fallback);
  }
  EXPECT_EQ(static_cast<int>(valueOf("no such text")), fallback);
}

TEST(ContainerPayload, EachValueHasItsText) {
  expectTexts(AlertData::getScrimTypeFromString, AlertData::getStringOfScrimType, 3,
              {"modal", "hide_modal", "hide_no_network", "no_network", "signin", "generic",
               "no_network_retryafter"});
  expectTexts(AlertData::getAlertIconTypeFromString, AlertData::getStringOfAlertIconType, 1,
              {"warn", "panel"});
  expectTexts(AlertWithListData::getAlertTypeFromString, AlertWithListData::getStringOfAlertType, 1,
              {"float", "modal", "modal_noTitle", "modal_noTitle_float"});
  expectTexts(AlertWithListData::getIconTypeFromString, AlertWithListData::getStringOfIconType, 0,
              {"AppsError", "FontsError", "FilesError", nullptr, "App"});
  expectTexts(AlertWithListData::getIconTextTypeFromString,
              AlertWithListData::getStringOfIconTextType, 1, {"none", "warning"});
  expectTexts(StatusBarData::getImageTypeFromString, StatusBarData::getStringOfImageType, 0,
              {"none", "spinner", "pause"});
  expectTexts(StatusBarData::getActionTypeFromString, StatusBarData::getStringOfActionType, 0,
              {"none", "pause", "resume", "text"});
  expectTexts(TrayNotificationData::getIconTypeFromString,
              TrayNotificationData::getStringOfIconType, 0, {"info", "warning", "error", "app"});
  expectTexts(NotificationIconData::getIconTypeFromString,
              NotificationIconData::getStringOfIconType, 4,
              {"sync", "syncerror", "syncpaused", "offline", "normal"});
  expectTexts(PinData::getPinTypeFromString, PinData::getStringOfPinType, 0, {"none", "error"});
}

}  // namespace
}  // namespace velto::ProductsPanel
