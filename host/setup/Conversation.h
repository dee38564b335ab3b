#pragma once

#include <functional>
#include <string>
#include <utility>

#include "host/Message.h"
#include "yelmutils/CommBridgeImpl.h"
#include "yelmutils/XmlBuilder.h"

namespace host::setup {

// What is said over the pipes: the plug-in requests, and hears how the work goes.
//
// A test has a request answered otherwise by a file named like the program, with ".script" behind.
// Each line begins with the request's name, and its other words are sent in place of the answer and
// of the work: one message for each line, none for a line without them. "exit" ends the program.
// The file is read anew for each request. A retry does the work that was left out. With a line
// "repeat" all is said twice.
class Conversation {
 public:
  // Hears each request before it is answered.
  using Listener = std::function<void(const Message& message)>;

  Conversation(CommBridgeImpl& bridge, const std::string& program, Listener listener)
      : bridge(bridge), script(program + ".script"), listener(std::move(listener)) {}

  // Returns when the plug-in has no more to say.
  void run();

 private:
  struct Request;
  static const Request kRequests[];

  void handle(const std::string& text);
  bool playScript(const std::string& request);
  void startWork(const std::string& text);
  void controlWork(const std::string& text);
  void endWork(const std::string&) { isWorking = false; }
  void quit(const std::string&) { isOver = true; }
  void goOnWithWork();

  void send(const std::string& text);
  void send(const std::string& name, const YELMUtils::XmlFields& data);
  void sendProgress(int type, const YELMUtils::XmlFields& data = {});

  CommBridgeImpl& bridge;
  const std::string script;
  const Listener listener;
  int copies = 1;  // of all that is said
  bool isOver = false;
  std::string product;  // the last request that names one
  bool isWorking = false;
  int percent = 0;
};

// Runs the program's conversation over the pipes of this name. False when the plug-in isn't there.
bool converse(const std::string& program, const std::string& pipeName,
              Conversation::Listener listener = {});

}  // namespace host::setup
