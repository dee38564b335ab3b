#pragma once

#include <bit>
#include <cstddef>
#include <string_view>
#include <type_traits>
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
constexpr std::size_t valueCount =
    []<typename Number, Number... number>(std::integer_sequence<Number, number...>) {
      return (std::size_t{hasName<std::bit_cast<Enumeration>(number)>()} + ...);
    }(std::make_integer_sequence<std::underlying_type_t<Enumeration>, 64>());

}  // namespace platform
