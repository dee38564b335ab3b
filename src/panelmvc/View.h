#pragma once

#include <map>
#include <memory>
#include <string>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC::Core {

// Holds the mediators and observers of a core: the mediators under their names, the observers under
// the names of the notifications for which they are called. Of all these, it deletes only the
// observers that observe() has made.
class View : public virtual Interfaces::IView {
 public:
  static constexpr char MULTITON_MSG[] = "View instance for this Multiton key already constructed!";
  static constexpr char DEFAULT_KEY[] = "PanelMVC";

  // Makes the `View` of the core with this key, and registers it. Throws a std::runtime_error when
  // the core already has one.
  explicit View(const std::string& key);
  ~View() override;
  View(const View&) = delete;
  View& operator=(const View&) = delete;

  void registerObserver(const std::string& notificationName,
                        Interfaces::IObserver* observer) override;
  void removeObserver(const std::string& notificationName, const void* notifyContext) override;
  void notifyObservers(const Interfaces::INotification& notification) override;
  void registerMediator(Interfaces::IMediator* mediator) override;
  Interfaces::IMediator* retrieveMediator(const std::string& mediatorName) const override;
  Interfaces::IMediator* removeMediator(const std::string& mediatorName) override;
  bool hasMediator(const std::string& mediatorName) const override;
  Interfaces::NameList listMediatorNames() const override;

  // Returns the `View` of the core with this key, and makes it when there is none. The core's
  // facade owns it.
  static Interfaces::IView* getInstance(const std::string& key);
  // Takes the `View` out of the registry. It still belongs to the core's facade, which deletes it.
  // The panel doesn't call this.
  static void removeView(const std::string& key);
  // Returns the `View` of the core with this key. Null when there is none.
  static Interfaces::IView* find(const std::string& key);
  // Registers the `View` under the key of its core, as the constructor does. Returns false, and
  // changes nothing, when the key already has one.
  static bool insert(const std::string& key, Interfaces::IView* view);

 protected:
  virtual void initializeView();

  const std::string multitonKey;

 private:
  struct Registration;

  Interfaces::IMediator* findMediator(const std::string& mediatorName) const;

  std::map<std::string, Interfaces::IMediator*> mediatorMap;
  std::multimap<std::string, std::shared_ptr<Registration>> observerMap;
  mutable FastMutex mapLock;
};

}  // namespace PanelMVC::Core
