#pragma once

namespace velto::ProductsPanel {

struct BlockingInstallVO;

// True when an installed older version is too old for this update. The user has then been asked
// with a dialog that names the request, which must live until the answer.
bool blockInstallationIfRequired(BlockingInstallVO* request);

}  // namespace velto::ProductsPanel
