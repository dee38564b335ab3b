/*
 * Turns catalogue XML into the data of channels and update dialogs. Custom data often holds a
 * document inside the document: `readCustomData` collects the raw values, and the inner text is
 * then parsed on its own, after Base64 decoding in the case of categories.
 * `readFullAppUpdateTexts` and `readCurrentVersionOptions` take a parsed node, so `readChannel`
 * can share them with the two functions that start from a product's XML text.
 */
#include "catalog/CatalogueXml.h"

#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;
using YELMUtils::XMLParser;

namespace {

// The comparison is exact, so "False", "0" or an empty text counts as true.
bool isNotFalse(XmlNode element) {
  return element.text() != "false";
}

bool parse(const std::string& xml, XMLParser& document) {
  return !xml.empty() && document.initWithXMLString(xml);
}

// Reads the categories' order and their names in other languages. The text is a document in Base64.
void readCategories(const std::string& text, channelSpecificInfo& channel) {
  std::string xml;
  XMLParser document;
  // The order matters: decoding fills `xml`, which `parse` then reads. A failure in either step
  // leaves `channel` untouched.
  if (text.empty() ||
      !StringUtils::DecodeBase64Data(text.c_str(), static_cast<int>(text.size()), xml) ||
      !parse(xml, document)) {
    return;
  }
  for (const XmlNode list : XmlNode(document).descendants("categories")) {
    for (const XmlNode category : list.children("category")) {
      const std::string name = category.attribute("name");
      channel.categoryFilterOrder[name] = category.attribute("filterOrder");
      if (name.empty()) continue;
      for (const XmlNode localized : category.children("localizedName")) {
        const std::string locale = localized.attribute("locale");
        const std::string localizedName = localized.text();
        if (locale.empty() || localizedName.empty()) continue;
        // When a category repeats a locale, the later name replaces the earlier one.
        channel.categoryLocalizedNames[{locale, name}] = localizedName;
      }
    }
  }
}

}  // namespace

void readText(XmlNode element, std::string& text) {
  // An element that exists but has no text does overwrite `text`, so a default survives only when
  // the element is missing.
  if (element) text = element.text();
}

std::vector<CustomEntry> readCustomData(XmlNode element) {
  std::vector<CustomEntry> entries;
  for (const XmlNode node : element.items("custom-data", "custom-entry")) {
    // The reference stays valid because nothing is added to `entries` while the values are read.
    // Repeated keys stay separate entries, and an entry without values is kept with an empty list.
    CustomEntry& entry = entries.emplace_back(CustomEntry{node.attribute("key"), {}});
    for (const XmlNode value : node.children("value")) entry.values.push_back(value.text());
  }
  return entries;
}

DeploymentType packageTypeOf(XmlNode languageSet, const GlobalDataProxy& data) {
  const std::string name = languageSet.attribute("packageType");
  if (name.empty()) return DeploymentType::ZORB;
  const auto& types = data.stringToEnumContainer->deploymentTypeMap;
  const auto type = types.find(name);
  return type == types.end() ? DeploymentType::UNKNOWN : type->second;
}

std::string packageTypeName(DeploymentType type) {
  // The proxy must exist before this is called, as the result is dereferenced at once.
  const auto& names = findProxy<GlobalDataProxy>()->stringToEnumContainer->deploymentTypeNames;
  const auto name = names.find(type);
  return name == names.end() ? "" : name->second;
}

void readFullAppUpdateTexts(XmlNode dialog, FullAppUpdateDialogData& data) {
  readText(dialog.descendant("dialog-title"), data.dialogTitle);
  for (const XmlNode list : dialog.descendants("FullAppUpdateDialogData")) {
    for (const XmlNode texts : list.children("dialog-data")) {
      const std::string locale = texts.attribute("locale");
      // The locale is the key in both maps. If it occurs twice, the later block replaces only the
      // texts it has: a second "de_DE" with just a link keeps the first one's message.
      if (locale.empty()) continue;
      // A missing text adds no entry, so that the dialog shows the English one instead.
      if (const XmlNode message = texts.descendant("dialog-message")) {
        data.dialogMessages[locale] = message.text();
      }
      if (const XmlNode link = texts.descendant("learnmore-link")) {
        data.learnMoreLinks[locale] = link.text();
      }
    }
  }
}

