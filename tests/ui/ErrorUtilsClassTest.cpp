#include "ui/ErrorUtilsClass.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/FakeManager.h"
#include "tests/support/Markup.h"
#include "ui/ErrorKinds.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::HasSubstr;
using testing::Not;

constexpr auto ZSTR = descriptionParameter::ZSTR;
constexpr auto TEXT = descriptionParameter::TEXT;

class ErrorUtilsClassTest : public testing::Test {
 protected:
  std::string describe(const BaseErrorVo& error) {
    YELMUtils::XmlBuilder object("<object/>");
    ErrorUtilsClass::AddErrorVoRelatedXmlNodes(object.root(), &error);
    return markup(object.text());
  }

  test::FakeManager manager;
};

TEST_F(ErrorUtilsClassTest, DescribesAnErrorThatSaysNothing) {
  EXPECT_EQ(describe(BaseErrorVo()),
            "<object><errorData/><errType/><errCode/><errTitle type=\"zstr\"/>"
            "<errTitleParameters/><errDesc type=\"zstr\"/><errDescParameters/><errorDescList/>"
            "<isRecoverable>true</isRecoverable>"
            "<showCustomerSupportLink>true</showCustomerSupportLink>"
            "<learnMore mode=\"errorDialog\"/><hideInlineButton>False</hideInlineButton></object>");
}

TEST_F(ErrorUtilsClassTest, DescribesAllThatAnErrorCanSay) {
  BaseErrorVo error;
  error.extraErrorData = {{"b", "2"}, {"a", "<1>"}};
  error.errType = "diskFull";
  error.errCode = "E7";
  error.errTitle = "InstallErrors/title";
  error.errTitleParameters = {{"Data", TEXT}, {"Update=Update", ZSTR}};
  error.errDesc = "InstallErrors/desc";
  error.errDescParameters = {{"Disk & Co", TEXT}};
  error.errorDescList = {{.valueParameter = {"App", TEXT}, .prefixParameter = {"Close", ZSTR}}};
  error.errCategory = BaseErrorVo::errFatalCategory;
  error.showScrim = true;
  error.errorDescSuffix = " (7)";
  error.errorLink = {"MoreInformation", "/tmp/Summary.htm", linkParameter::FILE_PATH};
  error.inlineButtonZstrID = "Update=Update";
  error.subTitleZstrID = "ErrorUninstalling";
  error.learnMoreType = LearnMore::WEB_PAGE;
  error.learnMoreURL = "https://a/?b&c";
  error.hideInlineButton = true;
  EXPECT_EQ(describe(error),
            "<object><errorData><a>&lt;1&gt;</a><b>2</b></errorData>"
            "<errType>diskFull</errType><errCode>E7</errCode>"
            "<errTitle type=\"zstr\">InstallErrors/title</errTitle><errTitleParameters>"
            "<parameter type=\"text\">Data</parameter>"
            "<parameter type=\"zstr\">Update=Update</parameter></errTitleParameters>"
            "<errDesc type=\"zstr\">InstallErrors/desc</errDesc><errDescParameters>"
            "<parameter type=\"text\">Disk &amp; Co</parameter></errDescParameters>"
            "<errorDescList><description><valueParameter type=\"text\">App</valueParameter>"
            "<prefixParameter type=\"zstr\">Close</prefixParameter></description></errorDescList>"
            "<isRecoverable>false</isRecoverable>"
            "<showCustomerSupportLink>true</showCustomerSupportLink><showScrim>true</showScrim>"
            "<errorDescSuffix> (7)</errorDescSuffix>"
            "<errorLink textZstringId=\"MoreInformation\" type=\"file\">/tmp/Summary.htm"
            "</errorLink><inlineButtonZstrID>Update=Update</inlineButtonZstrID>"
            "<subTitleZstrID>ErrorUninstalling</subTitleZstrID>"
            "<learnMore mode=\"URL\" URL=\"https://a/?b&amp;c\"/>"
            "<hideInlineButton>True</hideInlineButton></object>");
}

TEST_F(ErrorUtilsClassTest, OnlyOneCategoryIsFinal) {
  const struct {
    const char* category;
    const char* isRecoverable;
  } cases[] = {
      {BaseErrorVo::errFatalCategory, "false"},
      {BaseErrorVo::errFatalWithRetryCategory, "true"},
      {BaseErrorVo::errFatalWithoutCancelCategory, "true"},
      {BaseErrorVo::errRecoverableCategory, "true"},
      {BaseErrorVo::errAutoRecoverableCategory, "true"},
      {DownloadErrorVo::proxyErrCategory, "true"},
  };
  for (const auto& [category, isRecoverable] : cases) {
    BaseErrorVo error;
    error.errCategory = category;
    EXPECT_THAT(describe(error), HasSubstr("<isRecoverable>" + std::string(isRecoverable)))
        << category;
  }
}

TEST_F(ErrorUtilsClassTest, ALinkNeedsATarget) {
  BaseErrorVo error;
  error.errorLink.text = "MoreInformation";
  EXPECT_THAT(describe(error), Not(HasSubstr("errorLink")));
  error.errorLink.target = "Common/sysReqLink";
  EXPECT_THAT(describe(error), HasSubstr("type=\"URL\">Common/sysReqLink</errorLink>"));
}

TEST_F(ErrorUtilsClassTest, ShowsAnErrorOfTheWholePanel) {
  DownloadErrorVo error;
  error.errType = "networkDisconnect";
  error.errCode = "-1009";
  error.errTitle = "DownloadErrors/commonDownloadErrTitle";
  error.errDesc = "DownloadErrors/networkUnavailable";
  error.showScrim = true;
  ErrorUtilsClass::showGlobalError(&error);

  ASSERT_EQ(manager.propertyChanges.size(), 1u);
  const auto& [property, document] = manager.propertyChanges.front();
  EXPECT_EQ(property, "productsAppErrorGlobal");
  EXPECT_EQ(markup(document),
            "<object><context/><errorData/><errType>networkDisconnect</errType>"
            "<errCode>-1009</errCode>"
            "<errTitle type=\"zstr\">DownloadErrors/commonDownloadErrTitle</errTitle>"
            "<errTitleParameters/>"
            "<errDesc type=\"zstr\">DownloadErrors/networkUnavailable</errDesc>"
            "<errDescParameters/><errorDescList/><isRecoverable>true</isRecoverable>"
            "<showCustomerSupportLink>true</showCustomerSupportLink><showScrim>true</showScrim>"
            "<learnMore mode=\"errorDialog\"/><hideInlineButton>False</hideInlineButton></object>");
}

}  // namespace
}  // namespace velto::ProductsPanel
