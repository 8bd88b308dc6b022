#pragma once

#include "async/Task.h"
#include "base/Bytes.h"
#include "base/Cancellation.h"

#include <filesystem>
#include <functional>

namespace ZR_Core {

/// One version of the balance, and where it is to lie.
struct DownloadSettings {
    int32_t Version = 0;
    std::filesystem::path UpdatePath; // absolute, or from the folder of the program on
    bool Compressed = false;          // everything in one archive
    std::string UpdateInfoFileName = "update_info.json";
    std::string CompressedFileName = "update_compressed.zip";
};

/// Brings the balance from the update server. What of it is here already isn't fetched again. Every operation runs on
/// threads of the pool, whoever calls.
struct GameSettingsUpdater {
    /// Afterwards the folder holds the version; if this fails, what it held before. An update that another program
    /// makes there is waited for. `onProgress` takes the share that has come, on any thread.
    static Duskel::Async::Task<> DownloadUpdateAsync(DownloadSettings settings, base::CancellationToken token = {},
                                                     std::function<void(float)> onProgress = {});
    /// The version that the server has, or -1 when it can't be learned.
    static Duskel::Async::Task<int32_t> ReadLatestVersionAsync(base::CancellationToken token = {});
};

}
