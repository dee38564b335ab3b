#pragma once

#include <string>
#include <vector>

#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// What the host got for the desktop: of each notification the sub-type, the state, and the row or
// the count that its payload names.
inline std::vector<std::string> postedNotifications(const ScriptedHost& host) {
  std::vector<std::string> posted;
  for (const auto& message : host.messages()) {
    YELMUtils::XMLParser request, payload;
    std::string text, document;
    if (message.message != "vorq.notifications") continue;
    request.initWithXMLString(message.xmlData);
    request.stringValueForXQuery("//notification/sub-type", posted.emplace_back());
    if (request.stringValueForXQuery("//notification/state", text)) posted.back() += " " + text;
    request.stringValueForXQuery("//notification/payload", document);
    if (payload.initWithXMLString(document) &&
        payload.stringValueForXQuery("/product/updateContext|/*/@count", text)) {
      posted.back() += " " + text;
    }
  }
  return posted;
}

// The payload of the last message.
inline std::string lastPayload(const ScriptedHost& host) {
  YELMUtils::XMLParser request;
  std::string payload;
  request.initWithXMLString(host.messages().back().xmlData);
  request.stringValueForXQuery("//notification/payload", payload);
  return markup(payload);
}

}  // namespace test
