#pragma once

#include <chrono>

#include <time.h>

/// What a clock has counted, such as a thread's CPU time.
inline std::chrono::nanoseconds TimeOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// What this thread itself has worked until now, in seconds: others may need the processor too.
inline double OwnSeconds() { return std::chrono::duration<double>(TimeOf(CLOCK_THREAD_CPUTIME_ID)).count(); }
