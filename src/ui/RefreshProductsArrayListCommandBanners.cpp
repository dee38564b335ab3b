#include <string>
#include <utility>

#include "core/base/ManagerServices.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/TextUtilities.h"
#include "localisation/AppsPanelUIStrings.h"
#include "sessions/SessionRegistries.h"
#include "ui/RefreshProductsArrayListCommand.h"
#include "yelmutils/Log.h"
#include "yelmutils/XmlBuilder.h"

// What the list says about the panel as a whole.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlFields;

namespace {

constexpr char kComponent[] = "RefreshProductsArrayListCommand";

using Dismissal = YELMUtils::SharedText GlobalPreference::*;

bool isDismissed(Dismissal dismissal) {
  return dismissal != nullptr &&
         (findProxy<GlobalSessionProxy>()->globalPreference.*dismissal).get() != "0";
}

struct Banner {
  bool GlobalDataProxy::*isWanted;
  // Null for a banner that the user can't close.
  Dismissal dismissal;
  const char* line;
  // Logged when the user has closed this banner. If it isn't null, no other banner is shown then.
  const char* lineWhenDismissed;
  const char* style;
  XmlFields (*elements)(const AppsPanelUIStrings& texts);
};

// The first banner that applies is shown. The two for releases send the same events: who receives
// one looks at which banner is shown.
constexpr Banner kBanners[] = {
    {&GlobalDataProxy::showUnapplicableBanner,
     &GlobalPreference::wasCurVersionUnApplicableBannerCancelClicked, " Showing orangeBanner.",
     "Not showing any banner since OS is Unapplicable and user has already cancelled that.",
     "currentVersionUnApplicableBanner",
     [](const AppsPanelUIStrings& texts) -> XmlFields {
       return {{"bodyText", texts.curVersionUnApplicableBannerBodyText},
               {"link", texts.curVersionUnApplicableBannerLinkText},
               {"bannerStyleLinkMessage", "currentVersionUnApplicableBannerClicked"},
               {"bannerCancelClickMessage", "currentVersionUnApplicableBannerCancelClicked"}};
     }},
    {&GlobalDataProxy::showFotaraBanner, nullptr, "Showing Fotara Banner.", nullptr, "Fotara",
     [](const AppsPanelUIStrings&) -> XmlFields {
       return {
           {"headerText", "Velto Fotara"},
           {"bodyText", managerServices().getLocalizedString(
                            std::string(AppsPanelUIStrings::KEY_PREFIX) + "FotaraBanner/BodyText")},
           {"bannerSearchTriggered", "fotaraPanelSearchTriggered"}};
     }},
    {&GlobalDataProxy::showAppsBanner2016, &GlobalPreference::wasQZ2016BannerCancelClicked,
     "Showing QZ2016 Banner.", nullptr, "QZ2016",
     [](const AppsPanelUIStrings& texts) -> XmlFields {
       return {{"headerText", texts.qz2016BannerHeaderText},
               {"bodyText", texts.qz2016BannerBodyText},
               {"link", texts.qz2016BannerLinkText},
               {"bannerStyleLinkMessage", "QZ2015_1_BannerClicked"},
               {"bannerCancelClickMessage", "QZ2015_1_BannerCancelClicked"}};
     }},
    {&GlobalDataProxy::showAppsBanner2015_1, &GlobalPreference::wasQZ2015_1_BannerCancelClicked,
     "Showing QZ2015_1 Banner.", nullptr, "QZ2015_1",
     [](const AppsPanelUIStrings& texts) -> XmlFields {
       return {{"headerText", texts.qz2015_1BannerHeaderText},
               {"bodyText", texts.qz2015_1BannerBodyText},
               {"link", texts.qz2015_1BannerLinkText},
               {"bannerStyleLinkMessage", "QZ2015_1_BannerClicked"},
               {"bannerCancelClickMessage", "QZ2015_1_BannerCancelClicked"}};
     }},
};

XmlFields chooseBanner() {
  const auto* data = findProxy<GlobalDataProxy>();
  for (const Banner& banner : kBanners) {
    if (!(data->*banner.isWanted)) continue;
    if (!isDismissed(banner.dismissal)) {
      PANEL_LOG(Detail, kComponent, "%s", banner.line);
      XmlFields elements = banner.elements(managerServices().getUIStrings());
      elements.insert(elements.begin(), {{"isVisible", "true"}, {"bannerStyle", banner.style}});
      return elements;
    }
    if (banner.lineWhenDismissed != nullptr) {
      PANEL_LOG(Detail, kComponent, "%s", banner.lineWhenDismissed);
      return {};
    }
  }
  PANEL_LOG(Detail, kComponent, "Not showing any banner.");
  return {{"isVisible", "false"}};
}

}  // namespace

void RefreshProductsArrayListCommand::addAppropriateBannerData(XmlBuilder& list) {
  list.addGroup("bannerInfo", chooseBanner());
}

void RefreshProductsArrayListCommand::addUpdateAllRow(XmlBuilder& list) {
  const bool isVisible = QZMGlobalCommonUtils::isUpdateAllBannerFeatureEnabled() &&
                         !isDismissed(&GlobalPreference::wasUpdateAllHidden) &&
                         findProxy<GlobalDataProxy>()->hasCurrentVersionUpdates;
  const AppsPanelUIStrings& texts = managerServices().getUIStrings();
  std::string title = texts.updateAllTitleText;
  QZMGlobalCommonUtils::getModifiedLocString(
      title, "{0}", findProxy<GlobalSessionProxy>()->getLatestVersionGroupName());
  list.addGroup("updateAllRow", {{"isVisible", isVisible ? "true" : "false"},
                                 {"titleText", title},
                                 {"buttonText", texts.updateAllButtonText},
                                 {"linkText", texts.updateAllLinkText},
                                 {"buttonMessage", "updateAllQZ2015ButtonClicked"},
                                 {"linkMessage", "updateAllQZ2015LearnMoreClicked"}});
}

void RefreshProductsArrayListCommand::addProcessingSectionInfo(XmlBuilder& list) {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  const YELMUtils::XmlElement sections = list.addGroup("processingSections");
  for (const auto& [section, isUpdating] :
       {std::pair("current-version", sessions->isCurrentVersionUpdateAllSessionActiveRunning()),
        std::pair("previous-version",
                  sessions->isPreviousVersionUpdateAllSessionActiveRunning())}) {
    sections.addGroup("section", {{"sub_section_name", "updates"},
                                  {"section_name", section},
                                  {"enable", isUpdating ? "true" : "false"}});
  }
}

}  // namespace velto::ProductsPanel
