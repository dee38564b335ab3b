#pragma once

namespace velto::ProductsPanel {

struct BlockingInstallVO;

// Whether the update in `request` is refused, because the installed version is too old for it. If
// so, also shows a dialog that says it. The caller goes no further then, as the user's answer
// decides how the session or the "update all" goes on. The caller still owns `request`, and has to
// keep it until the user has answered.
bool blockInstallationIfRequired(BlockingInstallVO* request);

}  // namespace velto::ProductsPanel
