/*
 * Fills a row's XML element with the values from which the user interface draws the row. Each mode
 * class writes its own "mode" name, and the error and progress modes add details from their
 * fields. Nothing is kept between calls, so a changed field shows only once the row's XML is built
 * again. A running removal and a failed one are marked by the same helper.
 */
#include "ui/BaseProdViewMode.h"

#include <unicode/utf8.h>

#include "core/base/ManagerServices.h"
#include "platform/Enumerations.h"
#include "ui/ErrorUtilsClass.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlElement;

namespace {

// The text's name for each `Stage` except NO_TEXT.
constexpr const char* kStageTexts[] = {"Extracting", "Waiting", "Finishing", "Cancelling"};
// The array is indexed by `Stage`, so its order must follow the enum. The assertion catches a
// missing name, but not names in the wrong order.
static_assert(std::size(kStageTexts) == platform::valueCount<ProdProgressMode::Stage> - 1);

void addUninstallActivity(const XmlElement& row) {
  row.add("currUIActivity", "Uninstall");
}

// Removes the first and the last character, which are brackets. In a translation they may be wide
// ones, of several bytes.
std::string withoutBrackets(const std::string& text) {
  // Without this check, `text.size() - 1` would wrap round to a huge index.
  if (text.empty()) return "";
  std::size_t begin = 0, end = text.size() - 1;
  U8_FWD_1(text.data(), begin, text.size());
  while (end > begin && U8_IS_TRAIL(text[end])) --end;
  // "({0}%)" has `begin` 1 and `end` 5, which gives "{0}%". With a single character `begin` lies
  // past `end`, and the result is empty.
  return begin < end ? text.substr(begin, end - begin) : "";
}

void addPercentage(const XmlElement& row, int percent) {
  const std::string number = StringUtils::IntToNativeString(percent);
  std::string text = withoutBrackets(
      managerServices().getLocalizedString("$$$/VORQ/AppsPanel/PercentProg=({0}%)"));
  StringUtils::ReplaceFirst(text, "{0}", number);
  row.add("progressPercentText", text);
  row.add("progress", number);
}

}  // namespace

void ProdInstallMode::AddModeSpecificParameters(const XmlElement& row) const {
  row.add("mode", "install");
}

ProductViewMode ProdInstallMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALL;
}

void ProdInstalledMode::AddModeSpecificParameters(const XmlElement& row) const {
  row.add("mode", "uptodate");
}

ProductViewMode ProdInstalledMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALLED;
}

void ProdUpdateMode::AddModeSpecificParameters(const XmlElement& row) const {
  row.add("mode", "update");
}

ProductViewMode ProdUpdateMode::getCurrentProdViewMode() const {
  return ProductViewMode::UPDATE;
}

void ProdErrorMode::AddModeSpecificParameters(const XmlElement& row) const {
  ErrorUtilsClass::AddErrorVoRelatedXmlNodes(row, &error);
  row.add("mode", "error");
  row.add("customerSupportLink", error.customerSupportLink);
  // A failed removal is recognised by the error's title, not by `currentActivity`.
  if (error.errTitle == "UninstallErrors/uninstallFailed") addUninstallActivity(row);
}

ProductViewMode ProdErrorMode::getCurrentProdViewMode() const {
  return ProductViewMode::ERROR;
}

void ProdProgressMode::AddModeSpecificParameters(const XmlElement& row) const {
  row.add("mode", "progress");
  // 0 is still shown. The initial -1 leaves out both the text and the number.
  if (percent >= 0) addPercentage(row, percent);
  row.add("isCanceledEnabled", isCancelEnabled ? "true" : "false");
  // NO_TEXT is 4, one past the array's last index, so it must not reach the lookup.
  if (stage != NO_TEXT) row.add("progressText", kStageTexts[stage]);
  if (currentActivity == UNINSTALLING) addUninstallActivity(row);
}

ProductViewMode ProdProgressMode::getCurrentProdViewMode() const {
  return ProductViewMode::PROGRESS;
}

void ProdInstallCompleteMode::AddModeSpecificParameters(const XmlElement& row) const {
  row.add("mode", "installationComplete");
}

ProductViewMode ProdInstallCompleteMode::getCurrentProdViewMode() const {
  return ProductViewMode::INSTALL_COMPLETE;
}

}  // namespace velto::ProductsPanel
