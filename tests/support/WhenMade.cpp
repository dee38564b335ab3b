#include "tests/support/WhenMade.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include <cstdio>
#include <utility>

namespace test {
namespace {

std::string awaitedPath;
std::function<void()> nextAction;

template <typename... Arguments>
int callAndTell(const char* name, const char* path, Arguments... arguments) {
  const auto real = reinterpret_cast<int (*)(Arguments...)>(::dlsym(RTLD_NEXT, name));
  const int result = real(arguments...);
  if (result == 0 && nextAction && awaitedPath == path) std::exchange(nextAction, nullptr)();
  return result;
}

}  // namespace

WhenMade::WhenMade(const std::string& path, std::function<void()> action) {
  awaitedPath = path;
  nextAction = std::move(action);
}

WhenMade::~WhenMade() {
  nextAction = nullptr;
}

}  // namespace test

// These functions replace those of the system library.
int mkdir(const char* path, mode_t mode) noexcept {
  return test::callAndTell("mkdir", path, path, mode);
}

int rename(const char* from, const char* to) noexcept {
  return test::callAndTell("rename", to, from, to);
}
