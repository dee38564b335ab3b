/*
 * Gets the size of the product list's document in two ways. For the panel's own, a View registers
 * itself as the host, refreshList() runs the command, and the message that comes back leaves its
 * length in the View. So a View has to exist before the refresh, and only one at a time, because
 * the callback finds it through a static pointer. writeList() instead parses a fixed frame, adds
 * one object for each product with libxml2 and measures the serialized text.
 */
#include "benchmarks/ListDocument.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <cstring>

#include "benchmarks/Panel.h"
#include "core/base/NotificationBodies.h"
#include "core/base/NotificationNames.h"
#include "core/host/ProcessMessageManager.h"
#include "panelmvc/Notification.h"
#include "ui/RefreshProductsArrayListCommand.h"

namespace bench {
namespace {

using namespace velto::ProductsPanel;

// The document's parts before and after the rows.
constexpr char kBegin[] =
    "<xmldata><propertyChange><propertyID>productsAppListChanged</propertyID><data><productsInfo>"
    "<databaseInfo/><actionDetails><RefreshAll/></actionDetails>"
    "<bannerInfo><isVisible>false</isVisible></bannerInfo><categoriesInfo/>"
    "<subsectionInstalledCount>";
// Closes the element that kBegin leaves open, so that the counts can go between the two. The empty
// objects element is where the rows are added.
constexpr char kEnd[] =
    "</subsectionInstalledCount><objects/>"
    "<updateAllRow><isVisible>false</isVisible><titleText/><buttonText/><linkText/>"
    "<buttonMessage>updateAllQZ2015ButtonClicked</buttonMessage>"
    "<linkMessage>updateAllQZ2015LearnMoreClicked</linkMessage></updateAllRow><processingSections>"
    "<section><sub_section_name>updates</sub_section_name>"
    "<section_name>current-version</section_name><enable>false</enable></section>"
    "<section><sub_section_name>updates</sub_section_name>"
    "<section_name>previous-version</section_name><enable>false</enable></section>"
    "</processingSections></productsInfo></data></propertyChange></xmldata>";

const xmlChar* chars(const char* text) {
  return reinterpret_cast<const xmlChar*>(text);
}

// The order of the elements is part of the result, as the document should equal the panel's. A
// change to the panel's rows has to be repeated here.
void addRow(xmlNode* list, const ListedProduct& product) {
  xmlNode* object = xmlNewChild(list, nullptr, chars("object"), nullptr);
  const auto add = [object](const char* name, const std::string& text) {
    // xmlNewTextChild escapes the text, so "&" in a name becomes "&amp;". Null for an empty text
    // gives an element without a text node, written as a single tag.
    xmlNewTextChild(object, nullptr, chars(name), text.empty() ? nullptr : chars(text.c_str()));
  };
  add("context", product.code + "_" + product.version);
  add("section", product.isInstalled ? "previous-version" : "newapp");
  add("subSection", product.isInstalled ? "installed" : "");
  add("productName", product.name);
  add("productVersion", product.version);
  add("productIconPath", product.icon);
  add("sortorder", product.sortIndex);
  add("buildType", product.buildType);
  xmlNode* categories = xmlNewChild(object, nullptr, chars("categories"), nullptr);
  xmlNode* category = xmlNewTextChild(categories, nullptr, chars("category"), chars("Photos"));
  xmlNewProp(category, chars("sortOrder"), chars("10"));
  add("productLinkText", product.linkText);
  add("productLinkURL", product.linkUrl);
  add("mode", product.isInstalled ? "uptodate" : "install");
  // A product that is not installed ends with the mode "install"; the elements below belong to
  // installed ones only.
  if (!product.isInstalled) return;
  add("manageoptions", "Uninstall{|}1");
  add("uninstallFeatureDisabled", "False");
  add("isLaunchable", "True");
}

// Searches depth first through the node, its following siblings and all that is below them, and
// returns the first match in document order, or null.
xmlNode* find(xmlNode* node, const char* name) {
  for (; node != nullptr; node = node->next) {
    if (xmlStrEqual(node->name, chars(name))) return node;
    if (xmlNode* const below = find(node->children, name)) return below;
  }
  return nullptr;
}

}  // namespace

View* View::current = nullptr;

View::View() {
  // Set before the registration, so that a message sent during it already finds the object.
  current = this;
  InitializationStructure host{};
  host.sendMessageFn = receive;
  GetMessageManager()->getExternalGateway()->registerHost(&host);
}

View::~View() {
  const InitializationStructure none{};
  // The empty record replaces the callback before current is cleared, because receive() uses
  // current without a check.
  GetMessageManager()->getExternalGateway()->registerHost(&none);
  current = nullptr;
}

// A plain function pointer carries no object, hence the static pointer. Only the length is kept,
// and a later list overwrites an earlier one.
const char* View::receive(const MessageStruct* message, ReleaseFn*) {
  if (std::strcmp(message->message, "UpdateUI") == 0) {
    current->lastSize = std::strlen(message->xmlData);
  }
  return nullptr;
}

void refreshList() {
  static RefreshProductsArrayListCommand command;
  // The notification gets the address of body, which lives until execute() has returned.
  const ProductListRefreshBody body{.notifyAvailableUpdates = false};
  command.execute(PanelMVC::Patterns::Notification(
      notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND.name,
      &body, ""));
}

std::size_t writeList(const std::vector<ListedProduct>& products) {
  std::size_t installed = 0;
  for (const ListedProduct& product : products) installed += product.isInstalled;
  std::string frame = kBegin;
  // A section is named only if it has rows. 5,000 installed products give just a previous-version
  // of 5000, and none installed gives just a newapp of 0.
  if (installed < products.size()) frame += "<newapp>0</newapp>";
  if (installed > 0) {
    frame += "<previous-version>" + std::to_string(installed) + "</previous-version>";
  }
  frame += kEnd;
  xmlDoc* document =
      xmlReadMemory(frame.data(), static_cast<int>(frame.size()), nullptr, nullptr, 0);
  xmlNode* objects = find(document->children, "objects");
  for (const ListedProduct& product : products) addRow(objects, product);
  xmlChar* text = nullptr;
  int size = 0;
  // The size is in bytes without the final null, like the strlen in receive(), so the two can be
  // compared. The text is a buffer of its own that has to be freed apart from the document.
  xmlDocDumpFormatMemoryEnc(document, &text, &size, "UTF-8", 1);
  xmlFree(text);
  xmlFreeDoc(document);
  return static_cast<std::size_t>(size);
}

}  // namespace bench
