#pragma once

#include <string>

namespace velto::ProductsPanel {

// Whether the address begins with "http:" or "https:". No other one may be opened, since addresses
// come from the catalogue and the host.
bool isWebAddress(const std::string& url);

// Opens a web page. The container signs the user in there, if it can. Otherwise the page opens in
// the browser.
void openURL(const std::string& url);

// Opens the page with more information about the row with this name, or about the product with this
// code.
void invokeUrlFromSessionContext(const std::string& context);

// Passes the search on to another panel of the client.
void handleFotaraSearchTriggered(const std::string& searchText);

}  // namespace velto::ProductsPanel
