#include "host/Answers.h"

// Shows notifications on the desktop.
namespace host {
namespace {

const Answer kAnswers[] = {
    {"WNSClient_CoreExt", "vorq.notifications", ""},
};

}  // namespace

Answers notificationEngineAnswers() {
  return kAnswers;
}

}  // namespace host
