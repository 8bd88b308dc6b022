#pragma once

#include "async/Task.h"
#include "base/Bytes.h"
#include "base/Cancellation.h"
#include "base/Object.h"

#include <functional>
#include <vector>

namespace ZR_Core::Utils {

/// Reads web addresses and files for the game logic, and tries each address three times. The program registers one as
/// SingletonManual<IWWWBridge>. Any thread.
class IWWWBridge : public base::Object {
public:
    using OnProgress = std::function<void(float)>; ///< takes the share that has come, on any thread

    /// These block the thread. Who gives a token gets an OperationCanceledException with it.
    base::Bytes ReadAllBytes(const std::string& url, base::CancellationToken token = {}) const;
    std::string ReadAllText(const std::string& url) const;
    /// What the first address has that can be read.
    base::Bytes ReadAllBytes(const std::vector<std::string>& urls) const;
    Duskel::Async::Task<base::Bytes> ReadAllBytesAsync(std::vector<std::string> urls, base::CancellationToken token,
                                                       OnProgress onProgress = {}) const;

protected:
    /// Reads an address once, or fails.
    virtual Duskel::Async::Task<base::Bytes> ReadBytesAsync(std::string url, base::CancellationToken token,
                                                            OnProgress onProgress) const = 0;
};

/// An address without a scheme is a file.
class WWWBridgeImplementation : public IWWWBridge {
public:
    /// The client's version, which servers want to know. Set at the start; none is sent without it.
    static inline std::function<int32_t()> GetClientVersion;

protected:
    Duskel::Async::Task<base::Bytes> ReadBytesAsync(std::string url, base::CancellationToken token,
                                                    OnProgress onProgress) const override;
};

}
