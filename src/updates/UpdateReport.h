#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

#include "clients/JobDocument.h"

namespace velto::ProductsPanel {

// What the interface layer reports about an update that is downloaded or installed. A text that
// isn't XML counts as an error.
class UpdateReport {
 public:
  explicit UpdateReport(const std::string& text) : reply(text) {}

  bool isError() { return reply.value("//output/result") != "success"; }
  bool isTrue(const std::string& query) { return reply.value(query) == "true"; }
  // By its prefix hexadecimal, octal or decimal; 0 for anything else.
  std::uint64_t number(const std::string& query) {
    return std::strtoull(reply.value(query).c_str(), nullptr, 0);
  }

 private:
  JobReply reply;
};

}  // namespace velto::ProductsPanel
