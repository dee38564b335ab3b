#pragma once

#include <functional>
#include <string>
#include <utility>

#include "host/Message.h"
#include "yelmutils/CommBridgeImpl.h"
#include "yelmutils/XmlBuilder.h"

namespace host::setup {

// What `Setup` and the plug-in say to each other over their pipes: the plug-in sends requests, and
// is told how the work goes.
//
// A test can have requests answered differently, by a script. This is a file beside the program,
// with the program's name and ".script" behind it, which is read again for each request. Each line
// begins with the name of a request. What follows on the line is sent instead of the answer, and
// the work isn't done until the plug-in asks for a retry. A request may have several lines, one for
// each message. A line with only the name sends nothing, and one with "exit" ends the program. If
// the script has the line "repeat", each message is sent twice.
class Conversation {
 public:
  // Takes each request before it is answered.
  using Listener = std::function<void(const Message& message)>;

  // `program` is the program's path, beside which a script may lie.
  Conversation(CommBridgeImpl& bridge, const std::string& program, Listener listener)
      : bridge(bridge), script(program + ".script"), listener(std::move(listener)) {}

  // Answers the plug-in's requests. Returns when one of the two has ended the conversation.
  void run();

 private:
  struct Request;
  static const Request kRequests[];

  // Answers a request, and begins the work that it asks for.
  void handle(const std::string& text);
  // Answers the request as the script says. False when the script doesn't name the request.
  bool playScript(const std::string& request);
  void startWork(const std::string& text);
  void controlWork(const std::string& text);
  void endWork(const std::string&) { isWorking = false; }
  void quit(const std::string&) { isOver = true; }
  // Does the next part of the work, and reports the progress.
  void goOnWithWork();

  void send(const std::string& text);
  void send(const std::string& name, const YELMUtils::XmlFields& data);
  void sendProgress(int type, const YELMUtils::XmlFields& data = {});

  CommBridgeImpl& bridge;
  const std::string script;
  const Listener listener;
  int copies = 1;  // how often each message is sent
  bool isOver = false;
  std::string product;  // the last request that names a product
  bool isWorking = false;
  int percent = 0;
};

// Talks to the plug-in over the pipes with this name, up to the end of the conversation. False when
// the plug-in isn't there. `program` is the program's path, beside which a script may lie.
bool converse(const std::string& program, const std::string& pipeName,
              Conversation::Listener listener = {});

}  // namespace host::setup
