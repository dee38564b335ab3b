#include "host/panelhost/Options.h"

#include <algorithm>
#include <iterator>

namespace {

// An option with a value, or one that is given or not.
struct Option {
  const char* name;
  std::string Options::*value = nullptr;
  bool Options::*flag = nullptr;
};
constexpr Option kOptions[] = {
    {"--root", &Options::root},
    {"--catalogue", &Options::catalogue},
    {"--updates", &Options::updates},
    {.name = "--trace", .flag = &Options::isTracing},
    {.name = "--yes", .flag = &Options::isUnattended},
};

}  // namespace

std::string Options::read(const std::vector<std::string>& texts) {
  std::vector<std::string> words;
  for (auto text = texts.begin(); text != texts.end(); ++text) {
    if (!text->starts_with('-')) {
      words.push_back(*text);
      continue;
    }
    const std::size_t end = text->find('=');
    const std::string name = text->substr(0, end);
    const Option* const option = std::ranges::find(kOptions, name, &Option::name);
    if (option == std::end(kOptions)) return "There is no option " + name + ".";
    if (option->flag != nullptr) {
      if (end != std::string::npos) return name + " takes no value.";
      this->*option->flag = true;
      continue;
    }
    std::string& value = this->*option->value;
    if (end != std::string::npos) {
      value = text->substr(end + 1);
    } else if (text + 1 != texts.end()) {
      value = *++text;
    }
    if (value.empty()) return name + " needs a value.";
  }
  if (!words.empty()) {
    command = words.front();
    arguments.assign(words.begin() + 1, words.end());
  }
  return "";
}
