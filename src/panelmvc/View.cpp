#include "panelmvc/View.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "panelmvc/NameList.h"
#include "panelmvc/Observer.h"
#include "panelmvc/Registries.h"
#include "panelmvc/ThrowException.h"

namespace PanelMVC::Core {

using Interfaces::IMediator;
using Interfaces::IObserver;
using Interfaces::IView;

// An observer that is registered in the `View`. Each call of notifyObservers() that still has to
// call the observer shares this object.
struct View::Registration {
  explicit Registration(IObserver* observer) : observer(observer) {}

  // Takes the observer out of use: nobody calls it any more. If the framework has made it, it is
  // deleted together with this object.
  void withdraw() {
    withdrawn.reset(panelmvc_observer_instance_map.remove(observer.exchange(nullptr)));
  }

  std::atomic<IObserver*> observer;  // null once withdrawn
  std::unique_ptr<IObserver> withdrawn;
};

View::View(const std::string& key) : multitonKey(key) {
  initializeView();
  if (!insert(key, this)) throw std::runtime_error(MULTITON_MSG);
}

View::~View() {
  panelmvc_view_instance_map.remove(multitonKey, this);
  for (const auto& [name, registration] : observerMap) registration->withdraw();
}

void View::initializeView() {}

void View::registerObserver(const std::string& notificationName, IObserver* observer) {
  const std::lock_guard lock(mapLock);
  observerMap.emplace(notificationName, std::make_shared<Registration>(observer));
}

void View::removeObserver(const std::string& notificationName, const void* notifyContext) {
  const std::lock_guard lock(mapLock);
  const auto [first, last] = observerMap.equal_range(notificationName);
  const auto found = std::find_if(first, last, [&](const auto& entry) {
    return entry.second->observer.load()->compareNotifyContext(notifyContext);
  });
  if (found == last) return;
  found->second->withdraw();
  observerMap.erase(found);
}

// The observers may change the `View`, or even delete it. So after the first call nothing but the
// copied list is used.
void View::notifyObservers(const Interfaces::INotification& notification) {
  std::vector<std::shared_ptr<Registration>> registrations;
  {
    const std::lock_guard lock(mapLock);
    const auto [first, last] = observerMap.equal_range(notification.getName());
    for (auto entry = first; entry != last; ++entry) registrations.push_back(entry->second);
  }
  for (const auto& registration : registrations) {
    if (IObserver* observer = registration->observer) observer->notifyObserver(notification);
  }
}

void View::registerMediator(IMediator* mediator) {
  {
    const std::lock_guard lock(mapLock);
    if (mediatorMap.contains(mediator->getMediatorName())) return;
    mediator->initializeNotifier(multitonKey);
    mediatorMap.emplace(mediator->getMediatorName(), mediator);
  }
  const Interfaces::NameList interests = mediator->listNotificationInterests();
  const auto interest = interests->getIterator();
  while (interest->moveNext()) {
    Patterns::observe(*this, interest->getCurrent(), &IMediator::handleNotification, mediator);
  }
  mediator->onRegister();
}

IMediator* View::findMediator(const std::string& mediatorName) const {
  const std::lock_guard lock(mapLock);
  return findIn(mediatorMap, mediatorName);
}

IMediator* View::retrieveMediator(const std::string& mediatorName) const {
  if (IMediator* mediator = findMediator(mediatorName)) return mediator;
  throwException("Cannot find any mediator with name: [%s].", mediatorName.c_str());
}

IMediator* View::removeMediator(const std::string& mediatorName) {
  IMediator* mediator = nullptr;
  {
    const std::lock_guard lock(mapLock);
    mediator = takeFrom(mediatorMap, mediatorName);
  }
  if (mediator == nullptr) return nullptr;
  const Interfaces::NameList interests = mediator->listNotificationInterests();
  const auto interest = interests->getIterator();
  while (interest->moveNext()) removeObserver(interest->getCurrent(), mediator);
  mediator->onRemove();
  return mediator;
}

bool View::hasMediator(const std::string& mediatorName) const {
  return findMediator(mediatorName) != nullptr;
}

Interfaces::NameList View::listMediatorNames() const {
  return Patterns::listKeys(mediatorMap);
}

IView* View::getInstance(const std::string& key) {
  if (IView* view = find(key)) return view;
  return std::make_unique<View>(key).release();  // the registry has it
}

void View::removeView(const std::string& key) {
  panelmvc_view_instance_map.remove(key);
}

IView* View::find(const std::string& key) {
  return panelmvc_view_instance_map.find(key);
}

bool View::insert(const std::string& key, IView* view) {
  return panelmvc_view_instance_map.insert(key, view);
}

}  // namespace PanelMVC::Core
