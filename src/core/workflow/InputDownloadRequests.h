#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Requests for products, which came with a launch of the client or from a click in a busy row. They
// wait until the panel can start them.

// Reads a request to install a product from an XML file, and adds it to the requests that wait.
// `ProcessInputDownloadRequestsCommand` starts it later, and deletes the file. The notification's
// body is the file's path.
class ParseInputDownloadRequestCommand : public BaseCommand {
 public:
  ParseInputDownloadRequestCommand();

 private:
  void run(const char* body);
};

// Starts the waiting requests to install, update or remove a product, as far as that is possible
// now. The requests came with a launch of the client, or from clicks in rows that were busy.
class ProcessInputDownloadRequestsCommand : public BaseCommand {
 public:
  ProcessInputDownloadRequestsCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
