#include "base/StackTrace.h"

#include "base/Errors.h"

#include <fstream>

#include <execinfo.h>
#include <sys/mman.h>
#include <unistd.h>

// From libbacktrace, which is part of the system's C++ library, but whose header comes with another compiler.
extern "C" {
struct backtrace_state;
using backtrace_error_callback = void (*)(void* data, const char* message, int error);
backtrace_state* backtrace_create_state(const char* file, int threaded, backtrace_error_callback onError, void* data);
int backtrace_pcinfo(backtrace_state* state, uintptr_t address,
                     int (*onFrame)(void* data, uintptr_t address, const char* file, int line, const char* function),
                     backtrace_error_callback onError, void* data);
int backtrace_syminfo(backtrace_state* state, uintptr_t address,
                      void (*onSymbol)(void* data, uintptr_t address, const char* name, uintptr_t value,
                                       uintptr_t size),
                      backtrace_error_callback onError, void* data);
}

extern "C" const char __executable_start, _end; // the program's address range, from the linker

namespace base {

namespace {
void Ignore(void*, const char*, int) {}

backtrace_state* DebugInfo() {
    static backtrace_state* const state = backtrace_create_state(nullptr, true, Ignore, nullptr);
    return state;
}

/// The library keeps the debug info mapped, which takes as much memory as the program itself. The system reads the
/// pages again when they are needed, which is rare.
void DropDebugInfo() {
    std::error_code ignored;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", ignored);
    std::ifstream maps("/proc/self/maps");
    for (std::string line; !program.empty() && std::getline(maps, line);) {
        char *from, *to;
        if (!line.ends_with(program) || std::sscanf(line.c_str(), "%p-%p", (void**)&from, (void**)&to) != 2) continue;
        if (to <= &__executable_start || from > &_end) madvise(from, size_t(to - from), MADV_DONTNEED);
    }
}

/// An address inside the call instruction that returns to `address`.
uintptr_t CallAddress(const void* address) { return reinterpret_cast<uintptr_t>(address) - 1; }

/// Paths in the debug info lead from the build folder up to the project's root; this returns the part after that.
const char* RelativeToRoot(const char* file) {
    const char* found = file;
    for (const char* up = file; (up = strstr(up, "/../")); ++up) found = up + 4;
    return found;
}

/// Adds a frame for the function that contains the call, and one for each function that was inlined around the call.
void AddFrames(std::vector<StackFrame>& frames, const void* address) {
    const size_t first = frames.size();
    const auto add = [](void* to, uintptr_t, const char* file, int line, const char* function) {
        if (file)
            static_cast<std::vector<StackFrame>*>(to)->push_back(
                {function ? function : "?", RelativeToRoot(file), line});
        return 0;
    };
    backtrace_pcinfo(DebugInfo(), CallAddress(address), add, Ignore, &frames);
    if (frames.size() == first) frames.emplace_back();
    // The last frame isn't inlined, so there is a symbol for it. Unlike the debug info, that has the full name.
    const auto setName = [](void* to, uintptr_t, const char* symbol, uintptr_t, uintptr_t) {
        if (symbol) static_cast<StackFrame*>(to)->Method = SymbolName(symbol);
    };
    backtrace_syminfo(DebugInfo(), CallAddress(address), setName, Ignore, &frames.back());
    if (!frames.back().Method.empty()) return;
    char text[32];
    std::snprintf(text, sizeof text, "%p", address);
    frames.back().Method = text;
}
}

StackTrace StackTrace::Capture(size_t skip) noexcept {
    StackTrace trace;
    const int count = backtrace(trace.m_frames, MaxFrames);
    const int skipped = std::min(count, static_cast<int>(skip) + 1);
    std::copy(trace.m_frames + skipped, trace.m_frames + count, trace.m_frames);
    trace.m_count = static_cast<uint16_t>(count - skipped);
    return trace;
}

/// Caches the result for each address, since the same calls tend to fail repeatedly: a server whose players all
/// disconnect at once has no time to resolve every stack trace.
std::vector<StackFrame> StackTrace::Frames() const {
    static std::mutex mutex;
    static auto& cache = *new std::unordered_map<const void*, std::vector<StackFrame>>; // used until the process exits
    std::lock_guard guard(mutex);
    const size_t previousSize = cache.size();
    std::vector<StackFrame> frames;
    for (size_t i = 0; i < m_count; ++i) {
        const auto [call, isNew] = cache.try_emplace(m_frames[i]);
        if (isNew) AddFrames(call->second, m_frames[i]);
        frames.insert(frames.end(), call->second.begin(), call->second.end());
    }
    if (cache.size() > previousSize) DropDebugInfo();
    return frames;
}

std::string StackTrace::ToString(const std::vector<StackFrame>& frames) {
    std::string text;
    for (const auto& [method, file, line] : frames) {
        text += (text.empty() ? "   at " : "\n   at ") + method;
        if (!file.empty()) text += " (at " + file + ":" + std::to_string(line) + ")";
    }
    return text;
}

void StackTrace::WriteTo(int file) const noexcept {
    for (size_t i = 0; i < m_count; ++i) {
        const auto write = [](void* to, uintptr_t, const char* source, int line, const char* function) {
            if (source)
                dprintf(*static_cast<int*>(to), "   at %s:%d %s\n", RelativeToRoot(source), line,
                        function ? function : "");
            return 0;
        };
        backtrace_pcinfo(DebugInfo(), CallAddress(m_frames[i]), write, Ignore, &file);
        backtrace_symbols_fd(m_frames + i, 1, file);
    }
}

}
