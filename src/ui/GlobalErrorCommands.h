#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Errors that stop a run, and the user's wish to go on with it. The body of the first two is the
// error's document, or null. An updates run fails silently: the user doesn't know about it.

class GlobalErrorHandler : public BaseCommand {
 public:
  void execute(const INotification& notification) override;
};

class DownloadErrorHandler : public BaseCommand {
 public:
  void execute(const INotification& notification) override;
};

class GlobalErrorRetryHandler : public BaseCommand {
 public:
  void execute(const INotification&) override;
};

}  // namespace velto::ProductsPanel
