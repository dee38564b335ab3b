#pragma once

#include <set>
#include <string>
#include <utility>

namespace host {
class Desktop;
struct Message;
}  // namespace host

namespace test {

// What the desktop shows of updates and new versions, by all that the panel has notified it of.
class Notices {
 public:
  explicit Notices(host::Desktop& desktop);
  Notices(const Notices&) = delete;
  Notices& operator=(const Notices&) = delete;

  // They were for the user who has signed out.
  void hearSignOut();
  // When nothing goes on any more. Empty, or what isn't so.
  std::string judge();

  // The first thing that was wrong on the way.
  std::string complaint;

 private:
  void hear(const host::Message& message);
  void complain(const std::string& what, const std::string& row);

  host::Desktop& desktop;
  std::set<std::pair<std::string, std::string>> shown;  // the kind, and the row
};

}  // namespace test
