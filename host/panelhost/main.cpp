#include <fcntl.h>
#include <unistd.h>
#include <ext/stdio_filebuf.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <string>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/panelhost/Commands.h"
#include "host/panelhost/Options.h"
#include "platform/Clock.h"
#include "platform/FileContent.h"
#include "yelmutils/XMLParser.h"

// panelhost: a desktop client for the command line, with the plug-in as its only real component.

namespace {

constexpr char kUsage[] = R"(usage: ./run [OPTION]... [COMMAND]

  list                      show the products; also without a command
  install CODE [VERSION]    install a product
  update CODE               update it
  update-all                update every product
  uninstall CODE [VERSION]  remove it
  launch CODE               start it

  --root DIR                keep everything in this folder
  --catalogue FILE          the products on offer
  --updates FILE            the updates on offer
  --yes                     press the primary button of each dialog
  --trace                   show the messages by name, and the plug-in's log
)";

constexpr int kPollMs = 100;
constexpr int kPolls = 600;

// The plug-in writes to the standard output, too. From now on only what this program prints gets
// there.
void keepOutputForUs() {
  // Never deleted: the stream uses it until the very end.
  static auto* const output =
      new __gnu_cxx::stdio_filebuf<char>(::dup(STDOUT_FILENO), std::ios::out);
  std::cout.rdbuf(output);
  ::dup2(::open("/dev/null", O_WRONLY | O_CLOEXEC), STDOUT_FILENO);
}

// A file that stands for the answer of a service; without one the sample stays. Empty, or what is
// wrong with it.
std::string readDocument(const std::string& file, std::string& document) {
  if (file.empty()) return "";
  if (const int error = platform::readFile(file, document); error != 0) {
    return file + ": " + std::generic_category().message(error);
  }
  YELMUtils::XMLParser xml;
  return xml.initWithXMLString(document) ? "" : file + " is no XML document.";
}

// The list is complete when the panel's menu offers to refresh it.
std::string waitForList(host::Desktop& desktop) {
  for (int poll = 0; poll < kPolls; ++poll) {
    if (host::textAt(desktop.ask("GetMenuList"), "//menuitem/enabled") == "true") return "";
    if (const std::string error = desktop.state.globalError.get(); !error.empty()) {
      return "The panel shows an error: " + host::textAt(error, "//errType") + " " +
             host::textAt(error, "//errCode");
    }
    platform::sleepMs(kPollMs);
  }
  return "The plug-in doesn't finish its product list.";
}

// Empty, or why it failed.
std::string run(const Options& options, const Command& command) {
  host::Desktop desktop;
  if (options.isTracing) {
    desktop.trace = [](const std::string& line) { std::cerr << line + "\n"; };
  }
  std::string problem = readDocument(options.catalogue, desktop.state.catalogue);
  if (problem.empty()) problem = readDocument(options.updates, desktop.state.updates);
  if (problem.empty()) problem = desktop.start();
  if (!problem.empty()) return problem;

  desktop.openView();
  desktop.signIn();
  problem = waitForList(desktop);
  if (problem.empty()) problem = command.run(desktop, options);
  desktop.quit();
  return problem;
}

}  // namespace

int main(int count, char** texts) {
  Options options;
  const bool isRead = options.read(count, texts);
  const Command* command = findCommand(options.command, options.arguments.size());
  if (!isRead || command == nullptr) {
    std::cerr << kUsage;
    return 2;
  }
  // The plug-in looks there too, and so do the programs that it starts.
  if (!options.root.empty()) {
    ::setenv("PANEL_PLATFORM_ROOT", std::filesystem::absolute(options.root).c_str(), 1);
  }

  keepOutputForUs();
  const std::string problem = run(options, *command);
  if (problem.empty()) return 0;
  std::cerr << problem << '\n';
  return 1;
}
