#pragma once

namespace velto::ProductsPanel {

// The sizes of the downloaded icons, in pixels. SIZE_OTHER stands for all sizes without a value of
// their own.
enum class iconDimension { SIZE_24 = 0, SIZE_32 = 1, SIZE_OTHER = 2, SIZE_64 = 3, SIZE_96 = 4 };

}  // namespace velto::ProductsPanel
