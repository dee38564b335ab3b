#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <memory>

#include "platform/Enumerations.h"

namespace velto::ProductsPanel {

// What is done with a row's product.
enum class RowWork {
  INSTALL = 0,  // or an update
  REMOVAL = 1,
  MAKING_WAY = 2,  // a removal for the sake of a newer version, whose row shows it
};

// How many work on a row, by what they do. For any thread.
class RowWorkers {
 public:
  bool hasAny(RowWork work) const { return count(work) > 0; }

 private:
  friend class RowClaim;
  std::atomic<int>& count(RowWork work) { return counts[static_cast<std::size_t>(work)]; }
  int count(RowWork work) const { return counts[static_cast<std::size_t>(work)]; }

  std::array<std::atomic<int>, platform::valueCount<RowWork>> counts{};
};

// Somebody works on a row, so nobody else may begin: a session, or an "update all" that is about to
// start one. Only the owner of a claim can give the row back, and it does so at the latest when it
// ends. The updates that follow an install have a claim beside that of the install.
class RowClaim {
 public:
  RowClaim(const std::shared_ptr<RowWorkers>& workers, RowWork work)
      : workers(workers), work(work) {
    ++workers->count(work);
  }
  ~RowClaim() { giveBack(); }
  RowClaim(const RowClaim&) = delete;
  RowClaim& operator=(const RowClaim&) = delete;

  // For any thread.
  bool isHeld() const { return isRowHeld; }
  void giveBack() {
    if (isRowHeld.exchange(false)) --workers->count(work);
  }
  // The row is never free in between.
  void changeTo(RowWork other) {
    if (!isRowHeld) return;
    ++workers->count(other);
    --workers->count(work);
    work = other;
  }

 private:
  const std::shared_ptr<RowWorkers> workers;  // may outlive the row
  RowWork work;
  std::atomic<bool> isRowHeld = true;
};

}  // namespace velto::ProductsPanel
