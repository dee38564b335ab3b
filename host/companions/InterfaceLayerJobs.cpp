#include <algorithm>
#include <filesystem>
#include <functional>
#include <optional>

#include "host/Disk.h"
#include "host/Medium.h"
#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

// The downloads of the interface layer, and its work with install media. The results come later, as
// messages to the plug-in.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";
constexpr char kSuccess[] = "<output><result>success</result></output>";
constexpr char kSignInPage[] = "<html><body>Sign in to this network</body></html>";

// Returns what is in the way of the products that the query names, and what is in the way of all.
std::string conflictsFor(const State& state, const std::string& query) {
  std::string request = query.substr(query.find('=') + 1);
  StringUtils::GetURLDecodedString(request);
  const std::vector<std::string> codes = textsAt(request, "//SAPCode");
  YELMUtils::XMLParser document;
  document.initWithXMLString(state.conflictingProcesses);
  std::string builds;
  for (const YELMUtils::XmlNode build : YELMUtils::XmlNode(document).children("Build")) {
    const std::string code = build.child("BuildId").child("SAPCode").text();
    if (!code.empty() && std::ranges::find(codes, code) == codes.end()) continue;
    std::string text;
    document.getXMLStringOfNode(build.handle(), text);
    builds += text;
  }
  return "<ConflictingProcessResponse>" + builds + "</ConflictingProcessResponse>";
}

// A file on the maker's servers, which is known by the end of its address.
struct Download {
  const char* path;
  std::string (*content)(const State& state, const std::string& query);
};
constexpr Download kDownloads[] = {
    {"/core/v4/products/all", [](const State& state, const auto&) { return state.offer().text(); }},
    {"/core/v2/icons", [](const State& state, const auto&) { return state.icons; }},
    {"/core/v1/conflicting", conflictsFor},
    {"/core/v1/update/description",
     [](const State&, const auto&) { return sampleText("UpdateDescription.xml"); }},
};

// Returns the tag by which the server knows its icons again. Other icons have another one.
std::string iconsTag(const State& state) {
  return std::to_string(std::hash<std::string>()(state.icons));
}

// The plug-in keeps the icons, and its request says which version it has. If that is still the
// current one, the server sends an empty file.
bool isUnchanged(const State& state, const Message& job) {
  return !state.isSignInPageShown &&
         textAt(job.data, "/dlmargs/headerData/If-None-Match") == iconsTag(state);
}

// Returns the languages of the build's medium. Empty stands for all.
std::vector<std::string> languagesOf(const State& state, const std::string& channel,
                                     const Build& build) {
  if (std::ranges::find(build.languages, "mul") != build.languages.end()) {
    const auto found = state.mediumLanguages.find(channel);
    return found == state.mediumLanguages.end() ? std::vector<std::string>() : found->second;
  }
  std::vector<std::string> languages;
  for (const Build& other : state.offer().buildsOf(channel)) {
    if (other.manifest != build.manifest) continue;
    languages.insert(languages.end(), other.languages.begin(), other.languages.end());
  }
  return languages;
}

// Returns the file at the address. Nothing when the maker has no such file.
std::optional<std::string> contentAt(const Desktop& desktop, std::string address) {
  if (desktop.state.isSignInPageShown) return kSignInPage;
  const std::size_t end = std::min(address.find('?'), address.size());
  const std::string query = address.substr(end);
  address.resize(end);
  for (const auto& [path, content] : kDownloads) {
    if (address.ends_with(path)) return content(desktop.state, query);
  }
  const std::filesystem::path file(address);
  for (const auto& [channel, build] : desktop.state.offer().builds()) {
    const std::string folder = std::filesystem::path(build.manifest).parent_path();
    if (folder.empty() || !file.parent_path().string().ends_with(folder)) continue;
    const std::string content =
        mediumFile(build, languagesOf(desktop.state, channel, build), file.filename());
    if (!content.empty()) return content;
  }
  return std::nullopt;
}

const YELMUtils::XmlFields kNoAnswer{{"errorType", "ServerUnresponsive"}};

// Saves the file that the request asks for. Returns the fields of the error message, or none when
// the file is there.
YELMUtils::XmlFields download(const Desktop& desktop, const Message& job) {
  const std::optional<std::string> content =
      contentAt(desktop, textAt(job.data, "/dlmargs/serverFilePath"));
  if (!content) return kNoAnswer;
  const std::string folder = textAt(job.data, "/dlmargs/localFilePath");
  platform::createFolder(folder);
  if (platform::replaceFile(folder + "/" + textAt(job.data, "/dlmargs/localFileName"),
                            isUnchanged(desktop.state, job) ? "" : *content) == 0) {
    return {};
  }
  const std::string disk = fullDisk(folder);
  if (disk.empty()) return {{"errorType", "GenericFileError"}};
  return {{"errorType", "DiskFullError"}, {"driveName", disk}};
}

