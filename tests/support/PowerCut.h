#pragma once

#include <map>
#include <string>

namespace test {

// Plays a power cut. As long as this object exists, it remembers what the disk has of each file for
// sure: the content at the time when this process last waited for the disk.
class PowerCut {
 public:
  PowerCut() { current = this; }
  ~PowerCut() { current = nullptr; }
  PowerCut(const PowerCut&) = delete;
  PowerCut& operator=(const PowerCut&) = delete;

  // Leaves in the files of the folder, and of those below it, only what the disk had for sure.
  void happenIn(const std::string& folder) const;

  // Remembers the file's content, for which the process has just waited. `file` is a descriptor.
  static void keepContent(int file);

 private:
  static PowerCut* current;
  std::map<unsigned long, std::string> contents;  // by inode number
};

}  // namespace test
