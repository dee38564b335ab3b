#include <gtest/gtest.h>

#include <cstdlib>
#include <new>
#include <string>

#include "panelmvc/Controller.h"
#include "panelmvc/Facade.h"
#include "panelmvc/Registries.h"

namespace {

// How many more allocations of this thread succeed; negative for all.
thread_local int allocationsLeft = -1;

}  // namespace

// Inlined, they would look mismatched to the compiler.
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  void* memory = allocationsLeft == 0 ? nullptr : std::malloc(size);
  if (memory != nullptr && allocationsLeft > 0) --allocationsLeft;
  return memory;
}

[[gnu::noinline]] void* operator new(std::size_t size) {
  void* memory = ::operator new(size, std::nothrow);
  if (memory == nullptr) throw std::bad_alloc();
  return memory;
}

[[gnu::noinline]] void operator delete(void* memory) noexcept {
  std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
  std::free(memory);
}

namespace PanelMVC {
namespace {

// Fails at the first allocation, then at the second, and so on until the facade is built. The
// sanitizer finds what a failure leaves behind, on the heap or in a registry.
TEST(OutOfMemory, LeavesNoHalfBuiltCore) {
  const std::string key = "K";
  int failures = 0;
  for (bool isBuilt = false; !isBuilt;) {
    allocationsLeft = failures;
    try {
      isBuilt = Patterns::Facade::getInstance(key) != nullptr;
    } catch (const std::bad_alloc&) {
      ++failures;
    }
    allocationsLeft = -1;
    ASSERT_EQ(Patterns::Facade::hasCore(key), isBuilt);
    ASSERT_EQ(Core::Controller::find(key) != nullptr, isBuilt);
  }
  EXPECT_GT(failures, 4);
  destructPanelMVC();
}

}  // namespace
}  // namespace PanelMVC
