#include "dbcore/EngineFiles.h"

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace dbcore {
namespace {

constexpr int kMostLinks = 40;  // the system's own limit
constexpr int kNewJournal = SQLITE_OPEN_MAIN_JOURNAL | SQLITE_OPEN_CREATE;

// Returns how the system opens files. Looked up only once: a host may register another way later,
// which needs other file objects.
sqlite3_vfs* systemFiles() {
  static sqlite3_vfs* const files = sqlite3_vfs_find(nullptr);
  return files;
}

// Begins a journal as a new file. The engine does so only when it alone may write, so an older file
// with that name is no journal, and goes.
int beginJournal(const char* path, sqlite3_file* file, int flags) {
  const int result = systemFiles()->xDelete(systemFiles(), path, 0);
  if (result != SQLITE_OK && result != SQLITE_IOERR_DELETE_NOENT) return SQLITE_CANTOPEN;
  int openedFlags = 0;
  const int openResult =
      systemFiles()->xOpen(systemFiles(), path, file, flags | SQLITE_OPEN_EXCLUSIVE, &openedFlags);
  if (openResult != SQLITE_OK || (openedFlags & SQLITE_OPEN_READONLY) == 0) return openResult;
  // Another user has just put a file there, which the system has opened to be read instead.
  file->pMethods->xClose(file);
  file->pMethods = nullptr;
  return SQLITE_CANTOPEN;
}

bool isOrdinaryOrMissing(const char* path) {
  struct stat attributes;
  return ::lstat(path, &attributes) != 0 || S_ISREG(attributes.st_mode);
}

int open(sqlite3_vfs*, const char* path, sqlite3_file* file, int flags, int* outFlags) {
  file->pMethods = nullptr;
  if ((flags & SQLITE_OPEN_SUPER_JOURNAL) != 0) return SQLITE_CANTOPEN;
  if ((flags & SQLITE_OPEN_WAL) != 0 && isOpenToStrangers(sqlite3_filename_database(path))) {
    return SQLITE_CANTOPEN;
  }
  if ((flags & kNewJournal) == kNewJournal) return beginJournal(path, file, flags);
  // A temporary file has no path yet.
  if (path != nullptr && !isOrdinaryOrMissing(path)) return SQLITE_CANTOPEN;
  return systemFiles()->xOpen(systemFiles(), path, file, flags, outFlags);
}

bool isStrangers(const std::string& path) {
  struct stat attributes;
  if (::stat(path.c_str(), &attributes) != 0) return false;
  return (attributes.st_uid != 0 && attributes.st_uid != ::geteuid()) ||
         (attributes.st_mode & S_IWOTH) != 0;
}

}  // namespace

sqlite3_vfs* engineFiles() {
  static sqlite3_vfs* const files = [] {
    static sqlite3_vfs own = *systemFiles();
    own.zName = "ProductsAppsBL";
    own.xOpen = open;
    sqlite3_vfs_register(&own, 0);
    return &own;
  }();
  return files;
}

std::string withoutLinks(const std::string& path) {
  namespace fs = std::filesystem;
  fs::path file = path;
  for (int links = 0; links < kMostLinks; ++links) {
    std::error_code error;
    const fs::path folder = fs::canonical(file.parent_path(), error);
    if (error) break;
    file = folder / file.filename();
    const fs::path target = fs::read_symlink(file, error);
    if (error || isStrangers(folder)) break;
    file = folder / target;
  }
  return file;
}

bool isOpenToStrangers(const std::string& path) {
  return isStrangers(path) || isStrangers(std::filesystem::path(path).parent_path());
}

}  // namespace dbcore
