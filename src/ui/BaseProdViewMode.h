#pragma once

#include <string>
#include <vector>

#include "ui/BaseErrorVo.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

// The ways to draw a row.
enum class ProductViewMode {
  INSTALL = 1,
  INSTALLED = 2,
  UPDATE = 3,
  ERROR = 4,
  PROGRESS = 5,
  INSTALL_COMPLETE = 6,
  NEW_VERSION = 7,  // a newer version of an installed product; drawn like UPDATE
  NO_ROW = 11,      // the row isn't shown
};

// How a row is drawn at the moment, with the progress or the error that it shows. The row owns its
// view, and replaces it to be drawn in another way.
class BaseProdViewMode {
 public:
  enum Activity { NO_ACTIVITY = 0, UNINSTALLING = 2 };

  BaseProdViewMode() = default;
  BaseProdViewMode(const BaseProdViewMode&) = default;
  BaseProdViewMode& operator=(const BaseProdViewMode&) = default;
  virtual ~BaseProdViewMode() = default;

  // Appends what this view shows to the row's element.
  virtual void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const = 0;
  // Returns how the row is drawn. The view for a new version returns UPDATE, never NEW_VERSION.
  virtual ProductViewMode getCurrentProdViewMode() const = 0;

  // Whether the product is being removed. Only a row with progress shows that.
  Activity currentActivity = NO_ACTIVITY;
  // The latest XML document that tells the user interface how to draw the row.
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

  // Nothing reads this.
  bool flag = true;
  BaseErrorVo error;
};

class ProdProgressMode : public BaseProdViewMode {
 public:
  // What the row says while it shows no percentage.
  enum Stage : unsigned { EXTRACTING = 0, WAITING = 1, FINISHING = 2, CANCELLING = 3, NO_TEXT = 4 };

  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  // How much of the work is done. Below 0 the row shows no percentage.
  int percent = -1;
  Stage stage = NO_TEXT;
  bool isCancelEnabled = true;
};

class ProdInstallCompleteMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  // The path by which the installed application is launched. Nothing reads it.
  std::string launchPath;
};

}  // namespace velto::ProductsPanel
