/*
 * Replaces the program's global operator new and delete to count allocations, per process and per
 * thread, and to trace them. Each new raises both counters and then calls RecordStack, which
 * stores a stack only on a thread whose t_isWatched is set. The tracker sets that flag on its own
 * thread, and its destructor groups the stored stacks by their text and prints them.
 */
#include "AllocationTracker.h"

#include "base/StackTrace.h"

namespace {
std::atomic<uint64_t> s_count = 0;

thread_local uint64_t t_count = 0;
thread_local bool t_isWatched = false;
std::vector<base::StackTrace> s_stacks;

void RecordStack() {
    if (!t_isWatched) return;
    t_isWatched = false;                              // capturing the stack allocates, too
    s_stacks.push_back(base::StackTrace::Capture(2)); // from the caller of new
    t_isWatched = true;
}

/// Returns the innermost stack frames in our own code.
std::string CallPathOf(const base::StackTrace& stack) {
    constexpr int MaxLines = 8;
    std::string path;
    int lines = 0;
    // The count rises only for frames under src/, because && skips it for others, so library
    // frames in between don't use up the eight lines.
    for (const base::StackFrame& frame : stack.Frames())
        if (frame.File.starts_with("src/") && lines++ < MaxLines)
            path += "\n    " + frame.File + ":" + std::to_string(frame.Line) + " " + frame.Method;
    return path;
}
}

uint64_t ProcessAllocations() noexcept { return s_count.load(std::memory_order_relaxed); }
uint64_t ThreadAllocations() noexcept { return t_count; }

AllocationTracker::AllocationTracker() { t_isWatched = true; }
AllocationTracker::~AllocationTracker() {
    // Comes first, since the map and the strings below allocate and would otherwise add to
    // s_stacks during the loop over it.
    t_isWatched = false;
    std::map<std::string, int> counts;
    for (const base::StackTrace& stack : s_stacks) ++counts[CallPathOf(stack)];
    std::vector<std::pair<int, std::string>> paths;
    for (const auto& [path, count] : counts) paths.emplace_back(count, path);
    std::ranges::sort(paths, std::greater());
    for (const auto& [count, path] : paths) std::printf("%d times:%s\n", count, path.c_str());
}

void* operator new(size_t size) {
    s_count.fetch_add(1, std::memory_order_relaxed);
    ++t_count;
    RecordStack();
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
