#pragma once

#include <string>

namespace host {
class Desktop;
}

namespace test {

// What other programs do to the machine while nobody tells the panel. Both answer whether it
// worked.
bool installByOthers(host::Desktop& desktop, const std::string& row);
bool removeByOthers(host::Desktop& desktop, const std::string& row);

}  // namespace test
