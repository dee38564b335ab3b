// The way from the catalogue's file to the final list, as at a start: the rows are resolved and
// shown, and once more when the updates are known. Beside it, the libraries parse the same file,
// ask the database the same questions and write the same documents.
//
// Also what follows each update of an "update all": all rows are resolved and shown once more,
// since other programs may have changed something, too. That takes no longer than the libraries
// need for their questions alone.

#include <libxml/parser.h>
#include <sqlite3.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "benchmarks/Comparison.h"
#include "benchmarks/ListDocument.h"
#include "benchmarks/Machine.h"
#include "benchmarks/Panel.h"
#include "catalog/FFCRelatedCommand.h"
#include "catalog/ProductsContainer.h"
#include "catalog/ResolveCommands.h"
#include "operations/PanelRefresh.h"
#include "ui/RefreshProductsArrayListCommand.h"
#include "yelmutils/XMLParser.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;

constexpr int kLists[] = {1, 2};  // how many lists follow each time that all rows are resolved

// A catalogue, and a machine that has some of its products. Their files are removed with this
// object.
struct Client {
  Client(int products, int installed)
      : machine(installed), catalogue(machine.folder + "/catalogue.xml") {
    std::ofstream file(catalogue);
    file << "<channels><channel name=\"qzm\"><products>\n";
    for (int i = 0; i < products; ++i) {
      file << "<product id=\"" << i << "\" version=\"1.0\" sortIndex=\"" << i
           << "\"><displayName>Product number " << i << " &amp; more</displayName>"
           << "<type>Desktop</type><productInfoPage>https://pages.test/" << i
           << "</productInfoPage><categories><category sort-order=\"10\">Photos</category>"
           << "</categories><platforms><platform id=\"OSX10-64\">\n";
      for (const char* language : {"de_DE", "en_US", "fr_FR", "ja_JP"}) {
        file << "<languageSet name=\"" << language << "\" packageType=\"zvPackage\" baseVersion=\""
             << "1.0\"><urls><manifestURL>/" << i << "/manifest.xml</manifestURL></urls><locales>"
             << "<locale name=\"" << language << "\"/></locales></languageSet>\n";
      }
      file << "</platform></platforms></product>\n";
    }
    file << "</products></channel></channels>\n";
  }

  const Machine machine;
  const std::string catalogue;
};

// Makes the panel's state, and the commands that resolve the rows and send the list.
void useCommands() {
  usePanel();
  static ResolveAllProductsInTheListCommand all;
  static ResolveInstallLanguageForProductSession row;
  static RefreshProductsArrayListCommand list;
  for (BaseCommand* command : std::initializer_list<BaseCommand*>{&all, &row, &list}) {
    command->registerCommands(FacadeWrapper::getInstance());
  }
}

void readProducts(const Client& client) {
  YELMUtils::XMLParser catalogue;
  catalogue.initWithXMLPath(client.catalogue);
  readCatalogue(catalogue);
}

// Returns the size of the last document.
std::size_t startPanel(const Client& client) {
  const auto root = client.machine.use();
  const View view;
  readProducts(client);
  for (const int lists : kLists) {
    notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
    for (int i = 0; i < lists; ++i) refreshList();
  }
  productsContainer().resetProductData();
  return view.lastSize;
}

// Returns how many products are installed.
std::size_t endUpdate(const Client& client) {
  const auto root = client.machine.use();
  const View view;
  QZMGlobalCommonUtils::resolveAndRefreshProducts();
  std::vector<ProductSessionData*> installed;
  productsContainer().getInstalledProdSessions(installed);
  return installed.size();
}

// --- By hand ---

const xmlChar* chars(const char* text) {
  return reinterpret_cast<const xmlChar*>(text);
}

std::string take(xmlChar* text) {
  const std::string copy = text ? reinterpret_cast<const char*>(text) : "";
  xmlFree(text);
  return copy;
}

std::vector<ListedProduct> parseCatalogue(const std::string& path) {
  xmlDoc* document = xmlReadFile(path.c_str(), nullptr, XML_PARSE_NOBLANKS | XML_PARSE_NONET);
  std::vector<ListedProduct> products;
  const xmlNode* list = xmlDocGetRootElement(document)->children->children;
  for (const xmlNode* node = list->children; node != nullptr; node = node->next) {
    const std::string code = take(xmlGetProp(node, chars("id")));
    const xmlNode* name = node->children;
    const xmlNode* page = name->next->next;
    products.push_back({code, take(xmlGetProp(node, chars("version"))),
                        take(xmlNodeGetContent(name)), "",
                        take(xmlGetProp(node, chars("sortIndex"))), "zvPackage", "MoreInformation",
                        take(xmlNodeGetContent(page)), false});
  }
  xmlFreeDoc(document);
  return products;
}

