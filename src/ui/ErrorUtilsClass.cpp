/*
 * Turns an error into XML elements and sends errors that concern the whole panel to the user
 * interface. AddErrorVoRelatedXmlNodes writes the elements below a root that the caller owns, with
 * the help of small functions for the composite parts. showGlobalError builds a document of its
 * own, has it filled the same way and hands it over as a property change; given a bare code, it
 * first wraps the code in a temporary error. No state is kept between calls.
 */
#include "ui/ErrorUtilsClass.h"

#include <utility>

#include "core/base/ManagerServices.h"
#include "ui/ErrorKinds.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlElement;

namespace {

// An empty text gives no element at all, so a reader has to take a missing element for an empty
// text.
void addUnlessEmpty(const XmlElement& parent, const std::string& name, const std::string& text) {
  if (!text.empty()) parent.add(name, text);
}

void addParameter(const XmlElement& parent, const std::string& name,
                  const descriptionParameter& parameter) {
  parent.add(name, parameter.text,
             {{"type", ErrorUtilsClass::getStringForTextType(parameter.type)}});
}

// Adds a text by its localisation id, with the values for the text's placeholders.
void addLocalizedText(const XmlElement& root, const std::string& name, const std::string& id,
                      const std::vector<descriptionParameter>& parameters) {
  addParameter(root, name, {id, descriptionParameter::ZSTR});
  // The list element is written even when there are no parameters. For "errTitle" it is called
  // "errTitleParameters" and stands beside the title, not inside it.
  const XmlElement list = root.add(name + "Parameters");
  for (const descriptionParameter& parameter : parameters) {
    addParameter(list, "parameter", parameter);
  }
}

void addDescriptionList(const XmlElement& root, const std::vector<ErrorDescription>& lines) {
  const XmlElement list = root.add("errorDescList");
  for (const ErrorDescription& line : lines) {
    const XmlElement description = list.add("description");
    addParameter(description, "valueParameter", line.valueParameter);
    addParameter(description, "prefixParameter", line.prefixParameter);
  }
}

void addLink(const XmlElement& root, const linkParameter& link) {
  if (link.target.empty()) return;
  root.add("errorLink", link.target,
           {{"textZstringId", link.text},
            {"type", ErrorUtilsClass::getStringForLinkType(link.linkType)}});
}

void addLearnMore(const XmlElement& root, const BaseErrorVo& error) {
  if (error.learnMoreType == LearnMore::WEB_PAGE) {
    root.add("learnMore", "", {{"mode", "URL"}, {"URL", error.learnMoreURL}});
  } else {
    // Any type other than WEB_PAGE ends here, so a learnMore element is written in both cases.
    root.add("learnMore", "", {{"mode", "errorDialog"}});
  }
}

}  // namespace

void ErrorUtilsClass::AddErrorVoRelatedXmlNodes(const XmlElement& root, const BaseErrorVo* error) {
  const auto& errorData = error->extraErrorData;
  root.addGroup("errorData", {errorData.begin(), errorData.end()});
  root.add("errType", error->errType);
  root.add("errCode", error->errCode);
  addLocalizedText(root, "errTitle", error->errTitle, error->errTitleParameters);
  addLocalizedText(root, "errDesc", error->errDesc, error->errDescParameters);
  addDescriptionList(root, error->errorDescList);
  // Only errFatalCategory counts as not recoverable. An error of errFatalWithRetryCategory or
  // errFatalWithoutCancelCategory still gets "true".
  root.add("isRecoverable", error->errCategory == BaseErrorVo::errFatalCategory ? "false" : "true");
  root.add("showCustomerSupportLink", "true");
  if (error->showScrim) root.add("showScrim", "true");
  addUnlessEmpty(root, "errorDescSuffix", error->errorDescSuffix);
  addLink(root, error->errorLink);
  addUnlessEmpty(root, "inlineButtonZstrID", error->inlineButtonZstrID);
  addUnlessEmpty(root, "subTitleZstrID", error->subTitleZstrID);
  addLearnMore(root, *error);
  // Unlike showScrim, this flag is written in both cases, and with a capital letter: "True" or
  // "False".
  root.add("hideInlineButton", error->hideInlineButton ? "True" : "False");
}

void ErrorUtilsClass::showGlobalError(const BaseErrorVo* error) {
  YELMUtils::XmlBuilder object("<object/>");
  object.add("context", "");
  AddErrorVoRelatedXmlNodes(object.root(), error);
  managerServices().sendPropertyChangeEventToUI("productsAppErrorGlobal", std::move(object),
                                                {.name = "list/error", .isWhole = true});
}

void ErrorUtilsClass::showGlobalError(const std::string& code) {
  GenericFatalErrorVo error;
  error.errType = code;
  error.errCode = code;
  // The error may live on the stack, because its content is in the XML before this call returns.
  showGlobalError(&error);
}

std::string ErrorUtilsClass::getStringForTextType(descriptionParameter::textType type) {
  return type == descriptionParameter::ZSTR ? "zstr" : "text";
}

std::string ErrorUtilsClass::getStringForLinkType(linkParameter::LinkType type) {
  return type == linkParameter::FILE_PATH ? "file" : "URL";
}

}  // namespace velto::ProductsPanel
