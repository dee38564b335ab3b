#pragma once

#include <cstddef>
#include <string_view>
#include <utility>

namespace platform {

// The compiler writes a number that none of the names stands for as "(Type)5".
template <auto value>
constexpr bool hasName() {
  return std::string_view(__PRETTY_FUNCTION__).find("value = (") == std::string_view::npos;
}

// How many names an enumeration has for the numbers below 64. A table with a row for each value
// compares its size with this, and doesn't compile when one is missing.
template <typename Enumeration>
constexpr std::size_t valueCount = []<int... number>(std::integer_sequence<int, number...>) {
  return (std::size_t{hasName<static_cast<Enumeration>(number)>()} + ...);
}
(std::make_integer_sequence<int, 64>());

}  // namespace platform
