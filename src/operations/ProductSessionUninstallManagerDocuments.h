#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductUninstallData;
class SingleProductSession;

// What the removal of a session's product hands to the deployment layer. Both fill the session's
// `uninstallData` anew, and leave it alone when the session has no row.

// For a product that the panel's own installer put there: its payloads, as far as installed.
void addUninstallInfo(SingleProductSession& session);
// For any other package: one document, which leads to the file that describes it.
void addNonZorbUninstallInfo(SingleProductSession& session);

// Enters one installed payload of a product that goes. A payload whose media isn't known gets a
// document of its own.
void addProductPayload(ProductUninstallData& data, const std::string& code,
                       const std::string& mediaSignature);

namespace QZMGlobalCommonUtils {

// Adds what is installed of the versions that the session's product replaces to its uninstall.
void addPrevVersionForUninstallation(SingleProductSession* session, bool& found);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
