#pragma once

#include "async/Task.h"
#include "base/Object.h"

#include <filesystem>
#include <string>
#include <vector>

namespace base {

/// Another program that lies beside this one. It has nothing of ours but its arguments.
class ChildProcess : public Object {
public:
    /// Throws IOException when it can't be started.
    ChildProcess(const std::string& name, std::vector<std::string> arguments);
    /// Kills it.
    ~ChildProcess() override;

    int32_t Id() const noexcept { return m_id; }
    static constexpr std::chrono::milliseconds AsLongAsItLives{-1};
    /// Returns the first line that it writes, also of its errors. Empty when it ends without one, or takes longer. Can
    /// be called once. `onProgress` gets what TellStarterProgress says before that line, on another thread.
    Duskel::Async::Task<std::string> ReadLineAsync(std::chrono::milliseconds patience,
                                                   std::function<void(std::string)> onProgress = {});
    bool HasEnded();
    /// Nobody waits for it.
    void End(int signal);

private:
    int32_t m_id = 0; // 0: it has ended
    int m_output = -1;
};

}
