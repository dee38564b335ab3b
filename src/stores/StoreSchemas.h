#pragma once

#include "platform/Export.h"

// SQL statements that make the tables of each store, and bring them from one version to the next.
// The first list leads to version 1. Each list ends with a null, and so does each array of lists.
// Other programs link against these names.

// The SQL statements that make the tables of caps.db. A null ends the list.
PANEL_EXPORT extern const char* const gCapsSchema_v1[];
// The SQL statements that bring the tables of caps.db from version 1 to 2, and store the new
// version in the file. A null ends the list.
PANEL_EXPORT extern const char* const gCapsSchema_v2[];
// The SQL statements that make the tables of pdb.db. A null ends the list.
PANEL_EXPORT extern const char* const gpdbSchema_v1[];
// The SQL statements that make the tables of pcd.db. A null ends the list.
PANEL_EXPORT extern const char* const gPcdSchema_v1[];
// The SQL statements that bring the tables of pcd.db from version 1 to 2. There are none, as both
// have the same tables: the list has only the null at its end, and the file keeps the version 1.
PANEL_EXPORT extern const char* const gPcdSchema_v2[];
// The SQL statements that make the tables of cache.db, which are only two of those in pcd.db. A
// null ends the list.
PANEL_EXPORT extern const char* const gHbSchema_v1[];
// The SQL statements that bring the tables of cache.db from version 1 to 2. There are none, as both
// have the same tables: the list has only the null at its end, and the file keeps the version 1.
PANEL_EXPORT extern const char* const gHbSchema_v2[];
// The SQL statements that make the tables of the local media database (Media_db.db). A null ends
// the list.
PANEL_EXPORT extern const char* const gmediadbSchema_v1[];
// The SQL statements that bring the tables of the local media database (Media_db.db) from version 1
// to 2, and store the new version in the file. A null ends the list.
PANEL_EXPORT extern const char* const gmediadbSchema_v2[];
// The SQL statements that bring the tables of the local media database (Media_db.db) from version 2
// to 3, and store the new version in the file. A null ends the list.
PANEL_EXPORT extern const char* const gmediadbSchema_v3[];

// The SQL statements for the tables of caps.db, as an array of lists: the first makes version 1 of
// the tables, the second brings them to version 2, and so on. A null ends each list and the array.
PANEL_EXPORT extern const char* const* const gCapsSchemas[];
// The SQL statements for the tables of pdb.db, as an array of lists: the first makes version 1 of
// the tables, the second brings them to version 2, and so on. A null ends each list and the array.
PANEL_EXPORT extern const char* const* const gPdbSchemas[];
// The SQL statements for the tables of pcd.db, as an array of lists: the first makes version 1 of
// the tables, the second brings them to version 2, and so on. A null ends each list and the array.
PANEL_EXPORT extern const char* const* const gPcdSchemas[];
// The SQL statements for the tables of cache.db, as an array of lists: the first makes version 1 of
// the tables, the second brings them to version 2, and so on. A null ends each list and the array.
PANEL_EXPORT extern const char* const* const gHbSchemas[];
// The SQL statements for the tables of the local media database (Media_db.db), in which this
// machine keeps what install media say about products. They are an array of lists: the first makes
// version 1 of the tables, the second brings them to version 2, and so on. A null ends each list
// and the array.
PANEL_EXPORT extern const char* const* const gMdbSchemas[];
