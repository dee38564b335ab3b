/*
 * Hands out zeroed blocks and records each in a list that frees them together.
 */
#include "dbcore/StringPool.h"

#include <new>

namespace dbcore {

char* StringPool::copy(std::string_view text) {
  // The extra byte stays zero and is the closing NUL: "abc" takes 4 bytes.
  char* copied = allocate<char>(text.size() + 1);
  text.copy(copied, text.size());
  return copied;
}

void StringPool::adopt(void* block) {
  blocks.push_back(std::unique_ptr<void, Free>(block));
}

void* StringPool::allocateBytes(std::size_t count, std::size_t size) {
  void* block = std::calloc(count, size);
  if (block == nullptr) throw std::bad_alloc();
  adopt(block);
  return block;
}

}  // namespace dbcore
