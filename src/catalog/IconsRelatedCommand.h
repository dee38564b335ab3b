#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Gets the products' icons: one file with all of them, which is kept with its ETag, so that an
// unchanged one isn't sent again. Rows are shown without icons rather than not at all.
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
