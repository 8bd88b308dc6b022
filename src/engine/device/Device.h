#pragma once

#include "base/Enum.h"

#include <cstdint>
#include <string>

namespace engine {

ENUM(SystemLanguage, int32_t, Unknown, Arabic, ChineseSimplified, ChineseTraditional, Czech, Dutch, English, Finnish,
     French, German, Hungarian, Indonesian, Italian, Japanese, Korean, Norwegian, Polish, Portuguese, Romanian, Russian,
     Spanish, Swedish, Thai, Turkish, Ukrainian, Vietnamese)

ENUM(NetworkKind, int32_t, None, Carrier, LocalNetwork)

/// What stays as it is while the program runs. Unknown texts are empty, unknown numbers 0.
struct DeviceFacts {
    std::string Platform; // "Linux"
    std::string System;   // "Debian GNU/Linux 12 (bookworm), Linux 6.1.0"
    std::string Model;
    std::string Maker;
    std::string Name;     // as its user calls it
    std::string UniqueId; // the same at each start, and of no use to other programs
    SystemLanguage Language{};
    std::string Processor;
    int32_t ProcessorCount = 0;
    int32_t ProcessorMhz = 0; // at most
    int32_t MemoryMb = 0;
    std::string Graphics;
    bool HasGraphicsChip = true;    // else the processor draws
    std::string ApplicationVersion; // "1.24.381"
};

/// The device that the program runs on. Any thread.
class Device {
public:
    /// The real one, unless a test has put another in its place.
    static Device& Current();
    /// The device must live until the next call. Null gives the real one back.
    static void SetCurrent(Device* device) noexcept;

    virtual ~Device() = default;
    /// Changes only while the program starts.
    DeviceFacts Facts;
    /// In bytes.
    virtual int64_t FreeMemory() const = 0;
    /// What the program itself takes, in bytes.
    virtual int64_t UsedMemory() const = 0;
    /// Gives the system back what the program has freed.
    virtual void ReturnMemory() = 0;
    /// Where the game keeps its files, in bytes.
    virtual int64_t FreeStorage() const = 0;
    virtual NetworkKind Network() const = 0;

    /// Whether the user lets the program do something, record sound for example. Asks where the system has such
    /// questions, and answers at once.
    virtual bool AskPermission(std::string_view name) = 0;
    /// Shakes for half a second, where the device can. Main thread only.
    virtual void Vibrate() = 0;
};

/// The language of a locale's name: "de_AT.UTF-8" gives German.
SystemLanguage LanguageOf(std::string_view locale);

}
