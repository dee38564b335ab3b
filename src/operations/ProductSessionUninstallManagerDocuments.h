#pragma once

namespace velto::ProductsPanel {

class SingleProductSession;

// What the removal of a session's product hands to the deployment layer. Both fill the session's
// `uninstallData` anew, and leave it alone when the session has no row.

// For a product that the panel's own installer put there: its payloads, as far as installed.
void addUninstallInfo(SingleProductSession& session);
// For any other package: one document, which leads to the file that describes it.
void addNonZorbUninstallInfo(SingleProductSession& session);

}  // namespace velto::ProductsPanel
