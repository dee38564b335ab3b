#pragma once

#include "dbcore/StringPool.h"

namespace PIMWrapper {

// What a database session has handed out; it all ends with the session.
class MemoryManager : public dbcore::StringPool {
 public:
  // Takes over a block that came from malloc.
  void addToMemoryPool(void* block) { adopt(block); }
  void destroyMemoryPool() { clear(); }
};

}  // namespace PIMWrapper
