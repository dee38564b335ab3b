#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Message.h"
#include "host/ProductList.h"
#include "tests/lives/OtherPrograms.h"

namespace test {

class Client;
struct World;

// What somebody does to the panel, or around it. The laws hear of it a moment before the panel
// does.
struct Deed {
  enum Kind {
    INSTALL,           // of this version, even if a patch of it is installed
    UPDATE,            // the one that this row offers
    UPDATE_ALL,        // of all that is new
    REMOVAL,           // of the version that the row stands for
    RETRY,             // of what has failed
    CANCEL,            // of what goes on or has failed
    ANSWER,            // to the dialog that is shown
    PREFER,            // another value of a preference
    LOSE_PREFERENCES,  // before the panel has read them. It takes the default ones
    KEEP_CREDENTIALS,  // the user doesn't enter those that the network proxy or the system wants
    REFUSE_SESSION,    // the interface layer opens no native session, so nothing begins
    HIDE_CONFLICTS,    // from now on nobody tells which programs are in the way
    FAIL_REMOVALS,     // from now on. An install that needs a removal ends without saying so
    SLEEP,             // of the machine, for a day in which the panel can do nothing
    // The laws hear of these afterwards.
    OTHERS_CHANGED,  // another program has installed or removed the version
    CLOSED_WINDOW,
    SIGNED_OUT,  // and closed the window
  };

  Kind kind;
  std::string row = {};
  std::string button = {};          // of an answer
  std::vector<bool> boxes = {};     // of an answer, when the user has changed them
  std::string preference = {};      // the name of a preference
  std::string value = {};           // of a preference, or the kind of an "update all"
  bool isOfAnotherProgram = false;  // another program asks for the install or removal
  bool isToOpen = false;            // the application is to be opened once it is installed
  bool isReturning = false;         // after a sign-out, the same user signs in again
};

// What all laws know: the client, its world, and what is installed on the machine.
struct Evidence {
  using Rows = std::set<std::string>;

  Evidence(Client& client, const World& world);

  // Looks at the machine again, if anything has changed there.
  void refresh();
  // Whether other programs have changed the row's product since all was at rest. Until all is at
  // rest again, the panel may tell and show something wrong about it.
  bool isDisputed(const std::string& row) const;
  // Says what is wrong, and with which row. Only the first complaint counts.
  void complain(const std::string& what, const std::string& row = "");

  Client& client;
  const World& world;
  std::map<std::string, Application> applications;  // the installed ones, by their version's row
  Rows there;                                       // the rows of all installed versions
  Rows disputed;                                    // products that other programs have changed
  // The versions that two installers had installed, and that one of them has removed since all was
  // at rest.
  Rows halved;
  std::string complaint;

 private:
  using Texts = std::map<std::string, std::string>;
  std::string database;  // its content when the machine was looked at
  Texts installed;
  Texts languages;
  std::set<std::string> descriptions;
  Texts preferences;
};

// Something that holds in every life, whatever its world is like. It asks the world what the
// maker offers, and reads off the panel's dialogs and rows what the user was told.
class Law {
 public:
  explicit Law(Evidence& evidence) : evidence(evidence) {}
  virtual ~Law() = default;
  Law(const Law&) = delete;
  Law& operator=(const Law&) = delete;

  // Is called for all that somebody does to the panel, or around it.
  virtual void hear(const Deed&) {}
  // Is called when the panel sends a message, before it is answered.
  virtual void hear(const host::Message&) {}
  // Is called after each step, and each second until all is at rest.
  virtual void look() {}
  // Is called when nothing goes on any more. Errors may still be shown.
  virtual void judgePause() {}
  // Is called when all is at rest: nothing is left over, and the panel knows what is on offer.
  virtual void judgeRest() {}

 protected:
  Evidence& evidence;
};

// Returns the code of the row's product.
std::string productOf(const std::string& row);
// Whether one of the rows is for the product.
bool hasProduct(const Evidence::Rows& rows, const std::string& product);
// Whether the row is for an older version of the same product.
bool isOlder(const std::string& row, const std::string& other);
// Whether the list has no row for a newer version of the same product.
bool isLatest(const host::ProductList& products, const std::string& row);
// Whether only one of the two versions can be installed at a time: a patch, or what it patches.
bool sharePlace(const World& world, const std::string& row, const std::string& other);
// Whether one of the rows is for this version, or for one that can't be installed beside it.
bool holdPlace(const World& world, const Evidence::Rows& rows, const std::string& row);
// Whether the panel has a row for the installed version. When the catalogue lacks the version, that
// is the row of another one that "Setup" can't install beside it. A newer one has to be on offer as
// an update, in the same language.
bool isKnown(const Evidence& evidence, const std::string& installed);
// Whether the removal in the row `removal` is about this row's version. The row of an update stands
// for the installed version, and a patch may have replaced that.
bool isMeant(const Evidence& evidence, const std::string& row, const std::string& removal);
// Returns the path of the row's application when it is gone, and only its folder is left. Otherwise
// an empty text.
std::string lostApplication(const Evidence& evidence, const std::string& row);
// Whether the row's version is removed for another one that is being installed. Its settings stay
// then.
bool makesWay(const Evidence& evidence, const std::string& row);
// Returns the rows that the message shows in this mode.
Evidence::Rows rowsIn(const host::Message& message, const std::string& mode);
// Returns the rows that the message shows with an error. The error may be gone at once, after
// another choice of the user's or a refresh.
Evidence::Rows failedRows(const host::Message& message);
// Whether the text names the row's version, as the user reads it.
bool isNamed(const std::string& row, const std::string& text);
// Whether a dialog with this title is about the row's version. If the catalogue lacks that, the
// title names another one that can't be installed beside it.
bool isTitleFor(const World& world, const std::string& title, const std::string& row);

}  // namespace test
