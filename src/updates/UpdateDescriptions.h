#pragma once

#include <optional>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// In this header: functions for the texts that the maker's service has about updates of "zvPackage"
// products.
namespace QZMGlobalCommonUtils {

struct DescriptionOptions {
  // Whether to wait for the user's profile if it is missing, which may take 25 seconds. The maker's
  // service needs the profile's access token to send the texts about updates. If this is false,
  // none are downloaded while the profile is missing.
  bool awaitsProfile = true;
};

// Asks the maker's service for the texts about all "zvPackage" updates on offer, waits for them,
// and stores them in the rows. Texts that are known already aren't asked for again. Returns true
// when it has asked for at least one. Without the user's profile it stops, and the next call tries
// again.
bool downloadZVUpdateDescriptions(const DescriptionOptions& options = {});
// Asks the maker's service for the text about the update to the row's version, waits for it, and
// returns it. Returns an empty text when the service has none or the download fails. The request
// needs the user's profile: if that is missing, waits up to 25 seconds for it, and returns nothing
// when it doesn't come.
std::optional<std::string> getUpdateDescriptionForProduct(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
