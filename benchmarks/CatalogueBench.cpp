// The way from the catalogue's file to the related rows, beside the XML library that only parses
// it.

#include <libxml/parser.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "benchmarks/Comparison.h"
#include "benchmarks/Panel.h"
#include "catalog/FFCRelatedCommand.h"
#include "catalog/ProductsContainer.h"
#include "yelmutils/XMLParser.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;

constexpr const char* kLanguages[] = {"cs_CZ", "da_DK", "de_DE", "en_US", "es_ES", "fi_FI", "fr_FR",
                                      "hu_HU", "it_IT", "ja_JP", "ko_KR", "nb_NO", "nl_NL", "pl_PL",
                                      "pt_BR", "ru_RU", "sv_SE", "tr_TR", "uk_UA", "zh_CN"};

// A catalogue with products in 20 languages, where each version replaces the one before. The file
// is removed with this object.
class CatalogueFile {
 public:
  // The path holds the process id and the product count, so that neither another run nor the
  // second size of this one uses the same file. The stream closes at the end of the constructor,
  // so the file is complete before a side reads it.
  explicit CatalogueFile(int products)
      : path(std::filesystem::temp_directory_path() / ("panel-bench-" + std::to_string(::getpid()) +
                                                       "-catalogue-" + std::to_string(products))) {
    std::ofstream file(path);
    file << "<channels><channel "
            "name=\"qzm\"><cdn><secure>https://cdn.test</secure></cdn><products>\n";
    // Each code gets four versions in a row: i = 0 to 3 writes P0 as 10.0 to 13.0, and i = 4
    // starts P1 at 10.0. 1,000 products are thus 250 codes.
    for (int i = 0; i < products; ++i) writeProduct(file, i / 4, 10 + i % 4);
    file << "</products></channel></channels>\n";
  }
  ~CatalogueFile() { std::filesystem::remove(path); }
  // A copy would remove the file while the first object still refers to it.
  CatalogueFile(const CatalogueFile&) = delete;
  CatalogueFile& operator=(const CatalogueFile&) = delete;

  const std::string path;

 private:
  static void writeProduct(std::ostream& file, int code, int version) {
    // The entry uninstallVersions names the version just below, so 13.0 lists 12.0. For 10.0 this
    // is 9.0, which the file does not contain.
    file << "<product id=\"P" << code << "\" version=\"" << version << ".0\" sortIndex=\"" << code
         << "\">\n  <displayName>Product number " << code << " &amp; more</displayName>\n"
         << "  <type>Desktop</type>\n  <productInfoPage>https://pages.test/p" << code
         << "</productInfoPage>\n  <groups>current,design</groups>\n  <categories>\n"
         << "    <category sort-order=\"10\">Photos</category>\n  </categories>\n  <custom-data>\n"
         << "    <custom-entry key=\"updateVersion\"><value>10.0-</value></custom-entry>\n"
         << "    <custom-entry key=\"uninstallVersions\"><value>" << version - 1
         << ".0,true</value></custom-entry>\n  </custom-data>\n  <platforms>\n"
         << "    <platform id=\"OSX10\">\n";
    // One set for each language makes 20,000 sets from 1,000 products, which is the bulk of the
    // file.
    for (const char* language : kLanguages) {
      file << "      <languageSet name=\"" << language << "\" packageType=\"ZORB\" productCode=\"{P"
           << code << "-" << version << "-" << language << "}\" installSize=\"" << code * 1000
           << "\">\n        <urls><manifestURL>/p" << code << "/" << version << "/" << language
           << "/manifest.xml</manifestURL></urls>\n        <locales><locale name=\"" << language
           << "\"/></locales>\n      </languageSet>\n";
    }
    file << "    </platform>\n  </platforms>\n</product>\n";
  }
};

// Counts rows, not codes, because the result has to equal the number of product elements that
// parse() finds.
std::size_t readProducts(const std::string& path) {
  {
    YELMUtils::XMLParser catalogue;
    catalogue.initWithXMLPath(path);
    readCatalogue(catalogue);
  }
  std::size_t count = 0;
  for (const auto& [sapCode, rows] : productsContainer().getAllProdsSapAndSessInfo()) {
    count += rows.size();
  }
  // The container outlives the call. Without the reset, the next round would not start from
  // nothing.
  productsContainer().resetProductData();
  return count;
}

std::size_t parse(const std::string& path) {
  // Without XML_PARSE_NOBLANKS, the line breaks between the products would be nodes too, and the
  // loop below would count them.
  xmlDoc* document = xmlReadFile(path.c_str(), nullptr, XML_PARSE_NOBLANKS | XML_PARSE_NONET);
  std::size_t count = 0;
  // The root's first child is the channel. Its last child is the list of products, since the cdn
  // element comes before it.
  const xmlNode* products = xmlDocGetRootElement(document)->children->last;
  for (const xmlNode* product = products->children; product; product = product->next) ++count;
  xmlFreeDoc(document);
  return count;
}

Comparison comparison(const std::string& name, int products, double target, int rounds) {
  return {name, target,
          [products] {
            // This runs only when the comparison is prepared, so no file is written while the
            // comparisons are listed.
            usePanel();
            // Both sides share the file, which is removed once the last of them is gone.
            const auto file = std::make_shared<const CatalogueFile>(products);
            return Sides{[file] { return readProducts(file->path); },
                         [file] { return parse(file->path); }};
          },
          rounds};
}

}  // namespace

std::vector<Comparison> catalogueComparisons() {
  // The second shows that nothing grows faster than the catalogue.
  return {comparison("Catalogue: 1,000 products, 20 languages", 1000, 2.5, 20),
          comparison("Catalogue: 10,000 products, 20 languages", 10000, 1.4, 5)};
}

}  // namespace bench
