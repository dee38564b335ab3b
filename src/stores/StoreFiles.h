#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "stores/StoreResult.h"
#include "yelmutils/Base64.h"

// Functions that find the installer's stores, and handle their files and folders. Paths are UTF-8
// texts with "/" as separator. Nothing here logs or throws. An `int` that is returned is a
// StoreResult, unless the function's comment says otherwise.

namespace velto::ProductsPanel {

// How long an open store waits for the locks of other programs.
inline constexpr int kStoreBusyTimeoutMs = 2000;

// --- Well-known folders ---

namespace capsiKnownForder {
enum { APPLICATIONS = 0, STORE_ROOT = 1, UTILITIES = 2 };
}

// Tells the folder that holds the folders of all stores. Returns false when the machine has no
// place for it.
bool capsiDbPath(std::string& out);
// Returns the path of a folder from `capsiKnownForder`. Empty for any other number.
std::string capsiGetFolder(int knownFolder);

// --- Paths ---

// Whether there is anything at the path, also a link that leads nowhere.
bool capsiPathExists(const std::string& path);
// Whether there is an ordinary file at the path. A link to one doesn't count.
bool capsiFileExists(const std::string& path);
// Whether there is a folder at the path, or a link to one.
bool capsiDirectoryExists(const std::string& path);
// Returns when the file was last changed, in seconds since 1970. 0 when nothing is there.
unsigned capsiGetFileModTime(const std::string& path);

// Tells the path without its last component, as `dirname` does. Always true.
bool capsiPathParent(const std::string& path, std::string& out);
// Tells the last component of the path, as `basename` does. Always true.
bool capsiPathBasename(const std::string& path, std::string& out);
// Joins two paths with one "/" between them. Returns false, and leaves `out` alone, when they have
// more than 1024 bytes.
bool capsiPathAppend(const std::string& first, const std::string& second, std::string& out);
// Removes the last component of both paths as long as it is the same in both, and `a` isn't `stop`
// yet. Two equal paths become "/". Always true.
bool EliminateMatchingPathComponentsFromEnd(std::string& a, std::string& b,
                                            const std::string& stop);

// --- Folders and access rights ---

// Makes one folder. Only root may: everybody else gets ACCESS_DENIED, even when the folder exists.
int capsiCreateDirectory(const std::string& path);
// Makes the folder and the missing ones above it, which only root may. When the folder exists
// already, returns OK to everybody.
int capsiCreatePath(const std::string& path);
// Makes the folder of a store and the missing ones above it, which only root may. Everybody may
// read the store in it, and write it too when `isShared`. When the folder exists already, returns
// OK to everybody.
int capsiCreateDbFolder(const std::string& path, bool isShared);
// Makes an empty file for a store, unless something is there. A failure isn't reported, as opening
// the store will fail then.
void capsiCreateDbFile(const std::string& path, bool isShared);
// Gives the store's folder and file their usual access rights again: everybody may read the store,
// and write it too when `isShared`. Only root can do so, and only in folders of root's own. Always
// returns OK.
int capsiSetDbAccess(const std::string& folder, const std::string& fileName, bool isShared);

// --- Content and copies ---

// Opens a file for reading. The caller closes it. Null when that fails.
FILE* openFile(const std::string& path);
bool capsiLoadFileContents(const std::string& path, std::vector<unsigned char>& out);
bool capsiLoadFileContent(const std::string& path, std::vector<char>& out);

// Copies the committed content of a database, even while that is in use. The copy gets its path
// only when it is whole.
bool capsiCopyDatabaseFile(const std::string& source, const std::string& destination);
// Copies a file. Returns 0 for success, 1 for a failure, or 2 when `progress` has ended the copy.
// That is called with the percentage done, and returns 0 to go on.
//
// The copy gets its path only when it is whole and on the disk, and when `isUsable` returns true
// for it. It fails when something is at the path by then, which may be a store in use.
int capsiCopyFileWithProgress(const std::string& source, const std::string& destination,
                              int (*progress)(double percent),
                              bool (*isUsable)(const std::string& copy) = nullptr);

// Appends the paths of all files below the folder. Links are listed, not followed. The last
// argument has no effect. Always true.
bool capsiFolderGetFiles(const std::string& folder, std::vector<std::string>& out, bool = false);

// --- Texts that find a file again after it was moved (platform/AliasRecord.h) ---

// Makes a text that finds the file or folder again after it was moved. Returns false when nothing
// is at the path.
bool pdbiGetAliasDataForFile(const std::string& path, std::string& out);
// Finds the file or folder again for which `pdbiGetAliasDataForFile` has made the text, and tells
// its path. Returns false when it can't be found.
bool pdbiGetAliasDataStringToPath(const std::string& base64Text, std::string& out);

}  // namespace velto::ProductsPanel

namespace QUB {
using StringUtils::Base64Decode;
using StringUtils::Base64Encode;
}  // namespace QUB
