#pragma once

#include <string>

#include "host/Desktop.h"
#include "yelmutils/XmlBuilder.h"

// Functions for the work that the interface layer does in a native session. What comes of it is
// reported later, in messages to the plug-in.
namespace host {

// Returns the key of the native session for which the plug-in has sent the request.
std::string sessionOf(const Message& job);

// Sends the plug-in a message about the native session.
void report(Desktop& desktop, const std::string& session, const char* name,
            YELMUtils::XmlFields fields = {});

// A kind of work that takes time, such as a download.
struct LongWork {
  // The message that reports the progress. Null when only the end is reported.
  const char* progress = nullptr;
  // The element of that message that says how much is done.
  const char* amount = nullptr;
  // How much of that amount makes one percent.
  int unit = 1;
  // Is called at the end of the work. It takes the work from the session, or leaves it there while
  // the plug-in has to answer a question.
  void (*finish)(Desktop& desktop, const Message& job);
};

// Returns the applications that are in the way of the session's installer, in the form of
// `State::blockingProcesses`. It is called at the end of the work.
std::string obstaclesOf(const Desktop& desktop, const std::string& session);

// Has the work go on in steps, between other messages, until its end or until the session loses it.
void goOn(Desktop& desktop, const LongWork& kind, const std::weak_ptr<Work>& work);

}  // namespace host
