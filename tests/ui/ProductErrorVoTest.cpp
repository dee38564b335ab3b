/*
 * Turns error descriptions written as XML into ProductErrorVo values and compares their fields.
 * The first test has ErrorUtilsClass write the XML from a BaseErrorVo, so writer and reader are
 * held to one format; the others spell the elements by hand to reach cases such as a missing type
 * or broken markup. Except where a test starts with none, an error gets the fixture's
 * LocalizationManager by pointer, which therefore has to outlive it.
 */
#include "ui/ProductErrorVo.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/host/ProcessMessageManager.h"
#include "localisation/LocalizationManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/ScriptedHost.h"
#include "ui/BaseErrorVo.h"
#include "ui/ErrorUtilsClass.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto ZSTR = descriptionParameter::ZSTR;
constexpr auto TEXT = descriptionParameter::TEXT;

// Nobody translates, so that each key stands for its English text.
class ProductErrorVoTest : public testing::Test {
 protected:
  // A document that can't be read fails the test but the error is still answered, so later
  // expectations may fail as well.
  ProductErrorVo read(const std::string& elements) {
    ProductErrorVo error(&texts);
    EXPECT_TRUE(error.initWithErrorString("<object>" + elements + "</object>"));
    return error;
  }

  test::FakeManager manager;
  test::ScriptedHost host;
  LocalizationManager texts{GetMessageManager()};
};

TEST_F(ProductErrorVoTest, ReadsWhatWasWritten) {
  BaseErrorVo written;
  written.extraErrorData = {{"nonTransparent", "true"}, {"path", "/a & b"}};
  // A text of the kind ZSTR is a key, an equals sign and the English text; one of the kind TEXT is
  // taken as it stands. So {0} becomes the app's name unchanged and {1} becomes English, without
  // lang.
  written.errTitle = "title={0} was not installed in {1}";
  written.errTitleParameters = {{"App <2>", TEXT}, {"lang=English", ZSTR}};
  written.errDesc = "desc=Close {0}, then {0} again";
  written.errDescParameters = {{"it", TEXT}};
  written.errorDescList = {
      {.valueParameter = {"Word & Co", TEXT}, .prefixParameter = {"close=Close: ", ZSTR}},
      {.valueParameter = {"mail=Mail", ZSTR}, .prefixParameter = {}}};
  written.showScrim = true;
  // Added after the parameters are filled in, so its own {0} stays in the description although
  // there is a parameter 0.
  written.errorDescSuffix = " ({0})";
  written.errorLink = {"more=More", "sysReq=https://system", linkParameter::URL};
  written.inlineButtonZstrID = "Update=Update";
  written.subTitleZstrID = "ErrorUninstalling=There was a problem";
  written.learnMoreType = LearnMore::WEB_PAGE;
  written.learnMoreURL = "https://more/?a=b&c";
  YELMUtils::XmlBuilder document(
      "<object><context>C1</context><customerSupportLink>https://help</customerSupportLink>"
      "</object>");
  ErrorUtilsClass::AddErrorVoRelatedXmlNodes(document.root(), &written);

  ProductErrorVo error(&texts);
  EXPECT_TRUE(error.initWithXMLParser(document.document()));
  EXPECT_EQ(error.context, "C1");
  EXPECT_EQ(error.errorData, written.extraErrorData);
  EXPECT_EQ(error.GetErrorData("path"), "/a & b");
  EXPECT_EQ(error.GetErrorData("other"), "");
  EXPECT_EQ(error.title, "App <2> was not installed in English");
  EXPECT_EQ(error.description, "Close it, then it again ({0})");
  // The lines of the list keep the ampersand escaped, unlike the error data above. The second line
  // has an empty prefix and so is just its value.
  EXPECT_THAT(error.descriptionList, ElementsAre("Close: Word &amp; Co", "Mail"));
  EXPECT_TRUE(error.isRecoverable);
  EXPECT_TRUE(error.showCustomerSupportLink);
  EXPECT_EQ(error.customerSupportLink, "https://help");
  EXPECT_TRUE(error.showScrim);
  EXPECT_FALSE(error.isModal);
  EXPECT_EQ(error.link.linkType, linkParameter::URL);
  EXPECT_EQ(error.link.text, "More");
  // The target of a URL link is resolved like a text and loses its key sysReq; ReadsAPopup shows
  // that a file link keeps d=/e whole.
  EXPECT_EQ(error.link.target, "https://system");
  // These two stay unresolved, key included, whereas primaryButtonText in ReadsAPopup is already
  // the text.
  EXPECT_EQ(error.inlineButtonZstrID, "Update=Update");
  EXPECT_EQ(error.subTitleZstrID, "ErrorUninstalling=There was a problem");
  EXPECT_EQ(error.learnMoreMode, LearnMore::WEB_PAGE);
  EXPECT_EQ(error.learnMoreURL, "https://more/?a=b&c");
}

