#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
enum class InstallSequence;

// Starts the installs of other products that the catalogue wants installed together with the row's
// product, unless they are installed already. `sequence` chooses which of them: those that come
// before the row's product in the queue, or those that come after it. They take over the user's
// choices about older versions from `session`. Without a session, nothing is installed.
void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              InstallSequence sequence);

}  // namespace velto::ProductsPanel
