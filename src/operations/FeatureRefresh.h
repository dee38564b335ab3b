#pragma once

namespace velto::ProductsPanel {

// Asks the container which features the server has switched on for the user.
void refreshFESData();

}  // namespace velto::ProductsPanel
