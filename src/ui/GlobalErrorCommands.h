#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Commands for errors that stop a run. If it is an updates run, the user isn't told: he doesn't
// know about it.

// Stops the run after an error. Shows the error, unless it was an updates run.
class GlobalErrorHandler : public BaseCommand {
 public:
  GlobalErrorHandler();

 private:
  void run(const char* document);
};

// Stops the run after a failed download. Unless it was an updates run, shows the error, and asks
// the user for his name and password if the network proxy wants them.
class DownloadErrorHandler : public BaseCommand {
 public:
  DownloadErrorHandler();

 private:
  void run(const char* document);
};

// Has a stopped run go on when the user chooses Retry.
class GlobalErrorRetryHandler : public BaseCommand {
 public:
  GlobalErrorRetryHandler();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
