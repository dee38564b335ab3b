#pragma once

#include "core/base/BaseCommand.h"

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// Gets the product catalogue and reads it into the products container. The host may have it; else
// it is downloaded, and the download's end comes back as a notification. Whatever fails shows the
// global error, and its retry fetches again.
class FFCRelatedCommand : public BaseCommand {
 public:
  FFCRelatedCommand();

 private:
  void fetchAvailableProducts();
  void parseAvailableProducts();
};

// Replaces nothing: the containers were reset before.
void readCatalogue(YELMUtils::XMLParser& catalogue);

}  // namespace velto::ProductsPanel
