/*
 * Checks how a language is chosen for a product and how a list of languages is sorted. The choice
 * depends only on the locales under which the product has language sets, on the locale asked for
 * and on the candidates given by the caller. The sorting is left to the interface layer, whose
 * replies are scripted here.
 */
#include "catalog/InstallLanguage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/BaseProduct.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "global/ProductsAppConfiguration.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;
namespace Utils = QZMGlobalCommonUtils;

TEST(InstallLanguage, ChoosesTheNextBestLocaleOfAProduct) {
  ProductsAppConfiguration::initGlobalConfigurations();
  using Locales = std::vector<std::string>;
  const struct {
    Locales available;
    const char* locale;
    Locales candidates;
    // Decides about products that have only "mul": if false, the locale asked for is returned as
    // it is; if true, nothing fits.
    bool exactOnly;
    // Empty if no locale fits. The English one serves for pt_PT and for an empty locale, but not
    // for fr_FR when fr_CA is there. Candidates are tried in their order: for fr_CA they lead to
    // fr_MA, while without them fr_FR is chosen.
    const char* choice;
  } cases[] = {
      {{"de_DE", "en_US"}, "de_DE", {}, true, "de_DE"},
      {{"fr_CA", "en_US"}, "fr_FR", {}, true, ""},
      {{"fr_MA", "fr_FR"}, "fr_CA", {}, true, "fr_FR"},
      {{"fr_MA", "fr_FR"}, "fr_CA", {"fr_MA", "fr_FR"}, true, "fr_MA"},
      {{"en_US"}, "pt_PT", {}, true, "en_US"},
      {{"ja_JP"}, "pt_PT", {}, true, ""},
      {{"en_US"}, "", {}, true, "en_US"},
      {{"mul"}, "pt_PT", {}, false, "pt_PT"},
      {{"mul"}, "pt_PT", {}, true, ""},
  };
  for (const auto& [available, locale, candidates, exactOnly, choice] : cases) {
    BaseProduct product;
    LocalizedProduct languageSet("", &product);
    // Only the keys matter for the choice, so one language set can stand behind them all.
    for (const std::string& name : available) product.languageSetsByLocale[name] = &languageSet;
    ProductSessionData row(&product);
    EXPECT_EQ(Utils::getNextBestLanguage(&row, locale, candidates, exactOnly), choice)
        << locale << " of " << testing::PrintToString(available);
  }
}

TEST(InstallLanguage, TriesASetOfCandidatesInItsOrder) {
  BaseProduct product;
  LocalizedProduct languageSet("", &product);
  product.languageSetsByLocale = {{"es_ES", &languageSet}, {"es_MX", &languageSet}};
  ProductSessionData row(&product);
  // A std::set sorts its elements, so es_ES is tried first although it is written last. A caller
  // whose order matters has to pass a vector.
  const std::set<std::string> candidates = {"es_MX", "es_ES"};
  EXPECT_EQ(Utils::getNextBestLanguage(&row, "es_LA", candidates, true), "es_ES");
}

TEST(InstallLanguage, SortsLanguagesAsTheSystemPrefersThem) {
  test::ScriptedHost host;
  // The empty language element must not reach the result.
  host.answer("sortLanguageListAccordingToOs",
              "<output><result>success</result><languages><language>de_DE</language><language/>"
              "<language>en_US</language></languages></output>");
  EXPECT_THAT(Utils::sortLanguagesBasedOnOS({"en_US", "de_DE"}), ElementsAre("de_DE", "en_US"));
  const MessageObject message = host.messages().back();
  EXPECT_EQ(message.targetID, "AppsPanel_IL");
  EXPECT_EQ(markup(message.xmlData),
            "<dlmargs><languages><language>en_US</language><language>de_DE</language></languages>"
            "</dlmargs>");

  // Only an explicit success counts. Otherwise the result is empty and not the list that was
  // passed in, so a caller must be ready for an empty list.
  for (const char* reply :
       {"<output><result>failed</result><languages><language>en_US</language></languages></output>",
        "<output><languages><language>en_US</language></languages></output>", "", "no markup"}) {
    host.answer("sortLanguageListAccordingToOs", reply);
    EXPECT_THAT(Utils::sortLanguagesBasedOnOS({"en_US"}), IsEmpty()) << reply;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
