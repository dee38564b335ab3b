/*
 * Puts a function in front of the default VFS's xOpen that first runs the pending action, then
 * passes the call on to the real one.
 */
#include "tests/support/EngineOpen.h"

#include <sqlite3.h>

#include <utility>

namespace test {
namespace {

std::function<void()> nextAction;
decltype(sqlite3_vfs::xOpen) realOpen;

int open(sqlite3_vfs* files, const char* path, sqlite3_file* file, int flags, int* outFlags) {
  // Cleared before it runs, so a file that the action itself opens doesn't start it again.
  if (nextAction) std::exchange(nextAction, nullptr)();
  return realOpen(files, path, file, flags, outFlags);
}

}  // namespace

EngineOpen::EngineOpen(std::function<void()> action) {
  nextAction = std::move(action);
  realOpen = std::exchange(sqlite3_vfs_find(nullptr)->xOpen, open);
}

EngineOpen::~EngineOpen() {
  sqlite3_vfs_find(nullptr)->xOpen = realOpen;
}

}  // namespace test
