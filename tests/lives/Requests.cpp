#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/Clock.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"
#include "tests/support/TemporaryFolder.h"
#include "yelmutils/XMLParser.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

constexpr std::int64_t kPatienceMs = 1000;

// What somebody asks for is done when all is at rest, or the user was told why not, or he has
// called it off.
class Requests : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    const bool isWish =
        deed.kind == Deed::INSTALL || deed.kind == Deed::UPDATE || deed.kind == Deed::REMOVAL;
    // Behind the spinner no row can be clicked.
    const bool isHidden = evidence.client.desktop.state.products.isSpinnerShown();
    const bool isClick = isWish && !deed.isOfAnotherProgram;
    if (isClick) lastClick = {deed.row, platform::now()};
    if (isClick && (isHidden || isGoing(deed.row) || isShownAs("error", deed.row))) return;
    if (isClick && deed.kind == Deed::REMOVAL &&
        (isAnyGoing(meantBy(deed)) || hasJustReplaced(deed.row))) {
      return;
    }
    switch (deed.kind) {
      case Deed::INSTALL:
      case Deed::UPDATE:
        end(deed.row);  // of what was asked for before
        if (deed.isOfAnotherProgram) requested.insert(productOf(deed.row));
        if (deed.isToOpen) toOpen.insert(deed.row);
        if (!isFulfilled(deed) && isOffered(deed.row) && !isForbidden(deed.row)) {
          open[deed.row] = {
              .deed = deed, .clickBefore = lastClick.first, .isLanguageNew = isLanguageNew};
        }
        break;
      case Deed::REMOVAL:
        end(deed.row);
        if (deed.isOfAnotherProgram && isUnknown(deed.row) && !isPlaceShown(deed.row)) break;
        open[deed.row] = {deed, meantBy(deed), evidence.there};
        break;
      case Deed::CANCEL:
        end(deed.row);
        break;
      case Deed::ANSWER:
        hearAnswer(evidence.client.desktop.state.dialog.get(), deed.button == "primary");
        break;
      case Deed::KEEP_CREDENTIALS:
        for (Row& row : evidence.client.toldToAll.rows()) {
          if (row["mode"] == "progress") end(row["context"]);
        }
        // The system asks before "Setup" starts, and the row shows its progress only afterwards.
        for (const std::string& row : evidence.world.allRows()) {
          if (evidence.world.find(row)->installer == Installer::SETUP) end(row);
        }
        break;
      case Deed::PREFER:  // what was given up before, for want of a language, doesn't come back
        std::erase_if(open, [&](const auto& entry) {
          return entry.second.deed.kind == Deed::INSTALL && isUnknown(entry.first);
        });
        isLanguageNew |= deed.preference == "selectedLanguage";
        break;
      case Deed::REFUSE_SESSION:  // the row goes on offering it
        std::erase_if(open, [&](const auto& entry) { return !isGoingOn(entry.first); });
        break;
      case Deed::CLOSED_WINDOW:  // cancels all that was asked for
      case Deed::SIGNED_OUT:
        settings.clear();
        std::erase_if(open, [&](const auto& entry) { return !outlasts(entry.second.deed, deed); });
        std::erase_if(toOpen, [&](const std::string& row) { return !open.contains(row); });
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    if (message.name == "ShowPopup") hearRefusal(Dialog(message.data));
    if (message.name == "SetValue") {
      settings[host::textAt(message.data, "/k7prefs/appID") + "/" +
               host::textAt(message.data, "/k7prefs/key")] = {
          host::textAt(message.data, "/k7prefs/value"), platform::now()};
    }
    if (message.name == "DoSelfUpdate") hearHandover(message.data);
    if (message.name == "any.vorq.app.ProductDeploymentEvent") {
      hearNews(host::textAt(message.data, "//productCode") + "_" +
                   host::textAt(message.data, "//productVersion"),
               host::textAt(message.data, "//eventType"));
    }
    for (const std::string& row : failedRows(message)) end(row);
    // On a busy machine the spinner may come in the instant of the click. Then the list is replaced
    // before the panel hears of the click.
    if (evidence.world.isBusy && platform::now() - lastClick.second <= 1 &&
        message.name == "PropertyChange" && message.data.find("ShowSpinner") != std::string::npos) {
      end(lastClick.first);
    }
    // A list may soon replace the error, even before a window opens.
    if (message.name == "PropertyChange" && !settings.empty() &&
        host::textAt(message.data, "//propertyChange/propertyID") == "productsAppErrorGlobal") {
      settings.clear();
    }
  }

  void look() override {
    const std::string opened = std::exchange(evidence.client.openedSince, "");
    std::erase_if(toOpen, [&](const std::string& row) {
      return opened.find(productOf(row)) != std::string::npos;
    });
    forgetForeign();
    std::erase_if(open, [this](const auto& entry) { return isDone(entry.second); });
    lookAtSettings();
  }

  void judgeRest() override {
    for (const auto& [row, request] : open) {
      if (evidence.isDisputed(row)) continue;
      if (request.deed.kind == Deed::REMOVAL) {
        if (isKnown(evidence, row) && !request.toGo.empty() && isRemovable(row)) {
          evidence.complain("its removal is forgotten:", row);
        }
      } else if (evidence.world.isOffered(row) && isListed(row) && !isOvertaken(request)) {
        evidence.complain("its install is forgotten:", row);
      }
    }
    requested.clear();
    open.clear();
    const Rows openable = std::exchange(isLanguageNew, false) ? thereForPanel() : evidence.there;
    const bool canOpen = !evidence.world.isSwitchedOff("dxv.v1.launchApp");
    for (const std::string& row : std::exchange(toOpen, {})) {
      if (canOpen && !evidence.isDisputed(row) && evidence.world.isOffered(row) &&
          holdPlace(evidence.world, openable, row) && isPlaceShown(row) &&
          lostApplication(evidence, row).empty()) {
        evidence.complain("it isn't opened:", row);
      }
    }
    // Without readable preferences, no choice is ever stored again.
    const host::Account& user = evidence.client.desktop.state.user();
    if (!YELMUtils::XMLParser().initWithXMLString(user.preferences.get(kPreferences, "<none/>"))) {
      evidence.complain("the stored preferences can't be read");
    }
  }

 private:
  struct Request {
    Deed deed;
    // For a removal.
    Rows toGo = {};    // one of these has to go
    Rows before = {};  // all that was installed
    // For an install.
    std::string clickBefore = {};  // the row that the user had clicked last
    bool isAnnounced = false;      // to other programs, as done
    bool isLanguageNew = false;    // the user had chosen another one just before
  };

  struct Setting {
    std::string value;
    std::int64_t sentMs;
  };

  bool isDone(const Request& request) const {
    if (request.deed.kind != Deed::REMOVAL) return isFulfilled(request.deed);
    return std::ranges::any_of(request.toGo, [&](const std::string& gone) {
      // An update may have replaced the version. What another installer has installed beside it
      // stays.
      Rows newer = evidence.there;
      std::erase_if(newer, [&](const std::string& row) { return request.before.contains(row); });
      const bool isThere = evidence.there.contains(gone) && !evidence.halved.contains(gone);
      return !isThere && !holdPlace(evidence.world, newer, gone);
    });
  }

  bool isThere(const std::string& row) const {
    return holdPlace(evidence.world, evidence.there, row);
  }

  // Whether the version that was asked for is there, and stays. A later patch of it will do. After
  // a click an earlier one will, too: while the panel is busy, a click may overtake the one before.
  bool isFulfilled(const Deed& install) const {
    return std::ranges::any_of(evidence.there, [&](const std::string& row) {
      return sharePlace(evidence.world, row, install.row) && !isGoing(row) &&
             !(install.isOfAnotherProgram && isOlder(row, install.row));
    });
  }

  // Returns the versions that the panel counts as installed. What was installed in a language that
  // the user wanted before isn't one of them.
  Rows thereForPanel() const {
    Rows there = evidence.there;
    std::erase_if(there,
                  [&](const std::string& row) { return evidence.applications.at(row).isForeign; });
    return there;
  }

  // Whether the request outlasts the end of the window or of the sign-in. What another program
  // wants installed waits for the same user, and the client's task for anybody.
  bool outlasts(const Deed& request, const Deed& end) const {
    if (end.kind != Deed::SIGNED_OUT || request.kind != Deed::INSTALL) return false;
    return request.isOfAnotherProgram &&
           (end.isReturning || request.row == evidence.world.launchTask());
  }

  // Whether the panel can get the version. If it isn't on offer, the panel looks for it once more,
  // and gives up. Only the client's own task waits.
  bool isOffered(const std::string& row) const {
    return evidence.world.isOffered(row) || row == evidence.world.launchTask();
  }

  // Whether the version is a patch that the machine's administrator forbids. The version that it
  // would change may be removed later, but the panel has given the request up by then.
  bool isForbidden(const std::string& patch) const {
    return evidence.world.areUpdatesForbidden &&
           std::ranges::any_of(evidence.there, [&](const std::string& row) {
             return isOlder(row, patch) && sharePlace(evidence.world, row, patch) && !isGoing(row);
           });
  }

  bool isGoingOn(const std::string& name, const std::string& activity = "") const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(rows, [&](Row& row) {
      return row["context"] == name && row["mode"] == "progress" &&
             (activity.empty() || row["currUIActivity"] == activity);
    });
  }

  // Whether the row says that its version is being removed, also while the removal is being
  // cancelled.
  bool isGoing(const std::string& row) const { return isGoingOn(row, "Uninstall"); }

  // Whether one of the versions is being removed. A click on the row that stands for it doesn't
  // begin that again.
  bool isAnyGoing(const Rows& rows) const {
    return std::ranges::any_of(rows, [this](const std::string& row) { return isGoing(row); });
  }

  // Whether the install of the row's version is about to end, and the versions that it replaces are
  // gone. Until it has ended, a click on "Uninstall" is about them, and does nothing any more.
  bool hasJustReplaced(const std::string& row) const {
    const Version* version = evidence.world.find(row);
    return version != nullptr && !version->replaced.empty() && isGoingOn(row) &&
           evidence.there.contains(row) &&
           std::ranges::none_of(version->replaced, [&](const std::string& number) {
             return evidence.there.contains(version->code + "_" + number);
           });
  }

  // Whether the list shows the row in this mode. In a row with an error only the row's own buttons
  // work, and not the menu that also has the version.
  bool isShownAs(const char* mode, const std::string& name) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(
        rows, [&](Row& row) { return row["context"] == name && row["mode"] == mode; });
  }

  // Whether there was nothing to update any more when the click arrived. By now the row says so. In
  // another language, only a menu may have the version.
  bool isOvertaken(const Request& request) const {
    const std::string& row = request.deed.row;
    return request.deed.kind == Deed::UPDATE &&
           (isShownAs("install", row) || (request.isLanguageNew && !isShownAs("update", row)));
  }

  // Returns the installed versions that the removal may be about. The user may have clicked on an
  // update that stands for one of them.
  Rows meantBy(const Deed& deed) const {
    Rows meant;
    for (const std::string& row : evidence.there) {
      if (deed.isOfAnotherProgram
              ? row == deed.row
              : isMeant(evidence, row, deed.row) || isBehindUpdate(row, deed.row)) {
        meant.insert(row);
      }
    }
    return meant;
  }

  // Whether the update's row still stands for this version. It does so until the update has ended,
  // even if that is installed already.
  bool isBehindUpdate(const std::string& row, const std::string& update) const {
    return isOlder(row, update) && isGoingOn(update) && !isListed(row);
  }

  // The panel doesn't open what was installed in a language that the user no longer wants.
  void forgetForeign() {
    const Rows openable = thereForPanel();
    std::erase_if(toOpen, [&](const std::string& row) {
      return open.contains(row) && isThere(row) && !holdPlace(evidence.world, openable, row);
    });
  }

  void end(const std::string& row) {
    std::erase_if(open,
                  [&](const auto& entry) { return productOf(entry.first) == productOf(row); });
    std::erase_if(toOpen,
                  [&](const std::string& other) { return productOf(other) == productOf(row); });
  }

  // The medium of another product may remove what has just been installed, and another version may
  // replace it at once.
  void hearNews(const std::string& row, const std::string& event) {
    evidence.refresh();
    forgetForeign();
    const auto request = open.find(row);
    const bool isInstall = request != open.end() && request->second.deed.kind == Deed::INSTALL;
    if (isInstall && event == "Install") request->second.isAnnounced = true;
    // An older version that the user had chosen before replaces what a program has asked for.
    std::erase_if(open, [&](const auto& entry) {
      const auto& [wanted, other] = entry;
      return event == "Install" && other.isAnnounced && other.deed.isOfAnotherProgram &&
             other.clickBefore == row && isOlder(row, wanted);
    });
    if (event != "Uninstall") return;
    if (isInstall && request->second.isAnnounced) end(row);
    hearRemoval(row);
  }

  // The user's click overtakes what another program has asked for while the panel was busy. So the
  // version may be installed again for that program as soon as it is removed.
  void hearRemoval(const std::string& gone) {
    if (!requested.contains(productOf(gone))) return;
    std::erase_if(open, [&](const auto& entry) {
      return !entry.second.deed.isOfAnotherProgram && entry.second.toGo.contains(gone);
    });
  }

  // The client updates itself, and the updated client does what was asked for.
  void hearHandover(const std::string& update) {
    const std::string file = host::textAt(update, "//argument[key='inputXmlPath']/value");
    if (file.empty()) return;
    const std::string request = contentOf(file);
    std::filesystem::remove(file);
    end(host::textAt(request, "/productInfo/SAPCode") + "_" +
        host::textAt(request, "/productInfo/productVersion"));
  }

  // The version can't be installed beside what is there.
  void hearRefusal(const Dialog& dialog) {
    for (const std::string& row : evidence.world.allRows()) {
      if (dialog.isRefusal() && isNamed(row, dialog.title)) end(row);
    }
  }

  void hearAnswer(const std::string& document, bool isYes) {
    const Dialog dialog(document);
    std::erase_if(open, [&](const auto& entry) {
      return isYes && !dialog.isRefusal() ? isGivenUp(entry.second.deed, dialog)
                                          : isRefused(entry.first, dialog, document);
    });
    std::erase_if(
        toOpen, [&](const std::string& row) { return !isYes && isRefused(row, dialog, document); });
  }

  bool isRefused(const std::string& row, const Dialog& dialog, const std::string& document) const {
    if (!dialog.isAboutPrivacy()) return document.find(productOf(row)) != std::string::npos;
    // One answer about privacy is for all installs that wait for it.
    const Version* version = evidence.world.find(row);
    return version != nullptr && version->hasNotice;
  }

  // What the user agrees to remove he doesn't want to install any more.
  bool isGivenUp(const Deed& install, const Dialog& dialog) const {
    if (install.kind == Deed::REMOVAL) return false;
    if (dialog.isAboutRemoval()) {
      return dialog.title.find(productOf(install.row)) != std::string::npos;
    }
    const std::vector<std::string> all = evidence.world.allRows();
    return dialog.hasCheckedBox && std::ranges::any_of(all, [&](const std::string& newer) {
             return isOlder(install.row, newer) && dialog.isAboutUpdateTo(newer, evidence.world);
           });
  }

  // Whether the list has the version, in a row of its own or in a menu. If it hasn't, the version
  // has no language or no installer for this user.
  bool isListed(const std::string& version) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(rows, [&](Row& row) {
      const std::string menu = "{|}" + row["previousVersionsContext"] + "{|}";
      return row["context"] == version || menu.find("{|}" + version + "{|}") != std::string::npos;
    });
  }

  // Whether there is a list that lacks the version.
  bool isUnknown(const std::string& version) const {
    return !isListed(version) && !evidence.client.toldToAll.rows().empty();
  }

  // Whether a row stands for the installed version. A patch has none if the maker doesn't offer it
  // yet, or if it has no language for this user. When their installer is switched off, the version
  // that it patches has none either: then the panel knows neither of them.
  bool isPlaceShown(const std::string& version) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(rows, [&](Row& row) {
      const std::string& name = row["context"];
      return sharePlace(evidence.world, name, version) && !isOlder(name, version);
    });
  }

  // Whether a row offers the removal: the version's own or, without one, that of a newer version,
  // which may stand for it.
  bool isRemovable(const std::string& removal) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    const bool hasRow =
        std::ranges::any_of(rows, [&](Row& row) { return row["context"] == removal; });
    return std::ranges::any_of(rows, [&](Row& row) {
      const bool isItsRow =
          row["context"] == removal || (!hasRow && isOlder(removal, row["context"]));
      return isItsRow && row["manageoptions"].starts_with("Uninstall{|}");
    });
  }

  void lookAtSettings() {
    const host::State& state = evidence.client.desktop.state;
    std::erase_if(settings, [&](const auto& setting) {
      return state.user().preferences.get(setting.first) == setting.second.value;
    });
    if (!state.isViewOpen) return;  // the window tells of an error when it opens
    for (const auto& [key, setting] : settings) {
      if (platform::now() - setting.sentMs < kPatienceMs) continue;
      evidence.complain("a preference isn't saved, and the user doesn't hear of it");
    }
  }

  std::map<std::string, Request> open;             // by the row
  std::pair<std::string, std::int64_t> lastClick;  // its row and its time
  Rows toOpen;                                     // as soon as they are installed
  Rows requested;              // products that other programs have asked for since all was at rest
  bool isLanguageNew = false;  // since all was at rest
  std::map<std::string, Setting> settings;  // sent to the store, and not known to be there
};

}  // namespace

std::unique_ptr<Law> requestsLaw(Evidence& evidence) {
  return std::make_unique<Requests>(evidence);
}

}  // namespace test
