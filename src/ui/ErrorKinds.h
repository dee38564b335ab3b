#pragma once

#include <string>

#include "ui/BaseErrorVo.h"

namespace velto::ProductsPanel {

class SingleProductSession;
class SingleUpdateSession;

// The kinds of error. Each fills itself from the `<output/>` document of a failed step, and leaves
// alone what its tables don't name. Sessions are borrowed.

class DownloadErrorVo : public BaseErrorVo {
 public:
  // The proxy server asks for credentials.
  static constexpr char proxyErrCategory[] = "AuthProxyErrCategory";

  explicit DownloadErrorVo(bool showCodeSuffix = true);

  // Clears `errCode` too.
  void resetVO() override;
  void processGdeErrXml(const std::string& errorXml);

  // What the suffix shows; `errCode` is what analytics gets.
  std::string displayCode;
  bool showCodeSuffix;
};

class ExtractionErrorVo : public BaseErrorVo {
 public:
  ExtractionErrorVo();

  void processErrXml(const std::string& errorXml, bool isUpdate);
};

class GenericFatalErrorVo : public BaseErrorVo {
 public:
  GenericFatalErrorVo();

  // `errorKind` is "UpdateInstallErrorType", "UninstallErrorType", or else "GlobalErrorType".
  void initGenericFatalError(const std::string& errorXml, const std::string& errorKind);
};

class InstallationErrorVo : public BaseErrorVo {
 public:
  // The session must not be null: its folder holds the summary that the error links to.
  explicit InstallationErrorVo(SingleProductSession* session);

  void processInstallErrors(const std::string& errorXml, bool isUpdate);
  void processUninstallErrors(const std::string& errorXml);

  // The path, its length or the space there: a retry reads the install location again.
  bool isInstallLocationError = false;
  std::string errorSubCode;
  // The installer's exit code, -1 for none.
  int deCode = -1;
  bool showCodeSuffix = true;
  SingleProductSession* session;
  std::string errorXml;
};

class UpdateInstallErrorVo : public BaseErrorVo {
 public:
  explicit UpdateInstallErrorVo(SingleUpdateSession* updateSession);

  void processInstallErrors(const std::string& errorXml);

  SingleUpdateSession* updateSession;
  std::string errorCode;
};

}  // namespace velto::ProductsPanel
