#pragma once

#include <string>

#include "ui/BaseErrorVo.h"

namespace velto::ProductsPanel {

class SingleProductSession;
class SingleUpdateSession;

// The kinds of errors. Each reads what has failed from an `<output/>` document of the interface
// layer, and finds its texts in a table. Members that the table says nothing about keep their
// values. Sessions are borrowed.

// The error for a failed download of a product, of an update or of the panel's own data.
class DownloadErrorVo : public BaseErrorVo {
 public:
  // A value of `errCategory`: the network proxy asks for the user's name and password.
  static constexpr char proxyErrCategory[] = "AuthProxyErrCategory";

  explicit DownloadErrorVo(bool showCodeSuffix = true);

  // Clears the title and the description as `BaseErrorVo::resetVO` does, and also `errCode`. The
  // panel doesn't call this.
  void resetVO() override;
  // Reads the error from the interface layer's `<output/>` document. If `errorXml` isn't XML, only
  // `errCategory` is set, and the error has no texts.
  void processGdeErrXml(const std::string& errorXml);

  // The code that the user sees in the description. Usage events have `errCode` instead.
  std::string displayCode;
  // Whether the description ends with `displayCode`, in parentheses.
  bool showCodeSuffix;
};

// The error for a download that couldn't be extracted.
class ExtractionErrorVo : public BaseErrorVo {
 public:
  ExtractionErrorVo();

  // Reads the error from the interface layer's `<output/>` document. `isUpdate` decides whether the
  // title speaks of a failed update or of a failed install. If `errorXml` isn't XML, the error has
  // no texts.
  void processErrXml(const std::string& errorXml, bool isUpdate);
};

// The error for a failure that has no kind of its own, such as missing administrator rights. In
// spite of the name, `errCategory` often lets the user try again.
class GenericFatalErrorVo : public BaseErrorVo {
 public:
  GenericFatalErrorVo();

  // Reads the error from the interface layer's `<output/>` document, and sets a general title.
  // `errorKind` only matters when administrator rights are missing: there are texts for an update
  // ("UpdateInstallErrorType"), for a removal ("UninstallErrorType") and for anything else
  // ("GlobalErrorType").
  void initGenericFatalError(const std::string& errorXml, const std::string& errorKind);
};

// The error for a product that the interface layer's installer couldn't install or remove. Errors
// of "Setup" don't use this class.
class InstallationErrorVo : public BaseErrorVo {
 public:
  // Makes an error without texts: `processInstallErrors` or `processUninstallErrors` sets them.
  // Borrows the session whose install or removal has failed; it must not be null.
  explicit InstallationErrorVo(SingleProductSession* session);

  // Reads the error of an install from the interface layer's `<output/>` document. `isUpdate`
  // decides whether the title speaks of a failed update or of a failed install.
  void processInstallErrors(const std::string& errorXml, bool isUpdate);
  // Reads the error of a removal from the interface layer's `<output/>` document, and sends a usage
  // event about it.
  void processUninstallErrors(const std::string& errorXml);

  // Whether the install has failed because of its folder: the path is wrong or too long, or the
  // disk is full. Retry then uses the folder that the user has chosen last.
  bool isInstallLocationError = false;
  // Further codes that the installer has reported, for usage events.
  std::string errorSubCode;
  // The installer's exit code. -1 when there is none.
  int deCode = -1;
  // Whether the description of a failed install ends with the exit code, in parentheses. The panel
  // never changes this. The code is left out nevertheless when there is none, or when processes are
  // in the way.
  bool showCodeSuffix = true;
  SingleProductSession* session;
  // The document that the error was read from. Nothing reads it.
  std::string errorXml;
};

// The error for an update that couldn't be installed.
class UpdateInstallErrorVo : public BaseErrorVo {
 public:
  // Makes an error without texts: `processInstallErrors` sets them. Borrows the session whose
  // update has failed; it must not be null.
  explicit UpdateInstallErrorVo(SingleUpdateSession* updateSession);

  // Reads the error from the interface layer's `<output/>` document.
  void processInstallErrors(const std::string& errorXml);

  SingleUpdateSession* updateSession;
  std::string errorCode;
};

}  // namespace velto::ProductsPanel
