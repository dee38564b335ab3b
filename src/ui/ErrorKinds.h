#pragma once

#include <string>

#include "ui/BaseErrorVo.h"

namespace velto::ProductsPanel {

class SingleProductSession;
class SingleUpdateSession;

// The kinds of errors. Each reads what has failed from an `<output/>` document of the interface
// layer, and finds its texts in a table. Members that the table says nothing about keep their
// values. Sessions are borrowed.

// A download has failed.
class DownloadErrorVo : public BaseErrorVo {
 public:
  // The network proxy asks for the user's credentials.
  static constexpr char proxyErrCategory[] = "AuthProxyErrCategory";

  explicit DownloadErrorVo(bool showCodeSuffix = true);

  // Clears `errCode`, besides all that other errors clear.
  void resetVO() override;
  // Reads the error from the interface layer's `<output/>` document.
  void processGdeErrXml(const std::string& errorXml);

  // The code that the user sees. Usage events have `errCode` instead.
  std::string displayCode;
  bool showCodeSuffix;
};

// A download couldn't be extracted.
class ExtractionErrorVo : public BaseErrorVo {
 public:
  ExtractionErrorVo();

  // Reads the error from the interface layer's `<output/>` document. `isUpdate` chooses the title.
  void processErrXml(const std::string& errorXml, bool isUpdate);
};

// Something else has failed, such as getting administrator rights.
class GenericFatalErrorVo : public BaseErrorVo {
 public:
  GenericFatalErrorVo();

  // Reads the error from the interface layer's `<output/>` document. `errorKind` says what it has
  // stopped: an update ("UpdateInstallErrorType"), a removal ("UninstallErrorType") or anything
  // else ("GlobalErrorType").
  void initGenericFatalError(const std::string& errorXml, const std::string& errorKind);
};

// The installer has failed to install or remove a product.
class InstallationErrorVo : public BaseErrorVo {
 public:
  // The session must not be null: its folder has the summary to which the error links.
  explicit InstallationErrorVo(SingleProductSession* session);

  // Reads the error of an install from the interface layer's `<output/>` document. `isUpdate`
  // chooses the title.
  void processInstallErrors(const std::string& errorXml, bool isUpdate);
  // Reads the error of a removal from the interface layer's `<output/>` document, and sends a usage
  // event about it.
  void processUninstallErrors(const std::string& errorXml);

  // The install folder is to blame: its path, the length of its path, or the space there. Retry
  // uses the folder that the user has chosen last.
  bool isInstallLocationError = false;
  std::string errorSubCode;
  // The installer's exit code. -1 when there is none.
  int deCode = -1;
  bool showCodeSuffix = true;
  SingleProductSession* session;
  std::string errorXml;
};

// An update of an installed product couldn't be installed.
class UpdateInstallErrorVo : public BaseErrorVo {
 public:
  explicit UpdateInstallErrorVo(SingleUpdateSession* updateSession);

  // Reads the error from the interface layer's `<output/>` document.
  void processInstallErrors(const std::string& errorXml);

  SingleUpdateSession* updateSession;
  std::string errorCode;
};

}  // namespace velto::ProductsPanel
