#pragma once

#include <string>

namespace velto::ProductsPanel {

// Whether the address begins with "http:" or "https:", in small or capital letters. An address from
// the catalogue or the host may only be opened if it does. `openURL` tests that itself.
bool isWebAddress(const std::string& url);

// Opens a web page. The container signs the user in there, if it can. Otherwise the page opens in
// the browser. Does nothing when `isWebAddress` refuses the address.
void openURL(const std::string& url);

// Opens the web page about a product. `context` is the name of its row, such as "BBBB_1.0", or its
// product code, such as "BBBB".
void invokeUrlFromSessionContext(const std::string& context);

// Has another panel of the client search for this text on the maker's web site.
void handleFotaraSearchTriggered(const std::string& searchText);

}  // namespace velto::ProductsPanel
