#pragma once

#include <string>
#include <vector>

#include "global/GlobalDataProxy.h"

namespace test {

// What the maker's server says about a feature. `name` lacks the beginning that all names have,
// "com.velto.yelm.".
struct Feature {
  std::string name;
  std::string state;
  std::string data{};
};

// Tells the panel these features of the maker's server. They replace what the server said before.
inline void setFeatures(velto::ProductsPanel::GlobalDataProxy& proxy,
                        const std::vector<Feature>& features) {
  std::string response;
  for (const auto& [name, state, data] : features) {
    response += "<feature-entry id=\"com.velto.yelm." + name + "\" state=\"" + state + "\"><data>" +
                data + "</data></feature-entry>";
  }
  proxy.parseFeatureXml("<feature-response>" + response + "</feature-response>");
}

}  // namespace test
