#pragma once

#include <cstddef>
#include <cstdint>
#include <set>
#include <string>

namespace host {
class Desktop;
}

namespace test {

// Sees to it that whoever waits for the user is shown to him and answered, and that the client may
// quit only while nothing speaks against it.
class Waiting {
 public:
  explicit Waiting(const host::Desktop& desktop) : desktop(desktop) {}

  // The old error of the row has to go.
  void hearRetry(const std::string& row);
  // It may fail in the same row.
  void hearInstall(const std::string& row);
  // The user has to hear that a preference isn't saved.
  void hearRefusal();
  // The dialogs that are shown may stay until the user answers, and nobody needs to wait for it:
  // he has cancelled their operation behind them, or looks at their options.
  void excuseDialogs();
  // The window has closed with all that was in it.
  void forget();

  // Empty, or what is wrong now.
  std::string look();

 private:
  std::string lookAtQuitting();
  std::string lookAtProxyDialog();
  std::string lookAtRetry();
  std::string lookAtPreferences();
  // Whether the panel has filled this element in one of its messages.
  bool isSaidSince(std::size_t start, const std::string& element) const;

  const host::Desktop& desktop;
  std::set<std::string> excusedDialogs;
  bool isProxyDialogExcused = false;
  std::string retriedRow;
  std::int64_t retryMs = 0;
  std::size_t saidBeforeRetry = 0;
  std::int64_t refusalMs = 0;  // 0 when there was none
  std::size_t saidBeforeRefusal = 0;
};

}  // namespace test
