#pragma once

#include <string>

#include "core/base/NotificationDataVO.h"

namespace test {

// What the view sends when the user does something.
inline velto::ProductsPanel::NotificationDataVO userAction(const std::string& arguments,
                                                           const std::string& propertyID = "") {
  return {"UserAction", "<propertyChange><propertyID>" + propertyID +
                            "</propertyID><data><applet><CommandLineArguments>" + arguments +
                            "</CommandLineArguments></applet></data></propertyChange>"};
}

}  // namespace test
