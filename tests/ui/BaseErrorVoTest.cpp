#include "ui/BaseErrorVo.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/FakeManager.h"
#include "ui/ErrorKinds.h"

namespace velto::ProductsPanel {
namespace {

class BaseErrorVoTest : public testing::Test {
 protected:
  test::FakeManager manager;
};

TEST_F(BaseErrorVoTest, EachKindHasItsOwnSupportPage) {
  const struct {
    BaseErrorVo error;
    const char* key;
  } cases[] = {
      {BaseErrorVo(), "$$$/VORQ/AppsPanel/Common/goSupportLink"},
      {DownloadErrorVo(), "$$$/VORQ/AppsPanel/Common/DownloadErrorLink"},
      {ExtractionErrorVo(), "$$$/VORQ/AppsPanel/Common/ExtractErrorLink"},
      {GenericFatalErrorVo(), "$$$/VORQ/AppsPanel/Common/GenericFatalErrorLink"},
      {InstallationErrorVo(nullptr), "$$$/VORQ/AppsPanel/Common/InstallErrorLink"},
      {UpdateInstallErrorVo(nullptr), "$$$/VORQ/AppsPanel/Common/UpdateErrorLink"},
  };
  for (const auto& [error, key] : cases) EXPECT_EQ(error.customerSupportLink, key);
}

TEST_F(BaseErrorVoTest, ResettingKeepsWhatTheErrorIs) {
  DownloadErrorVo download;
  EXPECT_EQ(download.errCategory, "RecoverableErrCategory");
  InstallationErrorVo installation(nullptr);
  for (BaseErrorVo* error : std::initializer_list<BaseErrorVo*>{&download, &installation}) {
    error->setTitleZstrID("title");
    error->errDesc = "description";
    error->errTitleParameters = error->errDescParameters = {
        BaseErrorVo::createDescriptionParamer("App", descriptionParameter::TEXT)};
    error->hideInlineButton = true;
    error->learnMoreType = LearnMore::WEB_PAGE;
    error->errCode = error->errorDescSuffix = "7";
    error->errCategory = BaseErrorVo::errFatalCategory;

    error->resetVO();
    EXPECT_EQ(error->errTitle + error->errDesc, "");
    EXPECT_TRUE(error->errTitleParameters.empty() && error->errDescParameters.empty());
    EXPECT_FALSE(error->hideInlineButton);
    EXPECT_EQ(error->learnMoreType, LearnMore::ERROR_DIALOG);
    EXPECT_EQ(error->errorDescSuffix, "7");
    EXPECT_EQ(error->errCategory, "FatalErrCategory");
  }
  EXPECT_EQ(download.errCode, "") << "only a download's error forgets it";
  EXPECT_EQ(installation.errCode, "7");
}

TEST_F(BaseErrorVoTest, ListsTheConflictingProcessesBelowAnEmptyLine) {
  BaseErrorVo error;
  QZMGlobalCommonUtils::setConflictingProcessList({"B", "A"}, {"B"}, &error);
  std::vector<std::string> lines;
  for (const auto& [value, prefix] : error.errorDescList) {
    EXPECT_EQ(value.type, descriptionParameter::TEXT);
    EXPECT_EQ(prefix.type,
              prefix.text.empty() ? descriptionParameter::TEXT : descriptionParameter::ZSTR);
    lines.push_back(prefix.text + value.text);
  }
  EXPECT_THAT(lines, testing::ElementsAre("", "Hyphen B", "Hyphen A", "Hyphen B"));
}

}  // namespace
}  // namespace velto::ProductsPanel
