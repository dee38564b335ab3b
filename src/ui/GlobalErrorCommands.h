#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Errors that stop a run, and the user's wish to go on with it. An updates run fails silently: the
// user doesn't know about it.

class GlobalErrorHandler : public BaseCommand {
 public:
  GlobalErrorHandler();

 private:
  void run(const char* document);
};

class DownloadErrorHandler : public BaseCommand {
 public:
  DownloadErrorHandler();

 private:
  void run(const char* document);
};

class GlobalErrorRetryHandler : public BaseCommand {
 public:
  GlobalErrorRetryHandler();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
