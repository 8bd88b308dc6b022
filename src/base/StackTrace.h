#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace base {

struct StackFrame {
    std::string Method; ///< "Namespace.Type.Function(int)", or just the name for an inlined function
    std::string File;   ///< relative to the project's root: "src/base/File.cpp"; empty if unknown
    int32_t Line = 0;
};

/// The return addresses of the current calls. They are only converted to text when needed.
class StackTrace {
public:
    static constexpr size_t MaxFrames = 48;

    /// Leaves out the innermost `skip` calls.
    [[gnu::noinline]] static StackTrace Capture(size_t skip = 0) noexcept;
    /// The innermost call comes first.
    std::vector<StackFrame> Frames() const;
    /// One line per call: "   at Namespace.Type.Function(int) (at src/base/File.cpp:12)".
    std::string ToString() const { return ToString(Frames()); }
    static std::string ToString(const std::vector<StackFrame>& frames);
    /// For signal handlers: writes the trace without allocating memory, with the linker's symbol names.
    void WriteTo(int file) const noexcept;

private:
    uint16_t m_count = 0;
    void* m_frames[MaxFrames];
};

}
