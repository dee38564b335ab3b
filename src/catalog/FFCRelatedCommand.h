#pragma once

#include "core/base/BaseCommand.h"

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

// Fetches the catalogue and makes the rows of its products. The host may have a copy. If not, the
// catalogue is downloaded, and a notification tells when that has ended. After a failure the panel
// shows an error, and its Retry fetches the catalogue again.
class FFCRelatedCommand : public BaseCommand {
 public:
  FFCRelatedCommand();

 private:
  void fetchAvailableProducts();
  void parseAvailableProducts();
};

// Makes a row for each product of the catalogue, and remembers its catalogue channels. Existing
// rows stay, so reset them before.
void readCatalogue(YELMUtils::XMLParser& catalogue);

}  // namespace velto::ProductsPanel
