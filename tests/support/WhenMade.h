#pragma once

#include <functional>
#include <string>

namespace test {

// Runs the action once, as soon as this process has made a folder with this path, or renamed
// something to it. So a test can play another user who is as fast as can be. Does so only as long
// as this object exists.
class WhenMade {
 public:
  WhenMade(const std::string& path, std::function<void()> action);
  ~WhenMade();
  WhenMade(const WhenMade&) = delete;
  WhenMade& operator=(const WhenMade&) = delete;
};

}  // namespace test
