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

// The numbers of well-known folders, for `capsiGetFolder`. STORE_ROOT is the one in which all
// stores have their folders.
namespace capsiKnownForder {
enum { APPLICATIONS = 0, STORE_ROOT = 1, UTILITIES = 2 };
}

// Tells the folder in which all stores have their folders. Returns false when the machine has no
// place for it.
bool capsiDbPath(std::string& out);
// Returns the path of a well-known folder, by its number in `capsiKnownForder`. Empty for any other
// number.
std::string capsiGetFolder(int knownFolder);

// --- Paths ---

// Whether there is anything at the path, even a link that leads nowhere.
bool capsiPathExists(const std::string& path);
// Whether there is an ordinary file at the path. A link to one doesn't count.
bool capsiFileExists(const std::string& path);
// Whether there is a folder at the path, or a link to one.
bool capsiDirectoryExists(const std::string& path);
// Returns when the file was last changed, in seconds since 1970. For a link, that is the time of
// the link itself. 0 when nothing is there.
unsigned capsiGetFileModTime(const std::string& path);

// Tells the path without its last component, as `dirname` does. Always returns true.
bool capsiPathParent(const std::string& path, std::string& out);
// Tells the last component of the path, as `basename` does. Always returns true.
bool capsiPathBasename(const std::string& path, std::string& out);
// Joins two paths with one "/" between them. Returns false, and leaves `out` alone, when they have
// more than 1024 bytes together.
bool capsiPathAppend(const std::string& first, const std::string& second, std::string& out);
// Removes the last component from both paths as long as it is the same in both: "/a/x/y" and
// "/b/x/y" become "/a" and "/b". Ends earlier when `a` has become equal to `stop`. Two equal paths
// both become "/". Always returns true.
bool EliminateMatchingPathComponentsFromEnd(std::string& a, std::string& b,
                                            const std::string& stop);

// --- Folders and access rights ---

// Makes one folder, which only root may. Returns a `StoreResult`: for root it is OK when the folder
// exists already, and for everybody else always ACCESS_DENIED.
int capsiCreateDirectory(const std::string& path);
// Makes the folder and the missing ones above it, which only root may. Returns a `StoreResult`,
// which is OK for everybody when the folder exists already. The panel doesn't call this.
int capsiCreatePath(const std::string& path);
// Makes the folder of a store and the missing ones above it, which only root may. Everybody can
// read the store in it, and with `isShared` also write it. Returns a `StoreResult`, which is OK for
// everybody when the folder exists already: then its access rights stay as they are.
int capsiCreateDbFolder(const std::string& path, bool isShared);
// Makes an empty file for a store, unless something is at the path. Everybody can read it, and with
// `isShared` also write it. A failure isn't reported, as opening the store will fail then.
void capsiCreateDbFile(const std::string& path, bool isShared);
// Gives the store's folder and file their usual access rights again: everybody can read the store,
// and with `isShared` also write it. Changes them only for root, and only in folders of root's own.
// Always returns the `StoreResult` OK.
int capsiSetDbAccess(const std::string& folder, const std::string& fileName, bool isShared);

// --- Content and copies ---

// Opens a file for reading. The caller closes it. Null when that fails. The panel doesn't call
// this.
FILE* openFile(const std::string& path);
// Reads the bytes of a file. Returns false when that fails. The panel doesn't call this.
bool capsiLoadFileContents(const std::string& path, std::vector<unsigned char>& out);
// Reads the bytes of a file. Returns false when that fails.
bool capsiLoadFileContent(const std::string& path, std::vector<char>& out);

// Copies what is committed in a database, even while that is in use. The copy gets its path only
// when it is complete. Returns false when that fails.
bool capsiCopyDatabaseFile(const std::string& source, const std::string& destination);
// Copies a file. Returns 0 for success, 1 for a failure, or 2 when `progress` has ended the copy.
// `progress` is called with the percentage that is done, and returns 0 to go on. It mustn't be
// null.
//
// The copy gets its path only when it is complete and on the disk. Before that, `isUsable` is
// called with the temporary path of the copy, unless it is null; when it returns false, the copying
// fails. Copying also fails when something is at the path already, as that may be a store in use.
int capsiCopyFileWithProgress(const std::string& source, const std::string& destination,
                              int (*progress)(double percent),
                              bool (*isUsable)(const std::string& copy) = nullptr);

// Appends the paths of all files in the folder and below it. Links are listed, not followed. The
// last argument has no effect. Always returns true.
bool capsiFolderGetFiles(const std::string& folder, std::vector<std::string>& out, bool = false);

// --- Texts that find a file again after it was moved (platform/AliasRecord.h) ---

// Makes a text that finds the file or folder again after it was moved:
// `pdbiGetAliasDataStringToPath` reads it. Returns false when the file or folder doesn't exist.
bool pdbiGetAliasDataForFile(const std::string& path, std::string& out);
// Finds out where a file or folder is now, from the text that `pdbiGetAliasDataForFile` has made
// for it. If it no longer exists, anything else at its old path counts as well. Returns false when
// there is nothing.
bool pdbiGetAliasDataStringToPath(const std::string& base64Text, std::string& out);

}  // namespace velto::ProductsPanel

namespace QUB {
using StringUtils::Base64Decode;
using StringUtils::Base64Encode;
}  // namespace QUB
