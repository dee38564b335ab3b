#pragma once

#include <functional>
#include <string>

namespace test {

// While it lives, the action happens at the moment when this process has made a folder of that path
// or renamed something to it, once. So a test can play a stranger who is as fast as can be.
class WhenMade {
 public:
  WhenMade(const std::string& path, std::function<void()> action);
  ~WhenMade();
  WhenMade(const WhenMade&) = delete;
  WhenMade& operator=(const WhenMade&) = delete;
};

}  // namespace test
