#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
enum class InstallSequence;

// Starts the installs of the other products that the catalogue wants installed together with the
// row's product, as far as they are missing. `sequence` chooses those that get their place in the
// queue before the row's product, or those that get it after. They take over what the user has
// chosen for the session.
void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              InstallSequence sequence);

}  // namespace velto::ProductsPanel
