#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "core/host/HostRecords.h"

namespace bench {

// Gets the panel's messages as its host, as long as this object exists. The list goes to the
// container, as when the client only updates itself.
class View {
 public:
  View();
  ~View();
  View(const View&) = delete;
  View& operator=(const View&) = delete;

  std::size_t lastSize = 0;  // the size of the last document with the list

 private:
  static const char* receive(const MessageStruct* message, ReleaseFn* release);

  static View* current;
};

// Has the panel send its list.
void refreshList();

// A row as the list shows it.
struct ListedProduct {
  std::string code, version, name, icon, sortIndex, buildType, linkText, linkUrl;
  bool isInstalled;
};

// Writes the same document as the panel's list, but with the XML library alone. Returns its size.
std::size_t writeList(const std::vector<ListedProduct>& products);

}  // namespace bench
