#include "yelmutils/NativeLibrary.h"

#include <dlfcn.h>

namespace YELMUtils {

NativeLibrary::~NativeLibrary() {
  unloadLibrary();
}

bool NativeLibrary::loadLibraryWithPath(const std::string& path) {
  // An empty path would stand for this program.
  if (!isLoaded() && !path.empty()) libraryHandle = ::dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  return isLoaded();
}

bool NativeLibrary::isLoaded() const {
  return libraryHandle != nullptr;
}

bool NativeLibrary::unloadLibrary() {
  if (!isLoaded() || ::dlclose(libraryHandle) != 0) return false;
  libraryHandle = nullptr;
  return true;
}

void* NativeLibrary::getMethodHandle(const char* symbol) {
  return isLoaded() ? ::dlsym(libraryHandle, symbol) : nullptr;
}

void* NativeLibrary::getMethodHandle(const std::string& path, const char* symbol) {
  return loadLibraryWithPath(path) ? getMethodHandle(symbol) : nullptr;
}

}  // namespace YELMUtils
