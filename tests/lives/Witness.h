#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Message.h"

namespace host {
class Desktop;
}

namespace test {

struct World;

// Another program on the machine, which hears what the panel tells of installs and removals and
// what the user answers. It compares both with what is there.
class Witness {
 public:
  Witness(host::Desktop& desktop, const World& world);
  Witness(const Witness&) = delete;
  Witness& operator=(const Witness&) = delete;

  // Somebody wants this version, though a patch of it may be there; or all that are new.
  void hearInstall(const std::string& row = "");
  // He takes it as an update. What the catalogue has it replace without a question goes.
  void hearUpdate(const std::string& row);
  // Somebody wants what the row stands for to go.
  void hearRemoval(const std::string& row);
  // The user says yes to the dialog that is shown, and checks these of its boxes.
  void hearConsent(const std::vector<bool>& boxes = {});
  bool isRemovalWanted() const { return !unwanted.empty(); }
  // What is installed and the panel has to know of.
  std::set<std::string> knownRows() const;
  // Other programs are about to change the product, and then have done so. What is told and shown
  // of it may be wrong until the panel rests again.
  void look();
  void acceptChange(const std::string& row);
  bool isDisputed(const std::string& row) const;

  // When nothing goes on any more, and the panel knows the offer: all that is there was told.
  // Empty, or what isn't so.
  std::string judge();
  // The same when nothing could prevent what the user chose. It is done by now.
  std::string judgeSuccess();

  // The first thing that was wrong on the way.
  std::string complaint;
  // What was updated and then removed since somebody wanted all that is new.
  std::string wasted;

 private:
  using Rows = std::set<std::string>;

  void hearEvent(const std::string& event, const std::string& row, const std::string& language);
  void complain(const std::string& what, const std::string& row);
  // What is there of it.
  Rows meantBy(const std::string& removal) const;
  bool isUnwanted(const std::string& row) const;
  bool mayBeGone(const std::string& row) const;

  host::Desktop& desktop;
  const World& world;
  Rows there;                                    // when it last looked
  Rows told;                                     // what is there by all that it heard
  std::map<std::string, std::string> languages;  // in which it was told
  Rows updated;                                  // since somebody wanted all that is new
  Rows known;                                    // what the panel has to know of it
  Rows fresh;                                    // installed since all was at rest
  Rows disputed;                                 // products that others have changed meanwhile
  Rows unwanted;                                 // what may go
  Rows removals;  // what others want to go, also when it isn't there yet
  Rows requested;
  std::map<std::string, bool> answered;  // questions about updates: whether older versions go
  bool hasUpload = false;
  Rows uploaded;  // the last list of all that is installed
};

}  // namespace test
