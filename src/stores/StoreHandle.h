#pragma once

#include <stdbool.h>

#include "platform/Export.h"

// The stores of the ZORB installer, for other programs, also those in plain C. They load the
// plug-in and look the functions up by name: `mdb` for the media database, `pdb` for the payloads,
// `pcd` for domain data, and `caps`.
//
// Functions return a number of StoreResult.h: 0 for success, and NOT_FOUND (8) when there is
// nothing to find. All arguments are required, unless the function's comment says otherwise.
//
// A database session is one connection to one store, for one thread at a time. The first change
// that works opens a transaction, which lasts until the session is committed, rolled back or
// closed; the close commits.
//
// Other programs may use the store as well. During the transaction they can read, but have to wait
// with changes, and get BUSY (14) after two seconds. What was read before the transaction may have
// changed since. A commit returns BUSY when somebody reads for that long, and can be tried again.
// When a close returns BUSY, the changes are lost.
//
// If a program was killed while it wrote, its unfinished change is undone when somebody who may
// write the store opens it again. Until then everybody else gets ACCESS_DENIED (11).
//
// Texts are UTF-8. Texts, lists and records that are handed out belong to the session and are valid
// until it is closed. A list ends with a null. A list of pairs has two entries for each pair.

// A database session: the open connection to one of the installer's stores.
typedef struct StoreSession StoreSession;
