#pragma once

namespace velto::ProductsPanel {

// Fetches the server's feature flags from the container.
void refreshFESData();

}  // namespace velto::ProductsPanel
