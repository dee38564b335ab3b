#include "sessions/SessionProgressAnalytics.h"

#include <utility>
#include <vector>

#include "clients/Analytics.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

struct Milestone {
  int percent;
  const char* download;
  const char* install;
};
constexpr Milestone kMilestones[] = {
    {25, "VORQ_DL_25_PERCENT", "VORQ_INSTALL_25_PERCENT"},
    {50, "VORQ_DL_50_PERCENT", "VORQ_INSTALL_50_PERCENT"},
    {75, "VORQ_DL_75_PERCENT", "VORQ_INSTALL_75_PERCENT"},
};

constexpr struct {
  const char* element;
  float SingleProductSession::PackageInfo::*percent;
  const char* start;
  const char* end;
} kPackageSteps[] = {
    {"pkgDlPercent", &SingleProductSession::PackageInfo::downloadPercent,
     "VORQ_ZV_PACKAGE_DL_START", "VORQ_ZV_PACKAGE_DL_END"},
    {"pkgExPercent", &SingleProductSession::PackageInfo::extractionPercent,
     "VORQ_ZV_PACKAGE_ET_START", "VORQ_ZV_PACKAGE_ET_END"},
    {"pkgInPercent", &SingleProductSession::PackageInfo::installPercent,
     "VORQ_ZV_PACKAGE_INSTALL_START", "VORQ_ZV_PACKAGE_INSTALL_END"},
};

int numberIn(XmlNode parent, const char* name) {
  return StringUtils::NativeStringToInt(parent.child(name).text());
}

void sendPackageProgressAnalytics(SingleProductSession* session, XmlNode data) {
  const std::vector<XmlNode> packages = data.items("packages", "package");
  for (const XmlNode package : packages) {
    const std::string id = package.child("packageID").text();
    const std::map<std::string, std::string> attributes{
        {"VORQ_ZV_PACKAGE_SIZE", megabytesOf(package)},
        {"VORQ_ZV_PACKAGE_NAME_PVALUE", package.child("packageName").text()},
        {"VORQ_ZV_PACKAGE_ID_PVALUE", id},
        {"VORQ_ZV_PACKAGE_TOTALCOUNT", std::to_string(packages.size())}};
    auto& progress = session->packageProgress[id];
    for (const auto& step : kPackageSteps) {
      const float previous = progress.*step.percent;
      const int percent = numberIn(package, step.element);
      progress.*step.percent = static_cast<float>(percent);
      if (previous < 0 && percent >= 0) sendAnalyticsEvent(step.start, session, attributes);
      if (previous < 100 && percent == 100) sendAnalyticsEvent(step.end, session, attributes);
    }
  }
}

void sendMilestones(SingleProductSession* session, const char* Milestone::*event, int previous,
                    int percent) {
  for (const Milestone& milestone : kMilestones) {
    if (previous < milestone.percent && percent >= milestone.percent) {
      sendAnalyticsEvent(milestone.*event, session);
    }
  }
}

}  // namespace

std::string megabytesOf(XmlNode package) {
  const auto bytes = StringUtils::NativeStringToLong(package.child("packageSize").text());
  std::string megabytes;
  StringUtils::DoubleToNativeString(static_cast<double>(bytes) / 1048576, megabytes);
  return megabytes;
}

void sendDownloadProgressAnalytics(SingleProductSession* session, int percent) {
  sendMilestones(session, &Milestone::download, session->lastDownloadPercent, percent);
}

void sendInstallProgressAnalytics(SingleProductSession* session, int percent) {
  sendMilestones(session, &Milestone::install, session->installAnalyticsPercent, percent);
}

void sendProgressAnalytics(SingleProductSession* session, const std::string& message) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(message)) {
    PANEL_LOG(Warning, "ZVProductSessionStateManager",
              "sendProgressAnalytics: Message data is not valid XML!");
    return;
  }
  const XmlNode data = XmlNode(document).child("MsgData");
  const int downloaded = numberIn(data, "downloadPercentage");
  const int installed = numberIn(data, "installPercentage");
  const int lastDownloaded = std::exchange(session->lastDownloadPercent, downloaded);
  const int lastInstalled = std::exchange(session->installPercent, installed);
  const bool isDownloadOver = lastDownloaded < 100 && downloaded == 100;

  if (session->zvWorkflow == ZV_UNINSTALL_WORKFLOW) return;
  sendPackageProgressAnalytics(session, data);
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) {
    if (isDownloadOver) sendAnalyticsEvent("VORQ_APPS_UPDATE_DL_END", session);
    return;
  }
  sendMilestones(session, &Milestone::download, lastDownloaded, downloaded);
  if (isDownloadOver) sendAnalyticsEvent("VORQ_DL_END", session);
  if (lastInstalled == 0 && installed > 0) sendAnalyticsEvent("VORQ_INSTALL_START", session);
  sendMilestones(session, &Milestone::install, lastInstalled, installed);
}

}  // namespace velto::ProductsPanel
