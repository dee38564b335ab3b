#include "host/Answers.h"

namespace host {
namespace {

constexpr char kInstance[] = "<instanceID>1</instanceID>";

const Answer kAnswers[] = {
    {"Core", "RegisterProperties", ""},  {"Core", "LoadApplet", kInstance},
    {"Core", "UnloadApplet", kInstance}, {"Core", "PropertyChange", ""},
    {"Core", "IsOnline", "true"},
};

}  // namespace

Answers coreAnswers() {
  return kAnswers;
}

}  // namespace host
