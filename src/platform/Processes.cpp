/*
 * Reads the running processes from "/proc", and finds those that use a file at or below a path.
 * `processesUsing` takes the processes from `processTable`, then collects the open and mapped
 * files of each and compares them with the resolved path. The two steps see different moments, so
 * a process may have ended in between; it then just adds no files.
 */
#include "platform/Processes.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <set>
#include <sstream>
#include <string_view>

#include "platform/FileContent.h"

namespace platform {
namespace {

// Processes come and go while their folders are read: whatever can't be read is left out.
std::vector<std::string> namesIn(const std::string& folder) {
  std::vector<std::string> names;
  std::error_code error;
  std::filesystem::directory_iterator entry(folder, error);
  // An error turns the iterator into the end iterator, so the loop stops without an exception and
  // keeps the names read so far.
  for (; entry != std::filesystem::directory_iterator(); entry.increment(error)) {
    names.push_back(entry->path().filename());
  }
  return names;
}

std::string linkTarget(const std::string& link) {
  std::error_code ignored;
  return std::filesystem::read_symlink(link, ignored);
}

std::optional<Process> processOf(const std::string& folder) {
  Process process;
  process.path = linkTarget(folder + "/exe");
  std::string status;
  // Kernel threads have no program behind "exe", and drop out here, as do processes whose link
  // this user may not read.
  if (process.path.empty() || readFile(folder + "/comm", process.shortName) != 0 ||
      readFile(folder + "/status", status) != 0) {
    return {};
  }
  // The file of a running program may have been replaced by a newer one.
  constexpr std::string_view kDeleted = " (deleted)";
  if (process.path.ends_with(kDeleted)) {
    process.path.resize(process.path.size() - kDeleted.size());
  }
  process.shortName.resize(process.shortName.find_last_not_of('\n') + 1);
  const std::size_t ids = status.find("\nUid:");
  // The line lists the real id first, then the effective one, which is kept: "Uid: 1000 0 0 0"
  // gives 0. The space in the format also skips the line break found by the search.
  const bool isComplete = ids != std::string::npos &&
                          std::sscanf(status.c_str() + ids, " Uid: %*u %u", &process.user) == 1;
  return isComplete ? std::optional(process) : std::nullopt;
}

std::vector<Process> readProcessTable() {
  std::vector<Process> table;
  for (const std::string& name : namesIn("/proc")) {
    const pid_t id = std::atoi(name.c_str());
    // Names such as "self" or "meminfo" give 0; only the folders of processes have numbers.
    if (id <= 0) continue;
    if (std::optional<Process> process = processOf("/proc/" + name)) {
      process->id = id;
      table.push_back(std::move(*process));
    }
  }
  return table;
}

// Returns the paths of the files that the process has open or mapped.
std::set<std::string> filesOf(pid_t id) {
  const std::string folder = "/proc/" + std::to_string(id);
  std::set<std::string> files;
  for (const std::string& name : namesIn(folder + "/fd")) {
    // Sockets and pipes give texts such as "socket:[123]", which never match an absolute path
    // later.
    files.insert(linkTarget(folder + "/fd/" + name));
  }
  std::string maps;
  readFile(folder + "/maps", maps);
  std::istringstream lines(maps);
  for (std::string line; std::getline(lines, line);) {
    // The path is the last column, and no column before it has a slash. Anonymous memory and
    // entries such as "[heap]" have none at all.
    const std::size_t path = line.find('/');
    if (path != std::string::npos) files.insert(line.substr(path));
  }
  return files;
}

// Whether there is a file at the path. One that was deleted meanwhile doesn't count.
bool isFile(const std::string& path) {
  std::error_code ignored;
  const std::filesystem::file_status status = std::filesystem::status(path, ignored);
  return std::filesystem::exists(status) && !std::filesystem::is_directory(status);
}

std::string withoutSlashAtEnd(const std::string& path) {
  return path.substr(0, path.find_last_not_of('/') + 1);
}

std::multimap<std::string, Process> findUses(const std::string& path) {
  std::multimap<std::string, Process> uses;
  std::error_code error;
  // The links in "/proc" lead to resolved paths, so the given one must be resolved, too. For "/"
  // the target becomes empty, and every absolute path lies below it.
  const std::string target = withoutSlashAtEnd(std::filesystem::canonical(path, error));
  if (error) return uses;
  for (const Process& process : processTable()) {
    for (const std::string& file : filesOf(process.id)) {
      // The added slash keeps "/data/application" from counting as part of "/data/app".
      const bool isWithin = file == target || file.starts_with(target + "/");
      if (isWithin && isFile(file)) {
        // The key keeps the caller's spelling: if "/link" leads to "/data", a use of "/data/x" is
        // listed as "/link/x".
        uses.emplace(withoutSlashAtEnd(path) + file.substr(target.size()), process);
      }
    }
  }
  return uses;
}

}  // namespace

constinit Replaceable<std::vector<Process>()> processTable(readProcessTable);
constinit Replaceable<std::multimap<std::string, Process>(const std::string&)> processesUsing(
    findUses);

}  // namespace platform
