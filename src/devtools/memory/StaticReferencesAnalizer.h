#pragma once

#include "devtools/menus/DebugMenuItem.h"

#include <set>
#include <span>

/// A service that lives until somebody ends it. The next use makes another.
struct StaticService {
    const char* ClassName; // in full
    void (*Free)();
    bool (*Exists)();
};

/// A static member that holds on to objects.
struct StaticMember {
    enum Kind : uint8_t { Event, Collection, Singleton };
    std::string DeclaringType, Name, DataType;
    Kind Is;
    std::function<bool()> IsDefault;
    std::function<void()> SetDefault; ///< for a singleton: ends it

    std::string ToString() const { return "FieldAccessor for " + DeclaringType + " " + Name + " (" + DataType + ")"; }
};

/// For developers who hunt for memory that never goes: lists what static members hold, empties them and ends services.
/// The game may not survive that. Members that are worth a look have a row in the table of the source file.
struct StaticReferencesAnalizer {
    static constexpr const char* LogLayer = "StaticReferencesAnalizer";
    static std::span<const StaticService> Services();

    /// Found by the last Collect.
    static std::vector<StaticMember>& StaticMembers();
    static void Collect();
    using Filter = std::function<bool(const StaticMember&)>;
    static void PrintAll(const Filter& filter = {});
    static bool IsInited(const StaticMember& member);
    /// Empties events (mode 0) or lists and dictionaries (mode 1). Any other mode finds nothing here.
    static void NeedClear(int32_t mode);
    static void FreeSingletons(const std::string& title, const Filter& filter);
    static void SingletonFreeInstance(const StaticMember& member);

    static void BuildDebugMenu(DebugSubMenu& parent);
    static void Log(const std::string& text);
};
