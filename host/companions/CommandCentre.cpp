#include "host/Answers.h"

// The component that passes messages on to other applications.
namespace host {
namespace {

const Answer kAnswers[] = {
    {"CmdCtr", "VORQ.CmdCntr.registerMsg", ""},
    {"CmdCtr", "any.vorq.app.ProductDeploymentEvent", ""},
    {"CmdCtr", "drvl.exchangeplugin.appInstall", ""},
};

}  // namespace

Answers commandCentreAnswers() {
  return kAnswers;
}

}  // namespace host
