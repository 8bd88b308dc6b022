#pragma once

#include "async/Task.h"
#include "base/Object.h"

#include <filesystem>
#include <string>
#include <vector>

namespace base {

/// Another program from the same folder as this one. It gets the same environment variables, but none of the files and
/// sockets that this program has opened.
class ChildProcess : public Object {
public:
    /// Throws IOException if the program can't be started.
    ChildProcess(const std::string& name, std::vector<std::string> arguments);
    /// Kills the process, unless End was called.
    ~ChildProcess() override;

    int32_t Id() const noexcept { return m_id; }
    static constexpr std::chrono::milliseconds NoTimeout{-1};
    /// Returns the first line that the process writes to its output or error output, apart from the reports of
    /// ReportProgressToParent: `onProgress` receives those, on another thread. Empty if the process exits without
    /// writing a line, or writes nothing for the given time. Can only be called once.
    Duskel::Async::Task<std::string> ReadLineAsync(std::chrono::milliseconds timeout,
                                                   std::function<void(std::string)> onProgress = {});
    /// True if the process has exited, or if End was called.
    bool HasEnded();
    /// Sends the signal without waiting for the process to exit.
    void End(int signal);

private:
    int32_t m_id = 0; // 0: the process has exited, or End was called
    int m_output = -1;
};

}
