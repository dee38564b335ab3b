#pragma once

#include "core/base/BaseCommand.h"

namespace YELMUtils {
class XmlBuilder;
struct XmlElement;
}  // namespace YELMUtils

namespace velto::ProductsPanel {

// Sends the list of products to the panel's windows, with the banner above it. The notification's
// body can ask for a list without the rows that show work in progress. Sends nothing while all
// sessions are being ended, as for a sign-out, or while the error of a failed run is shown. Whoever
// changes what the list shows starts this.
class RefreshProductsArrayListCommand : public BaseCommand {
 public:
  RefreshProductsArrayListCommand();

 private:
  void run(const ProductListRefreshBody* body);

  // --- The panel as a whole (RefreshProductsArrayListCommandBanners.cpp) ---

  // Adds the banner that is shown above the list, such as one about a new release, or says that
  // there is none.
  static void addAppropriateBannerData(YELMUtils::XmlBuilder& list);
  // Adds the row that offers to update all current versions, and whether it is visible. Call it
  // after the products were added: only then is it known whether one of these versions has an
  // update.
  static void addUpdateAllRow(YELMUtils::XmlBuilder& list);
  // Adds for the current versions, and for the previous ones, whether an "update all" is at work.
  static void addProcessingSectionInfo(YELMUtils::XmlBuilder& list);

  // Adds a row to `objects` for each product of which older versions can be installed, with a menu
  // of these versions. Sets `isOfferedAsPreviousVersion` of every version to whether it is in such
  // a menu. Defined in RefreshProductsArrayListCommandVersions.cpp.
  static void getPrevVerisonObjectXml(const YELMUtils::XmlElement& objects);
};

}  // namespace velto::ProductsPanel
