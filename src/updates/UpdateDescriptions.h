#pragma once

#include <optional>
#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// What the maker's service says about updates of the newer installer technology.
namespace QZMGlobalCommonUtils {

struct DescriptionOptions {
  bool awaitsProfile = true;  // also one that is known to be missing
};

// Asks for those that are missing, for each once. True when there was one. When the user's profile
// is missing too, it waits for that once, and leaves the descriptions to the next call.
bool downloadZVUpdateDescriptions(const DescriptionOptions& options = {});
// None without a profile.
std::optional<std::string> getUpdateDescriptionForProduct(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
