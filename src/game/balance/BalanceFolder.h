#pragma once

#include "base/Record.h"
#include "base/Zip.h"
#include "core/collections/BXDictionary.h"

#include <filesystem>
#include <optional>

namespace ZR_Core {

/// The files of one version of the balance.
struct GameSettingsUpdateInfo {
    int32_t Version = 0;
    BXDictionary<std::string, std::string> HashesByFileName; // MD5 in lower-case hexadecimal

    /// Throws IOException if `json` isn't a valid list.
    static GameSettingsUpdateInfo Read(base::ByteView json);
    RECORD(GameSettingsUpdateInfo)
};

/// The folder that the game loads its balance from. It holds a complete balance at all times: an update is prepared in
/// a folder next to it, and the two are then exchanged in a single step. If the program is killed at any point, its
/// next start finds either the old balance or the new one, with the matching list of files. To change the folder, hold
/// LockFile open with File::Access::Update and call Repair first.
class BalanceFolder {
public:
    /// `updateInfoFileName` is the name of the list of files, which is in the same folder.
    BalanceFolder(std::filesystem::path folder, std::string updateInfoFileName);

    /// Restores the old balance if an update was killed between two steps, and creates the folder if it is missing.
    void Repair() const;
    /// Returns nullopt if nothing has been installed yet or if the list is damaged.
    std::optional<int32_t> Version() const;
    /// Returns the files of a version that are missing here or differ.
    BXList<std::string> FindOutdated(const GameSettingsUpdateInfo& update) const;
    /// Puts these files into the folder and keeps the others. Throws and changes nothing unless the folder would then
    /// hold the complete version.
    void Install(const GameSettingsUpdateInfo& update, const std::vector<base::PackedFile>& files) const;

    std::filesystem::path LockFile() const { return m_folder.string() + ".lock"; }

private:
    std::filesystem::path m_folder;
    std::string m_updateInfoFileName;
};

}
