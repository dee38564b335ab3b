#pragma once

#include <span>
#include <string>
#include <variant>

#include "host/Message.h"

namespace host {

class Desktop;

// A companion's reply to a message: a fixed text, or a function that makes the reply. The function
// runs on the thread on which the plug-in sends. No lock is held meanwhile, so the function may
// queue messages for the plug-in with `Desktop::deliver`.
using Reply = std::variant<const char*, std::string (*)(Desktop& desktop, const Message& message)>;

// What one companion replies to the messages with one name.
struct Answer {
  const char* receiver;
  const char* message;
  Reply reply;
};
using Answers = std::span<const Answer>;

// The tables of answers, each in the file of its companion in companions/. The interface layer has
// several.

Answers analyticsAnswers();
Answers commandCentreAnswers();
Answers containerAnswers();
Answers coreAnswers();
Answers elevationManagerAnswers();
Answers interfaceLayerAnswers();
Answers interfaceLayerInstalledAnswers();
Answers interfaceLayerInstallerAnswers();
Answers interfaceLayerJobsAnswers();
Answers interfaceLayerUpdatesAnswers();
Answers localisationAnswers();
Answers notificationEngineAnswers();
Answers preferenceStoreAnswers();
Answers userInterfaceAnswers();

}  // namespace host
