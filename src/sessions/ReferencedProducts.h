#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
enum class InstallSequence;

// Starts the installs of the products that the row's product refers to, with the session's options.
void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              InstallSequence sequence);

}  // namespace velto::ProductsPanel
