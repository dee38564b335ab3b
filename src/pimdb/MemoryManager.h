#pragma once

#include "dbcore/StringPool.h"

namespace PIMWrapper {

// Owns the texts and records that a database session has handed out, and frees them when the
// session ends.
class MemoryManager : public dbcore::StringPool {
 public:
  // Becomes the owner of a block that was allocated with malloc, and will free it. The panel
  // doesn't call this.
  void addToMemoryPool(void* block) { adopt(block); }
  // Frees all texts and records that this object owns. The panel doesn't call this.
  void destroyMemoryPool() { clear(); }
};

}  // namespace PIMWrapper
