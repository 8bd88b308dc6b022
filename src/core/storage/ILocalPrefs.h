#pragma once

#include "core/utils/Singleton.h"

#include <string>

namespace BX::Core::Engine {

/// The engine's key-value store on this device. The engine registers it as SingletonManual<ILocalPrefs> at start-up.
struct ILocalPrefs {
    virtual ~ILocalPrefs() = default;
    virtual bool HasKey(std::string_view key) const = 0;
    virtual float GetFloat(std::string_view key, float defaultValue = 0) const = 0;
    virtual void SetFloat(std::string_view key, float value) = 0;
    virtual int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const = 0;
    virtual void SetInt(std::string_view key, int32_t value) = 0;
    virtual std::string GetString(std::string_view key, std::string_view defaultValue = {}) const = 0;
    virtual void SetString(std::string_view key, std::string_view value) = 0;
    virtual void DeleteKey(std::string_view key) = 0;
    virtual void DeleteAll() = 0;
    /// Writes all changes to disk.
    virtual void Save() = 0;
};

/// Throws NullReferenceException if the engine hasn't registered its store yet.
inline ILocalPrefs& LocalPrefs() { return *SingletonManual<ILocalPrefs>::Instance(); }

}
