#pragma once

// Makes a function, class or table visible to the host and to other programs. The shared library
// hides everything else.
#define PANEL_EXPORT __attribute__((visibility("default")))
