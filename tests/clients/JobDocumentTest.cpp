#include "clients/JobDocument.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(JobDocument, KeepsTheOrderOfItsArguments) {
  JobDocument job("K", "downloadUpdates");
  job.add("proxyUserName", "").addList("updates", "refid", {"B/2", "A/1"}).addList("none", "x", {});
  job.addGroup("headerData", {{"Authorization", "token"}, {"x-api-key", "key"}});
  EXPECT_EQ(markup(job.text()),
            "<dlmargs><SessionKey>K</SessionKey><operation>downloadUpdates</operation>"
            "<proxyUserName/><updates><refid>B/2</refid><refid>A/1</refid></updates><none/>"
            "<headerData><Authorization>token</Authorization><x-api-key>key</x-api-key>"
            "</headerData></dlmargs>");
}

TEST(JobDocument, SendsMarkupInAValueAsText) {
  const std::string path = "/Apps/<a> & </path><path>";
  JobReply request(JobDocument().add("path", path).text());
  EXPECT_THAT(request.values("/dlmargs/path"), ElementsAre(path));
}

TEST(JobDocument, GoesOnWithAGivenRequest) {
  const struct {
    const char* given;
    const char* result;
  } cases[] = {
      {"<dlmargs><a>1</a></dlmargs>", "<dlmargs><a>1</a><b>2</b></dlmargs>"},
      {"", "<dlmargs><b>2</b></dlmargs>"},
      {"no markup", "<dlmargs><b>2</b></dlmargs>"},
  };
  for (const auto& [given, result] : cases) {
    EXPECT_EQ(markup(JobDocument(given).add("b", "2").text()), result) << given;
  }
}

TEST(JobReply, TellsAFailureByItsResultAlone) {
  const struct {
    const char* reply;
    bool isError;
  } cases[] = {
      {"<output><result>success</result></output>", false},
      {"<output><result>Success</result></output>", true},
      {"<output><result>failed</result></output>", true},
      {"<output><result/></output>", true},
      {"<reply><output><result>failed</result></output></reply>", true},
      {"<output><errorType>AdminPrivilegeFailed</errorType></output>", false},
      {"<result>failed</result>", false},
      {"", false},
      {"failed", false},
  };
  for (const auto& [reply, isError] : cases) EXPECT_EQ(JobReply(reply).isError(), isError) << reply;
}

TEST(JobReply, GivesItsValues) {
  JobReply reply("<output><code>a&amp;b</code><code>c</code><empty/></output>");
  EXPECT_TRUE(reply.isXml());
  EXPECT_EQ(reply.value("//code"), "a&b");
  EXPECT_THAT(reply.values("/output/code"), ElementsAre("a&b", "c"));
  EXPECT_TRUE(reply.has("/output/empty"));
  EXPECT_FALSE(reply.has("/output/missing"));
  EXPECT_EQ(reply.value("/output/missing"), "");

  JobReply unreadable("no markup");
  EXPECT_FALSE(unreadable.isXml());
  EXPECT_FALSE(unreadable.has("/output"));
  EXPECT_EQ(unreadable.value("/output"), "");
  EXPECT_THAT(unreadable.values("/output"), IsEmpty());
}

TEST(ErrorDocument, NamesItsSession) {
  EXPECT_EQ(markup(errorDocument("K", "mediaCorrupt")),
            "<output><SessionKey>K</SessionKey><errorType>mediaCorrupt</errorType></output>");
  EXPECT_EQ(markup(errorOfSession("<output><result>failed</result></output>", "K")),
            "<output><result>failed</result><SessionKey>K</SessionKey></output>");
  EXPECT_EQ(errorOfSession("no markup", "K"), "");
}

}  // namespace
}  // namespace velto::ProductsPanel
