#pragma once

#include <unistd.h>

#include <cerrno>
#include <utility>

namespace platform {

// Owns a file descriptor, and closes it when destroyed. A number below 0 means that there is none.
class Descriptor {
 public:
  explicit Descriptor(int number) : number(number) {}
  ~Descriptor() {
    if (number >= 0) ::close(number);
  }
  Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(number, other.number);
    return *this;
  }
  operator int() const { return number; }

  // Closes the file now. Returns 0 or the system's error number. A writer has to check it: that a
  // write has failed may show only here, as on a full network drive.
  int close() { return ::close(std::exchange(number, -1)) == 0 ? 0 : errno; }

 private:
  int number;
};

}  // namespace platform
