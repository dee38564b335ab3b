#pragma once

#include <string>
#include <vector>

#include "global/GlobalDataProxy.h"

namespace test {

// The full name begins with "com.velto.yelm.".
struct Feature {
  std::string name;
  std::string state;
  std::string data{};
};

// What the service switches on and off, in place of what it did before.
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
