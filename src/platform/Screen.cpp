#include "platform/Screen.h"

namespace platform {
namespace {

double standardResolution() {
  return 72;
}

}  // namespace

constinit Replaceable<double()> resolution(standardResolution);

}  // namespace platform
