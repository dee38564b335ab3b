#pragma once

namespace velto::ProductsPanel {

// The icon sizes of the icons file. SIZE_OTHER stands for every size without a number of its own.
enum class iconDimension { SIZE_24 = 0, SIZE_32 = 1, SIZE_OTHER = 2, SIZE_64 = 3, SIZE_96 = 4 };

}  // namespace velto::ProductsPanel
