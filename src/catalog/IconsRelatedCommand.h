#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Downloads the products' icons, which are all in one file. The file is kept with its ETag, so that
// the server sends it again only when it has changed. If the download fails, rows are shown without
// icons.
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
