#include <algorithm>
#include <filesystem>

#include "host/Applications.h"
#include "host/Disk.h"
#include "host/Medium.h"
#include "host/companions/Installed.h"
#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"

// How the interface layer installs and removes products. The plug-in gets the deployment lock for a
// session before, which isn't checked here.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";
constexpr char kSuccess[] = "<output><result>success</result></output>";
constexpr char kStart[] = "startInstallation";

enum ExitCode {
  DONE = 0,
  NO_RIGHTS = 14,
  BLOCKED = 19,
  ABORTED = 24,
  NO_SPACE = 30,
  ALREADY_GONE = 33,
};

// --- The lock ---

void tellOwner(Desktop& desktop, const std::string& session) {
  if (!session.empty()) report(desktop, session, "DeploymentLockUpdate");
}

std::string acquireLock(Desktop& desktop, const Message& job) {
  const std::string session = sessionOf(job);
  if (desktop.state.deploymentLock.acquire(session)) tellOwner(desktop, session);
  return "";
}

std::string releaseLock(Desktop& desktop, const Message& job) {
  tellOwner(desktop, desktop.state.deploymentLock.release(sessionOf(job)));
  return kSuccess;
}

// --- Sessions that end ---

void stop(Desktop& desktop, const Message& job) {
  desktop.state.sessions.endWork(sessionOf(job));
  releaseLock(desktop, job);
}

std::string reset(Desktop& desktop, const Message& job) {
  stop(desktop, job);
  return "";
}

std::string close(Desktop& desktop, const Message& job) {
  stop(desktop, job);
  desktop.state.sessions.close(sessionOf(job));
  return "";
}

std::string closeLater(Desktop& desktop, const Message& job) {
  close(desktop, job);
  report(desktop, sessionOf(job), "CloseSessionResult");
  return "";
}

// --- The installer ---

std::string property(const Message& job, const std::string& name) {
  return textAt(job.data, "//Deployment/Properties/Property[@name='" + name + "']");
}

bool isRemoval(const Message& job) {
  return textAt(job.data, "/dlmargs/mode") == "Uninstall";
}

// The plug-in has the medium's description kept for products that can't be removed without it.
bool keepDescription(const Message& job) {
  const std::string copy = property(job, "proxyBackupPath");
  if (copy.empty()) return true;
  platform::createFolder(std::filesystem::path(copy).parent_path());
  return platform::copyFile(property(job, "proxyFile"), copy) == 0;
}

bool recordLanguage(State& state, const Medium& medium, const std::string& language) {
  return medium.isForAllLanguages ? state.languages.remove(medium.codes)
                                  : state.languages.set(medium.codes, language);
}

// Whether the installer is told to install the payload. A package has a single payload, whose code
// the plug-in doesn't know.
bool isOrdered(const Message& job, const Medium& medium, const std::string& payload) {
  const std::vector<std::string> payloads =
      textsAt(job.data, "//Deployment/Payloads/Payload[Action='install']/@veltoCode");
  return medium.extras.empty() || std::ranges::find(payloads, payload) != payloads.end();
}

bool installExtras(State& state, const Message& job, const Medium& medium) {
  return medium.extras.empty() || !isOrdered(job, medium, medium.extras) ||
         state.extras.set(medium.extras, medium.codes.front());
}

bool installProduct(State& state, const Message& job, const Medium& medium,
                    const std::string& application) {
  // The application is written last: without it, the product doesn't count as installed.
  return !isOrdered(job, medium, medium.codes.front()) ||
         (state.installed.set(medium.codes, application) &&
          recordLanguage(state, medium, property(job, "installLanguage")) &&
          state.patched.remove(medium.codes) && keepDescription(job) &&
          writeApplication(application));
}

ExitCode install(Desktop& desktop, const Message& job) {
  const Medium medium(property(job, "installSourcePath"));
  const std::string application =
      applicationIn(productFolder(property(job, "INSTALLDIR"), medium.product), medium.name);
  forgetUpdates(desktop);  // also those of an application that somebody removed by hand
  if (!medium.codes.empty() && installExtras(desktop.state, job, medium) &&
      installProduct(desktop.state, job, medium, application)) {
    return DONE;
  }
  const bool hasSpace = fullDisk(application).empty() && fullDisk(desktop.state.folder).empty();
  return hasSpace ? NO_RIGHTS : NO_SPACE;
}

int remove(Desktop& desktop, const Message& job) {
  std::vector<std::string> codes = textsAt(job.data, "//Deployment/Payloads/Payload/@veltoCode");
  if (codes.empty()) codes = Medium(property(job, "proxyFile")).codes;
  // Another release may have replaced the product, and have some of its codes.
  const auto known = std::ranges::find_if(
      codes, [&](const std::string& code) { return !installedApplication(desktop, code).empty(); });
  const bool areExtrasThere = std::ranges::any_of(
      codes, [&](const std::string& code) { return !desktop.state.extras.get(code).empty(); });
  int result = areExtrasThere ? DONE : ALREADY_GONE;
  if (known != codes.end()) result = removeInstalled(desktop, *known);
  if (result == DONE) static_cast<void>(desktop.state.extras.remove(codes));
  return result;
}

