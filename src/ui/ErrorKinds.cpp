/*
 * Sets the starting state of the error objects: each constructor passes the key for its kind of
 * error to the base class, and a download error begins as recoverable until a document is read
 * into it.
 */
#include "ui/ErrorKinds.h"

namespace velto::ProductsPanel {

DownloadErrorVo::DownloadErrorVo(bool showCodeSuffix)
    : BaseErrorVo("Common/DownloadErrorLink"), showCodeSuffix(showCodeSuffix) {
  errCategory = errRecoverableCategory;
}

void DownloadErrorVo::resetVO() {
  BaseErrorVo::resetVO();
  errCode.clear();
}

ExtractionErrorVo::ExtractionErrorVo() : BaseErrorVo("Common/ExtractErrorLink") {}

GenericFatalErrorVo::GenericFatalErrorVo(SingleProductSession*)
    : BaseErrorVo("Common/GenericFatalErrorLink") {}

InstallationErrorVo::InstallationErrorVo(SingleProductSession* session)
    : BaseErrorVo("Common/InstallErrorLink"), session(session) {}

UpdateInstallErrorVo::UpdateInstallErrorVo(SingleUpdateSession* updateSession)
    : BaseErrorVo("Common/UpdateErrorLink"), updateSession(updateSession) {}

}  // namespace velto::ProductsPanel
