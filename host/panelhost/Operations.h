#pragma once

#include <string>

struct Options;

namespace host {
class Desktop;
}

// Commands that do with a product what a user would do in the panel: they click in the product's
// row, have the panel's questions answered, and print the progress.

// Installs the product that the options name. Returns why that failed, or an empty text.
std::string install(host::Desktop& desktop, const Options& options);
// Updates the product that the options name. Returns why that failed, or an empty text, also when
// there was no update.
std::string update(host::Desktop& desktop, const Options& options);
// Updates all products that have an update. Returns what failed, a line for each product.
std::string updateAll(host::Desktop& desktop, const Options& options);
// Removes the product that the options name. Returns why that failed, or an empty text, also when
// it wasn't installed.
std::string uninstall(host::Desktop& desktop, const Options& options);
// Starts the application of the product that the options name. Returns why that failed, or an empty
// text.
std::string launch(host::Desktop& desktop, const Options& options);