// The installer's sub-codes come before its failure.
void reportEnd(Desktop& desktop, const Message& job, int code,
               const YELMUtils::XmlFields& more = {}) {
  YELMUtils::XmlFields fields{{"isComplete", "true"}, {"exitCode", std::to_string(code)}};
  if (code != DONE) {
    fields.emplace_back("errorType", "DECode");
    report(desktop, sessionOf(job), "InstallError",
           {{"errorType", "DESubCodes"}, {"error_sub_codes", std::to_string(code) + "#@#Details"}});
  }
  fields.insert(fields.end(), more.begin(), more.end());
  report(desktop, sessionOf(job), "InstallProgress", fields);
}

// The session keeps the lock, since it may have the installer run again.
void endRun(Desktop& desktop, const Message& job, int code) {
  if (desktop.state.isLockFreedAfterInstall && !isRemoval(job)) releaseLock(desktop, job);
  reportEnd(desktop, job, code);
}

void finishRun(Desktop& desktop, const Message& job) {
  const std::string blocking = obstaclesOf(desktop, sessionOf(job));
  if (!blocking.empty()) {
    // The installer waits until the plug-in resumes or aborts it.
    reportEnd(desktop, job, BLOCKED, {{"conflicting_process", blocking}});
    return;
  }
  // The work may have been aborted a moment ago.
  if (desktop.state.sessions.endWork(sessionOf(job)) == nullptr) return;
  if (desktop.state.isHelperLost && isRemoval(job)) {
    report(desktop, sessionOf(job), "InstallError", {{"errorType", "RUVHelperFailure"}});
    return;
  }
  int code = desktop.state.installerError;
  if (code == DONE || (code == State::kLacksComponents && !isRemoval(job))) {
    const int outcome = isRemoval(job) ? remove(desktop, job) : install(desktop, job);
    if (outcome != DONE) code = outcome;
  }
  endRun(desktop, job, code);
}

constexpr LongWork kRun{"InstallProgress", "installationPercent", 1, finishRun};

std::string start(Desktop& desktop, const Message& job) {
  goOn(desktop, kRun, desktop.state.sessions.beginWork(sessionOf(job), job));
  return "";
}

std::string resume(Desktop& desktop, const Message& job) {
  const std::shared_ptr<Work> run = desktop.state.sessions.find(sessionOf(job)).work;
  if (run == nullptr)
    return "<output><result>failed</result><errorType>DECode</errorType></output>";
  goOn(desktop, kRun, run);
  return kSuccess;
}

std::string abort(Desktop& desktop, const Message& job) {
  const std::shared_ptr<Work> run = desktop.state.sessions.endWork(sessionOf(job));
  if (run != nullptr && run->job.name == kStart) endRun(desktop, run->job, ABORTED);
  return "";
}

const Answer kAnswers[] = {
    {kReceiver, "acquireDeployementLock", acquireLock},
    {kReceiver, "releaseCurrentDeploymentLock", releaseLock},
    {kReceiver, kStart, start},
    {kReceiver, "resumeCurrentInstallation", resume},
    {kReceiver, "abortCurrentInstallation", abort},
    {kReceiver, "resetNativeSession", reset},
    {kReceiver, "closeSessionSync", close},
    {kReceiver, "closeSessionAsync", closeLater},
};

}  // namespace

int removeInstalled(Desktop& desktop, const std::string& code) {
  const std::string application = installedApplication(desktop, code);
  if (application.empty()) return ALREADY_GONE;
  if (!removeApplication(application)) return NO_RIGHTS;
  // The application may be installed under other codes, too. If these can't be removed from the
  // files, they still don't count any more, since the application is gone.
  std::vector<std::string> codes, extras;
  for (const auto& [known, path] : desktop.state.installed.all()) {
    if (path == application) codes.push_back(known);
  }
  for (const auto& [payload, product] : desktop.state.extras.all()) {
    const bool isOwn = std::ranges::find(codes, product) != codes.end();
    if (isOwn && !desktop.state.areExtrasKept) extras.push_back(payload);
  }
  static_cast<void>(desktop.state.installed.remove(codes) &&
                    desktop.state.languages.remove(codes) && desktop.state.patched.remove(codes) &&
                    desktop.state.extras.remove(extras));
  forgetUpdates(desktop);
  return DONE;
}

Answers interfaceLayerInstallerAnswers() {
  return kAnswers;
}

}  // namespace host
