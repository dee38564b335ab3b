#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductUninstallData;
class SingleProductSession;

// Functions that tell the interface layer what to remove. They put it into the session's
// `uninstallData`.

// Fills `uninstallData` for a ZORB product, with all its payloads that are installed. Does nothing
// when the session has no row.
void addUninstallInfo(SingleProductSession& session);
// Fills `uninstallData` for a package that isn't a ZORB product, with one document that names the
// file describing the package. Does nothing when the session has no row.
void addNonZorbUninstallInfo(SingleProductSession& session);

// Adds an installed payload of a product that is to be removed. If its medium isn't known, the
// payload gets a document of its own.
void addProductPayload(ProductUninstallData& data, const std::string& code,
                       const std::string& mediaSignature);

namespace QZMGlobalCommonUtils {

// Adds what is installed of the older versions that the session's product replaces. `found` says
// whether one of them has an update on offer.
void addPrevVersionForUninstallation(SingleProductSession* session, bool& found);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
