#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Commands for errors that stop a run. If it is an updates run, the user isn't told: he doesn't
// know about it.

// Stops the run because of an error, and shows the error to the user. Shows nothing when the run
// was only looking for updates, since the user doesn't know about it.
class GlobalErrorHandler : public BaseCommand {
 public:
  GlobalErrorHandler();

 private:
  void run(const char* document);
};

// Stops the run because a download has failed, and shows the error to the user. If the network
// proxy wants his name and password, asks for them in addition to showing the error. Shows nothing
// when the run was only looking for updates.
class DownloadErrorHandler : public BaseCommand {
 public:
  DownloadErrorHandler();

 private:
  void run(const char* document);
};

// Continues the run that an error has stopped, when the user chooses Retry or has given his name
// and password for the network proxy.
class GlobalErrorRetryHandler : public BaseCommand {
 public:
  GlobalErrorRetryHandler();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
