#pragma once

#include <string>

#include "host/panelhost/Products.h"

struct Options;

// Waits until the work on a product has ended. Prints the progress meanwhile, and has the user
// answer the panel's questions. `start` is the product's row as it was before the click. Returns
// why the questions can't be answered, or an empty text.
std::string follow(host::Desktop& desktop, const Row& start, const Options& options);
