#pragma once

#include "base/DateTime.h"
#include "logging/EngineLog.h"

namespace BX::Core::Engine {

/// Collects every message of the engine's log from the first call of Init on. Any thread may log, read and clear.
class LogContainer {
public:
    struct StackFrameSimple {
        std::string GetMethod;
        std::string GetFileName;
        int32_t GetFileLineNumber = 0;
    };
    struct Item {
        BXList<StackFrameSimple> CallStack;
        std::string Message;
        base::Weak<const base::Object> Context;
        engine::LogType LogType{};
        base::DateTime Time; // universal
        /// -1 for messages of other threads than the one that called Init, -2 when the number couldn't be read.
        int32_t FrameNumber = 0;

        /// The first line of the message, and on the next where it was logged.
        std::string ToString() const;
    };

    /// Raised on the thread that logged.
    [[clang::no_destroy]] static constinit inline ActionNative<Item> EventItemAdded;
    /// Items get no call stack, which is the costly part.
    static inline std::atomic<bool> DisableCallStack = false;

    static void Init();
    /// The oldest first.
    static BXList<Item> Items();
    static void Clear();
};

}
