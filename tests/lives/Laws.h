#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tests/lives/Law.h"

namespace test {

// All laws. Each is in the file with its name.

std::unique_ptr<Law> agreementLaw(Evidence& evidence);
std::unique_ptr<Law> promiseLaw(Evidence& evidence);
std::unique_ptr<Law> ledgerLaw(Evidence& evidence);
std::unique_ptr<Law> offerLaw(Evidence& evidence);
std::unique_ptr<Law> processesLaw(Evidence& evidence);
std::unique_ptr<Law> privacyLaw(Evidence& evidence);
std::unique_ptr<Law> requestsLaw(Evidence& evidence);
std::unique_ptr<Law> refusalsLaw(Evidence& evidence);
std::unique_ptr<Law> questionsLaw(Evidence& evidence);
std::unique_ptr<Law> noticesLaw(Evidence& evidence);
std::unique_ptr<Law> windowLaw(Evidence& evidence);
std::unique_ptr<Law> consentLaw(Evidence& evidence);
std::unique_ptr<Law> choicesLaw(Evidence& evidence);

// Applies all laws to a life. A function that returns a text says what is wrong, or returns an
// empty one.
class Laws {
 public:
  Laws(Client& client, const World& world);
  Laws(const Laws&) = delete;
  Laws& operator=(const Laws&) = delete;

  void hear(const Deed& deed);
  std::string look();
  std::string judgePause();
  std::string judgeRest();

 private:
  bool isFirstAnswer(const std::string& button);
  std::string apply(void (Law::*part)());

  Evidence evidence;
  std::string answered;  // the last dialog that an answer has closed
  std::vector<std::unique_ptr<Law>> laws;
};

}  // namespace test
