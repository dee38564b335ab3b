#pragma once

#include <gtest/gtest.h>

#include <string>

#include "core/host/ProcessMessageManager.h"
#include "global/PrefsManagerWrapper.h"
#include "tests/support/ScriptedHost.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

// Returns what the panel loads when the host's local configuration has these elements. No other
// ScriptedHost may exist during the call.
inline velto::ProductsPanel::PrefsManagerWrapper localConfiguration(const std::string& content) {
  const TemporaryFolder folder;
  const std::string file = folder.write("config.xml", "<K7Config>" + content + "</K7Config>");
  ScriptedHost host;
  host.answer("GetLocalConfigXmlPath", "<output>" + file + "</output>");
  velto::ProductsPanel::PrefsManagerWrapper configuration(
      velto::ProductsPanel::GetMessageManager()->getExternalGateway(), {});
  EXPECT_TRUE(configuration.initLocalConfig());
  return configuration;
}

// Returns a local configuration that sends requests for one server to another one.
inline velto::ProductsPanel::PrefsManagerWrapper redirection(const std::string& from,
                                                             const std::string& to) {
  return localConfiguration("<redirections><hostRedirections><link><from>" + from + "</from><to>" +
                            to + "</to></link></hostRedirections></redirections>");
}

}  // namespace test
