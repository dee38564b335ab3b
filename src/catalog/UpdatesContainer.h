#pragma once

#include <map>
#include <memory>
#include <string>

namespace velto::ProductsPanel {

class GlobalSessionProxy;
class RecommendingProductsInfo;
class ScreenInfoProxy;
class UpdateInfo;

// All updates that the updater offers, and the channels that recommend them. The global session
// proxy owns the one container. What it hands out lives until the next reset.
class UpdatesContainer {
 public:
  UpdatesContainer();
  ~UpdatesContainer();
  UpdatesContainer(const UpdatesContainer&) = delete;
  UpdatesContainer& operator=(const UpdatesContainer&) = delete;

  // Takes one `UpdateRef` element, and asks the interface layer about channels that are new.
  void addUpdateInfo(const std::string& updateRefXml, GlobalSessionProxy* sessionProxy,
                     ScreenInfoProxy* = nullptr);
  // Null when there is none.
  UpdateInfo* getUpdateforRefID(const std::string& refID) const;
  // By channel id.
  const std::map<std::string, std::unique_ptr<RecommendingProductsInfo>>&
  getRecommendingProductsMap() const;
  // The updater's document, to be read and written in place. A reset leaves it.
  std::string& getXJUTracker();
  void resetUpdatesData();
};

}  // namespace velto::ProductsPanel
