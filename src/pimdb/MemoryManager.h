#pragma once

#include "dbcore/StringPool.h"

namespace PIMWrapper {

// Owns the texts and records that a database session has handed out, and frees them when the
// session ends.
class MemoryManager : public dbcore::StringPool {
 public:
  // Takes over a block that was allocated with malloc. The panel doesn't call this.
  void addToMemoryPool(void* block) { adopt(block); }
  // The panel doesn't call this.
  void destroyMemoryPool() { clear(); }
};

}  // namespace PIMWrapper
