/*
 * Stands in for the manager's services so that a test can steer and observe the code that calls
 * them. Calls that tell the manager something end up in public lists, counters and flags, which
 * the test reads afterwards. Calls that ask for something are answered from public fields, which
 * the test may set before or between calls. Nothing is sent on to a real interface, so the replies
 * to messages are empty.
 */
#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/base/ManagerServices.h"
#include "localisation/AppsPanelUIStrings.h"
#include "localisation/LocalizationManager.h"
#include "yelmutils/XmlBuilder.h"

namespace test {

// Replaces the business-logic manager as long as it exists. It answers what the test has set, and
// keeps what it is told.
class FakeManager : public velto::ProductsPanel::ManagerServices {
 public:
  using Message = std::pair<std::string, std::string>;  // the name and the data

  std::vector<Message> messagesToUI;
  // Each entry holds the property's ID and the text of its XML data, in the order of sending.
  std::vector<Message> propertyChanges;
  std::vector<std::string> filterChanges;
  int proxyErrors = 0;  // how often the error about the network proxy was shown
  int errorDialogs = 0;
  std::string preferences;
  bool arePreferencesEnabled = false;
  velto::ProductsPanel::LocalizationManager localizationManager{nullptr};
  velto::ProductsPanel::AppsPanelUIStrings texts;
  // Localised texts by their keys. A key that isn't here stands for itself.
  std::map<std::string, std::string> localizedTexts;

  // These four are handed out as they are and not owned here. They stay null until the test sets
  // them, and what it sets must outlive their use.
  velto::ProductsPanel::ContainerClientWrapper* containerBL = nullptr;
  velto::ProductsPanel::ContainerClientWrapper* containerUINative = nullptr;
  velto::ProductsPanel::CmdCntrClient* cmdCntrClient = nullptr;
  velto::ProductsPanel::ElevationManagerClient* elevationClient = nullptr;

  // The panel may talk to its container as long as this is false.
  bool isClosing = false;
  bool isQuitEnabled = true;
  // Independent of the map below: a test can have a command line that is known but lacks a key.
  bool knowsCommandLine = true;
  std::map<std::string, std::string> commandLine;
  bool isNonErrorSessionOpen = false;
  std::string updatesSessionKey;

  velto::ProductsPanel::ProcessMessageOutput sendMessageToUI(
      const std::string& name, const std::string& payload,
      const velto::ProductsPanel::ViewSubject&) override {
    messagesToUI.emplace_back(name, payload);
    return {};
  }
  void sendPropertyChangeEventToUI(const std::string& propertyID, YELMUtils::XmlBuilder&& data,
                                   const velto::ProductsPanel::ViewSubject&, bool) override {
    // The builder is turned into text at once, so a test can compare plain strings.
    propertyChanges.emplace_back(propertyID, data.text());
  }
  // Returns how often the error for the whole panel was shown.
  int globalErrors() const {
    // Counted from the recorded changes, so a test that clears that list also starts this count
    // anew.
    return static_cast<int>(
        std::ranges::count(propertyChanges, "productsAppErrorGlobal", &Message::first));
  }
  void takeBackFromUI(const std::string&) override {}
  void repeatToUI() override {}
  void SendFilterChangeToUI(const std::string& name) override { filterChanges.push_back(name); }
  bool ShowErrorDialog(const velto::ProductsPanel::ProductErrorVo&) override {
    ++errorDialogs;
    // Reports the dialog as shown, though only the counter changes.
    return true;
  }
  void showProxyError() override { ++proxyErrors; }
  velto::ProductsPanel::ProcessMessageOutput updatePreferences(
      const std::string& prefXml) override {
    preferences = prefXml;
    return {};
  }
  void updatePreferenceEnable(bool isEnabled) override { arePreferencesEnabled = isEnabled; }
  void followPreferencesTab(const std::string&) override {}
  void correctPreferencesTab() override {}

  std::string getLocalizedString(const std::string& key) override {
    const auto found = localizedTexts.find(key);
    return found == localizedTexts.end() ? key : found->second;
  }
  velto::ProductsPanel::LocalizationManager& getLocalizationManager() override {
    return localizationManager;
  }
  const velto::ProductsPanel::AppsPanelUIStrings& getUIStrings() const override { return texts; }

  velto::ProductsPanel::ContainerClientWrapper* getContainerBL() override { return containerBL; }
  velto::ProductsPanel::ContainerClientWrapper* getContainerUINative() override {
    return containerUINative;
  }
  velto::ProductsPanel::CmdCntrClient* getCmdCntrClient() override { return cmdCntrClient; }
  velto::ProductsPanel::ElevationManagerClient* getElevationClient() override {
    return elevationClient;
  }

  bool ShouldCommunicationWithContainer() override { return !isClosing; }
  bool exchangeQuitEnabled(bool isEnabled) override {
    // Returns the previous setting, so the caller can restore it later. With the initial true, a
    // call with false returns true and leaves false behind.
    return std::exchange(isQuitEnabled, isEnabled);
  }

  bool hasCommandLine() override { return knowsCommandLine; }
  std::string getCommandLineValForKey(const std::string& key) override {
    const auto found = commandLine.find(key);
    // A missing key gives the same empty string as a key with an empty value.
    return found == commandLine.end() ? std::string() : found->second;
  }
  bool anyNonErrorSessionOpen() override { return isNonErrorSessionOpen; }
  std::string getUpdatesSessionKey() override { return updatesSessionKey; }

 private:
  // Declared last, so it is built after the fields above and destroyed before them: the fake is in
  // place only while its data exists.
  const velto::ProductsPanel::ManagerServicesReplacement replacement{*this};
};

}  // namespace test
