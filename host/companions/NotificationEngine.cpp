#include "host/Answers.h"

// The component that shows notifications on the desktop.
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
