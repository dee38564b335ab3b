#pragma once

#include <span>
#include <string>
#include <variant>

#include "host/Message.h"

namespace host {

class Desktop;

// What a companion replies to a message: a fixed text, or what a function makes of it. The function
// runs on the plug-in's thread. It may queue messages for the plug-in, and holds no lock meanwhile.
using Reply = std::variant<const char*, std::string (*)(Desktop& desktop, const Message& message)>;

struct Answer {
  const char* receiver;
  const char* message;
  Reply reply;
};
using Answers = std::span<const Answer>;

// One table for each companion of the plug-in, in the file of that name below companions/. The
// interface layer has several.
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
