#pragma once

#include <string>
#include <vector>

#include "ui/BaseErrorVo.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

// The ways to draw a row. The user interface gets a name for each, and not the number.
enum class ProductViewMode {
  INSTALL = 1,
  INSTALLED = 2,
  UPDATE = 3,
  ERROR = 4,
  PROGRESS = 5,
  INSTALL_COMPLETE = 6,
  // The row offers a newer version while an older one is installed. It is drawn like UPDATE:
  // `ProductSessionData::setCurrentProdViewMode` makes the same view for both values.
  NEW_VERSION = 7,
  NO_ROW = 11,  // the row isn't shown, and has no view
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

  // Adds to the row's XML element what the user interface needs to draw the row in this way, such
  // as the mode and the percentage.
  virtual void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const = 0;
  // Returns the way in which the row is drawn. That is UPDATE for a new version, too, and never
  // NEW_VERSION.
  virtual ProductViewMode getCurrentProdViewMode() const = 0;

  // UNINSTALLING while the product is being removed. Only `ProdProgressMode` makes use of it.
  Activity currentActivity = NO_ACTIVITY;
  // The last XML document that told the user interface how to draw the row. When the user wants to
  // know more about an error in the row, the panel reads the error from here.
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

  // Has no effect: it is set together with the error, but nothing reads it.
  bool flag = true;
  BaseErrorVo error;
};

class ProdProgressMode : public BaseProdViewMode {
 public:
  // Which text the row shows beside its progress. The user interface gets the text's name, such as
  // "Waiting", and not the number. NO_TEXT stands for none.
  enum Stage : unsigned { EXTRACTING = 0, WAITING = 1, FINISHING = 2, CANCELLING = 3, NO_TEXT = 4 };

  void AddModeSpecificParameters(const YELMUtils::XmlElement& row) const override;
  ProductViewMode getCurrentProdViewMode() const override;

  // How much of the work is done, from 0 to 100. The row shows no percentage when this is below 0.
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
