#include "host/Answers.h"

// Collects usage events.
namespace host {
namespace {

const Answer kAnswers[] = {
    {"Analytics_CoreExt", "vorq.analytics.ets.sendEvent", ""},
};

}  // namespace

Answers analyticsAnswers() {
  return kAnswers;
}

}  // namespace host
