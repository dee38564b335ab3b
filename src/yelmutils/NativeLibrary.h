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

  // Loads the library at the path. Returns false when that fails. If this object has loaded a
  // library already, keeps that one, whatever its path is, and returns true.
  bool loadLibraryWithPath(const std::string& path);
  bool isLoaded() const;
  // Unloads the library. Returns false when that fails, and when none is loaded.
  bool unloadLibrary();

  // Returns the address of the function with this name in the loaded library. The address is valid
  // until the library is unloaded. Null when there is no such function, or when no library is
  // loaded. The panel doesn't call this.
  void* getMethodHandle(const char* symbol);
  // Loads the library at the path, and returns the address of the function with this name in it.
  // The address is valid until the library is unloaded. If this object has loaded a library
  // already, looks in that one, whatever its path is. Null when the library can't be loaded, or
  // when there is no such function. The panel doesn't call this.
  void* getMethodHandle(const std::string& path, const char* symbol);

 private:
  void* libraryHandle = nullptr;
};

}  // namespace YELMUtils
