#pragma once

#include <unistd.h>

#include <cerrno>
#include <utility>

namespace platform {

// Closes the file descriptor when the scope ends.
class Descriptor {
 public:
  explicit Descriptor(int number) : number(number) {}
  ~Descriptor() {
    if (number >= 0) ::close(number);
  }
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;
  operator int() const { return number; }

  // A failure that shows only at closing, as on a full network drive, is a failed write too.
  int close() { return ::close(std::exchange(number, -1)) == 0 ? 0 : errno; }

 private:
  int number;
};

}  // namespace platform
