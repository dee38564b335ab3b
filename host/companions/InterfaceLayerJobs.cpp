#include <algorithm>
#include <filesystem>
#include <iterator>
#include <variant>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/FileContent.h"
#include "yelmutils/XmlBuilder.h"

// The work that the interface layer does for a session. It reports later what came of it.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";
constexpr char kIconsTag[] = "icons-1";

// What lies at an address, which is known by its end: a text of the state, or a sample.
struct Download {
  const char* path;
  std::variant<std::string State::*, const char*> content;
};
constexpr Download kDownloads[] = {
    {"/core/v4/products/all", &State::catalogue},
    {"/core/v2/icons", "Icons.xml"},
    {"/core/v1/conflicting", "ConflictingProcesses.xml"},
    {"/core/v1/update/description", "UpdateDescription.xml"},
};

void report(Desktop& desktop, const Message& job, const char* name, YELMUtils::XmlFields fields) {
  fields.insert(fields.begin(), {"SessionKey", textAt(job.data, "/dlmargs/SessionKey")});
  desktop.deliver(name, YELMUtils::buildXml("output", fields));
}

// The client keeps the icons, and names the version that it has.
bool isUnchanged(const Message& job) {
  return textAt(job.data, "/dlmargs/headerData/If-None-Match") == kIconsTag;
}

std::string contentOf(const Download& download, const Desktop& desktop) {
  if (const auto* text = std::get_if<std::string State::*>(&download.content)) {
    return desktop.state.**text;
  }
  return sampleText(std::get<const char*>(download.content));
}

// False when nothing lies there, or the file can't be written.
bool download(const Desktop& desktop, const Message& job) {
  std::string address = textAt(job.data, "/dlmargs/serverFilePath");
  address.resize(std::min(address.find('?'), address.size()));
  const Download* const found = std::ranges::find_if(
      kDownloads, [&](const Download& download) { return address.ends_with(download.path); });
  if (found == std::end(kDownloads)) return false;
  const std::string folder = textAt(job.data, "/dlmargs/localFilePath");
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  return platform::replaceFile(folder + "/" + textAt(job.data, "/dlmargs/localFileName"),
                               isUnchanged(job) ? "" : contentOf(*found, desktop)) == 0;
}

std::string downloadNow(Desktop& desktop, const Message& job) {
  download(desktop, job);
  return "";
}

std::string downloadLater(Desktop& desktop, const Message& job) {
  if (download(desktop, job)) {
    report(desktop, job, "DownloadProgress", {{"isComplete", "true"}, {"ETAG", kIconsTag}});
  } else {
    report(desktop, job, "DownloadError", {{"errorType", "ServerUnresponsive"}});
  }
  return "";
}

std::string readUpdaterPreferences(Desktop& desktop, const Message& job) {
  report(desktop, job, "onGetPreferencesComplete", {{"preferenceData", "<Preferences/>"}});
  return "";
}

std::string checkForUpdates(Desktop& desktop, const Message& job) {
  report(desktop, job, "UpdatesFetchResult", {{"xjuTracker", desktop.state.updates}});
  return "";
}

const Answer kAnswers[] = {
    {kReceiver, "downloadCompleteFile", downloadLater},
    {kReceiver, "downloadCompleteFileSync", downloadNow},
    {kReceiver, "getPreferences", readUpdaterPreferences},
    {kReceiver, "addQZMUpdatePreferences", "<output><result>success</result></output>"},
    {kReceiver, "checkForUpdates", checkForUpdates},
    {kReceiver, "setConflictingProcessData", ""},
    {kReceiver, "resetNativeSession", ""},
};

}  // namespace

Answers interfaceLayerJobsAnswers() {
  return kAnswers;
}

}  // namespace host
