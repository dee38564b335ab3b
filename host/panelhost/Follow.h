#pragma once

#include <string>

#include "host/panelhost/Products.h"

struct Options;

// Waits until what was begun with a product has ended, while it prints the progress and puts the
// panel's questions to the user. Empty, or why that can't be.
std::string follow(host::Desktop& desktop, const Row& start, const Options& options);
