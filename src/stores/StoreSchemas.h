#pragma once

#include "platform/Export.h"

// SQL statements that make the tables of each store, and bring them from one version to the next.
// The first list leads to version 1. Each list ends with a null, and so does each array of lists.
// Other programs link against these names.

PANEL_EXPORT extern const char* const gCapsSchema_v1[];
PANEL_EXPORT extern const char* const gCapsSchema_v2[];
PANEL_EXPORT extern const char* const gpdbSchema_v1[];
PANEL_EXPORT extern const char* const gPcdSchema_v1[];
PANEL_EXPORT extern const char* const gPcdSchema_v2[];
PANEL_EXPORT extern const char* const gHbSchema_v1[];
PANEL_EXPORT extern const char* const gHbSchema_v2[];
PANEL_EXPORT extern const char* const gmediadbSchema_v1[];
PANEL_EXPORT extern const char* const gmediadbSchema_v2[];
PANEL_EXPORT extern const char* const gmediadbSchema_v3[];

PANEL_EXPORT extern const char* const* const gCapsSchemas[];  // for caps.db
PANEL_EXPORT extern const char* const* const gPdbSchemas[];   // for pdb.db
PANEL_EXPORT extern const char* const* const gPcdSchemas[];   // for pcd.db
PANEL_EXPORT extern const char* const* const gHbSchemas[];    // for cache.db
PANEL_EXPORT extern const char* const* const gMdbSchemas[];   // for Media_db.db
