#pragma once

#include "core/base/BaseCommand.h"

namespace YELMUtils {
class XmlBuilder;
struct XmlElement;
}  // namespace YELMUtils

namespace velto::ProductsPanel {

// Sends the list of products to the view, with its banner and its sections.
class RefreshProductsArrayListCommand : public BaseCommand {
 public:
  RefreshProductsArrayListCommand();

 private:
  void run(const ProductListRefreshBody* body);
  // About the panel as a whole (RefreshProductsArrayListCommandBanners.cpp). The update-all row
  // comes after the products, which tell whether there is something to update.
  static void addAppropriateBannerData(YELMUtils::XmlBuilder& list);
  static void addUpdateAllRow(YELMUtils::XmlBuilder& list);
  static void addProcessingSectionInfo(YELMUtils::XmlBuilder& list);

  // One row for each product that has older versions to offer, in `objects`. Every version
  // learns whether it is offered (RefreshProductsArrayListCommandVersions.cpp).
  static void getPrevVerisonObjectXml(const YELMUtils::XmlElement& objects);
};

}  // namespace velto::ProductsPanel
