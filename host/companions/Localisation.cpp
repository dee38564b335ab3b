#include <fstream>
#include <map>
#include <string_view>

#include "host/Answers.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

// The service that translates texts, here into English only.
namespace host {
namespace {

constexpr std::string_view kPrefix = "$$$/VORQ/AppsPanel/";

// Texts by their keys.
using Dictionary = std::map<std::string, std::string>;

constexpr const char* kPanelTexts[] = {
#define UI_STRING(member, request, element, literal) literal,
#include "localisation/UIStringTable.def"
};

// Adds an entry to the dictionary. It consists of a key, "=" and the key's text.
void add(Dictionary& dictionary, const std::string& entry) {
  const std::size_t end = entry.find('=');
  if (end != std::string::npos) dictionary[entry.substr(0, end)] = entry.substr(end + 1);
}

Dictionary readDictionary() {
  Dictionary dictionary;
  std::ifstream file(hostFile("Texts.txt"));
  for (std::string line; std::getline(file, line);) add(dictionary, line);
  return dictionary;
}

Dictionary readPanelTexts() {
  Dictionary dictionary;
  for (const char* text : kPanelTexts) add(dictionary, text);
  return dictionary;
}

// Translates a key, which may be followed by "=" and its English text.
std::string translate(Desktop& desktop, const std::string& literal) {
  static const Dictionary dictionary = readDictionary();
  static const Dictionary panelTexts = readPanelTexts();
  const std::size_t end = literal.find('=');
  std::string key = literal.substr(0, end);
  if (key.starts_with(kPrefix)) key.erase(0, kPrefix.size());
  if (key.starts_with("Subheading_")) return "{0}";
  if (const auto found = dictionary.find(key); found != dictionary.end()) return found->second;
  if (end != std::string::npos) return literal.substr(end + 1);
  if (const auto found = panelTexts.find(key); found != panelTexts.end()) return found->second;
  desktop.complain("Nobody knows the text " + key);
  return key.substr(key.rfind('/') + 1);
}

// The plug-in finds each translation by the text that it has asked for, byte for byte.
std::string localize(Desktop& desktop, const Message& message) {
  std::string reply = "<localizedData>";
  for (const std::string& literal : textsAt(message.data, "/localize/localizeData/data")) {
    reply += "<data toLocalize=\"" + YELMUtils::escapeXml(literal) + "\">" +
             YELMUtils::escapeXml(translate(desktop, literal)) + "</data>";
  }
  return reply + "</localizedData>";
}

const Answer kAnswers[] = {
    {"LocManager_CoreExt", "LocalizeData", localize},
};

}  // namespace

Answers localisationAnswers() {
  return kAnswers;
}

}  // namespace host
