#pragma once

#include <string>

namespace YELMUtils {

// A shared library that is loaded at run time, and unloaded with this object. The panel learns this
// way whether a component that a product needs is present.
class NativeLibrary {
 public:
  NativeLibrary() = default;
  ~NativeLibrary();
  NativeLibrary(const NativeLibrary&) = delete;
  NativeLibrary& operator=(const NativeLibrary&) = delete;

  // True at once when a library is loaded already, whichever it is.
  bool loadLibraryWithPath(const std::string& path);
  bool isLoaded() const;
  bool unloadLibrary();

  // The address of the function, or null. The second form first loads the library when there is
  // none.
  void* getMethodHandle(const char* symbol);
  void* getMethodHandle(const std::string& path, const char* symbol);

 private:
  void* libraryHandle = nullptr;
};

}  // namespace YELMUtils
