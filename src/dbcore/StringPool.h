#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

namespace dbcore {

// Owns what a plain-function interface hands out: callers keep the pointers and never free them,
// and everything ends with the pool. Throws std::bad_alloc when there is no memory left.
class StringPool {
 public:
  // Zeroed memory for that many objects.
  template <typename T>
  T* allocate(std::size_t count = 1) {
    static_assert(std::is_trivially_copyable_v<T>);
    return static_cast<T*>(allocateBytes(count, sizeof(T)));
  }
  // A copy that ends with a NUL.
  char* copy(std::string_view text);
  // Takes over a block that came from malloc.
  void adopt(void* block);
  void clear() { blocks.clear(); }

 private:
  struct Free {
    void operator()(void* block) const { std::free(block); }
  };

  void* allocateBytes(std::size_t count, std::size_t size);

  std::vector<std::unique_ptr<void, Free>> blocks;
};

}  // namespace dbcore
