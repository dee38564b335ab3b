#pragma once

#include <map>
#include <string>

namespace test {

// While it lives, it knows what of each file this process has on the disk for sure: what was there
// when somebody last waited for the disk.
class PowerCut {
 public:
  PowerCut() { current = this; }
  ~PowerCut() { current = nullptr; }
  PowerCut(const PowerCut&) = delete;
  PowerCut& operator=(const PowerCut&) = delete;

  // Leaves only that in the files of the folder, and of those below it.
  void happenIn(const std::string& folder) const;

  static void keepContent(int file);

 private:
  static PowerCut* current;
  std::map<unsigned long, std::string> contents;  // by the file's number
};

}  // namespace test