void reportDownload(Desktop& desktop, const Message& job, const YELMUtils::XmlFields& problem) {
  if (problem.empty()) {
    report(desktop, sessionOf(job), "DownloadProgress",
           {{"isComplete", "true"},
            {"ETAG", desktop.state.isSignInPageShown ? "" : iconsTag(desktop.state)}});
  } else {
    report(desktop, sessionOf(job), "DownloadError", problem);
  }
}

std::string downloadNow(Desktop& desktop, const Message& job) {
  download(desktop, job);
  return "";
}

std::string downloadLater(Desktop& desktop, const Message& job) {
  reportDownload(desktop, job, download(desktop, job));
  return "";
}

// --- The files of a product ---

constexpr int kFileSize = 1000;

std::string prepareDownload(Desktop& desktop, const Message& job) {
  if (contentAt(desktop, textAt(job.data, "/dlmargs/serverFilePath"))) {
    desktop.state.sessions.prepareDownload(sessionOf(job), job);
    report(desktop, sessionOf(job), "DowloadPrepared", {{"fileSize", std::to_string(kFileSize)}});
  } else {
    reportDownload(desktop, job, kNoAnswer);
  }
  return "";
}

void finishDownload(Desktop& desktop, const Message& job) {
  const std::string session = sessionOf(job);
  if (desktop.state.sessions.endWork(session) == nullptr) return;
  reportDownload(desktop, job, download(desktop, desktop.state.sessions.find(session).download));
}

constexpr LongWork kDownload{"DownloadProgress", "bytesDownloaded", kFileSize / 100,
                             finishDownload};

std::string startDownload(Desktop& desktop, const Message& job) {
  goOn(desktop, kDownload, desktop.state.sessions.beginWork(sessionOf(job), job));
  return "";
}

std::string extract(Desktop& desktop, const Message& job) {
  const std::string file = textAt(job.data, "/dlmargs/filePath");
  const std::string folder = textAt(job.data, "/dlmargs/outputPath");
  const bool isDiskImage = textAt(job.data, "/dlmargs/actionType") == "dmgMount";
  if (unpackMedium(file, folder) &&
      (!isDiskImage || desktop.state.diskImages.set({folder}, file))) {
    report(desktop, sessionOf(job), "ExtractionProgress",
           {{"isComplete", "true"}, {"extractedPath", folder}});
  } else if (const std::string disk = fullDisk(folder); !disk.empty()) {
    report(desktop, sessionOf(job), "ExtractionError",
           {{"errorType", "DiskFullError"}, {"drivePath", disk}});
  } else {
    report(desktop, sessionOf(job), "ExtractionError", {{"errorType", "GenericExtractionError"}});
  }
  return "";
}

// Removes the folder only if it lies in the folder of an open session.
std::string removeExtracted(Desktop& desktop, const Message& message) {
  const std::filesystem::path path =
      std::filesystem::path(textAt(message.data, "/dlmargs/dirPath")).lexically_normal();
  std::error_code ignored;
  static_cast<void>(desktop.state.diskImages.remove({path}));
  for (const auto& [key, session] : desktop.state.sessions.all()) {
    if (path.string().starts_with(session.folder + "/")) std::filesystem::remove_all(path, ignored);
  }
  return kSuccess;
}

std::string readMedium(Desktop&, const Message& job) {
  return YELMUtils::buildXml(
      "output",
      {{"result", "success"}, {"mediaPayloadPath", textAt(job.data, "/dlmargs/mediaPath")}});
}

const Answer kAnswers[] = {
    {kReceiver, "downloadCompleteFile", downloadLater},
    {kReceiver, "downloadCompleteFileSync", downloadNow},
    {kReceiver, "prepareNewDownload", prepareDownload},
    {kReceiver, "startDownload", startDownload},
    {kReceiver, "resumeCurrentDownload", startDownload},
    {kReceiver, "performPostDownloadAction", extract},
    {kReceiver, "unmountDmg", removeExtracted},
    {kReceiver, "fetchMediaInformation", readMedium},
};

}  // namespace

Answers interfaceLayerJobsAnswers() {
  return kAnswers;
}

}  // namespace host
