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
  Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(number, other.number);
    return *this;
  }
  operator int() const { return number; }

  // A failure that shows only at closing, as on a full network drive, is a failed write too.
  int close() { return ::close(std::exchange(number, -1)) == 0 ? 0 : errno; }

 private:
  int number;
};

}  // namespace platform
