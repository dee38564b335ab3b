#include "tests/lives/Troubles.h"

#include <unistd.h>

#include <filesystem>
#include <iterator>

#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "tests/endtoend/TroubledPanel.h"
#include "tests/lives/Steps.h"

namespace test {
namespace {

using enum velto::ProductsPanel::ZVProgressType;

constexpr char kInstallerFails[] = "installer-fails";
constexpr char kInstallerBlocked[] = "installer-blocked";
constexpr char kPainterRuns[] = "painter-runs";

const Fault kTroubles[] = {
    {"session-refused", "", "createSession",
     "<output><result>failed</result><errorType>pathUnavailable</errorType></output>"},
    {"rights-refused", "", "LaunchLumoraHelper",
     "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>"},
    {"statistics-refused", "", "getSystemStatistics",
     "<output><result>failed</result><errorType>failed</errorType></output>"},
    {"preferences-refused", "", "SetValue", "Failure"},
    {"catalogue-fails",
     "",
     "downloadCompleteFile",
     "",
     "DownloadError",
     {{"errorType", "ServerUnresponsive"}}},
    {"server-unresponsive",
     "",
     "prepareNewDownload",
     "",
     "DownloadError",
     {{"errorType", "ServerUnresponsive"}}},
    {"disk-full", "", "startDownload", "", "DownloadError", {{"errorType", "DiskFullError"}}},
    {"medium-corrupt", "", "fetchMediaInformation",
     "<output><result>failed</result><errorType>mediaCorrupt</errorType></output>"},
    {kInstallerFails, "", ""},
    {kInstallerBlocked, "", ""},
    {kPainterRuns, "", ""},
    {"update-download-fails",
     "",
     "downloadUpdates",
     "",
     "UpdateDownloadError",
     {{"errorType", "DiskFullError"}}},
    {"update-install-fails",
     "",
     "installUpdates",
     "",
     "UpdaterInstallError",
     {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}},
    {"download-silent", "", "startDownload"},
    {"lock-silent", "", "acquireDeployementLock"},
    {"installer-silent", "", "startInstallation"},
    {"update-download-silent", "", "downloadUpdates"},
    {"close-silent", "", "closeSessionAsync"},
    {"setup-refuses", "", refusal("zvpimInstallProduct")},
    {"setup-silent", "", acceptance("zvpimInstallProduct")},
    {"setup-dies", "", "zvpimInstallProduct exit"},
    {"setup-fails", "", failure("zvpimInstallProduct", FAILED, 118)},
    {"setup-stumbles", "", failure("zvpimInstallProduct", FAILED_RETRYABLE, 118)},
    {"setup-cannot-remove", "", failure("zvpimUnInstallProduct", FAILED, 104)},
};

// A peer that is silent has the job, and gets on with it when it is repaired.
bool isSilent(const Fault& trouble) {
  return trouble.reply.empty() && *trouble.result == '\0';
}

std::string setupScript(const Scene& scene) {
  return scene.desktop.state.folder + "/ZVCore/Setup.script";
}

}  // namespace

std::vector<std::string> troubles() {
  std::vector<std::string> names;
  for (const Fault& trouble : kTroubles) names.push_back(trouble.name);
  return names;
}

bool breakPeer(Scene& scene, const std::string& name) {
  const Fault& trouble = *std::ranges::find(kTroubles, name, &Fault::name);
  if (name.ends_with("-silent")) scene.hasSilentPeer = true;
  if (name == kInstallerFails) {
    scene.desktop.state.installerError = 30;
  } else if (name == kInstallerBlocked) {
    scene.desktop.state.blockingProcesses.set("block:Painter");
  } else if (name == kPainterRuns) {
    scene.client.running = {{4711, ::geteuid(), "/Applications/Painter", "Painter"}};
    scene.desktop.state.conflictingProcesses =
        "<ConflictingProcessResponse><Build><ConflictingProcess><RegularExpression>^Painter$"
        "</RegularExpression><RelativePath>/Applications</RelativePath></ConflictingProcess>"
        "</Build></ConflictingProcessResponse>";
  } else if (trouble.request.starts_with("zvpim")) {
    const int error = platform::replaceFile(setupScript(scene), trouble.request);
    if (error != 0) scene.failure = "can't script \"Setup\"";
  } else {
    scene.desktop.replaceAnswer(trouble.request, [&](const host::Message& message) {
      if (isSilent(trouble)) {
        scene.desktop.state.sessions.beginWork(host::sessionOf(message), message);
      } else if (*trouble.result != '\0') {
        host::report(scene.desktop, host::sessionOf(message), trouble.result, trouble.details);
      }
      return trouble.reply;
    });
  }
  return scene.isPeerBroken = true;
}

bool repairAll(Scene& scene) {
  if (!std::exchange(scene.isPeerBroken, false)) return false;
  std::filesystem::remove(setupScript(scene));
  scene.desktop.state.installerError = 0;
  scene.desktop.state.blockingProcesses.set("");
  scene.client.running.clear();
  scene.hasSilentPeer = false;
  for (const Fault& trouble : kTroubles) scene.desktop.replaceAnswer(trouble.request, {});
  for (const auto& [key, session] : scene.desktop.state.sessions.all()) {
    if (session.work == nullptr) continue;
    const auto* trouble = std::ranges::find(kTroubles, session.work->job.name, &Fault::request);
    if (trouble != std::end(kTroubles) && session.work->percent == 0) {
      scene.desktop.answer(session.work->job);
    }
  }
  return true;
}

}  // namespace test
