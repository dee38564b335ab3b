#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

#include "clients/JobDocument.h"

namespace velto::ProductsPanel {

// What the interface layer reports about an update that it downloads or installs. A text that isn't
// XML counts as an error.
class UpdateReport {
 public:
  explicit UpdateReport(const std::string& text) : reply(text) {}

  // Whether the report says anything else than success. A report of mere progress says success,
  // too.
  bool isError() { return reply.value("//output/result") != "success"; }

  // Whether the value that the XPath query finds is "true". A query is such as
  // "//output/downloadComplete".
  bool isTrue(const std::string& query) { return reply.value(query) == "true"; }

  // Returns the number that the XPath query finds: hexadecimal after "0x", octal after "0", else
  // decimal. 0 when there is none.
  std::uint64_t number(const std::string& query) {
    return std::strtoull(reply.value(query).c_str(), nullptr, 0);
  }

 private:
  JobReply reply;
};

}  // namespace velto::ProductsPanel
