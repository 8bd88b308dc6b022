#pragma once

#include "async/Task.h"
#include "base/Bytes.h"
#include "base/Cancellation.h"

#include <filesystem>
#include <functional>

namespace ZR_Core {

/// A version of the balance, and where to install it.
struct DownloadSettings {
    int32_t Version = 0;
    std::filesystem::path UpdatePath; // absolute, or relative to the program's folder
    bool Compressed = false;          // all files in one archive
    std::string UpdateInfoFileName = "update_info.json";
    std::string CompressedFileName = "update_compressed.zip";
};

/// Downloads the balance from the update server, except for files that are already up to date. All operations run on
/// the thread pool, no matter which thread calls them.
struct GameSettingsUpdater {
    /// On success, the folder holds the requested version; on failure, it is unchanged. Waits if another program is
    /// updating the folder. `onProgress` gets the completed fraction and can be called on any thread.
    static Duskel::Async::Task<> DownloadUpdateAsync(DownloadSettings settings, base::CancellationToken token = {},
                                                     std::function<void(float)> onProgress = {});
    /// The latest version on the server, or -1 if it can't be determined.
    static Duskel::Async::Task<int32_t> ReadLatestVersionAsync(base::CancellationToken token = {});
};

}
