#pragma once

namespace velto::ProductsPanel {

struct BlockingInstallVO;

// Whether an installed version of the product is too old for the update in `request`. If so, also
// shows a dialog that says it. The dialog uses `request`, which must not be deleted before the user
// answers.
bool blockInstallationIfRequired(BlockingInstallVO* request);

}  // namespace velto::ProductsPanel
