#pragma once

#include <string>
#include <vector>

#include "ui/BaseErrorVo.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

// The number of each view.
enum class ProductViewMode {
  INSTALL = 1,
  INSTALLED = 2,
  UPDATE = 3,
  ERROR = 4,
  PROGRESS = 5,
  INSTALL_COMPLETE = 6,
  NEW_VERSION = 7,  // drawn as an update, and always made afresh
  NO_ROW = 11,
};

// How the user interface draws a row. The row owns its view, replaces it when its state changes,
// and writes progress and errors into it.
class BaseProdViewMode {
 public:
  enum Activity { NO_ACTIVITY = 0, UNINSTALLING = 2 };

  BaseProdViewMode() = default;
  BaseProdViewMode(const BaseProdViewMode&) = default;
  BaseProdViewMode& operator=(const BaseProdViewMode&) = default;
  virtual ~BaseProdViewMode() = default;

  // Appends the view's elements to the row's.
  virtual void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const = 0;
  // A row that offers a new version answers UPDATE, never NEW_VERSION.
  virtual ProductViewMode getCurrentProdViewMode() const = 0;

  // Only progress shows it.
  Activity currentActivity = NO_ACTIVITY;
  // The row's last document.
  std::string rowXml;
};

class ProdInstallMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;
};

class ProdInstalledMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;
};

class ProdUpdateMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  std::vector<std::string> updateDescriptions;
  bool needsReboot = false;
};

class ProdErrorMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  bool flag = true;
  BaseErrorVo error;
};

class ProdProgressMode : public BaseProdViewMode {
 public:
  enum Stage : unsigned { EXTRACTING = 0, WAITING = 1, FINISHING = 2, CANCELLING = 3, NO_TEXT = 4 };

  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  // Below 0 none is shown.
  int percent = -1;
  Stage stage = NO_TEXT;
  bool isCancelEnabled = true;
};

class ProdInstallCompleteMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  std::string launchPath;
};

}  // namespace velto::ProductsPanel
