/*
 * Brings a local balance folder to a requested version. Under a lock on the folder, it repairs
 * what is there, stops if the version already matches, and otherwise downloads the update list,
 * compares it with the folder and fetches the outdated files, singly or as one archive. Everything
 * is held in memory and handed over in a single install at the end, so a failed download leaves
 * the installed files alone. A separate query reads just the version from the server's list.
 */
#include "game/balance/GameSettingsUpdater.h"

#include "async/TaskFunctions.h"
#include "base/File.h"
#include "core/utils/Singleton.h"
#include "game/balance/BalanceFolder.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/WWWBridge.h"
#include "logging/AotLog.h"

namespace ZR_Core {

using namespace std::chrono_literals;
using Aldermoor::Logging::AotLog;
using base::CancellationToken;
using base::PackedFile;
using Duskel::Async::Task;
using OnProgress = std::function<void(float)>;

namespace {
Task<PackedFile> DownloadFileAsync(std::string name, CancellationToken token) {
    try {
        const std::string url = HTTP::Utils::GetUpdateServerUrl("static/balance_json/" + name);
        const base::Ref<Utils::IWWWBridge> bridge(BX::Core::SingletonManual<Utils::IWWWBridge>::Instance().Get());
        co_return PackedFile{name, co_await bridge->ReadAllBytesAsync({url}, token)};
    } catch (const base::OperationCanceledException&) {
        // Cancellation passes through unchanged, so that callers can tell it from a failed
        // download, which becomes an IOException naming the file.
        throw;
    } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        throw base::IOException("Failed to download game balance file '" + name + "'.\n" + base::ErrorMessage(failure),
                                failure);
    }
}

constexpr size_t MaxSize = 256 << 20; // of all files together, which usually take less than 1 MB

Task<std::vector<PackedFile>> DownloadFilesAsync(BXList<std::string> names, CancellationToken token,
                                                 OnProgress onProgress) {
    std::vector<PackedFile> files;
    size_t size = 0;
    for (const std::string& name : names) {
        files.push_back(co_await DownloadFileAsync(name, token));
        size += files.back().Content.size();
        // The total is checked after each file, so the loop ends at the first one that exceeds the
        // limit. Progress counts files, not bytes: 3 of 4 names done gives 0.75.
        if (size > MaxSize) throw base::IOException("The balance files are too large.");
        if (onProgress) onProgress(static_cast<float>(files.size()) / static_cast<float>(names.size()));
    }
    co_return files;
}

Task<std::vector<PackedFile>> DownloadArchiveAsync(std::string name, CancellationToken token, OnProgress onProgress) {
    const PackedFile archive = co_await DownloadFileAsync(name, token);
    if (onProgress) onProgress(1);
    try {
        co_return base::ReadZip(archive.Content, MaxSize);
    } catch (...) {
        AotLog::Warning("Extracting from archive failed with exception: {0}!",
                        base::ErrorText(std::current_exception()));
        throw base::IOException("Can't extract files from zip archive.", std::current_exception());
    }
}

Task<base::File> LockAsync(std::filesystem::path path, CancellationToken token) {
    // Up to 15 attempts with a second between them, so about 14 seconds of waiting before the last
    // error is passed on. The delay is outside the handler because co_await isn't allowed in a
    // catch block.
    for (int32_t triesLeft = 15;;) {
        try {
            co_return base::File(path, base::File::Access::Update);
        } catch (const base::IOException&) {
            if (--triesLeft == 0) throw;
        }
        co_await Duskel::Async::Delay(1s, token);
    }
}

// The parameters are taken by value because the coroutine outlives the call that starts it;
// references could dangle after the first suspension.
Task<> DoDownloadUpdateAsync(DownloadSettings settings, CancellationToken token, OnProgress onProgress) {
    co_await Duskel::Async::Yield();
    const std::filesystem::path programFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // If UpdatePath is absolute, the path operator drops the program folder and uses UpdatePath
    // alone.
    const BalanceFolder folder(programFolder / settings.UpdatePath, settings.UpdateInfoFileName);
    std::filesystem::create_directories(folder.LockFile().parent_path());
    const base::File lock = co_await LockAsync(folder.LockFile(), token);
    folder.Repair();
    // Checked only once the lock is held, since another program may have installed this version
    // during the wait.
    if (folder.Version() == settings.Version) co_return;

    PackedFile list = co_await DownloadFileAsync(settings.UpdateInfoFileName, token);
    const auto update = GameSettingsUpdateInfo::Read(list.Content);
    // The server may offer a different version than the one requested. Stopping here keeps its
    // files from being installed under the wrong version.
    if (update.Version != settings.Version)
        throw base::IOException("Required update file version " + std::to_string(settings.Version) +
                                ", downloaded version: " + std::to_string(update.Version));

    std::vector<PackedFile> files;
    // If no file is outdated, nothing more is downloaded and onProgress isn't called; only the new
    // list is installed. The archive is fetched whole even if a single file is outdated.
    if (const BXList<std::string> outdated = folder.FindOutdated(update); !outdated.empty())
        files = settings.Compressed ? co_await DownloadArchiveAsync(settings.CompressedFileName, token, onProgress)
                                    : co_await DownloadFilesAsync(outdated, token, onProgress);
    // Added after the download, because the assignment above replaces the contents of the vector.
    // The list has already been parsed, so it can be moved.
    files.push_back(std::move(list));
    folder.Install(update, files);
}

Task<int32_t> DoReadLatestVersionAsync(CancellationToken token) {
    try {
        const PackedFile list = co_await DownloadFileAsync(DownloadSettings().UpdateInfoFileName, token);
        co_return GameSettingsUpdateInfo::Read(list.Content).Version;
    } catch (...) {
        AotLog::ForContext<GameSettingsUpdater>().Warning(std::current_exception(),
                                                          "Failed to get latest version of game balance.");
    }
    // Reached after any exception, cancellation included; callers see -1 and never an exception
    // from the download.
    co_return -1;
}
}

Task<> GameSettingsUpdater::DownloadUpdateAsync(DownloadSettings settings, CancellationToken token,
                                                OnProgress onProgress) {
    const Duskel::Async::NoAsyncContexts noContexts; // the download continues on the thread pool
    return DoDownloadUpdateAsync(std::move(settings), std::move(token), std::move(onProgress));
}

Task<int32_t> GameSettingsUpdater::ReadLatestVersionAsync(CancellationToken token) {
    const Duskel::Async::NoAsyncContexts noContexts; // the download continues on the thread pool
    return DoReadLatestVersionAsync(std::move(token));
}

}
