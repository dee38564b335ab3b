#pragma once

#include <string>

struct Options;

namespace host {
class Desktop;
}

// Each does with a product what its name says, as a user would in the panel: it clicks in the
// product's row, answers the dialogs, and prints the progress. Empty, or why it failed.
std::string install(host::Desktop& desktop, const Options& options);
std::string update(host::Desktop& desktop, const Options& options);
std::string updateAll(host::Desktop& desktop, const Options& options);
std::string uninstall(host::Desktop& desktop, const Options& options);
std::string launch(host::Desktop& desktop, const Options& options);
