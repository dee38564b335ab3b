/*
 * Reads the style, title and check boxes out of a dialog's document, so that the laws can tell
 * what the user is asked and what he accepts with an answer.
 */
#include "tests/lives/Dialog.h"

#include <algorithm>

#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Law.h"
#include "tests/lives/World.h"

namespace test {

Dialog::Dialog(const std::string& document) {
  if (document.empty()) return;
  style = host::textAt(document, "//style");
  title = host::textAt(document, "//title");
  importsSettings = host::textAt(document, "//option[1]/@checked") == "1";
  // A last option that is hidden matches nothing here, and no earlier option takes its place.
  hasCheckedBox = host::textAt(document, "//option[last()][@show='true']/@checked") == "1";
  isBoxEditable = host::textAt(document, "//option[last()][@show='true']/@isEditable") == "true";
}

bool Dialog::namesVersion(const World& world) const {
  const std::vector<std::string> all = world.allRows();
  return std::ranges::any_of(all, [this](const auto& row) { return isNamed(row, title); });
}

bool Dialog::isAboutUpdateTo(const std::string& row, const World& world) const {
  return isAboutUpdate() && (isNamed(row, title) || !namesVersion(world));
}

Dialog acceptedDialog(const Client& client, const Deed& deed) {
  if (deed.kind != Deed::ANSWER || deed.button != "primary") return Dialog("");
  Dialog dialog(client.desktop.state.dialog.get());
  if (deed.boxes.empty()) return dialog;
  // With a single box, front and back are the same one, so its value goes to both fields.
  dialog.importsSettings = deed.boxes.front();
  dialog.hasCheckedBox = deed.boxes.back();
  return dialog;
}

}  // namespace test
