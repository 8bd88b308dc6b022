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

/// The folder that the game loads its balance from. An update is prepared in a folder next to it, and then the two are
/// exchanged. Even if the program is killed at any point, Repair leaves either the complete old balance or the complete
/// new one. To change the folder, hold LockFile open with File::Access::Update and call Repair first.
class BalanceFolder {
public:
    /// `updateInfoFileName` is the name of the list of files, which is in the same folder.
    BalanceFolder(std::filesystem::path folder, std::string updateInfoFileName);

    /// Restores the old balance if the program was killed during the exchange. Creates the folder if there is none.
    void Repair() const;
    /// Returns nullopt if nothing has been installed yet or if the list is damaged.
    std::optional<int32_t> Version() const;
    /// Returns the files of a version that are missing here or differ.
    BXList<std::string> FindOutdated(const GameSettingsUpdateInfo& update) const;
    /// Puts these files into the folder and keeps the others. If a file of the version would still be missing or wrong,
    /// throws IOException and changes nothing.
    void Install(const GameSettingsUpdateInfo& update, const std::vector<base::PackedFile>& files) const;

    std::filesystem::path LockFile() const { return m_folder.string() + ".lock"; }

private:
    std::filesystem::path m_folder;
    std::string m_updateInfoFileName;
};

}
