#include "host/Answers.h"

// The component that collects usage events.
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