void readFullAppUpdateDialog(const std::string& xml, FullAppUpdateDialogData& data) {
  XMLParser document;
  if (!parse(xml, document)) return;
  const XmlNode dialog(document);
  readText(dialog.descendant("doNotShow"), data.doNotShow);
  readText(dialog.descendant("useCurrentVersionUpdateDialogData"),
           data.useCurrentVersionUpdateDialogData);
  readFullAppUpdateTexts(dialog, data);
}

void readCurrentVersionOptions(XmlNode dialog, CurrentVersionDialogData& data) {
  data.showDialog = isNotFalse(dialog.descendant("showDialog"));
  for (const XmlNode list : dialog.descendants("options")) {
    for (const XmlNode option : list.children("option")) {
      const std::string name = option.child("name").text();
      if (name.empty()) continue;
      // The values follow the order default, shown, editable. An option with only a name and an
      // `isEditable` of "false" becomes {name, true, true, false}. Options are appended, so
      // reading twice into the same `data` would double them.
      data.options.push_back({name, isNotFalse(option.child("defaultValue")),
                              isNotFalse(option.child("show")),
                              isNotFalse(option.child("isEditable"))});
    }
  }
}

void readCurrentVersionDialog(const std::string& xml, CurrentVersionDialogData& data) {
  XMLParser document;
  if (!parse(xml, document)) return;
  const XmlNode dialog(document);
  readCurrentVersionOptions(dialog, data);

  const XmlNode title = dialog.descendant("titleoverride");
  // Unlike the values read with `isNotFalse`, this one is off unless the text is exactly "true".
  // When it is off, the other title members keep what they had.
  data.isTitleOverrideEnabled = title.child("enabled").text() == "true";
  if (!data.isTitleOverrideEnabled) return;
  readText(title.child("type").child("name"), data.titleOverrideTypeName);
  readText(title.child("type").child("zstring-id"), data.titleOverrideStringId);
  for (const XmlNode value : title.items("values", "value")) {
    data.titleOverrideValues.push_back(value.text());
  }
  splitVersionRange(title.child("installed-version-range").text(), data.installedVersionRange);
}

void splitVersionRange(const std::string& text, std::pair<std::string, std::string>& range) {
  std::vector<std::string> bounds;
  StringUtils::SplitStrings(bounds, text, "-");
  // "13.5" gives {"", "13.5"}. "12.0-13.5-14.0" gives {"12.0", "13.5"}, as parts after the second
  // are ignored.
  if (bounds.size() == 1) range = {"", bounds[0]};
  if (bounds.size() > 1) range = {bounds[0], bounds[1]};
}

channelSpecificInfo readChannel(XmlNode element) {
  channelSpecificInfo channel;
  channel.channelName = element.attribute("name");
  channel.secureCdn = element.child("cdn").child("secure").text();
  channel.nonSecureCdn = element.child("cdn").child("nonSecure").text();
  channel.latestVersionGroup = element.child("latestVersionGroup").text();

  for (const CustomEntry& entry : readCustomData(element)) {
    // Only the first value of an entry is used, and without this check `values[0]` would be out of
    // range.
    if (entry.values.empty()) continue;
    const std::string& value = entry.values[0];
    // Each entry gets its own parser, which the conditions below fill only after the key has
    // matched. If parsing fails, the entry is passed over and the channel keeps its defaults.
    XMLParser document;
    if (entry.key == "product-categories") {
      readCategories(value, channel);
    } else if (entry.key == "FullAppUpdateDialogData" && parse(value, document)) {
      readFullAppUpdateTexts(XmlNode(document), channel.fullAppUpdateDialogData);
    } else if (entry.key == "CurrentVersionUpdateDialogData" && parse(value, document)) {
      readCurrentVersionOptions(XmlNode(document), channel.currentVersionDialogData);
    }
  }
  return channel;
}

}  // namespace velto::ProductsPanel
