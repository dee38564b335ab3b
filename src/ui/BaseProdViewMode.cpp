#include "ui/BaseProdViewMode.h"

#include <unicode/utf8.h>

#include "core/base/ManagerServices.h"
#include "ui/ErrorUtilsClass.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

// By `Stage`.
constexpr const char* kStageTexts[] = {"Extracting", "Waiting", "Finishing", "Cancelling"};

void add(XMLParser& row, const char* name, const std::string& value) {
  row.addChildToNode(name, value, YELMUtils::XmlNode(row).handle());
}

void addUninstallActivity(XMLParser& row) {
  add(row, "currUIActivity", "Uninstall");
}

// A translation may have wide ones.
std::string withoutBrackets(const std::string& text) {
  if (text.empty()) return "";
  std::size_t begin = 0, end = text.size() - 1;
  U8_FWD_1(text.data(), begin, text.size());
  while (end > begin && U8_IS_TRAIL(text[end])) --end;
  return begin < end ? text.substr(begin, end - begin) : "";
}

void addPercentage(XMLParser& row, int percent) {
  const std::string number = StringUtils::IntToNativeString(percent);
  std::string text = withoutBrackets(
      managerServices().getLocalizedString("$$$/VORQ/AppsPanel/PercentProg=({0}%)"));
  StringUtils::ReplaceFirst(text, "{0}", number);
  add(row, "progressPercentText", text);
  add(row, "progress", number);
}

}  // namespace

void ProdInstallMode::AddModeSpecificParameters(XMLParser& row) const {
  add(row, "mode", "install");
}

ProductViewMode ProdInstallMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALL;
}

void ProdInstalledMode::AddModeSpecificParameters(XMLParser& row) const {
  add(row, "mode", "uptodate");
}

ProductViewMode ProdInstalledMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALLED;
}

void ProdUpdateMode::AddModeSpecificParameters(XMLParser& row) const {
  add(row, "mode", "update");
}

ProductViewMode ProdUpdateMode::getCurrentProdViewMode() const {
  return ProductViewMode::UPDATE;
}

void ProdErrorMode::AddModeSpecificParameters(XMLParser& row) const {
  ErrorUtilsClass::AddErrorVoRelatedXmlNodes(row, &error);
  add(row, "mode", "error");
  add(row, "customerSupportLink", error.customerSupportLink);
  if (error.errTitle == "UninstallErrors/uninstallFailed") addUninstallActivity(row);
}

ProductViewMode ProdErrorMode::getCurrentProdViewMode() const {
  return ProductViewMode::ERROR;
}

void ProdProgressMode::AddModeSpecificParameters(XMLParser& row) const {
  add(row, "mode", "progress");
  if (percent >= 0) addPercentage(row, percent);
  add(row, "isCanceledEnabled", isCancelEnabled ? "true" : "false");
  if (stage != NO_TEXT) add(row, "progressText", kStageTexts[stage]);
  if (currentActivity == UNINSTALLING) addUninstallActivity(row);
}

ProductViewMode ProdProgressMode::getCurrentProdViewMode() const {
  return ProductViewMode::PROGRESS;
}

void ProdInstallCompleteMode::AddModeSpecificParameters(XMLParser& row) const {
  add(row, "mode", "installationComplete");
}

ProductViewMode ProdInstallCompleteMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALL_COMPLETE;
}

}  // namespace velto::ProductsPanel
