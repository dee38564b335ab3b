#pragma once

#include <string>
#include <vector>

// What the user asks of panelhost.
struct Options {
  // Empty, or what is wrong.
  std::string read(const std::vector<std::string>& texts);

  std::string command = "list";
  std::vector<std::string> arguments;  // of the command
  std::string root;                    // empty: the platform's own
  std::string catalogue;               // files; empty: the sample
  std::string updates;
  bool isTracing = false;
  bool isUnattended = false;  // dialogs get their primary button
};
