#pragma once

#include <stdbool.h>

#include "platform/Export.h"

// The installer's stores for other programs, also those in plain C. They load the plug-in and look
// the functions up by name: `mdb` for the media database, `pdb` for the payloads, `pcd` and `caps`.
//
// Functions answer a number of StoreResult.h, 0 for success and 8 when there is nothing to find.
// All arguments are required, unless their function says otherwise.
//
// A session is one connection to one store, for one thread at a time. The first change that works
// opens a transaction, which lasts until the session is committed, rolled back or closed; the close
// commits.
//
// Other programs may use the store as well. During the transaction they can read, but wait with
// changes, and get 14 after two seconds. What was read before the transaction may have changed
// since. A commit gives 14 while somebody reads for that long, and can be tried again; a close that
// gives 14 has lost the changes.
//
// What a killed program had half written is undone when somebody who may write the store opens it
// again. Until then everybody else gets 11.
//
// Texts are UTF-8. Texts, lists and records that are handed out belong to the session and are valid
// until it is closed. A list ends with a null. A list of pairs holds them one after the other.
typedef struct StoreSession StoreSession;
