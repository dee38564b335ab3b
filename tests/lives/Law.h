#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/Message.h"
#include "tests/lives/OtherPrograms.h"

namespace test {

class Client;
struct World;

// What somebody does to the panel, or around it. The laws hear of it a moment before the panel
// does.
struct Deed {
  enum Kind {
    INSTALL,           // of this version, though a patch of it may be there
    UPDATE,            // the same, where the row offers it as an update
    UPDATE_ALL,        // of all that is new
    REMOVAL,           // of what the row stands for
    RETRY,             // of what has failed
    CANCEL,            // of what goes on or has failed
    ANSWER,            // to the dialog that is shown
    PREFER,            // another value of a preference
    LOSE_PREFERENCES,  // before the panel has read them. It takes the usual ones
    KEEP_CREDENTIALS,  // those that the proxy wants, or the system
    REFUSE_SESSION,    // by the interface layer, and nothing begins without one
    HIDE_CONFLICTS,    // from now on nobody tells which programs are in the way
    FAIL_REMOVALS,     // from now on. An install that has ordered one ends without a word of it
    // These are over by then.
    OTHERS_CHANGED,  // another program has installed or removed the version
    CLOSED_WINDOW,
    SIGNED_OUT,  // and closed the window
  };

  Kind kind;
  std::string row = {};
  std::string button = {};          // of an answer
  std::vector<bool> boxes = {};     // of an answer, when the user has touched them
  std::string preference = {};      // its name
  std::string value = {};           // of a preference, or which updates all are
  bool isOfAnotherProgram = false;  // who asks for an install or a removal
  bool isToOpen = false;            // what is there already, or will be then
  bool isReturning = false;         // after a sign-out: it is the same user who comes
};

// What all laws go by.
struct Evidence {
  using Rows = std::set<std::string>;

  Evidence(Client& client, const World& world);

  // Looks at the machine.
  void refresh();
  // Other programs have changed the product since all was at rest. Until it is again, what is told
  // and shown of it may be wrong.
  bool isDisputed(const std::string& row) const;
  // The first thing that is wrong counts.
  void complain(const std::string& what, const std::string& row = "");

  Client& client;
  const World& world;
  std::map<std::string, Application> applications;  // by the installed version's row
  Rows there;                                       // the same without them
  Rows disputed;                                    // products
  std::string complaint;

 private:
  using Texts = std::map<std::string, std::string>;
  std::string database;  // as it was when the machine was looked at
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

  virtual void hear(const Deed&) {}
  // What the panel says to others, at that moment.
  virtual void hear(const host::Message&) {}
  // After each step, and each second until all is at rest.
  virtual void look() {}
  // Nothing goes on any more, though errors may still be shown.
  virtual void judgePause() {}
  // Nothing is left over, and the panel knows the offer.
  virtual void judgeRest() {}

 protected:
  Evidence& evidence;
};

std::string productOf(const std::string& row);
bool hasProduct(const Evidence::Rows& rows, const std::string& product);
// Of the same product.
bool isOlder(const std::string& row, const std::string& other);
// No newer version of the product has a row.
bool isLatest(const Evidence& evidence, const std::string& row);
// The same installer keeps only one of them: a patch, or what it patches.
bool sharePlace(const World& world, const std::string& row, const std::string& other);
// Whether one of them has the row's place.
bool holdPlace(const World& world, const Evidence::Rows& rows, const std::string& row);
// Whether a removal is about this row. An update may stand for the version that is there, and a
// patch may have taken its place.
bool isMeant(const Evidence& evidence, const std::string& row, const std::string& removal);
// The application that the row stands for, when only its folder is left. Else empty.
std::string lostApplication(const Evidence& evidence, const std::string& row);
// For a version that is being installed. Its settings stay.
bool makesWay(const Evidence& evidence, const std::string& row);
// The rows that this message shows in that mode.
Evidence::Rows rowsIn(const host::Message& message, const std::string& mode);
// Those with an error. Another choice of the user's, or a refresh, may take it back at once.
Evidence::Rows failedRows(const host::Message& message);
// In a text that the user reads.
bool isNamed(const std::string& row, const std::string& text);

}  // namespace test