TEST_F(ProductErrorVoTest, ReadsAPopup) {
  const ProductErrorVo error = read(
      "<isModal>true</isModal><showScrim>True</showScrim><errTitle>a={0}</errTitle>"
      "<errTitleParameters><parameter type='zstr'>b=B{0}</parameter></errTitleParameters>"
      "<primaryButtonZstrID>Done=Done</primaryButtonZstrID>"
      "<errorLink type='file' textZstringId='c=C'>d=/e</errorLink>"
      "<learnMore mode='url' URL='f'/>");
  EXPECT_TRUE(error.isModal);
  EXPECT_FALSE(error.showScrim) << "only the very text \"true\" counts";
  EXPECT_EQ(error.title, "a=B{0}") << "without a type a text is no key";
  EXPECT_EQ(error.primaryButtonText, "Done");
  EXPECT_EQ(error.secondaryButtonText + error.tertiaryButtonText, "");
  EXPECT_EQ(error.link.linkType, linkParameter::FILE_PATH);
  EXPECT_EQ(error.link.text, "C");
  EXPECT_EQ(error.link.target, "d=/e");
  // The mode is compared exactly, too: url in small letters isn't URL, so the error dialog is
  // meant.
  EXPECT_EQ(error.learnMoreMode, LearnMore::ERROR_DIALOG);
}

TEST_F(ProductErrorVoTest, ThePrefixesSayHowManyLinesThereAre) {
  const std::string prefix = "<prefixParameter>p</prefixParameter>";
  const std::string value = "<valueParameter>v</valueParameter>";
  const auto lines = [&](const std::string& descriptions) {
    return read("<errorDescList>" + descriptions + "</errorDescList>").descriptionList;
  };
  const std::string pair = "<description>" + prefix + value + "</description>";
  EXPECT_THAT(lines(pair + pair + "<description>" + value + "</description>"),
              ElementsAre("pv", "pv"));
  // Prefixes and values are paired by position over the whole list, not within one description: p,
  // p, p meet v, v, which leaves the third line without a value. Above, two prefixes and three
  // values give two lines.
  EXPECT_THAT(lines("<description>" + prefix + "</description>" + pair + pair),
              ElementsAre("pv", "pv", "p"));
}

TEST_F(ProductErrorVoTest, WithoutATextServiceKeysReadAsNothing) {
  ProductErrorVo error(nullptr);
  EXPECT_TRUE(
      error.initWithErrorString("<object><errTitle type='zstr'>a=A</errTitle>"
                                "<errDesc>{0}</errDesc><errDescParameters><parameter>b</parameter>"
                                "</errDescParameters></object>"));
  EXPECT_EQ(error.title, "");
  EXPECT_EQ(error.description, "{0}");
  EXPECT_TRUE(error.setLocalizationManager(&texts));
  EXPECT_EQ(error.getResolvedString({"a=A", ZSTR}), "A");
}

TEST_F(ProductErrorVoTest, OnlyADocumentChangesIt) {
  ProductErrorVo error = read(
      "<context>C</context><errorLink type='file'>/a</errorLink><learnMore mode='URL' URL='u'/>");
  EXPECT_FALSE(error.initWithErrorString("<object>"));
  EXPECT_EQ(error.context + error.link.target + error.learnMoreURL, "C/au");
  // Well-formed markup with another root is accepted and resets the fields, so nothing of the
  // earlier error remains; the context inside the foreign root isn't read.
  EXPECT_TRUE(error.initWithErrorString("<other><context>D</context></other>"));
  EXPECT_EQ(error.context + error.link.target + error.learnMoreURL, "");
  EXPECT_EQ(error.link.linkType, linkParameter::URL);
  EXPECT_THAT(error.descriptionList, IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
