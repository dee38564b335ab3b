#pragma once

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;

// Starts the installs of the products that the row's product refers to, with the session's options:
// those of sequence 0 before the session is queued, those of sequence 1 after it.
void HandleReferenceAppsIfAny(const SingleProductSession* session, const ProductSessionData* row,
                              int sequence);

}  // namespace velto::ProductsPanel
