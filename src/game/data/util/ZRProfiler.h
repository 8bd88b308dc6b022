#pragma once

#include "core/events/Event.h"
#include "game/data/util/ProfilerSample.h"

#include <functional>
#include <string>

namespace ZR_Core {

/// Marks sections of a frame for a profiler. Without subscribers, a mark only costs a single check.
struct ZRProfiler {
    [[clang::no_destroy]] static constinit inline ActionNative<ProfilerSample> EventBeginSample;
    [[clang::no_destroy]] static constinit inline ActionNative<std::string> EventBeginDynamicSample;
    [[clang::no_destroy]] static constinit inline ActionNative<> EventEndSample; ///< ends the latest section

    static void BeginSample(ProfilerSample sample) { EventBeginSample.SafeInvoke(sample); }
    static void BeginSample(const std::string& sample) { EventBeginDynamicSample.SafeInvoke(sample); }
    static void EndSample() { EventEndSample.SafeInvoke(); }

    /// Set by a profiler. Returns its results as text.
    static inline std::function<std::string()> StaticGetDumpAll;
};

}
