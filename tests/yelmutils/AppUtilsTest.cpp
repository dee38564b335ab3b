/*
 * Writes application bundles into a test machine's folder and looks up their versions by
 * identifier and prefix. An empty result stands for an application that wasn't found.
 */
#include "yelmutils/AppUtils.h"

#include <gtest/gtest.h>

#include "tests/support/Machine.h"

namespace YELMUtils {
namespace {

TEST(AppUtils, ReportsAnInstalledVersionThatBeginsWithThePrefix) {
  const test::Machine machine;
  const auto install = [&](const char* name, const char* identifier, const char* version) {
    machine.writeBundle(std::string("Applications/") + name,
                        {{"CFBundleIdentifier", identifier}, {"CFBundleVersion", version}});
  };
  install("Editor 10.app", "com.velto.editor", "10.3.1");
  install("Editor 11.app", "com.velto.editor", "11.0");
  install("Viewer.app", "com.velto.viewer", "11.0");
  // Has an empty identifier itself, so that the search for an empty one below could match
  // something.
  install("Nameless.app", "", "1.0");

  // An identifier must match in upper and lower case, so com.velto.Viewer finds nothing. The
  // prefix 11.0.1 is longer than the installed 11.0 and doesn't match either, while an empty
  // prefix accepts 10.3.1.
  const struct {
    const char* identifier;
    const char* prefix;
    const char* version;
  } cases[] = {
      {"com.velto.editor", "10.", "10.3.1"},
      {"com.velto.editor", "", "10.3.1"},
      {"com.velto.editor", "11.", ""},
      {"com.velto.viewer", "10.", ""},
      {"com.velto.viewer", "11.0.1", ""},
      {"com.velto.Viewer", "", ""},
      {"com.velto.none", "", ""},
      {"", "", ""},
  };
  for (const auto& [identifier, prefix, version] : cases) {
    EXPECT_EQ(AppUtils::getVersionofInstalledApp("", identifier, prefix), version)
        << identifier << " " << prefix;
  }
}

}  // namespace
}  // namespace YELMUtils
