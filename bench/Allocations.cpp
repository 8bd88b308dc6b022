/*
 * Counts each global new in the process and, while s_isWatched is set, stores the call stack
 * behind it, whichever thread it runs on. Remember does this between the counting and malloc, and
 * threads add to s_stacks under s_mutex. AllocationPlaces switches recording on; its destructor
 * switches it off and prints the stacks, grouped by place.
 */
#include "Allocations.h"

#include "base/StackTrace.h"

namespace {
std::atomic<uint64_t> s_count = 0;

std::atomic<bool> s_isWatched = false;
std::mutex s_mutex;
std::vector<base::StackTrace> s_stacks;

void Remember() {
    // Without it, an allocation in push_back would come back here and lock s_mutex a second time
    // on the same thread.
    thread_local bool isBusy = false; // with one that remembering takes itself
    if (!s_isWatched || isBusy) return;
    isBusy = true;
    {
        std::lock_guard guard(s_mutex);
        s_stacks.push_back(base::StackTrace::Capture(2));
    }
    isBusy = false;
}

/// The innermost of our own lines.
std::string PlaceOf(const base::StackTrace& stack) {
    constexpr int MostLines = 8;
    std::string place;
    int lines = 0;
    // A stack without frames under src/ yields an empty place, so such stacks are counted
    // together.
    for (const base::StackFrame& frame : stack.Frames())
        if (frame.File.starts_with("src/") && lines++ < MostLines)
            place += "\n    " + frame.File + ":" + std::to_string(frame.Line) + " " + frame.Method;
    return place;
}
}

uint64_t Allocations() noexcept { return s_count.load(std::memory_order_relaxed); }

AllocationPlaces::AllocationPlaces() { s_isWatched = true; }
AllocationPlaces::~AllocationPlaces() {
    s_isWatched = false;
    std::map<std::string, int> counts;
    for (const base::StackTrace& stack : s_stacks) ++counts[PlaceOf(stack)];
    std::vector<std::pair<int, std::string>> places;
    for (const auto& [place, count] : counts) places.emplace_back(count, place);
    std::ranges::sort(places, std::greater());
    for (const auto& [count, place] : places) std::printf("%d times:%s\n", count, place.c_str());
}

void* operator new(size_t size) {
    s_count.fetch_add(1, std::memory_order_relaxed);
    Remember();
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
