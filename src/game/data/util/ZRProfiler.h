#pragma once

#include "core/events/Event.h"
#include "game/data/util/ProfilerSample.h"

#include <functional>
#include <string>

namespace ZR_Core {

/// Marks the parts of a frame for whoever measures them. Without anybody who does, a mark costs one test.
struct ZRProfiler {
    [[clang::no_destroy]] static constinit inline ActionNative<ProfilerSample> EventBeginSample;
    [[clang::no_destroy]] static constinit inline ActionNative<std::string> EventBeginDynamicSample;
    [[clang::no_destroy]] static constinit inline ActionNative<> EventEndSample; ///< of the part that began last

    static void BeginSample(ProfilerSample sample) { EventBeginSample.SafeInvoke(sample); }
    static void BeginSample(const std::string& sample) { EventBeginDynamicSample.SafeInvoke(sample); }
    static void EndSample() { EventEndSample.SafeInvoke(); }

    /// A profiler that has figures puts the function here that writes them down.
    static inline std::function<std::string()> StaticGetDumpAll;
};

}
