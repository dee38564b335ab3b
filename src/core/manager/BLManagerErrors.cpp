#include <optional>

#include "catalog/ProductsContainer.h"
#include "clients/ContainerAlerts.h"
#include "clients/ContainerClientWrapper.h"
#include "core/base/Notify.h"
#include "core/manager/BLManager.h"
#include "global/GlobalSessionProxy.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/ProductErrorVo.h"
#include "yelmutils/ProcessUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// The container's error dialog, and what the user answers there.
namespace velto::ProductsPanel {

namespace {

using YELMUtils::XmlNode;

// What the user interface reports when a button of its own is clicked. The entries are in the order
// of `ButtonClicked`.
constexpr struct {
  const char* name;
  const char* componentMode;
} kButtons[] = {
    {"primary", "retry"},
    {"tertiary", "retry"},
    {"secondary", "cancel"},
    {"link", "link"},
};

std::optional<RowSnapshot> findRow(const std::string& context) {
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session == nullptr) return {};
  return session->productsContainer->getRowSnapshot(context);
}

// The dialog's context comes back with the user's answer, and says what the dialog was about.
AlertWithListData modalAlert(const ProductErrorVo& error) {
  AlertWithListData alert;
  alert.context = error.context;
  alert.linkText = error.link.text;
  if (error.descriptionList.empty()) {
    const bool hasTitle = error.GetErrorData("nonTransparent") == "true";
    alert.type = hasTitle ? AlertWithListData::AlertType::MODAL
                          : AlertWithListData::AlertType::MODAL_NO_TITLE;
    alert.title = error.title;
    alert.heading = error.description;
    alert.subHeading = error.subTitleZstrID;
  } else {
    alert.heading = error.title;
    alert.subHeading = error.description;
    for (const std::string& line : error.descriptionList) {
      AlertWithListData::MessageDetails row;
      row.heading = line;
      alert.addMessageDetails(row);
    }
  }
  alert.okText = error.primaryButtonText;
  alert.cancelText = error.secondaryButtonText;
  alert.tertiatyButtonText = error.tertiaryButtonText;
  alert.onActionMessage = "ErrorDialogCallbackHandler";
  return alert;
}

std::string headingKey(const ProductErrorVo& error, const RowSnapshot& row) {
  if (!error.subTitleZstrID.empty()) return error.subTitleZstrID;
  return row.isAppUpdate || row.hasIncludedUpdates
             ? "ErrorUpdating=There was a problem updating {0}"
             : "ErrorInstalling=There was a problem installing {0}";
}

AlertWithListData productAlert(const ProductErrorVo& error, const RowSnapshot& row,
                               ManagerServices& manager) {
  AlertWithListData alert;
  alert.type = AlertWithListData::AlertType::FLOAT;
  alert.heading = manager.getLocalizationManager().LocalizeString(headingKey(error, row),
                                                                  row.displayName.c_str(), nullptr);
  alert.subHeading = manager.getUIStrings().errorMoreInfo;
  alert.addMessageDetails({.heading = error.title,
                           .subHeading = error.description,
                           .linkText = error.link.text,
                           .context = error.context,
                           .onActionMessage = "ErrorDescriptionLinkClick"});
  if (error.showCustomerSupportLink) {
    alert.onActionMessage = "ErrorHeaderLinkClick";
    alert.linkText = manager.getLocalizedString("ErrorMoreInfoLink");
    alert.context = error.customerSupportLink;  // the click sends it to ErrorHeaderLinkClick()
  }
  alert.okText = manager.getLocalizedString("Done=Done");
  return alert;
}

}  // namespace

bool ProductsAppBLManager::ShowErrorDialog(const ProductErrorVo& error) {
  if (error.isModal) return mContainerBL->showAlertWithList(modalAlert(error));
  const std::optional<RowSnapshot> row = findRow(error.context);
  return row && mContainerBL->showAlertWithList(productAlert(error, *row, *this));
}

void ProductsAppBLManager::showProxyError() {
  ErrorUtilsClass::showGlobalError("124");
}

ProcessMessageOutput ProductsAppBLManager::productsAppPopup(const std::string& propertyChange) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(propertyChange)) return {};
  const XmlNode change(document, "propertyChange");
  if (!change) return {};
  ProductErrorVo error(&mLocalizationManager);
  if (error.initWithErrorString(change.child("data").firstChildMarkup())) ShowErrorDialog(error);
  return {};
}

void ProductsAppBLManager::ErrorDialogCallbackHandler(const std::string& context,
                                                      ButtonClicked button) {
  const bool isCancel = button == BUTTON_CANCEL;
  // The error of the whole panel has no row that could show the answer, so the window is told. It
  // gets the spinner before the click, since what is tried again may fail at once.
  const bool isOfPanel = context.empty();
  if (isOfPanel && !isCancel && button != BUTTON_LINK) sendMessageToUI("ShowSpinner", "");

  const char* componentID = isOfPanel ? (isCancel ? "0" : "4006") : (isCancel ? "4005" : "4004");
  YELMUtils::XmlBuilder applet("<applet/>");
  applet.addGroup("CommandLineArguments", {{"appletID", "AppsPanel_UI"},
                                           {"appletVersion", "1.0"},
                                           {"buttonClicked", kButtons[button].name},
                                           {"componentID", componentID},
                                           {"componentMode", kButtons[button].componentMode},
                                           {"context", context},
                                           {"event", "click"},
                                           {"isRecoverable", "true"}});
  MessageObject click;
  click.targetType = "Applet";
  click.targetID = "HEX_UIX";
  click.targetVersion = "1.0";
  click.message = "PropertyChange";
  click.xmlData = applet.text();
  mGateway.sendMessage(click);
  if (isOfPanel && isCancel) sendMessageToUI("ShowGlobalError", "");
}

ProcessMessageOutput ProductsAppBLManager::OnSkimErrorCloseCancel(const std::string& context) {
  const auto* session = findProxy<GlobalSessionProxy>();
  if (session != nullptr && !session->productsContainer->isAnySessionActive()) {
    ErrorDialogCallbackHandler(context, BUTTON_CANCEL);
  }
  return {};
}

ProcessMessageOutput ProductsAppBLManager::ErrorDescriptionLinkClick(const std::string& context) {
  const std::optional<RowSnapshot> row = findRow(context);
  ProductErrorVo error(&mLocalizationManager);
  if (!row || !error.initWithErrorString(row->rowXml) || error.link.target.empty()) return {};
  std::string address = error.link.target;
  if (error.link.linkType == linkParameter::FILE_PATH) {
    StringUtils::Replace(address, "\\", "/");
    address.insert(0, "file:///");
  }
  YELMUtils::ProcessUtils::OpenURL(address);
  return {};
}

ProcessMessageOutput ProductsAppBLManager::ErrorHeaderLinkClick(const std::string& context) {
  mContainerBL->getContainerClient()->launchQWSJumpUrl(context);
  return {};
}

}  // namespace velto::ProductsPanel
