#pragma once

#include <string>
#include <utility>
#include <vector>

#include "catalog/ChannelSpecificInfo.h"
#include "catalog/UpdateDialogData.h"
#include "core/base/StringToEnumContainer.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

class GlobalDataProxy;

// Functions that read what catalogue channels, products and language sets have in common. Many
// values of their custom data are XML documents themselves; one that can't be read leaves its
// output alone.

// Copies the element's text. Leaves `text` alone when the element doesn't exist.
void readText(YELMUtils::XmlNode element, std::string& text);

// One key of an element's custom data, with its values.
struct CustomEntry {
  std::string key;
  std::vector<std::string> values;  // some values may be empty
};
// Reads the custom data of a catalogue channel, a product, a platform or a language set.
std::vector<CustomEntry> readCustomData(YELMUtils::XmlNode element);

// Returns how the package of a `languageSet` element is installed. ZORB when the element doesn't
// say it, and UNKNOWN when it names a type that the panel doesn't know.
DeploymentType packageTypeOf(YELMUtils::XmlNode languageSet, const GlobalDataProxy& data);
// Returns the catalogue's name for the type, such as "zvPackage". Empty when it has none.
std::string packageTypeName(DeploymentType type);

// Reads title, messages and links of the dialog that asks before an installed version is replaced.
// `dialog` comes from the custom data of a product or of a catalogue channel.
void readFullAppUpdateTexts(YELMUtils::XmlNode dialog, FullAppUpdateDialogData& data);
// Reads all about the dialog that asks before an installed version is replaced: its texts, and
// whether it is shown. `xml` comes from a product's custom data. Changes nothing when it isn't XML.
void readFullAppUpdateDialog(const std::string& xml, FullAppUpdateDialogData& data);

// Reads whether the dialog that confirms an update to the current version is shown, and appends its
// check boxes. It is shown unless `dialog` says "false". `dialog` comes from the custom data of a
// product or of a catalogue channel.
void readCurrentVersionOptions(YELMUtils::XmlNode dialog, CurrentVersionDialogData& data);
// Reads all about the dialog that confirms an update to the current version: whether it is shown,
// its check boxes and its special title. `xml` comes from a product's custom data. Changes nothing
// when it isn't XML.
void readCurrentVersionDialog(const std::string& xml, CurrentVersionDialogData& data);

// Splits a range of versions, such as "12.0-13.5", into its lower and its upper bound. A single
// version becomes the upper bound, and the lower one becomes empty, which means no limit. An empty
// `text` leaves `range` as it is.
void splitVersionRange(const std::string& text, std::pair<std::string, std::string>& range);

// Reads what a `channel` element says about the catalogue channel itself, without its products.
channelSpecificInfo readChannel(YELMUtils::XmlNode channel);

}  // namespace velto::ProductsPanel
