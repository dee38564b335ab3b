#include "host/panelhost/Options.h"

#include <getopt.h>

bool Options::read(int count, char** texts) {
  constexpr option kOptions[] = {
      {"root", required_argument, nullptr, 'r'},    {"catalogue", required_argument, nullptr, 'c'},
      {"updates", required_argument, nullptr, 'u'}, {"trace", no_argument, nullptr, 't'},
      {"yes", no_argument, nullptr, 'y'},           {},
  };
  for (int option; (option = ::getopt_long(count, texts, "", kOptions, nullptr)) >= 0;) {
    if (::optarg != nullptr && *::optarg == '\0') return false;
    switch (option) {
      case 'r':
        root = ::optarg;
        break;
      case 'c':
        catalogue = ::optarg;
        break;
      case 'u':
        updates = ::optarg;
        break;
      case 't':
        isTracing = true;
        break;
      case 'y':
        isUnattended = true;
        break;
      default:
        return false;
    }
  }
  arguments.assign(texts + ::optind, texts + count);
  if (!arguments.empty()) {
    command = arguments.front();
    arguments.erase(arguments.begin());
  }
  return true;
}
