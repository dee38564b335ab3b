#include "host/Account.h"

#include "yelmutils/XmlBuilder.h"

namespace host {

std::string Account::proxyDocument() const {
  const std::string user = proxyUser.get();
  if (user.empty()) return "";
  return YELMUtils::buildXml("proxy-preferences",
                             {{"proxy-user", user}, {"proxy-password", proxyPassword.get()}});
}

}  // namespace host
