#pragma once

#include "base/Enum.h"

#include <cstdint>
#include <string>

namespace engine {

ENUM(SystemLanguage, int32_t, Unknown, Arabic, ChineseSimplified, ChineseTraditional, Czech, Dutch, English, Finnish,
     French, German, Hungarian, Indonesian, Italian, Japanese, Korean, Norwegian, Polish, Portuguese, Romanian, Russian,
     Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese)

ENUM(NetworkKind, int32_t, None, Carrier, LocalNetwork)

/// Properties that don't change after start-up. Unknown texts are empty, unknown numbers 0.
struct DeviceFacts {
    std::string Platform; // "Linux"
    std::string System;   // "Debian GNU/Linux 12 (bookworm), Linux 6.1.0"
    std::string Model;
    std::string Manufacturer;
    std::string Name;     // the name that the user gave it
    std::string UniqueId; // the same every time, and different from the IDs that other programs see
    SystemLanguage Language{};
    std::string Processor;
    int32_t ProcessorCount = 0;
    int32_t ProcessorMhz = 0; // maximum
    int32_t MemoryMb = 0;
    std::string Graphics;
    bool HasGraphicsChip = true;    // false: software rendering
    std::string ApplicationVersion; // "1.24.381"
};

/// The device that the program runs on. Thread-safe.
class Device {
public:
    /// The real device, unless a test has replaced it.
    static Device& Current();
    /// Replaces the device. The new one must exist until the next call; null restores the real one.
    static void SetCurrent(Device* device) noexcept;

    virtual ~Device() = default;
    /// Only changes during start-up.
    DeviceFacts Facts;
    /// In bytes.
    virtual int64_t FreeMemory() const = 0;
    /// The memory used by this program, in bytes.
    virtual int64_t UsedMemory() const = 0;
    /// Returns freed memory to the system.
    virtual void ReleaseFreeMemory() = 0;
    /// The free space where the game stores its files, in bytes.
    virtual int64_t FreeStorage() const = 0;
    virtual NetworkKind Network() const = 0;

    /// Returns true if the user has allowed the program to do something, such as recording sound. Otherwise asks the
    /// user, if the system supports asking, and returns false without waiting for the answer.
    virtual bool RequestPermission(std::string_view name) = 0;
    /// Vibrates for half a second, if the device supports it. Main thread only.
    virtual void Vibrate() = 0;
};

/// The language of a locale: "de_AT.UTF-8" is German.
SystemLanguage LanguageOf(std::string_view locale);

}
