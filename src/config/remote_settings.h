#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "frame/all_services.h"
#include "frame/record.h"

namespace config {

/// Parameters that name the player's experiment.
inline constexpr char ExperimentCohortKey[] = "experimentCohort";
inline constexpr char ExperimentNameKey[] = "experimentName";

/// A record with a value in the remote settings. One line in it tells its name, the file of that name in
/// assets/config/settings its shipped value, and tests/game/shipped_values_test.cpp lists it:
///
///     struct EnergyConfig {
///         static constexpr char ConfigKey[] = "EnergyConfig";
///         int MaxCount = 100;
///         RECORD(MaxCount)
///     };
///     int most = GetConfig<EnergyConfig>()->MaxCount;
template <class T>
concept ConfigRecord = frame::Record<T> && requires {
    std::string(T::ConfigKey);
};

/// A record whose type only its reader knows.
using ConfigPointer = std::shared_ptr<const void>;
/// Null for a text that can't be read; the record's own defaults for an empty text.
using ConfigReader = ConfigPointer (*)(const std::string& text);
template <class T>
ConfigPointer ReadRecord(const std::string& text) {
    if (text.empty()) return std::make_shared<const T>();
    auto record = frame::TryFromJson<T>(text);
    return record ? std::make_shared<const T>(std::move(*record)) : nullptr;
}

/// Every tuned value of the game: the remote one when it was fetched and can be read, else the shipped one.
/// Members that a remote record leaves out keep their shipped values; a member that it names, such as a list,
/// is replaced as a whole. Reading is allowed at any time and always gives a record.
class IRemoteSettingsService : public frame::IService {
  public:
    /// Empty on success.
    using Callback = std::function<void(const std::string& error)>;

    /// Whether the last request succeeded.
    virtual bool IsInitializedStatus() const = 0;
    /// Hands the shipped values to the platform's service. A new request replaces the last one, whose
    /// callback is then never called.
    virtual void Initialize(Callback onComplete, std::function<void()> onDefaultsSet = {}) = 0;
    /// Fetches and activates the remote values. Calls back after 15 seconds at the latest.
    virtual void FetchRemoteConfig(Callback onComplete) = 0;

    virtual std::string GetString(const std::string& parameterName) const = 0;
    virtual int GetInt(const std::string& parameterName) const = 0;
    virtual float GetFloat(const std::string& parameterName) const = 0;

    /// The same record until the next successful fetch. A pointer that is kept longer still shows the old
    /// values.
    template <ConfigRecord T>
    std::shared_ptr<const T> GetConfig() {
        return std::static_pointer_cast<const T>(Cached(typeid(T), T::ConfigKey, ReadRecord<T>));
    }
    /// Several records of one type under keys of their own, read anew each time.
    template <frame::Record T>
    std::vector<T> GetConfigs(const std::vector<std::string>& keys) const {
        std::vector<T> records;
        for (const auto& key : keys)
            records.push_back(*std::static_pointer_cast<const T>(Read(key, ReadRecord<T>)));
        return records;
    }

    /// Sends properties of the player to the analytics of the remote settings.
    virtual void SetCustomDefinitions(const std::string& name, const std::string& property) = 0;
    void SetCustomDefinitions(const std::map<std::string, std::string>& properties) {
        for (const auto& [name, property] : properties) SetCustomDefinitions(name, property);
    }

  protected:
    virtual ConfigPointer Cached(const std::type_info& type, const std::string& key, ConfigReader read) = 0;
    virtual ConfigPointer Read(const std::string& key, ConfigReader read) const = 0;
};

/// The present values of a record.
template <ConfigRecord T>
std::shared_ptr<const T> GetConfig() {
    return frame::Service<IRemoteSettingsService>().GetConfig<T>();
}

}  // namespace config
