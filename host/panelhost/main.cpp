#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <ext/stdio_filebuf.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <string>

#include "host/Desktop.h"
#include "host/Disk.h"
#include "host/Documents.h"
#include "host/panelhost/Commands.h"
#include "host/panelhost/ErrorText.h"
#include "host/panelhost/Options.h"
#include "platform/Clock.h"
#include "platform/Descriptor.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// panelhost: a desktop client for the command line, with the plug-in as its only real component.

namespace {

constexpr int kPollMs = 100;
constexpr int kPolls = 600;
constexpr char kProduct[] = "/channels/channel/products/product";

// The plug-in writes to the standard output, too. From now on only what this program prints gets
// there.
void keepOutputForUs() {
  // The buffer is never deleted, since the stream uses it until the very end.
  static auto* const output =
      new __gnu_cxx::stdio_filebuf<char>(::dup(STDOUT_FILENO), std::ios::out);
  std::cout.rdbuf(output);
  ::dup2(::open("/dev/null", O_WRONLY | O_CLOEXEC), STDOUT_FILENO);
}

std::string systemError(const std::string& path, int error) {
  return path + ": " + std::generic_category().message(error);
}

// Reads a file that replaces the sample answer of one of the maker's services. It must have the
// element. Without a file, the sample stays. Returns what is wrong with the file, or an empty text.
template <typename Document>
std::string readDocument(const std::string& file, const std::string& element, Document& document) {
  if (file.empty()) return "";
  std::string text;
  // The user may name a pipe, too.
  const platform::Descriptor input(::open(file.c_str(), O_RDONLY | O_CLOEXEC));
  if (const int error = input < 0 ? errno : platform::readFile(input, text); error != 0) {
    return systemError(file, error);
  }
  document = text;
  YELMUtils::XMLParser xml;
  if (!xml.initWithXMLString(text)) return file + " is no XML document.";
  return xml.nodeExistsXQuery(element) ? "" : file + " has no element " + element + ".";
}

// The folder's name has to fit into XML documents. Returns why it doesn't, or an empty text.
std::string checkName(const std::string& folder) {
  if (YELMUtils::xmlText(folder) == folder) return "";
  return folder + ": The folder's name must be UTF-8, without control characters.";
}

// Waits until no other client works in this folder, since each would overwrite what the other has
// saved. Returns why that failed, or an empty text.
std::string waitForTurn(const std::string& folder) {
  if (const int error = platform::createFolder(folder); error != 0) {
    return systemError(folder, error);
  }
  const std::string file = folder + "/lock";
  static const platform::Descriptor lock(
      ::open(file.c_str(), O_RDONLY | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666));
  if (lock < 0) return systemError(file, errno);
  if (::flock(lock, LOCK_EX | LOCK_NB) == 0) return "";
  std::cerr << "Waiting for another command that works in " << folder << ".\n";
  return ::flock(lock, LOCK_EX) == 0 ? "" : systemError(file, errno);
}

// The list is complete when the panel's menu offers to refresh it.
std::string waitForList(host::Desktop& desktop) {
  for (int poll = 0; poll < kPolls; ++poll) {
    if (host::textAt(desktop.ask("GetMenuList"), "//menuitem/enabled") == "true") return "";
    if (const std::string error = panelError(desktop); !error.empty()) return error;
    platform::sleepMs(kPollMs);
  }
  return "The plug-in doesn't finish its product list.";
}

// Starts the client, runs the command and quits. Returns what went wrong, or an empty text.
std::string run(const Options& options, const Command& command) {
  host::Desktop desktop;
  if (options.isTracing) {
    desktop.trace = [](const std::string& line) { std::cerr << line + "\n"; };
  }
  // The sample update is on offer only after an install, so that the user can try it then.
  if (options.command == "install") desktop.state.updates = "<Updates/>";
  std::string problem = readDocument(options.catalogue, kProduct, desktop.state.catalogue);
  if (problem.empty()) problem = readDocument(options.updates, "/Updates", desktop.state.updates);
  if (problem.empty()) problem = desktop.start();
  if (!problem.empty()) return problem;

  desktop.openView();
  desktop.signIn();
  problem = waitForList(desktop);
  if (problem.empty()) problem = command.run(desktop, options);
  desktop.quit();
  if (problem.empty() && !std::cout.flush()) problem = "The output could not be written.";
  return problem;
}

// Returns what is wrong with what the user has typed, or an empty text.
std::string check(const Options& options, const Command* command) {
  if (command == nullptr) return "There is no command " + options.command + ".";
  const std::size_t count = options.arguments.size();
  if (count >= command->fewestArguments && count <= command->mostArguments) return "";
  const std::string arguments = command->arguments;
  return "The command is " + options.command + (arguments.empty() ? "" : " ") + arguments + ".";
}

}  // namespace

int main(int count, char** texts) {
  Options options;
  std::string problem = options.read({texts + 1, texts + count});
  const Command* const command = findCommand(options.command);
  if (problem.empty()) problem = check(options, command);
  if (!problem.empty()) {
    std::cerr << problem << " ./run --help tells more.\n";
    return 2;
  }
  // This variable reaches both the plug-in and the programs that it starts.
  if (!options.root.empty()) {
    ::setenv("PANEL_PLATFORM_ROOT", std::filesystem::absolute(options.root).c_str(), 1);
  }

  keepOutputForUs();
  problem = checkName(platform::root());
  if (problem.empty()) problem = waitForTurn(platform::root());
  if (problem.empty()) problem = run(options, *command);
  if (problem.empty()) return 0;
  std::cerr << problem << '\n';
  // The panel's error doesn't always say that the disk is full.
  if (const std::string disk = host::fullDisk(platform::root()); !disk.empty()) {
    std::cerr << "The disk " << disk << " is full.\n";
  }
  return 1;
}
