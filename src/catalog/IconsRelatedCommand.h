#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Downloads the products' icons, which are all in one file. A full run does so, and an updates run
// if they are missing. The server sends the file only if it has changed. After a failed download, a
// full run waits until the user tries again. If only the file can't be read, the run goes on, and
// the rows have the addresses that the catalogue gives for their icons.
class IconsRelatedCommand : public BaseCommand {
 public:
  IconsRelatedCommand();
  void execute(const INotification& notification) override;

 private:
  void prefetchProductsIcons();
  void readIcons(const NotificationDataVO* result);
  void invalidateIconsEtagVal();
};

}  // namespace velto::ProductsPanel
