#pragma once

namespace velto::ProductsPanel {

// What everything about the installer's stores answers. Other programs know the numbers.
namespace StoreResult {
enum {
  OK = 0,
  OPEN_FAILED = 1,
  OUT_OF_MEMORY = 3,
  IO_ERROR = 4,  // also a damaged file
  NO_SCHEMA = 5,
  CONSTRAINT_FAILED = 6,
  NOT_FOUND = 8,
  INVALID_ARGUMENT = 10,
  ACCESS_DENIED = 11,  // only root makes the stores' folders
  FAILED = 12,
  NEWER_SCHEMA = 13,
  BUSY = 14,
  CONFLICTING_PAYLOAD = 16,
  CANCELLED = 18,
  COPY_FAILED = -16,
};
}

}  // namespace velto::ProductsPanel
