#pragma once

namespace velto::ProductsPanel {

// Asks the container which features the server has switched on or off for the user, and stores the
// answer in `GlobalDataProxy`. Without an answer, nothing changes.
void refreshFESData();

}  // namespace velto::ProductsPanel
