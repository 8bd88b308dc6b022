#pragma once

#include "base/Record.h"
#include "base/Zip.h"
#include "core/collections/BXDictionary.h"

#include <filesystem>
#include <optional>

namespace ZR_Core {

/// What a version of the balance consists of.
struct GameSettingsUpdateInfo {
    int32_t Version = 0;
    BXDictionary<std::string, std::string> HashesByFileName; // MD5 in lower-case hexadecimal

    /// Throws IOException for anything that is no such list.
    static GameSettingsUpdateInfo Read(base::ByteView json);
    RECORD(GameSettingsUpdateInfo)
};

/// The folder that the game loads its balance from. It holds one whole balance at every moment: the next one is made
/// in a folder beside it, and the two change places in a single step. Whenever the program is killed, its next start
/// finds the old balance or the new, and the list of that version with it. Whoever changes the folder holds LockFile
/// open for File::Access::Update meanwhile, and begins with Repair.
class BalanceFolder {
public:
    /// The list lies among the files of the balance.
    BalanceFolder(std::filesystem::path folder, std::string updateInfoFileName);

    /// Brings back the old balance where an update was killed between two steps, and makes a folder that is missing.
    void Repair() const;
    /// None when nothing was installed yet, or when the list is damaged.
    std::optional<int32_t> Version() const;
    /// The files of a version that are missing here or differ.
    BXList<std::string> FindOutdated(const GameSettingsUpdateInfo& update) const;
    /// Puts these files into the folder; the others stay. Throws, and changes nothing, unless the folder then has the
    /// whole of the version.
    void Install(const GameSettingsUpdateInfo& update, const std::vector<base::PackedFile>& files) const;

    std::filesystem::path LockFile() const { return m_folder.string() + ".lock"; }

private:
    std::filesystem::path m_folder;
    std::string m_updateInfoFileName;
};

}
