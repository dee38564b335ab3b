#pragma once

namespace velto::ProductsPanel {

// What everything about the installer's stores answers. Other programs know the numbers.
namespace StoreResult {
inline constexpr int OK = 0;
inline constexpr int OPEN_FAILED = 1;
inline constexpr int OUT_OF_MEMORY = 3;
inline constexpr int IO_ERROR = 4;  // also a damaged file
inline constexpr int NO_SCHEMA = 5;
inline constexpr int CONSTRAINT_FAILED = 6;
inline constexpr int NOT_FOUND = 8;
inline constexpr int INVALID_ARGUMENT = 10;
inline constexpr int ACCESS_DENIED = 11;  // only root makes the stores' folders
inline constexpr int FAILED = 12;
inline constexpr int NEWER_SCHEMA = 13;
inline constexpr int BUSY = 14;
inline constexpr int CONFLICTING_PAYLOAD = 16;
inline constexpr int CANCELLED = 18;
inline constexpr int COPY_FAILED = -16;
}  // namespace StoreResult

}  // namespace velto::ProductsPanel