// A connection to the database of installed products, with its statements.
class Database {
 public:
  explicit Database(const Machine& machine) : folder(machine.folder) {
    sqlite3_open_v2(machine.database().c_str(), &handle, SQLITE_OPEN_READONLY, nullptr);
    for (const auto& [sql, statement] :
         {std::pair{"SELECT ProductVersion FROM product_installation_info WHERE SAPCode = ?1 AND "
                    "ProcessorFamily = '64Bit'",
                    &versions},
          std::pair{"SELECT Status FROM product_installation_info WHERE SAPCode = ?1 AND "
                    "ProductVersion = '1.0' AND ProcessorFamily = '64Bit'",
                    &status},
          std::pair{"SELECT Value FROM product_installation_meta_info WHERE SAPCode = ?1 AND "
                    "ProductVersion = '1.0' AND ProcessorFamily = '64Bit' AND Key = ?2",
                    &value}}) {
      sqlite3_prepare_v2(handle, sql, -1, statement, nullptr);
    }
  }
  ~Database() {
    for (sqlite3_stmt* statement : {versions, status, value}) sqlite3_finalize(statement);
    sqlite3_close(handle);
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // Asks what the panel has to know of a product.
  bool isInstalled(const std::string& code) {
    ask(versions, code);
    if (ask(status, code) != "1") return false;
    for (const char* key : {"InstallLang", "installDirAliasData", "launchPathAliasData",
                            "BuildVersion", "Platform"}) {
      ask(value, code, key);
    }
    return std::filesystem::exists(folder + "/" + code);
  }

 private:
  static std::string ask(sqlite3_stmt* statement, const std::string& code, const char* key = "") {
    sqlite3_bind_text(statement, 1, code.c_str(), -1, SQLITE_STATIC);
    sqlite3_bind_text(statement, 2, key, -1, SQLITE_STATIC);
    std::string answer;
    while (sqlite3_step(statement) == SQLITE_ROW) {
      answer = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
    }
    sqlite3_reset(statement);
    return answer;
  }

  const std::string folder;
  sqlite3* handle = nullptr;
  sqlite3_stmt *versions = nullptr, *status = nullptr, *value = nullptr;
};

std::size_t startByHand(const Client& client) {
  std::vector<ListedProduct> products = parseCatalogue(client.catalogue);
  std::size_t size = 0;
  for (const int lists : kLists) {
    Database database(client.machine);
    for (ListedProduct& product : products) {
      product.isInstalled = database.isInstalled(product.code);
    }
    for (int i = 0; i < lists; ++i) size = writeList(products);
  }
  return size;
}

std::size_t countByHand(const Client& client, int products) {
  Database database(client.machine);
  std::size_t installed = 0;
  for (int i = 0; i < products; ++i) installed += database.isInstalled(std::to_string(i));
  return installed;
}

Comparison updateComparison() {
  return {"Update: the end of each, 1,000 installed", 0.55, [] {
            constexpr int kProducts = 1000;
            useCommands();
            const auto client = std::make_shared<const Client>(kProducts, kProducts);
            readProducts(*client);
            return Sides{[client] { return endUpdate(*client); },
                         [client] { return countByHand(*client, kProducts); }};
          }};
}

Comparison comparison(const std::string& name, int products, int installed, double target,
                      int rounds) {
  return {name, target,
          [=] {
            useCommands();
            const auto client = std::make_shared<const Client>(products, installed);
            return Sides{[client] { return startPanel(*client); },
                         [client] { return startByHand(*client); }};
          },
          rounds};
}

}  // namespace

std::vector<Comparison> startComparisons() {
  return {comparison("Start: 1,000 products", 1000, 0, 1, 10),
          comparison("Start: 1,000 installed products", 1000, 1000, 0.65, 10),
          comparison("Start: 10,000 products", 10000, 0, 1.4, 3),
          comparison("Start: 10,000 installed products", 10000, 10000, 0.85, 3),
          updateComparison()};
}

}  // namespace bench
