#pragma once

#include "devtools/menus/DebugMenuItem.h"

#include <set>
#include <span>

/// A service that exists until it is freed explicitly. It is created again when it is next used.
struct StaticService {
    const char* ClassName; // as written in the log
    void (*Free)();
    bool (*Exists)();
};

/// A static member that keeps objects alive.
struct StaticMember {
    enum Kind : uint8_t { Event, Collection, Singleton };
    std::string DeclaringType, Name, DataType;
    Kind MemberKind;
    std::function<bool()> IsDefault;
    std::function<void()> SetDefault; ///< frees the service if this is a singleton

    std::string ToString() const { return "FieldAccessor for " + DeclaringType + " " + Name + " (" + DataType + ")"; }
};

/// Helps developers find memory that is never released: lists what static members hold, clears them and frees services.
/// The game may crash afterwards. Add members of interest to the table in the source file.
struct StaticReferencesAnalizer {
    static constexpr const char* LogLayer = "StaticReferencesAnalizer";
    static std::span<const StaticService> Services();

    /// The members found by the last call of Collect.
    static std::vector<StaticMember>& StaticMembers();
    static void Collect();
    using Filter = std::function<bool(const StaticMember&)>;
    static void PrintAll(const Filter& filter = {});
    /// True for a service that exists at the moment.
    static bool IsInited(const StaticMember& member);
    /// Clears events (mode 0), lists and dictionaries (mode 1), or both (all other modes).
    static void NeedClear(int32_t mode);
    /// Logs the counts of ObjectCounter::Methods (mode 0), clears the events of MultiPlayerManager (mode 1), or logs
    /// all threads (all other modes).
    static void StaticAnalizeCustomDo(int32_t mode);
    static void FreeSingletons(const std::string& title, const Filter& filter);
    static void SingletonFreeInstance(const StaticMember& member);

    static void BuildDebugMenu(DebugSubMenu& parent);
    static void Log(const std::string& text);
};
