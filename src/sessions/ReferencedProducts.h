#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
enum class InstallSequence;

// Starts the installs of other products that the row's product refers to. `sequence` chooses those
// that belong before its own install, or those after it. They get the session's options.
void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              InstallSequence sequence);

}  // namespace velto::ProductsPanel
