/*
 * Derives the user's languages and locale from environment variables, with `localeIn` cutting each
 * value down to the bare locale name.
 */
#include "platform/Locales.h"

#include <sstream>

#include "platform/Environment.h"

namespace platform {
namespace {

// "de_DE.UTF-8@euro" names the locale "de_DE"; "C" and "POSIX" name none.
std::string localeIn(const std::string& value) {
  const std::string locale = value.substr(0, value.find_first_of(".@"));
  return locale == "C" || locale == "POSIX" ? std::string() : locale;
}

std::vector<std::string> languagesOfEnvironment() {
  std::vector<std::string> tags;
  // LANGUAGE may hold a list: "de_DE.UTF-8:en" gives "de_DE", "de" and "en".
  std::istringstream list(environment({"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}));
  for (std::string item; std::getline(list, item, ':');) {
    const std::string tag = localeIn(item);
    const std::string language = tag.substr(0, tag.find_first_of("_-"));
    if (!tag.empty()) tags.push_back(tag);
    // Equal when the tag has no region, which avoids a second "en", and when both are empty, as
    // for "C".
    if (language != tag) tags.push_back(language);
  }
  return tags;
}

std::string localeOfEnvironment() {
  return localeIn(environment({"LC_ALL", "LC_MESSAGES", "LANG"}));
}

}  // namespace

constinit Replaceable<std::vector<std::string>()> preferredLanguages(languagesOfEnvironment);
constinit Replaceable<std::string()> currentLocale(localeOfEnvironment);

}  // namespace platform
