#include "host/Answers.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

// The component that shows notifications on the desktop, and keeps those of the maker's server.
namespace host {
namespace {

// Sends the plug-in the notifications that it has asked for. The id of each is what it announces,
// and when, such as "action.new.product.version 1500000000000".
std::string handle(Desktop& desktop, const Message& message) {
  if (textAt(message.data, "/NEMessage/@action") != "GetDataByID") return "";
  YELMUtils::XmlBuilder answer("<notifications/>");
  for (const std::string& id : textsAt(message.data, "//notification-ids/notification-id")) {
    const std::size_t end = id.find(' ');
    answer.addGroup("notification",
                    {{"sub-type", id.substr(0, end)},
                     {"payload", "{\"filter-info\":{\"additional-info\":{\"start-timestamp\":\"" +
                                     id.substr(end + 1) + "\"}}}"}});
  }
  desktop.deliver(textAt(message.data, "//requestor-namespace"), answer.text());
  return "";
}

const Answer kAnswers[] = {
    {"WNSClient_CoreExt", "vorq.notifications", handle},
};

}  // namespace

Answers notificationEngineAnswers() {
  return kAnswers;
}

}  // namespace host
