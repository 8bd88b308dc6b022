#include "protocol/battle/BattleSetup.h"

#include "base/BinaryReader.h"
#include "base/DescribeWire.h"
#include "base/File.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

DESCRIBE_WIRE(BattleSetup::Bot, Team, Name, Avatar, AccountID, Level)
// Players aren't described, so that logs never contain their keys.
DESCRIBE(BattleSetup, BattleID, ArenaType, BattleMode, Mods, BalanceVersion, Level, SeasonNumber, FatalityEnabled, Bots,
         VictoriesToday)
WIRE(BattleSetup, BattleID, ArenaType, BattleMode, PresentFlag(Mods), BalanceVersion, Level, SeasonNumber,
     FatalityEnabled, Players, Bots, VictoriesToday)
DESCRIBE_WIRE(BattleReport, BattleID, Actions, Result, PlayerResults)

namespace {

template <class T> void WriteRecord(const std::filesystem::path& file, const T& record) {
    base::BinaryWriter writer;
    record.WriteTo(writer);
    base::WriteFile(file, writer.Written(), base::FilePermissions::OwnerOnly);
}

template <class T> T ReadRecord(const std::filesystem::path& file) {
    const base::Bytes bytes = base::ReadFile(file);
    base::BinaryReader reader(bytes);
    T record;
    record.ReadFrom(reader);
    return record;
}

}

int32_t BattleSetup::MeanTrophies() const {
    int64_t sum = 0;
    for (const Player& player : Players) sum += player.GameplayInfo->PlayerTrophies;
    return int32_t(sum / std::max(Players.Count(), 1));
}

void BattleSetup::Write(const std::filesystem::path& folder) const { WriteRecord(folder / "order", *this); }
BattleSetup BattleSetup::Read(const std::filesystem::path& folder) { return ReadRecord<BattleSetup>(folder / "order"); }
std::filesystem::path BattleSetup::AddressFile(const std::filesystem::path& folder) {
    return folder / ("address " + std::to_string(BX::Network::CmdDesc::Version));
}

void BattleReport::Write(const std::filesystem::path& folder) const { WriteRecord(folder / "report", *this); }
std::optional<BattleReport> BattleReport::Read(const std::filesystem::path& folder) {
    if (!std::filesystem::exists(folder / "report")) return {};
    return ReadRecord<BattleReport>(folder / "report");
}
void BattleReport::WriteReplay(const std::filesystem::path& folder, base::ByteView replay) {
    base::WriteFile(folder / "replay", replay, base::FilePermissions::OwnerOnly);
}

// ---- Players who left

static std::filesystem::path LeftFile(const std::filesystem::path& folder, int32_t account) {
    return folder / ("left " + std::to_string(account));
}

void LeftBattle::Write(const std::filesystem::path& folder, int32_t account) {
    base::WriteFile(LeftFile(folder, account), {});
}
bool LeftBattle::Exists(const std::filesystem::path& folder, int32_t account) {
    return std::filesystem::exists(LeftFile(folder, account));
}

// ---- The lock of a battle host. The system releases it when the process ends for any reason.

static int OpenLock(const std::filesystem::path& folder, int flags) {
    return open((folder / "host").c_str(), O_RDWR | O_CLOEXEC | flags, S_IRUSR | S_IWUSR);
}

/// Deleted when the battle is decided, because deleting a file needs no disk space.
static std::filesystem::path UndecidedFile(const std::filesystem::path& folder) { return folder / "undecided"; }

BattleFolderLock::BattleFolderLock(const std::filesystem::path& folder)
    : m_folder(folder), m_file(OpenLock(folder, O_CREAT)) {
    flock(m_file, LOCK_EX | LOCK_NB);
    base::WriteFile(UndecidedFile(folder), {});
}
BattleFolderLock::~BattleFolderLock() { close(m_file); }

void BattleFolderLock::SetDecided() const { std::filesystem::remove(UndecidedFile(m_folder)); }

bool BattleFolderLock::IsHeld(const std::filesystem::path& folder) {
    const int file = OpenLock(folder, 0);
    if (file < 0) return false;
    const bool isHeld = flock(file, LOCK_EX | LOCK_NB) != 0;
    close(file);
    return isHeld;
}
bool BattleFolderLock::IsDecidedIn(const std::filesystem::path& folder) {
    // The file is also missing before the host has created it.
    return IsHeld(folder) && !std::filesystem::exists(UndecidedFile(folder));
}
