#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/log.h"

namespace engine {

namespace detail {

struct SlotBase {
    bool connected = true;
};

/// What a signal and its connections share; outlives the signal while it is being raised.
struct SlotList {
    std::vector<std::shared_ptr<SlotBase>> slots;
    int raising = 0;

    void Sweep() {
        if (raising == 0) std::erase_if(slots, [](const auto& slot) { return !slot->connected; });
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
        if (auto slot = _slot.lock()) slot->connected = false;
        if (auto list = _list.lock()) list->Sweep();
        _slot.reset();
        _list.reset();
    }
    bool IsConnected() const { return !_slot.expired(); }

  private:
    std::weak_ptr<detail::SlotList> _list;
    std::weak_ptr<detail::SlotBase> _slot;
};

/// An event. Handlers are called in the order of their subscription; the same one may subscribe twice. Handlers
/// may subscribe and disconnect while the event is raised (new ones wait for the next raise), may destroy the
/// signal's owner, and one that throws is logged without stopping the others.
template <class... Args>
class Signal {
  public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    Connection Subscribe(std::function<void(Args...)> handler) {
        auto slot = std::make_shared<Slot>();
        slot->handler = std::move(handler);
        _list->slots.push_back(slot);
        return Connection(_list, slot);
    }

    /// For a subscriber that lives as long as the signal.
    void SubscribeForever(std::function<void(Args...)> handler) {
        auto slot = std::make_shared<Slot>();
        slot->handler = std::move(handler);
        _list->slots.push_back(std::move(slot));
    }

    void Raise(Args... args) {
        auto list = _list;
        ++list->raising;
        for (size_t i = 0, count = list->slots.size(); i < count; ++i) {
            auto* slot = static_cast<Slot*>(list->slots[i].get());
            if (slot->connected) log::Guard("event handler", [&] { slot->handler(args...); });
        }
        if (--list->raising == 0) list->Sweep();
    }

    bool HasSubscribers() const {
        for (const auto& slot : _list->slots)
            if (slot->connected) return true;
        return false;
    }
    void DisconnectAll() {
        for (auto& slot : _list->slots) slot->connected = false;
        _list->Sweep();
    }

  private:
    struct Slot : detail::SlotBase {
        std::function<void(Args...)> handler;
    };
    std::shared_ptr<detail::SlotList> _list = std::make_shared<detail::SlotList>();
};

}  // namespace engine
