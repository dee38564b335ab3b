#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductUninstallData;
class SingleProductSession;

// Functions that collect what the interface layer has to remove. They put it into the session's
// `uninstallData`.

// Replaces the content of the session's `uninstallData` by the documents that remove a ZORB
// product, with all its payloads that are installed. Does nothing when the session has no row.
void addUninstallInfo(SingleProductSession& session);
// Replaces the content of the session's `uninstallData` by the document that removes a product that
// was installed without the ZORB installer. The document names the file that describes the package.
// Does nothing when the session has no row.
void addNonZorbUninstallInfo(SingleProductSession& session);

// Adds a payload to `data`, which lists what a removal takes away. `code` is the payload's
// installer code, and `mediaSignature` the code of the medium that it came from: the installer
// removes the payloads of one medium together. If `mediaSignature` is empty, it removes this
// payload by itself. Doesn't check whether the payload is installed. When all are added, call
// `generateUninstallXMLs`: the installer only gets documents.
void addProductPayload(ProductUninstallData& data, const std::string& code,
                       const std::string& mediaSignature);

namespace QZMGlobalCommonUtils {

// Adds the installed payloads of all older versions that the session's product replaces to the
// session's `uninstallData`. Cancels failed updates of these versions. Sets `found` to true if the
// panel offers an update for one of them, otherwise to false. The panel doesn't call this.
void addPrevVersionForUninstallation(SingleProductSession* session, bool& found);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
