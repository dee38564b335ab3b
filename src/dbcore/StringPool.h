#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

namespace dbcore {

// Owns memory that is handed out to callers, some of them written in plain C. They never free it:
// all of it ends with the pool. Throws std::bad_alloc when there is no memory left.
class StringPool {
 public:
  // Returns zeroed memory for `count` objects. The pool owns it.
  template <typename T>
  T* allocate(std::size_t count = 1) {
    static_assert(std::is_trivially_copyable_v<T>);
    return static_cast<T*>(allocateBytes(count, sizeof(T)));
  }
  // Returns a copy of the text that ends with a NUL. The pool owns it.
  char* copy(std::string_view text);
  // Takes over a block that was allocated with malloc, and will free it.
  void adopt(void* block);
  // Frees all memory of the pool, also what it has handed out. The panel doesn't call this.
  void clear() { blocks.clear(); }

 private:
  struct Free {
    void operator()(void* block) const { std::free(block); }
  };

  void* allocateBytes(std::size_t count, std::size_t size);

  std::vector<std::unique_ptr<void, Free>> blocks;
};

}  // namespace dbcore
