#include <cerrno>

#include "platform/Launch.h"
#include "platform/Users.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/ProcessUtils.h"

namespace YELMUtils {
namespace {

constexpr char kComponent[] = "ProcessUtils";

platform::RunResult launch(const std::string& path, const std::vector<std::string>& args,
                           bool waitForExit, unsigned long& exitStatus, bool bringToFront,
                           const std::optional<platform::User>& asUser, YELMLogger* logger) {
  if (!FileUtils::PathExists(path, logger)) return {.error = ENOENT};
  YELM_LOG(logger, Detail, kComponent, "Launch Process at path %s", path.c_str());
  for (std::size_t i = 0; i < args.size(); ++i) {
    YELM_LOG(logger, Detail, kComponent, "Launch Process With Arg %d : %s", static_cast<int>(i),
             args[i].c_str());
  }
  if (bringToFront) return platform::openApplication(path, args, asUser);

  YELM_LOG(logger, Info, kComponent, "Launch Process With Task ");
  const platform::RunResult result =
      platform::run(path, args, {.wait = waitForExit, .asUser = asUser});
  if (waitForExit && result.started()) exitStatus = static_cast<unsigned long>(result.exitStatus);
  return result;
}

}  // namespace

bool ProcessUtils::LaunchProcess(const std::string& path, const std::vector<std::string>& args,
                                 unsigned long&, bool waitForExit, unsigned long& exitStatus,
                                 bool bringToFront, const int&, YELMLogger* logger) {
  return launch(path, args, waitForExit, exitStatus, bringToFront, {}, logger).started();
}

bool ProcessUtils::LaunchProcessDeElevated(const std::string& path,
                                           const std::vector<std::string>& args, unsigned long&,
                                           bool waitForExit, unsigned long& exitStatus,
                                           bool bringToFront, YELMLogger* logger) {
  YELM_LOG(logger, Info, kComponent, "Launching process in de elevated mode %s", path.c_str());
  std::optional<platform::User> user = platform::consoleUser();
  if (!user) return false;

  const auto logRefusal = [logger] {
    YELM_LOG(logger, Warning, kComponent, "Can not change the effective user ID of process.");
  };
  // Only root can become somebody else; others launch as they are.
  const uid_t self = platform::effectiveUserId();
  if (self != 0 && self != user->id) logRefusal();
  if (self != 0 || user->id == 0) user.reset();
  const platform::RunResult result =
      launch(path, args, waitForExit, exitStatus, bringToFront, user, logger);
  if (result.isUserRefused) logRefusal();
  if (!result.started()) YELM_LOG(logger, Error, kComponent, "Launching the Process failed.");
  return result.started();
}

bool ProcessUtils::LaunchAppViaOpen(const std::string& application,
                                    const std::vector<std::string>& args, YELMLogger* logger) {
  std::vector<std::string> arguments{"-a", application};
  arguments.insert(arguments.end(), args.begin(), args.end());
  YELM_LOG(logger, Detail, kComponent, "Launching App using command -  /usr/bin/open ");
  for (const std::string& argument : arguments) {
    YELM_LOG(logger, Detail, kComponent, " %s", argument.c_str());
  }
  const std::string tool = platform::systemTool("open");
  if (tool.empty()) {
    platform::openApplication(application, args, {});
  } else {
    platform::run(tool, arguments, {.wait = false});
  }
  return true;
}

bool ProcessUtils::OpenURL(const std::string& url) {
  platform::openDefault(url);
  return true;
}

}  // namespace YELMUtils
