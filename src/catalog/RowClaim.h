#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <memory>

#include "platform/Enumerations.h"

namespace velto::ProductsPanel {

// What somebody does with a row's product: an install or update, an ordinary removal, or the
// removal of an older version after a newer one was installed.
enum class RowWork {
  INSTALL = 0,  // an install or an update
  REMOVAL = 1,
  // The row's version is removed, because a newer one was installed. The older version's row has
  // this claim, but the newer version's row shows the removal.
  MAKING_WAY = 2,
};

// Counts the claims on one row by their kind of work. Any thread may use it.
class RowWorkers {
 public:
  bool hasAny(RowWork work) const { return count(work) > 0; }

 private:
  friend class RowClaim;
  std::atomic<int>& count(RowWork work) { return counts[static_cast<std::size_t>(work)]; }
  int count(RowWork work) const { return counts[static_cast<std::size_t>(work)]; }

  std::array<std::atomic<int>, platform::valueCount<RowWork>> counts{};
};

// Keeps a row busy from its construction until `giveBack`, or until it is deleted. Whoever works on
// the row holds one, so that nobody else begins: a session, or an "update all" that will soon start
// one. Only the owner of a claim can end it. Updates that follow an install have a claim of their
// own beside that of the install.
class RowClaim {
 public:
  RowClaim(const std::shared_ptr<RowWorkers>& workers, RowWork work)
      : workers(workers), work(work) {
    ++workers->count(work);
  }
  ~RowClaim() { giveBack(); }
  RowClaim(const RowClaim&) = delete;
  RowClaim& operator=(const RowClaim&) = delete;

  // Whether this claim still keeps the row busy. Any thread may ask.
  bool isHeld() const { return isRowHeld; }

  // Ends the claim. Does nothing when it has ended already.
  void giveBack() {
    if (isRowHeld.exchange(false)) --workers->count(work);
  }
  // Changes the kind of work that this claim stands for, such as from one kind of removal to the
  // other. The row doesn't become free in between. Does nothing after `giveBack`.
  void changeTo(RowWork other) {
    if (!isRowHeld) return;
    ++workers->count(other);
    --workers->count(work);
    work = other;
  }

 private:
  const std::shared_ptr<RowWorkers> workers;  // counts the row's claims, and may outlive the row
  RowWork work;
  std::atomic<bool> isRowHeld = true;
};

}  // namespace velto::ProductsPanel
