#include "game/balance/BalanceFolder.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/Hex.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/CryptoUtils.h"
#include "logging/Logger.h"

#include <fcntl.h>
#include <stdio.h>

namespace ZR_Core {

namespace fs = std::filesystem;

DESCRIBE(GameSettingsUpdateInfo, Required(Version), HashesByFileName)

namespace {
/// A temporary folder. It is deleted with everything in it when this object is destroyed.
struct TemporaryFolder {
    explicit TemporaryFolder(fs::path path) : Path(std::move(path)) { Remove(); } // remains of a killed update
    ~TemporaryFolder() { Remove(); }
    void Remove() const {
        std::error_code ignored;
        fs::remove_all(Path, ignored);
    }
    const fs::path Path;
};

void ThrowIfFailed(const std::error_code& error, const fs::path& path) {
    if (error) throw base::IOException("'" + path.string() + "': " + error.message());
}

/// File names come from a server and must not lead out of the folder.
fs::path PathOf(const fs::path& folder, const std::string& name) {
    if (name.empty() || name.find_first_of(std::string_view("/\\\0", 3)) != name.npos || name == "." || name == "..")
        throw base::IOException("'" + name + "' isn't a valid name for a balance file.");
    return folder / name;
}

/// Returns nullopt if the file doesn't exist.
std::optional<std::string> HashOf(const fs::path& file) {
    try {
        return base::ToHex(BX::Core::CryptoUtils::GetMD5(base::ReadFile(file)));
    } catch (const base::FileNotFoundException&) {
        return std::nullopt;
    }
}

void WritePackedFile(const fs::path& folder, const base::PackedFile& file) {
    try {
        base::WriteFile(PathOf(folder, file.Name), file.Content);
    } catch (const base::IOException& failure) {
        // An old text, which should say "save".
        throw base::IOException("Failed to safe downloaded file at " + (folder / file.Name).string() +
                                " Exception: " + failure.ToString());
    }
}

void CheckHash(const fs::path& folder, const std::string& name, const std::string& hash) {
    const std::optional<std::string> found = HashOf(PathOf(folder, name));
    if (!found) throw base::IOException("Failed to download file: " + name);
    if (found != hash)
        throw base::IOException("Invalid hash for downloaded file: " + name + "! Downloaded file hash: " + *found +
                                " Update Info file hash: " + hash);
}

/// Most files stay the same, so they are hard-linked if the file system supports it. WritePackedFile doesn't change the
/// old balance through these links, because it replaces files instead of writing into them.
void CopyFolder(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::create_hard_links, error);
    if (!error) return;
    fs::remove_all(to, error);
    fs::copy(from, to, fs::copy_options::recursive, error);
    ThrowIfFailed(error, to);
}

/// The path to which the old folder is moved during the swap if the file system can't exchange two folders in one step.
fs::path BackupPathOf(const fs::path& folder) { return folder.string() + ".old"; }

void ExchangeFolders(const fs::path& folder, const fs::path& next) {
    if (renameat2(AT_FDCWD, folder.c_str(), AT_FDCWD, next.c_str(), RENAME_EXCHANGE) == 0) return;
    std::error_code error(errno, std::generic_category());
    if (error == std::errc::invalid_argument) {
        fs::rename(folder, BackupPathOf(folder), error);
        if (!error) fs::rename(next, folder, error);
        if (!error) fs::rename(BackupPathOf(folder), next, error);
    }
    ThrowIfFailed(error, folder);
}
}

GameSettingsUpdateInfo GameSettingsUpdateInfo::Read(base::ByteView json) {
    try {
        auto update = JsonSerializer::FromJson<std::optional<GameSettingsUpdateInfo>>(base::AsText(json));
        if (!update) throw base::FormatException("'null' json returned.");
        return *std::move(update);
    } catch (...) {
        throw base::IOException("Failed to read game settings update info.", std::current_exception());
    }
}

/// Removes a slash at the end of the path, because suffixes such as ".lock" are appended to it.
BalanceFolder::BalanceFolder(fs::path folder, std::string updateInfoFileName)
    : m_folder(folder.has_filename() ? std::move(folder) : folder.parent_path()),
      m_updateInfoFileName(std::move(updateInfoFileName)) {}

void BalanceFolder::Repair() const {
    std::error_code error;
    fs::rename(BackupPathOf(m_folder), m_folder, error); // fails if there already is a balance
    fs::remove_all(BackupPathOf(m_folder), error);
    fs::create_directories(m_folder, error);
    ThrowIfFailed(error, m_folder);
}

std::optional<int32_t> BalanceFolder::Version() const {
    const fs::path list = PathOf(m_folder, m_updateInfoFileName);
    if (!fs::exists(list)) return std::nullopt;
    try {
        return GameSettingsUpdateInfo::Read(base::ReadFile(list)).Version;
    } catch (const base::IOException& failure) {
        BX::Core::Logger::LogWarning("The version of the installed balance is unknown. " + failure.ToString());
        return std::nullopt;
    }
}

BXList<std::string> BalanceFolder::FindOutdated(const GameSettingsUpdateInfo& update) const {
    BXList<std::string> outdated;
    for (const auto& [name, hash] : update.HashesByFileName)
        if (HashOf(PathOf(m_folder, name)) != hash) outdated.Add(name);
    return outdated;
}

void BalanceFolder::Install(const GameSettingsUpdateInfo& update, const std::vector<base::PackedFile>& files) const {
    const TemporaryFolder next(m_folder.string() + ".new");
    CopyFolder(m_folder, next.Path);
    for (const base::PackedFile& file : files) WritePackedFile(next.Path, file);
    for (const auto& [name, hash] : update.HashesByFileName) CheckHash(next.Path, name, hash);
    ExchangeFolders(m_folder, next.Path);
}

}
