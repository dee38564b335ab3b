#pragma once

#include <string>
#include <vector>

#include "ui/BaseErrorVo.h"

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// How the user interface draws a row. The row owns its view, replaces it when its state changes,
// and writes progress and errors into it.
class BaseProdViewMode {
 public:
  enum Activity { NO_ACTIVITY = 0, UNINSTALLING = 2 };

  BaseProdViewMode() = default;
  BaseProdViewMode(const BaseProdViewMode&) = default;
  BaseProdViewMode& operator=(const BaseProdViewMode&) = default;
  virtual ~BaseProdViewMode() = default;

  // Appends the view's elements to the root element, the row's.
  virtual void AddModeSpecificParameters(YELMUtils::XMLParser& row) const = 0;
  // A `ProductViewMode`. A row that offers a new version answers UPDATE, never NEW_VERSION.
  virtual int getCurrentProdViewMode() const = 0;

  // An `Activity`; only progress shows it.
  int currentActivity = NO_ACTIVITY;
  // The row's last document.
  std::string rowXml;
};

class ProdInstallMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;
};

class ProdInstalledMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;
};

class ProdUpdateMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;

  std::vector<std::string> updateDescriptions;
  bool needsReboot = false;
};

class ProdErrorMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;

  bool flag = true;
  BaseErrorVo error;
};

class ProdProgressMode : public BaseProdViewMode {
 public:
  enum Stage : unsigned { EXTRACTING = 0, WAITING = 1, FINISHING = 2, CANCELLING = 3, NO_TEXT = 4 };

  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;

  // Below 0 none is shown.
  int percent = -1;
  // A `Stage`; what is above NO_TEXT shows none either.
  unsigned stage = NO_TEXT;
  bool isCancelEnabled = true;
};

class ProdInstallCompleteMode : public BaseProdViewMode {
 public:
  void AddModeSpecificParameters(YELMUtils::XMLParser& row) const override;
  int getCurrentProdViewMode() const override;

  std::string launchPath;
};

}  // namespace velto::ProductsPanel
