#pragma once

// Marks what the host and other programs call; everything else stays inside the plug-in.
#define PANEL_EXPORT __attribute__((visibility("default")))
