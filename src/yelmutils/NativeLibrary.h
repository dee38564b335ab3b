#pragma once

#include <string>

namespace YELMUtils {

// Loads a shared library at run time, and unloads it when destroyed. The panel finds out in this
// way whether a component that a product needs is present.
class NativeLibrary {
 public:
  NativeLibrary() = default;
  ~NativeLibrary();
  NativeLibrary(const NativeLibrary&) = delete;
  NativeLibrary& operator=(const NativeLibrary&) = delete;

  // Loads the library. When one is loaded already, keeps that, whatever its path is, and returns
  // true.
  bool loadLibraryWithPath(const std::string& path);
  bool isLoaded() const;
  bool unloadLibrary();

  // Returns the address of a function in the library. Null when there is none, or when no library
  // is loaded.
  void* getMethodHandle(const char* symbol);
  // Returns the address of a function in the library, which is loaded first unless one is loaded
  // already. Null when that fails, or when there is no such function.
  void* getMethodHandle(const std::string& path, const char* symbol);

 private:
  void* libraryHandle = nullptr;
};

}  // namespace YELMUtils
