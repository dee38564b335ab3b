#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "stores/StoreResult.h"
#include "yelmutils/Base64.h"

// Where the installer's stores lie, and what is done with their files and folders. Paths are UTF-8
// texts with "/" as separator. Nothing here logs or throws; an `int` is one of StoreResult.h.
namespace velto::ProductsPanel {

// How long whoever opens a store waits for other programs' locks.
inline constexpr int kStoreBusyTimeoutMs = 2000;

// --- Well-known folders ---

namespace capsiKnownForder {
enum { APPLICATIONS = 0, STORE_ROOT = 1, UTILITIES = 2 };
}

// The folder that holds the folders of all stores. False when the machine has no place for it.
bool capsiDbPath(std::string& out);
// Empty for an unknown number.
std::string capsiGetFolder(int knownFolder);

// --- Paths ---

// A link counts as itself, so it is no file.
bool capsiPathExists(const std::string& path);
bool capsiFileExists(const std::string& path);
bool capsiDirectoryExists(const std::string& path);
// In seconds since 1970, 0 when nothing is there.
unsigned capsiGetFileModTime(const std::string& path);

// As `dirname` and `basename` give them.
bool capsiPathParent(const std::string& path, std::string& out);
bool capsiPathBasename(const std::string& path, std::string& out);
// Joins the parts with one "/". False, and `out` unchanged, for more than 1024 bytes.
bool capsiPathAppend(const std::string& first, const std::string& second, std::string& out);
// Takes off the last components as long as the paths have them in common, down to `stop`.
bool EliminateMatchingPathComponentsFromEnd(std::string& a, std::string& b,
                                            const std::string& stop);

// --- Folders and access rights ---

// Only root makes folders here; everybody else gets ACCESS_DENIED, even where there is one.
int capsiCreateDirectory(const std::string& path);
// Makes the missing folders above it too. A folder that exists is fine for everybody.
int capsiCreatePath(const std::string& path);
// Likewise, but everybody may read the store in it, or write it too.
int capsiCreateDbFolder(const std::string& path, bool isShared);
// Makes an empty store unless something is there. What fails will fail again when it is opened.
void capsiCreateDbFile(const std::string& path, bool isShared);
// Gives both those rights again, as root where all is root's. What fails is ignored.
int capsiSetDbAccess(const std::string& folder, const std::string& fileName, bool isShared);

// --- Content and copies ---

// The caller closes it.
FILE* openFile(const std::string& path);
bool capsiLoadFileContents(const std::string& path, std::vector<unsigned char>& out);
bool capsiLoadFileContent(const std::string& path, std::vector<char>& out);

// Copies what is committed, also while the store is in use. The copy appears when it is whole.
bool capsiCopyDatabaseFile(const std::string& source, const std::string& destination);
// 0, 1 after a failure, or 2 when `progress` answered other than 0 to a percentage. The copy
// appears when it is whole, on the disk, and found usable. It fails where something stands by then:
// that may be a store in use.
int capsiCopyFileWithProgress(const std::string& source, const std::string& destination,
                              int (*progress)(double percent),
                              bool (*isUsable)(const std::string& copy) = nullptr);

// Appends the paths of all files below the folder. Links are listed, not followed.
bool capsiFolderGetFiles(const std::string& folder, std::vector<std::string>& out, bool = false);

// --- Texts that find a file again after it was moved (platform/AliasRecord.h) ---

bool pdbiGetAliasDataForFile(const std::string& path, std::string& out);
bool pdbiGetAliasDataStringToPath(const std::string& base64Text, std::string& out);

}  // namespace velto::ProductsPanel

namespace QUB {
using StringUtils::Base64Decode;
using StringUtils::Base64Encode;
}  // namespace QUB
