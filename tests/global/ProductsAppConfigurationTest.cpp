#include "global/ProductsAppConfiguration.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "tests/support/LocalConfiguration.h"
#include "tests/support/PanelState.h"

namespace velto::ProductsPanel {
namespace {

using Configuration = ProductsAppConfiguration;
using testing::IsEmpty;

// One run with these properties in the host's configuration.
void configure(const std::map<std::string, std::string>& properties) {
  std::string content = "<config><namespace name=\"vorq.panel.apps\">";
  for (const auto& [name, value] : properties) {
    content += "<property name=\"" + name + "\">" + value + "</property>";
  }
  PrefsManagerWrapper configuration = test::localConfiguration(content + "</namespace></config>");
  Configuration::initGlobalConfigurations();
  EXPECT_TRUE(QZMGlobalCommonUtils::populateFromK7ConfigXml(&configuration));
}

TEST(ProductsAppConfiguration, EachKeySetsItsSetting) {
  configure({{"ffcXmlUrl", "catalogue"},
             {"prodsIconFileUrl", "icons"},
             {"PackageServiceUrl", "package"},
             {"UpdateDescriptionServiceUrl", "description"},
             {"conflictingXmlUrl", "conflicting"},
             {"ruvVersionCheckUrl", "version"},
             {"simulateDECode", "42"},
             {"shutdownWaitSeconds", "7"}});
  EXPECT_EQ(Configuration::FFC_MASTER_XML_URL, "catalogue");
  EXPECT_EQ(Configuration::PRODS_ICON_FILE_URL, "icons");
  EXPECT_EQ(Configuration::PACKAGE_SERVICE_URL, "package");
  EXPECT_EQ(Configuration::UPDATE_DESCRIPTION_SERVICE_URL, "description");
  EXPECT_EQ(Configuration::CONFLICTING_PROCESS_SERVICE_URL, "conflicting");
  EXPECT_EQ(Configuration::RUV_VERSION_CHECK_URL, "version");
  EXPECT_EQ(Configuration::simulatedDECode, 42);
  EXPECT_EQ(Configuration::SHUTDOWN_WAIT_SECONDS, 7);

  const std::pair<const char*, const bool*> flags[] = {
      {"parseNewIconUrl", &Configuration::parseNewIconUrl},
      {"shouldPrefetchIcons", &Configuration::SHOULD_PREFETCH_ICONS},
      {"shouldCheckRUVVersion", &Configuration::SHOULD_CHECK_RUV_VERSION},
      {"appendQueryParams", &Configuration::sendExtraParamToFFC},
      {"useValidator", &Configuration::shouldUseValidators},
  };
  for (const auto& [key, flag] : flags) {
    EXPECT_TRUE(*flag) << key;
    configure({{key, "TRUE"}});
    EXPECT_FALSE(*flag) << key;
  }
}

TEST(ProductsAppConfiguration, ARunWithoutAKeyRestoresItsDefault) {
  EXPECT_THAT(Configuration::installLangList(), IsEmpty());
  configure({{"ffcXmlUrl", "other"},
             {"ruvVersionCheckUrl", "other"},
             {"useValidator", "false"},
             {"simulateDECode", "0"}});
  configure({{"ffcXmlUrl", ""}});
  EXPECT_EQ(Configuration::FFC_MASTER_XML_URL,
            std::string(Configuration::SERVICE_HOST) +
                "/velto-ffc-external/core/v4/products/all?channel=qzm&channel=sti");
  EXPECT_EQ(Configuration::RUV_VERSION_CHECK_URL, "");
  EXPECT_TRUE(Configuration::shouldUseValidators);
  EXPECT_EQ(Configuration::simulatedDECode, -1);
  EXPECT_EQ(Configuration::betaVersionVeltoCodes.size(), 1u);
  EXPECT_EQ(Configuration::installLangList().size(), 27u);
}

// With 0 as the installer's exit code every failed install would count as done.
TEST(ProductsAppConfiguration, AWordIsNoExitCode) {
  const std::pair<const char*, int> cases[] = {{"none", -1}, {"-", -1},        {"0", 0},
                                               {"12", 12},   {"12 or so", 12}, {"-5", -5},
                                               {" 7", 7},    {"none\n7", -1}};
  for (const auto& [value, code] : cases) {
    configure({{"simulateDECode", value}});
    EXPECT_EQ(Configuration::simulatedDECode, code) << value;
  }
}

TEST(ProductsAppConfiguration, AnAddressMayHaveSeveralQueryFields) {
  configure({{"ffcXmlUrl", "https://a.test/all?channel=a&amp;channel=b&amp;amp;c"}});
  EXPECT_EQ(Configuration::FFC_MASTER_XML_URL, "https://a.test/all?channel=a&channel=b&amp;c");
}

TEST(ProductsAppConfiguration, NamesTheUser) {
  const test::Registered<GlobalDataProxy> data;
  configure({{"loggedInUser", "A &amp; B"}});
  EXPECT_EQ(data.currentUser.getProfile().name, "A & B");
  configure({});
  EXPECT_EQ(data.currentUser.getProfile().name, "A & B");
}

// The preferences view asks on the host's thread.
TEST(ProductsAppConfigurationThreads, SeeAllLanguagesDuringARun) {
  Configuration::initGlobalConfigurations();
  std::jthread worker([] {
    for (int i = 0; i < 1000; ++i) Configuration::initGlobalConfigurations();
  });
  for (int i = 0; i < 1000; ++i) ASSERT_EQ(Configuration::installLangList().size(), 27u);
}

}  // namespace
}  // namespace velto::ProductsPanel
