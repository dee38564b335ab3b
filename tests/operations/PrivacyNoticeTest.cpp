/*
 * Checks how the acceptance of the privacy notice is stored and read back, and which page suffix
 * belongs to a locale. Saving writes a small preferences file below the user's application support
 * folder, and reading answers yes only if that file says so. Obstacles in the file's place and
 * damaged contents must lead to the notice being shown again, not to a failure.
 */
#include "operations/PrivacyNotice.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "tests/support/LogCapture.h"
#include "tests/support/Machine.h"
#include "yelmutils/FileUtils.h"

namespace velto::ProductsPanel {
namespace {

using YELMUtils::FileUtils;

class PrivacyNoticeTest : public testing::Test {
 protected:
  // The machine is a member, so it is already in place when the body asks for the folder.
  PrivacyNoticeTest() {
    FileUtils::GetDirectoryPath(FileUtils::UserApplicationSupport, folder);
    folder += "/Velto";
    file = folder + "/PII/com.velto.pii.prefs";
  }

  const test::Machine machine;
  std::string folder;
  std::string file;
};

TEST_F(PrivacyNoticeTest, RemembersThatTheNoticeWasAccepted) {
  EXPECT_FALSE(isPIIAlreadyShown());
  const test::LogCapture log;
  FileUtils::CreateDirectoryAtPath(std::filesystem::path(folder).parent_path());
  // A plain file where a folder is needed keeps the preferences from being written. The failure is
  // logged, and the notice still counts as not shown.
  ASSERT_TRUE(
      FileUtils::CreateFileWithContentAtPath(folder, "a file in the place of the maker's folder"));
  savePIIPreference();
  EXPECT_TRUE(log.has(50, "Save PII failed - File: " + file));
  EXPECT_FALSE(isPIIAlreadyShown());
  std::filesystem::remove(folder);

  // A folder in the file's place.
  FileUtils::CreateDirectoryAtPath(file + "/folder");
  EXPECT_FALSE(isPIIAlreadyShown());
  // The folder is gone after the check, which leaves the place free for the save below.
  EXPECT_FALSE(FileUtils::PathExists(file));

  savePIIPreference();
  EXPECT_TRUE(isPIIAlreadyShown());
  std::string content;
  FileUtils::LoadContentOfFileAtPath(file, content);
  // The expression is anchored at both ends, so the file may hold nothing but these three
  // properties in this order.
  EXPECT_TRUE(StringUtils::MatchRegularExpression(
      "^<prefs><property key=\"piiNoticeShown\">YES</property><property "
      "key=\"piiNoticeVersion\">1.0</property><property key=\"timestamp\">"
      "\\d{4}-\\d\\d-\\d\\d \\d\\d:\\d\\d:\\d\\d</property></prefs>$",
      content, true))
      << content;
}

TEST_F(PrivacyNoticeTest, ReadsWhatOthersWrote) {
  // The value is compared without regard to case. A different key, an unfinished document or an
  // empty file counts as not shown.
  const std::pair<const char*, bool> cases[] = {
      {"<prefs><property key=\"piiNoticeShown\">yes</property></prefs>", true},
      {"<prefs><property key=\"piiNoticeShown\">NO</property></prefs>", false},
      {"<prefs><property key=\"other\">YES</property></prefs>", false},
      {"<prefs>", false},
      {"", false}};
  FileUtils::CreateDirectoryAtPath(folder + "/PII");
  for (const auto& [content, isShown] : cases) {
    ASSERT_TRUE(FileUtils::CreateFileWithContentAtPath(file, content));
    EXPECT_EQ(isPIIAlreadyShown(), isShown) << content;
  }
}

TEST_F(PrivacyNoticeTest, TheCountryChoosesThePage) {
  // The suffix follows the country where there is one, with a hyphen as good as an underscore:
  // ja-JP gives _jp. Some countries add the language, as fr_CA gives _ca_fr. Without a country,
  // "uk" has a page and "ko" has none, and an empty locale gives an empty suffix.
  const std::pair<const char*, const char*> cases[] = {
      {"de_DE", "_de"}, {"fr_CA", "_ca_fr"}, {"en_AE", "_mena_en"}, {"en_US", ""},
      {"ja-JP", "_jp"}, {"ko", ""},          {"uk", "_uk"},         {"", ""}};
  for (const auto& [locale, suffix] : cases) {
    EXPECT_EQ(getPIILearnMoreURLSuffix(locale), suffix) << locale;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
