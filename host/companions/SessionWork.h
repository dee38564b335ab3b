#pragma once

#include <string>

#include "host/Desktop.h"
#include "yelmutils/XmlBuilder.h"

// What the interface layer does for a session, and reports later.
namespace host {

std::string sessionOf(const Message& job);

// Tells the plug-in of a session.
void report(Desktop& desktop, const std::string& session, const char* name,
            YELMUtils::XmlFields fields = {});

// Work that takes time. Its progress is a message with the percentage, or so many for each percent.
struct LongWork {
  const char* progress;
  const char* amount;
  int unit;
  // Ends the work, or leaves it where it is.
  void (*finish)(Desktop& desktop, const Message& job);
};

// What is in the way of the session's installer, at the end of its work.
std::string obstaclesOf(const Desktop& desktop, const std::string& session);

// Goes on in steps, between other messages, while the session has the work.
void goOn(Desktop& desktop, const LongWork& kind, const std::weak_ptr<Work>& work);

}  // namespace host
