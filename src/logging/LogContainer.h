#pragma once

#include "base/DateTime.h"
#include "logging/EngineLog.h"

namespace BX::Core::Engine {

/// Collects all messages of the engine's log after the first call of Init. Thread-safe.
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
        base::DateTime Time; // in UTC
        /// -1 for messages of other threads than the one that called Init, -2 if the number wasn't available.
        int32_t FrameNumber = 0;

        /// Returns the first line of the message, followed by a line with the place where it was logged.
        std::string ToString() const;
    };

    /// Raised on the thread that logged.
    [[clang::no_destroy]] static constinit inline ActionNative<Item> EventItemAdded;
    /// If set, items have no call stack, which is the expensive part.
    static inline std::atomic<bool> DisableCallStack = false;

    static void Init();
    /// Returns the items, oldest first.
    static BXList<Item> Items();
    static void Clear();
};

}
