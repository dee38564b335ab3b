#pragma once

#include <string>

struct sqlite3_vfs;

namespace dbcore {

// How the SQL engine opens the files of this program's databases. Some lie where everybody may put
// files beside them, and the engine trusts what it finds there. So this is the system's own way,
// but for what the engine is told that it can't open:
//
// - A journal above others. We change one database at a time, so whatever names one is forged, and
//   the engine would delete the named file.
// - A write-ahead log where strangers may write: its shared memory lets them crash all who use it.
// - What is no ordinary file, such as a pipe, which would never answer.
//
// And a new journal is always a new file.
sqlite3_vfs* engineFiles();

// Where the path leads. A link in a folder where strangers may put one isn't followed.
std::string withoutLinks(const std::string& path);

// Whether somebody besides root and this process's user may change the file, or put another one in
// its place. Members of a group trust each other.
bool isOpenToStrangers(const std::string& path);

}  // namespace dbcore
