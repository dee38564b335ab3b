#include "yelmutils/NativeLibrary.h"

#include <gtest/gtest.h>

namespace YELMUtils {
namespace {

constexpr char kLibrary[] = "libz.so.1";

TEST(NativeLibrary, KeepsTheFirstLibrary) {
  NativeLibrary library;
  EXPECT_TRUE(library.loadLibraryWithPath(kLibrary));
  EXPECT_TRUE(library.loadLibraryWithPath("/missing.so"));
  EXPECT_TRUE(library.getMethodHandle("/missing.so", "inflate"));
  EXPECT_FALSE(library.getMethodHandle("no such function"));
  EXPECT_TRUE(library.unloadLibrary());
  EXPECT_FALSE(library.isLoaded());
  EXPECT_FALSE(library.getMethodHandle("inflate"));
  EXPECT_FALSE(library.unloadLibrary());
  EXPECT_TRUE(library.getMethodHandle(kLibrary, "inflate"));
}

TEST(NativeLibrary, AMissingLibraryLeavesNone) {
  NativeLibrary library;
  for (const char* path : {"", "/missing.so", "/tmp"}) {
    EXPECT_FALSE(library.getMethodHandle(path, "inflate")) << path;
    EXPECT_FALSE(library.isLoaded()) << path;
  }
}

}  // namespace
}  // namespace YELMUtils
