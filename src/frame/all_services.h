#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

namespace frame {

/// The base of everything that AllServices keeps.
class IService {
  public:
    virtual ~IService() = default;
};

/// A service, or a listener of ITickableService, that is called once a frame.
class ITick {
  public:
    virtual ~ITick() = default;
    virtual void Tick() = 0;
};

/// The game's services, one for each interface. The start-up registers them once, in a fixed order; everyone
/// else looks them up, several in one expression:
///
///     AllServices::Container().Get(_ads).Get(_energy);
class AllServices {
  public:
    static AllServices& Container();

    /// A second service under the same interface is an error and changes nothing.
    template <class TService, class TImplementation>
    TImplementation& RegisterSingle(std::unique_ptr<TImplementation> implementation) {
        if (Single<TService>()) throw std::logic_error("a service is registered twice");
        TImplementation& service = *implementation;
        TService* face = &service;
        _services.push_back({typeid(TService), face, std::move(implementation)});
        return service;
    }

    /// Null when nothing is registered under that interface.
    template <class TService>
    TService* Single() const {
        for (const auto& entry : _services)
            if (entry.type == typeid(TService)) return static_cast<TService*>(entry.face);
        return nullptr;
    }

    template <class TService>
    AllServices& Get(TService*& service) {
        service = Single<TService>();
        return *this;
    }

    /// The services that are called every frame, in the order of their registration.
    std::vector<ITick*> Ticking() const;
    /// Destroys the services, the last one first.
    void Clear();

  private:
    struct Entry {
        std::type_index type;
        void* face;
        std::unique_ptr<IService> service;
    };
    std::vector<Entry> _services;
};

/// The service of that interface, which must be registered.
template <class TService>
TService& Service() {
    if (auto* service = AllServices::Container().Single<TService>()) return *service;
    throw std::logic_error(std::string("no service ") + typeid(TService).name());
}

/// Calls listeners that are no services once a frame. Their order is not fixed. Changes made during a tick
/// take effect with the next one.
class ITickableService : public IService {
  public:
    virtual void RegisterTickListener(ITick& listener) = 0;
    virtual void UnregisterTickListener(ITick& listener) = 0;
};

}  // namespace frame
