#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace base {

struct StackFrame {
    std::string Method; ///< "Namespace.Type.Function(int)"; a bare name for what the compiler has put into its caller
    std::string File;   ///< from the root of the project, "src/base/File.cpp"; empty where the program doesn't know it
    int32_t Line = 0;
};

/// Return addresses of the calls that lead here, turned into text only when somebody reads them.
class StackTrace {
public:
    static constexpr size_t MaxFrames = 48;

    [[gnu::noinline]] static StackTrace Capture(size_t skip = 0) noexcept;
    /// Innermost first.
    std::vector<StackFrame> Frames() const;
    /// One line a call: "   at Namespace.Type.Function(int) (at src/base/File.cpp:12)".
    std::string ToString() const { return ToString(Frames()); }
    static std::string ToString(const std::vector<StackFrame>& frames);
    /// The same for a signal handler: it takes no memory of the program's, and names are as the linker has them.
    void WriteTo(int file) const noexcept;

private:
    uint16_t m_count = 0;
    void* m_frames[MaxFrames];
};

}
