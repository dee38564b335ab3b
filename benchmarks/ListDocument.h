#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "core/host/HostRecords.h"

namespace bench {

// The host of the panel while it lives. The container is the view, as when the client only updates
// itself.
class View {
 public:
  View();
  ~View();
  View(const View&) = delete;
  View& operator=(const View&) = delete;

  std::size_t lastSize = 0;  // of the documents for the view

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

// Writes the document that the view gets with the XML library alone, and answers its size.
std::size_t writeList(const std::vector<ListedProduct>& products);

}  // namespace bench
