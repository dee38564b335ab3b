#pragma once

#include <bit>
#include <cstddef>
#include <string_view>
#include <type_traits>
#include <utility>

namespace platform {

// Whether the enumeration has a name for this value. Looks at how the compiler writes the value:
// without a name it is a number, such as "(Type)5".
template <auto value>
constexpr bool hasName() {
  return std::string_view(__PRETTY_FUNCTION__).find("value = (") == std::string_view::npos;
}

// Counts the values from 0 to 63 that have a name in the enumeration. A table with an entry for
// each value compares its size with this number, so that it doesn't compile when one is missing.
template <typename Enumeration>
constexpr std::size_t valueCount =
    []<typename Number, Number... number>(std::integer_sequence<Number, number...>) {
      return (std::size_t{hasName<std::bit_cast<Enumeration>(number)>()} + ...);
    }(std::make_integer_sequence<std::underlying_type_t<Enumeration>, 64>());

}  // namespace platform
