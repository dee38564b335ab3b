#include "stores/NativeProductProbe.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/Machine.h"

namespace {

using Info = std::map<std::string, std::string>;

class NativeProductProbeTest : public testing::Test {
 protected:
  // The path of the bundle that is found, or empty.
  std::string find(const char* identifier, const char* version, const char* extension = nullptr) {
    NativeProductInfo product{identifier, version, extension, true, "old", "old"};
    EXPECT_EQ(nrGetNative_InstallState(&product), 0);
    const std::string path = product.bundlePath;
    EXPECT_EQ(product.isInstalled, !path.empty());
    EXPECT_EQ(product.installFolder, path.substr(0, path.rfind('/')));
    return path;
  }

  const test::Machine machine;
};

TEST_F(NativeProductProbeTest, ComparesTheBeginningOfTheVersion) {
  machine.writeBundle("Applications/A.app", {{"CFBundleVersion", "1"}});
  const std::string draw = machine.writeBundle(
      "Applications/Draw.app", {{"CFBundleIdentifier", "org.draw"}, {"CFBundleVersion", "1.10"}});
  const std::string edit = machine.writeBundle(
      "Applications/Art/Edit.app",
      {{"CFBundleIdentifier", "org.edit"}, {"CFBundleShortVersionString", "3.2"}});
  const struct {
    const char *identifier, *version;
    std::string path;
  } cases[] = {
      {"org.draw", "1.1", draw},
      {"org.draw", "1.10.1", ""},
      {"org.draw", "", draw},
      {"org.draw", "2", ""},
      {"org.edit", "3", edit},
      {"org", "1.1", ""},
      {"", "", ""},
  };
  for (const auto& [identifier, version, path] : cases) {
    EXPECT_EQ(find(identifier, version), path) << identifier << " " << version;
  }
  NativeProductInfo product{};
  EXPECT_EQ(nrGetNative_InstallState(nullptr), 1);
  EXPECT_EQ(nrGetNative_InstallState(&product), 1);
  product.bundleIdentifier = "org.draw";
  EXPECT_EQ(nrGetNative_InstallState(&product), 1);
}

TEST_F(NativeProductProbeTest, LooksAmongThoseThatOpenADocument) {
  const auto write = [&](const std::string& name, const std::string& extension) {
    machine.write(name + "/Contents/Info.plist",
                  "<plist><dict><key>CFBundleIdentifier</key><string>org.draw</string>"
                  "<key>CFBundleVersion</key><string>1.1</string>"
                  "<key>CFBundleDocumentTypes</key><array><dict><key>CFBundleTypeExtensions</key>"
                  "<array><string>" +
                      extension + "</string></array></dict></array></dict></plist>");
    return machine / name;
  };
  write("Applications/.Trash/Draw.app", "drw");
  EXPECT_EQ(find("org.draw", "1", "drw"), "");
  EXPECT_EQ(find("org.draw", "1"), "");
  write("Applications/A.app", "txt");
  const std::string draw = write("Applications/Draw.app", "drw");
  EXPECT_EQ(find("org.draw", "1", "drw"), draw);
  EXPECT_EQ(find("org.other", "1", "drw"), "");
  EXPECT_EQ(find("org.draw", "1", "png"), "");
}

TEST_F(NativeProductProbeTest, AddsToWhatIsKnownOfAnApplication) {
  const std::string path =
      machine.writeBundle("Draw.app", {{"CFBundleName", "Draw"}, {"CFBundleVersion", "1"}});
  Info info{{"CFBundleName", "Mine"}};
  EXPECT_FALSE(nrGetApplicationInfo((machine / "None.app").c_str(), &info));
  EXPECT_FALSE(nrGetApplicationInfo(path.c_str(), nullptr));
  EXPECT_TRUE(nrGetApplicationInfo(path.c_str(), &info));
  EXPECT_EQ(
      info,
      (Info{{"ApplicationBundlePath", path}, {"CFBundleName", "Mine"}, {"CFBundleVersion", "1"}}));
}

}  // namespace
