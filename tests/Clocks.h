#pragma once

#include <chrono>

#include <time.h>

/// Returns the time that a clock has counted, such as a thread's CPU time.
inline std::chrono::nanoseconds ReadClock(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// Returns the CPU time of this thread, in seconds. Unlike wall-clock time, it doesn't depend on other processes.
inline double ThreadCpuSeconds() { return std::chrono::duration<double>(ReadClock(CLOCK_THREAD_CPUTIME_ID)).count(); }
