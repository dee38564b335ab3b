#include "ui/ProductErrorVo.h"

#include "localisation/LocalizationManager.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;
using YELMUtils::XMLParser;

namespace {

struct Flag {
  const char* element;
  bool ProductErrorVo::*member;
};
constexpr Flag kFlags[] = {
    {"isRecoverable", &ProductErrorVo::isRecoverable},
    {"showScrim", &ProductErrorVo::showScrim},
    {"isModal", &ProductErrorVo::isModal},
    {"showCustomerSupportLink", &ProductErrorVo::showCustomerSupportLink},
};

struct Text {
  const char* element;
  std::string ProductErrorVo::*member;
  descriptionParameter::textType type;
};
constexpr Text kTexts[] = {
    {"context", &ProductErrorVo::context, descriptionParameter::TEXT},
    {"inlineButtonZstrID", &ProductErrorVo::inlineButtonZstrID, descriptionParameter::TEXT},
    {"customerSupportLink", &ProductErrorVo::customerSupportLink, descriptionParameter::TEXT},
    {"subTitleZstrID", &ProductErrorVo::subTitleZstrID, descriptionParameter::TEXT},
    {"primaryButtonZstrID", &ProductErrorVo::primaryButtonText, descriptionParameter::ZSTR},
    {"secondaryButtonZstrID", &ProductErrorVo::secondaryButtonText, descriptionParameter::ZSTR},
    {"tertiaryButtonZstrID", &ProductErrorVo::tertiaryButtonText, descriptionParameter::ZSTR},
};

descriptionParameter::textType textTypeOf(XmlNode node) {
  return node.attribute("type") == "zstr" ? descriptionParameter::ZSTR : descriptionParameter::TEXT;
}

std::string readText(const ProductErrorVo& error, XmlNode object, const std::string& name) {
  std::vector<descriptionParameter> parameters;
  for (XmlNode parameter : object.items(name + "Parameters", "parameter")) {
    parameters.emplace_back(parameter.text(), textTypeOf(parameter));
  }
  const XmlNode base = object.child(name);
  return error.replaceParamsInZstr({base.text(), textTypeOf(base)}, parameters);
}

// Reads one part of each line in the error's list, such as "prefixParameter". The user interface
// gets these texts as markup.
std::vector<std::string> readLineParts(const ProductErrorVo& error, XmlNode object,
                                       const char* name) {
  std::vector<std::string> parts;
  for (XmlNode description : object.items("errorDescList", "description")) {
    for (XmlNode part : description.children(name)) {
      parts.push_back(error.getResolvedString({part.firstChildMarkup(), textTypeOf(part)}));
    }
  }
  return parts;
}

// Reads the lines in the error's list. There are as many lines as prefixes.
std::vector<std::string> readDescriptionList(const ProductErrorVo& error, XmlNode object) {
  std::vector<std::string> lines = readLineParts(error, object, "prefixParameter");
  std::vector<std::string> values = readLineParts(error, object, "valueParameter");
  values.resize(lines.size());
  for (std::size_t i = 0; i < lines.size(); ++i) lines[i] += values[i];
  return lines;
}

// Reads the link of an error. If it leads to a web page, its address is a localisation key, too.
linkParameter readLink(const ProductErrorVo& error, XmlNode link) {
  const auto localized = [&](const std::string& key) {
    return error.getResolvedString({key, descriptionParameter::ZSTR});
  };
  const std::string text = localized(link.attribute("textZstringId"));
  if (link.attribute("type") == "file") return {text, link.text(), linkParameter::FILE_PATH};
  return {text, localized(link.text()), linkParameter::URL};
}

}  // namespace

ProductErrorVo::ProductErrorVo(LocalizationManager* localizationManager)
    : localizationManager(localizationManager) {}

bool ProductErrorVo::initWithErrorString(const std::string& text) {
  XMLParser document;
  return document.initWithXMLString(text) && initWithXMLParser(document);
}

bool ProductErrorVo::initWithXMLParser(XMLParser& document) {
  const XmlNode object(document, "object");
  for (const auto& [element, member] : kFlags) {
    this->*member = object.child(element).text() == "true";
  }
  for (const auto& [element, member, type] : kTexts) {
    this->*member = getResolvedString({object.child(element).text(), type});
  }
  errorData = document.getMapFromNode(object.child("errorData").handle());
  title = readText(*this, object, "errTitle");
  description = readText(*this, object, "errDesc") + object.child("errorDescSuffix").text();
  descriptionList = readDescriptionList(*this, object);
  link = readLink(*this, object.child("errorLink"));
  const XmlNode learnMore = object.child("learnMore");
  learnMoreMode =
      learnMore.attribute("mode") == "URL" ? LearnMore::WEB_PAGE : LearnMore::ERROR_DIALOG;
  learnMoreURL = learnMoreMode == LearnMore::WEB_PAGE ? learnMore.attribute("URL") : "";
  return true;
}

std::string ProductErrorVo::getResolvedString(const descriptionParameter& parameter) const {
  if (parameter.type == descriptionParameter::TEXT) return parameter.text;
  return localizationManager ? localizationManager->LocalizeString(parameter.text) : "";
}

std::string ProductErrorVo::replaceParamsInZstr(
    const descriptionParameter& base, const std::vector<descriptionParameter>& parameters) const {
  std::string text = getResolvedString(base);
  if (localizationManager == nullptr) return text;
  int index = 0;
  for (const descriptionParameter& parameter : parameters) {
    StringUtils::FillPlaceholder(text, index++, getResolvedString(parameter));
  }
  return text;
}

std::string ProductErrorVo::GetErrorData(const std::string& name) const {
  const auto found = errorData.find(name);
  return found == errorData.end() ? "" : found->second;
}

bool ProductErrorVo::setLocalizationManager(LocalizationManager* manager) {
  localizationManager = manager;
  return true;
}

}  // namespace velto::ProductsPanel
