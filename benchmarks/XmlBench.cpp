// The XML document class beside libxml2 called directly on the same file with the same queries.

#include <libxml/parser.h>
#include <libxml/xpath.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "benchmarks/Comparison.h"
#include "yelmutils/XMLParser.h"

namespace bench {
namespace {

// A file of the shape that the product catalogue has. It is removed with this object.
class CatalogueFile {
 public:
  explicit CatalogueFile(int products)
      : path(std::filesystem::temp_directory_path() /
             ("panel-bench-" + std::to_string(::getpid()) + "-" + std::to_string(products))) {
    std::ofstream file(path);
    file << "<channels>\n  <channel name=\"apps\">\n    <products>\n";
    for (int i = 0; i < products; ++i) {
      file << "      <product id=\"P" << i << "\" version=\"" << i % 20 << ".0\">\n"
           << "        <displayName>Product number " << i << " &amp; more</displayName>\n"
           << "        <platforms>\n          <platform id=\"osx10-64\">\n"
           << "            <languageSet installSize=\"" << i * 1000 << "\" name=\"de_DE\"/>\n"
           << "          </platform>\n        </platforms>\n      </product>\n";
    }
    file << "    </products>\n  </channel>\n</channels>\n";
  }
  ~CatalogueFile() { std::filesystem::remove(path); }
  CatalogueFile(const CatalogueFile&) = delete;
  CatalogueFile& operator=(const CatalogueFile&) = delete;

  const std::string path;
};

using Queries = std::vector<std::string>;

std::size_t throughParser(const std::string& path, const Queries& queries, int times) {
  std::size_t length = 0;
  for (int i = 0; i < times; ++i) {
    YELMUtils::XMLParser parser;
    parser.initWithXMLPath(path);
    for (const std::string& query : queries) {
      std::string value;
      parser.stringValueForXQuery(query, value);
      length += value.size();
    }
  }
  return length;
}

std::size_t throughLibrary(const std::string& path, const Queries& queries, int times) {
  std::size_t length = 0;
  for (int i = 0; i < times; ++i) {
    xmlDoc* document = xmlReadFile(path.c_str(), nullptr, XML_PARSE_NOBLANKS | XML_PARSE_NONET);
    xmlXPathContext* context = xmlXPathNewContext(document);
    for (const std::string& query : queries) {
      xmlXPathObject* result =
          xmlXPathEvalExpression(reinterpret_cast<const xmlChar*>(query.c_str()), context);
      if (result->nodesetval && result->nodesetval->nodeNr > 0) {
        xmlChar* value = xmlNodeGetContent(result->nodesetval->nodeTab[0]);
        length += static_cast<std::size_t>(xmlStrlen(value));
        xmlFree(value);
      }
      xmlXPathFreeObject(result);
    }
    xmlXPathFreeContext(context);
    xmlFreeDoc(document);
  }
  return length;
}

Comparison comparison(const std::string& name, int products, const Queries& queries, int times,
                      double target) {
  return {name, target, [=] {
            const auto file = std::make_shared<const CatalogueFile>(products);
            return Sides{[=] { return throughParser(file->path, queries, times); },
                         [=] { return throughLibrary(file->path, queries, times); }};
          }};
}

}  // namespace

std::vector<Comparison> xmlComparisons() {
  const Queries queries = {
      "/channels/channel/@name",
      "//product[@id='P7']/displayName",
      "//product[@id='P3' and @version!='9.0']//languageSet/@installSize",
      "/channels/channel/products/product[5]/displayName",
      "//missing",
  };
  return {comparison("XML: a reply, 5 queries, 500 times", 10, queries, 500, 1.3),
          comparison("XML: a catalogue of 5,000, 5 queries", 5000, queries, 1, 1.45)};
}

}  // namespace bench
