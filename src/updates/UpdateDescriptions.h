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
// and stores them in the rows. Returns true when it has asked for at least one.
//
// Asks only once for each row, even if the download fails, until `forgetEmptyDescriptions` is
// called. But while the user's profile is missing, it asks for nothing, and the next call tries
// again.
bool downloadZVUpdateDescriptions(const DescriptionOptions& options = {});
// Has the next call of `downloadZVUpdateDescriptions` ask again for the texts that the service
// didn't have, or that couldn't be downloaded.
void forgetEmptyDescriptions();
// Downloads the text about the update to the row's version from the maker's service, and waits for
// it. The text is empty when the service has none or the download fails.
//
// The request needs the user's profile. If that is missing, waits for it first, and returns
// `std::nullopt` if it doesn't come within 25 seconds.
std::optional<std::string> getUpdateDescriptionForProduct(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
