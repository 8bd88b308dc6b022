#pragma once

#include "async/Task.h"
#include "base/Bytes.h"
#include "base/Cancellation.h"
#include "base/Object.h"

#include <functional>
#include <vector>

namespace ZR_Core::Utils {

/// Reads URLs and files for the game logic, and tries each URL up to three times. The program registers an instance as
/// SingletonManual<IWWWBridge>. Thread-safe.
class IWWWBridge : public base::Object {
public:
    using OnProgress = std::function<void(float)>; ///< receives the completed fraction, on any thread

    /// Blocks the thread, like the next two functions. Cancelling the token throws OperationCanceledException.
    base::Bytes ReadAllBytes(const std::string& url, base::CancellationToken token = {}) const;
    std::string ReadAllText(const std::string& url) const;
    /// Returns the content of the first URL that can be read.
    base::Bytes ReadAllBytes(const std::vector<std::string>& urls) const;
    Duskel::Async::Task<base::Bytes> ReadAllBytesAsync(std::vector<std::string> urls, base::CancellationToken token,
                                                       OnProgress onProgress = {}) const;

protected:
    /// Tries to read a URL once.
    virtual Duskel::Async::Task<base::Bytes> ReadBytesAsync(std::string url, base::CancellationToken token,
                                                            OnProgress onProgress) const = 0;
};

/// URLs without a scheme are file paths.
class WWWBridgeImplementation : public IWWWBridge {
public:
    /// The client version that is sent to servers. Set at start-up; if it isn't set, no version is sent.
    static inline std::function<int32_t()> GetClientVersion;

protected:
    Duskel::Async::Task<base::Bytes> ReadBytesAsync(std::string url, base::CancellationToken token,
                                                    OnProgress onProgress) const override;
};

}
