#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/log.h"

namespace content {

/// Loads in turn run one after the other, in the order of their requests.
enum class LoadOrder { AtOnce, InTurn };

/// Loads each thing once, however many callers request it. The first request starts the load; later ones wait
/// for the same result or get it at once. A failed load is forgotten, so the next request tries again. When a
/// thing is forgotten while it loads, its late result is dropped.
template <class T>
class SingleFlight {
  public:
    using Value = std::shared_ptr<T>;
    using Receiver = std::function<void(const Value&)>;
    /// Begins a load and calls back, at once or later; null says that it failed.
    using Load = std::function<void(Receiver done)>;

    void Request(const std::string& key, Receiver receiver, Load load, LoadOrder order = LoadOrder::AtOnce) {
        auto [place, isNew] = _state->flights.try_emplace(key);
        if (isNew) place->second = std::make_shared<Flight>();
        auto flight = place->second;
        if (flight->value) return Tell({std::move(receiver)}, flight->value);
        flight->receivers.push_back(std::move(receiver));
        if (!isNew) return;
        flight->load = std::move(load);
        if (order == LoadOrder::AtOnce) return Begin(_state, key, flight);
        flight->isInTurn = true;
        _state->queue.emplace_back(key, flight);
        BeginNext(_state);
    }

    /// Null unless it is loaded now.
    Value Find(const std::string& key) const {
        auto flight = Get(key);
        return flight ? flight->value : nullptr;
    }
    bool IsKnown(const std::string& key) const { return Get(key) != nullptr; }
    bool IsLoading(const std::string& key) const {
        auto flight = Get(key);
        return flight && !flight->value && !flight->load;
    }
    bool IsAwaited(const std::string& key) const {
        auto flight = Get(key);
        return flight && !flight->receivers.empty();
    }

    /// Forgets the value or the load. Callers that wait get null at once.
    void Cancel(const std::string& key) { Tell(Take(key), nullptr); }
    /// The same, but callers that wait are never called.
    void Drop(const std::string& key) { Take(key); }

  private:
    struct Flight {
        Value value;
        std::vector<Receiver> receivers;
        Load load;  // until it begins
        bool isInTurn = false;
        bool isAnswered = false;
    };
    using FlightPtr = std::shared_ptr<Flight>;
    struct State {
        std::unordered_map<std::string, FlightPtr> flights;
        std::deque<std::pair<std::string, FlightPtr>> queue;
        bool isTurnTaken = false;

        bool IsCurrent(const std::string& key, const FlightPtr& flight) const {
            auto found = flights.find(key);
            return found != flights.end() && found->second == flight;
        }
    };
    using StatePtr = std::shared_ptr<State>;

    FlightPtr Get(const std::string& key) const {
        auto found = _state->flights.find(key);
        return found == _state->flights.end() ? nullptr : found->second;
    }

    std::vector<Receiver> Take(const std::string& key) {
        auto flight = _state->flights.extract(key);
        return flight ? std::exchange(flight.mapped()->receivers, {}) : std::vector<Receiver>();
    }

    static void Tell(const std::vector<Receiver>& receivers, const Value& value) {
        for (const auto& receiver : receivers)
            if (receiver) engine::log::Guard("receiver of a load", [&] { receiver(value); });
    }

    static void Begin(const StatePtr& state, const std::string& key, const FlightPtr& flight) {
        auto load = std::exchange(flight->load, nullptr);
        // The answer may come after the loader itself is gone.
        Receiver done = [weak = std::weak_ptr(state), key, flight](const Value& value) {
            if (auto state = weak.lock()) Answer(state, key, flight, value);
        };
        if (!engine::log::Guard("load", [&] { load(done); })) done(nullptr);
    }

    /// The arguments are copies, since the receivers may destroy the calling function.
    static void Answer(StatePtr state, std::string key, FlightPtr flight, Value value) {
        if (std::exchange(flight->isAnswered, true)) return;
        Land(*state, key, flight, value);
        if (!flight->isInTurn) return;
        state->isTurnTaken = false;
        BeginNext(state);
    }

    static void Land(State& state, const std::string& key, const FlightPtr& flight, const Value& value) {
        if (!state.IsCurrent(key, flight)) return;
        flight->value = value;
        auto receivers = std::exchange(flight->receivers, {});
        if (!value) state.flights.erase(key);
        Tell(receivers, value);
    }

    static void BeginNext(const StatePtr& state) {
        while (!state->isTurnTaken && !state->queue.empty()) {
            auto [key, flight] = std::move(state->queue.front());
            state->queue.pop_front();
            if (!state->IsCurrent(key, flight)) continue;
            state->isTurnTaken = true;
            Begin(state, key, flight);
        }
    }

    StatePtr _state = std::make_shared<State>();
};

}  // namespace content
