#pragma once

#include <string>
#include <vector>

#include "core/host/MessageObject.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

namespace test {

// The texts that a "LocalizeData" message asks for.
inline std::vector<std::string> textsToLocalize(
    const velto::ProductsPanel::MessageObject& message) {
  YELMUtils::XMLParser request;
  std::vector<std::string> texts;
  request.initWithXMLString(message.xmlData);
  request.stringValueListForXQuery("/localize/localizeData/data", texts, nullptr);
  return texts;
}

// The answer of a localisation service without dictionaries: the English text of each literal.
inline std::string answerInEnglish(const velto::ProductsPanel::MessageObject& message) {
  std::string reply = "<localizedData>";
  for (const std::string& literal : textsToLocalize(message)) {
    const std::size_t equals = literal.find('=');
    const std::string text = equals == std::string::npos ? "" : literal.substr(equals + 1);
    reply += "<data toLocalize=\"" + YELMUtils::escapeXml(literal) + "\">" +
             YELMUtils::escapeXml(text) + "</data>";
  }
  return reply + "</localizedData>";
}

}  // namespace test
