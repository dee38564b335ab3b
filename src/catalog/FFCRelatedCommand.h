#pragma once

#include "core/base/BaseCommand.h"

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// Fetches the catalogue in each full run, and makes the rows of its products. Uses the host's copy,
// if there is one that isn't outdated. Otherwise, or when the run has to load a new catalogue,
// downloads it from the maker's server, and a notification tells when that has ended. After a
// failure the panel shows an error, and its Retry fetches the catalogue again.
class FFCRelatedCommand : public BaseCommand {
 public:
  FFCRelatedCommand();

 private:
  void fetchAvailableProducts();
  void parseAvailableProducts();
};

// Called when something may be on offer that the host's copy of the catalogue lacks. The panel
// doesn't use that copy any more, but it uses a later one.
void outdateHostCatalogue();

// Makes a row for each version of a product in the catalogue, and stores what the catalogue says
// about its catalogue channels. A version that has a row already keeps that, so delete the old rows
// first, with `ProductsContainer::resetProductData`.
void readCatalogue(YELMUtils::XMLParser& catalogue);

}  // namespace velto::ProductsPanel
