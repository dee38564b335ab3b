#pragma once

// Every notification name, under the command that answers it. The body, where there is one, is
// what the comment says, and lives until the notification returns.
namespace velto::ProductsPanel::notifications {

// core/workflow/

// clients/

// global/

// catalog/

// sessions/

// ui/

// updates/

// operations/

}  // namespace velto::ProductsPanel::notifications
