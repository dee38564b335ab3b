#include "tests/lives/Laws.h"

#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"

namespace test {
namespace {

constexpr std::unique_ptr<Law> (*kLaws[])(Evidence& evidence) = {
    agreementLaw, promiseLaw,   ledgerLaw,  offerLaw,  processesLaw, privacyLaw, requestsLaw,
    refusalsLaw,  questionsLaw, noticesLaw, windowLaw, consentLaw,   choicesLaw,
};

}  // namespace

Laws::Laws(Client& client, const World& world) : evidence(client, world) {
  for (const auto make : kLaws) laws.push_back(make(evidence));
  client.desktop.listener = [this, &client](const host::Message& message) {
    for (const auto& law : laws) law->hear(message);
    if (message.name == "PropertyChange") client.toldToAll.update(message.data);
  };
}

void Laws::hear(const Deed& deed) {
  if (deed.kind == Deed::OTHERS_CHANGED) evidence.disputed.insert(productOf(deed.row));
  look();  // what has happened until now has nothing to do with it
  if (deed.kind == Deed::ANSWER && !isFirstAnswer(deed.button)) return;
  for (const auto& law : laws) law->hear(deed);
}

// A window that is loaded again may still show a dialog that the user has answered before. The
// panel takes the first answer.
bool Laws::isFirstAnswer(const std::string& button) {
  const std::string document = evidence.client.desktop.state.dialog.get();
  if (document == answered) return false;
  if (!Dialog(document).staysOpenAfter(button)) answered = document;
  return true;
}

std::string Laws::look() {
  return apply(&Law::look);
}

std::string Laws::judgePause() {
  return apply(&Law::judgePause);
}

std::string Laws::judgeRest() {
  look();
  const std::string complaint = apply(&Law::judgeRest);
  evidence.disputed.clear();
  evidence.halved.clear();
  return complaint;
}

std::string Laws::apply(void (Law::*part)()) {
  evidence.refresh();
  for (const auto& law : laws) (law.get()->*part)();
  for (const std::string& complaint : evidence.client.desktop.complaints()) {
    evidence.complain(complaint);
  }
  return evidence.complaint;
}

}  // namespace test
