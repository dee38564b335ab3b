#pragma once

#include <string>
#include <vector>

// What the user asks of panelhost.
struct Options {
  // Reads the command line. Returns what is wrong with it, or an empty text.
  std::string read(const std::vector<std::string>& texts);

  std::string command = "list";
  std::vector<std::string> arguments;  // of the command
  std::string root;                    // empty for the usual platform root
  std::string catalogue;               // a file; empty for the sample
  std::string updates;                 // a file; empty for the sample
  bool isTracing = false;
  bool isUnattended = false;  // the primary button answers each dialog
};
