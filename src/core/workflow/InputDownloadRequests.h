#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Products that the panel was launched for. Their requests wait until a run has found out what is
// on offer.

// Reads a request from the file whose path is the body.
class ParseInputDownloadRequestCommand : public BaseCommand {
 public:
  ParseInputDownloadRequestCommand();

 private:
  void run(const char* body);
};

// Starts what waits, once the time has come.
class ProcessInputDownloadRequestsCommand : public BaseCommand {
 public:
  ProcessInputDownloadRequestsCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
