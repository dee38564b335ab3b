#pragma once

#include <string>

namespace velto::ProductsPanel {

// Whether the address begins with "http:" or "https:". No other one may be opened, since addresses
// come from the catalogue and the host.
bool isWebAddress(const std::string& url);

// Opens a web page. The container signs the user in there, if it can. Otherwise the page opens in
// the browser.
void openURL(const std::string& url);

// Opens the page with more information about a row, given by its name, such as "BBBB_1.0", or about
// a product, given by its code, such as "BBBB".
void invokeUrlFromSessionContext(const std::string& context);

// Has another panel of the client search for this text on the maker's web site.
void handleFotaraSearchTriggered(const std::string& searchText);

}  // namespace velto::ProductsPanel
