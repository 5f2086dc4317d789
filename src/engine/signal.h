#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/log.h"

namespace engine {

namespace detail {

struct SlotBase {
    virtual ~SlotBase() = default;
    /// Lets go of the handler and whatever it holds.
    virtual void Release() = 0;
    bool connected = true;
};

/// What a signal and its connections share; outlives the signal while it is being raised.
struct SlotList {
    std::vector<std::shared_ptr<SlotBase>> slots;
    int raising = 0;
    /// Disconnected handlers that are still in the list.
    size_t dead = 0;

    void Disconnect(SlotBase& slot) {
        if (!std::exchange(slot.connected, false)) return;
        ++dead;
        if (raising > 0) return;
        slot.Release();
        // Clean up only now and then, so that many can leave one after another at little cost.
        if (dead * 2 >= slots.size()) Sweep();
    }
    void Sweep() {
        if (raising > 0 || dead == 0) return;
        // Releasing a handler may disconnect others, so the list must not change until all are released.
        ++raising;
        for (size_t released = 0; released != dead;) {
            released = dead;
            for (size_t i = 0; i < slots.size(); ++i)
                if (!slots[i]->connected) slots[i]->Release();
        }
        --raising;
        dead = 0;
        std::erase_if(slots, [](const auto& slot) { return !slot->connected; });
    }
};

}  // namespace detail

/// Ends a subscription when it goes out of scope. A handler that was disconnected is never called again, not
/// even by the raise that is under way.
class [[nodiscard]] Connection {
  public:
    Connection() = default;
    Connection(std::weak_ptr<detail::SlotList> list, std::weak_ptr<detail::SlotBase> slot)
        : _list(std::move(list)), _slot(std::move(slot)) {}
    Connection(Connection&& other) noexcept = default;
    Connection& operator=(Connection&& other) noexcept {
        Disconnect();
        _list = std::move(other._list);
        _slot = std::move(other._slot);
        return *this;
    }
    ~Connection() { Disconnect(); }

    void Disconnect() {
        auto slot = std::exchange(_slot, {}).lock();
        auto list = std::exchange(_list, {}).lock();
        if (slot && list) list->Disconnect(*slot);
    }
    bool IsConnected() const {
        auto slot = _slot.lock();
        return slot && slot->connected;
    }

  private:
    std::weak_ptr<detail::SlotList> _list;
    std::weak_ptr<detail::SlotBase> _slot;
};

/// An event. Handlers are called in the order of their subscription; the same one may subscribe twice. While
/// the event is raised, handlers may subscribe and disconnect (new ones wait for the next raise) and may
/// destroy the signal's owner. An exception is logged and doesn't stop the other handlers.
template <class... Args>
class Signal {
  public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    Connection Subscribe(std::function<void(Args...)> handler,
                         std::source_location place = std::source_location::current()) {
        SubscribeForever(std::move(handler), place);
        return Connection(_list, _list->slots.back());
    }

    /// For a subscriber that lives as long as the signal.
    void SubscribeForever(std::function<void(Args...)> handler,
                          std::source_location place = std::source_location::current()) {
        auto slot = std::make_shared<Slot>();
        slot->place = place;
        slot->handler = std::move(handler);
        _list->slots.push_back(std::move(slot));
    }

    void Raise(Args... args) {
        auto list = _list;
        ++list->raising;
        for (size_t i = 0, count = list->slots.size(); i < count; ++i) {
            auto* slot = static_cast<Slot*>(list->slots[i].get());
            if (slot->connected)
                log::Guard(
                    "Event handler", [&] { slot->handler(args...); }, slot->place);
        }
        --list->raising;
        list->Sweep();
    }

    bool HasSubscribers() const {
        for (const auto& slot : _list->slots)
            if (slot->connected) return true;
        return false;
    }

  private:
    struct Slot : detail::SlotBase {
        void Release() override { std::exchange(handler, nullptr); }
        std::function<void(Args...)> handler;
        std::source_location place;
    };
    std::shared_ptr<detail::SlotList> _list = std::make_shared<detail::SlotList>();
};

}  // namespace engine
