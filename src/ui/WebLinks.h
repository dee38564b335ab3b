#pragma once

#include <string>

namespace velto::ProductsPanel {

// Addresses come from the catalogue and the host: nothing but http and https may be opened.
bool isWebAddress(const std::string& url);

// Opens the page, signed in when the container can do it, else in the browser.
void openURL(const std::string& url);

// The "more information" page of the row with that context.
void invokeUrlFromSessionContext(const std::string& context);

// Hands the search to the media panel.
void handleFotaraSearchTriggered(const std::string& searchText);

}  // namespace velto::ProductsPanel
