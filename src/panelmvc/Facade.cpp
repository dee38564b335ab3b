#include "panelmvc/Facade.h"

#include <stdexcept>

#include "panelmvc/Controller.h"
#include "panelmvc/Model.h"
#include "panelmvc/Notification.h"
#include "panelmvc/Registries.h"
#include "panelmvc/ThrowException.h"
#include "panelmvc/View.h"

namespace PanelMVC::Patterns {

using Interfaces::ICommand;
using Interfaces::IFacade;
using Interfaces::IMediator;
using Interfaces::IProxy;

namespace {

template <typename Core>
Core& require(const std::unique_ptr<Core>& core, const char* format, const std::string& name) {
  if (core == nullptr) throwException(format, name.c_str());
  return *core;
}

}  // namespace

// Calls the private constructor first. From then on the object counts as complete, so that the
// destructor cleans up if the rest throws.
Facade::Facade(const std::string& key) : Facade() {
  initializeNotifier(key);
  if (!insert(key, this)) throw std::runtime_error(MULTITON_MSG);
  initializeFacade();
}

// The `View` is deleted first, since its observers call the controller.
Facade::~Facade() {
  view.reset();
  model.reset();
  controller.reset();
  panelmvc_facade_instance_map.remove(getMultitonKey(), this);
}

void Facade::initializeFacade() {
  initializeModel();
  initializeController();
  initializeView();
}

void Facade::initializeController() {
  if (controller == nullptr) controller.reset(Core::Controller::getInstance(getMultitonKey()));
}

void Facade::initializeModel() {
  if (model == nullptr) model.reset(Core::Model::getInstance(getMultitonKey()));
}

void Facade::initializeView() {
  if (view == nullptr) view.reset(Core::View::getInstance(getMultitonKey()));
}

void Facade::sendNotification(const std::string& notificationName, const void* body,
                              const std::string& type) {
  notifyObservers(Notification(notificationName, body, type));
}

void Facade::notifyObservers(const Interfaces::INotification& notification) {
  if (view != nullptr) view->notifyObservers(notification);
}

void Facade::registerCommand(const std::string& name, ICommand* command) {
  require(controller, "Cannot register command [%s]. Controller is null.", name)
      .registerCommand(name, command);
}

ICommand* Facade::removeCommand(const std::string& name) {
  return require(controller, "Cannot remove command [%s]. Controller is null.", name)
      .removeCommand(name);
}

ICommand* Facade::retrieveCommand(const std::string& name) const {
  return require(controller, "Cannot retrieve command [%s]. Controller is null.", name)
      .retrieveCommand(name);
}

bool Facade::hasCommand(const std::string& name) const {
  return require(controller, "Cannot find command [%s]. Controller is null.", name)
      .hasCommand(name);
}

void Facade::registerProxy(IProxy* proxy) {
  require(model, "Cannot register proxy [%s]. Model is null.",
          proxy ? proxy->getProxyName() : "NULL")
      .registerProxy(proxy);
}

IProxy* Facade::retrieveProxy(const std::string& name) const {
  return require(model, "Cannot retrieve proxy [%s]. Model is null.", name).retrieveProxy(name);
}

IProxy* Facade::removeProxy(const std::string& name) {
  return require(model, "Cannot remove proxy [%s]. Model is null.", name).removeProxy(name);
}

bool Facade::hasProxy(const std::string& name) const {
  return require(model, "Cannot find proxy [%s]. Model is null.", name).hasProxy(name);
}

void Facade::registerMediator(IMediator* mediator) {
  require(view, "Cannot register mediator [%s]. View is null.",
          mediator ? mediator->getMediatorName() : "NULL")
      .registerMediator(mediator);
}

IMediator* Facade::retrieveMediator(const std::string& name) const {
  return require(view, "Cannot retrieve mediator [%s]. View is null.", name).retrieveMediator(name);
}

IMediator* Facade::removeMediator(const std::string& name) {
  return require(view, "Cannot remove mediator [%s]. View is null.", name).removeMediator(name);
}

bool Facade::hasMediator(const std::string& name) const {
  return require(view, "Cannot find mediator [%s]. View is null.", name).hasMediator(name);
}

IFacade* Facade::getInstance(const std::string& key) {
  if (IFacade* facade = find(key)) return facade;
  return std::make_unique<Facade>(key).release();  // the constructor has registered it
}

bool Facade::hasCore(const std::string& key) {
  return find(key) != nullptr;
}

void Facade::removeCore(const std::string& key) {
  if (!hasCore(key)) return;
  Core::Model::removeModel(key);
  Core::Controller::removeController(key);
  Core::View::removeView(key);
  panelmvc_facade_instance_map.remove(key);
}

Interfaces::NameList Facade::listCores() {
  return panelmvc_facade_instance_map.getKeyAggregate();
}

void Facade::broadcastNotification(const Interfaces::INotification& notification) {
  panelmvc_facade_instance_map.forEachValue(
      [&](IFacade* facade) { facade->notifyObservers(notification); });
}

void Facade::broadcastNotification(const std::string& notificationName, const void* body,
                                   const std::string& type) {
  broadcastNotification(Notification(notificationName, body, type));
}

IFacade* Facade::find(const std::string& key) {
  return panelmvc_facade_instance_map.find(key);
}

bool Facade::insert(const std::string& key, IFacade* facade) {
  return panelmvc_facade_instance_map.insert(key, facade);
}

}  // namespace PanelMVC::Patterns
