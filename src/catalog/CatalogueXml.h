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

// What channels, products and language sets of the catalogue have in common. Many values of their
// custom data are documents themselves; one that can't be read leaves its target alone.

// Does nothing for an element that isn't there.
void readText(YELMUtils::XmlNode element, std::string& text);

struct CustomEntry {
  std::string key;
  std::vector<std::string> values;  // also empty ones
};
std::vector<CustomEntry> readCustomData(YELMUtils::XmlNode element);

// A set that names none is for the oldest installer.
DeploymentType packageTypeOf(YELMUtils::XmlNode languageSet, const GlobalDataProxy& data);
// Back to the catalogue's name for it, empty when it has none.
std::string packageTypeName(DeploymentType type);

// Title, messages and links, of a channel as of a product.
void readFullAppUpdateTexts(YELMUtils::XmlNode dialog, FullAppUpdateDialogData& data);
void readFullAppUpdateDialog(const std::string& xml, FullAppUpdateDialogData& data);

// Whether the dialog is shown, and its options, of a channel as of a product.
void readCurrentVersionOptions(YELMUtils::XmlNode dialog, CurrentVersionDialogData& data);
void readCurrentVersionDialog(const std::string& xml, CurrentVersionDialogData& data);

// "12.0-13.5" gives both bounds, "13.5" the upper one.
void splitVersionRange(const std::string& text, std::pair<std::string, std::string>& range);

// Reads a `channel` element, but for its products.
channelSpecificInfo readChannel(YELMUtils::XmlNode channel);

}  // namespace velto::ProductsPanel
