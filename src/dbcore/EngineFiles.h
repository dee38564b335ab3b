#pragma once

#include <string>

struct sqlite3_vfs;

namespace dbcore {

// Returns the functions with which the SQL engine opens the files of this program's databases. They
// are never deleted. Some databases lie where everybody may put files beside them, and the engine
// trusts what it finds there. So these functions are the system's own, but refuse to open:
//
// - A super-journal, which belongs to a change of several databases. This program changes one at a
//   time, so a journal that names such a file is forged, and the engine would delete that file.
// - A write-ahead log where other users may write: through its shared memory they could crash every
//   process that uses it.
// - Anything but an ordinary file, such as a pipe, which might never answer.
//
// A new journal is always a new file, never one that somebody has put there.
sqlite3_vfs* engineFiles();

// Returns the path of a database file, with all links replaced by what they lead to. Only one kind
// stays: a link in place of the file itself, in a folder of another ordinary user or in one where
// everybody may write. The engine refuses to open such a link.
std::string withoutLinks(const std::string& path);

// Whether other users may change the file, or replace it by another one. Root, this process's own
// user and the members of the file's group don't count. Looks at the owner and the access rights of
// the file and of the folder in which it lies, but not further up. One of the two that is missing
// or can't be examined counts as safe.
bool isOpenToStrangers(const std::string& path);

}  // namespace dbcore
