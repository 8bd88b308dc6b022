#include "protocol/battle/BattleOrder.h"

#include "base/BinaryReader.h"
#include "base/DescribeWire.h"
#include "base/File.h"

DESCRIBE_WIRE(BattleOrder::Bot, Team, Name, Avatar, AccountID)
DESCRIBE(BattleOrder, BattleID, ArenaType, BattleMode, Mods, BalanceVersion, Level, SeasonNumber, FatalityEnabled, Bots,
         VictoriesToday)
WIRE(BattleOrder, BattleID, ArenaType, BattleMode, PresentFlag(Mods), BalanceVersion, Level, SeasonNumber,
     FatalityEnabled, Players, Bots, VictoriesToday)
DESCRIBE_WIRE(BattleReport, BattleID, Actions, Result, PlayerResults)

namespace {

template <class T> void WriteWhole(const std::filesystem::path& file, const T& record) {
    base::BinaryWriter writer;
    record.WriteTo(writer);
    base::WriteFile(file, writer.Written(), base::Readers::OwnerOnly);
}

template <class T> T ReadWhole(const std::filesystem::path& file) {
    const base::Bytes bytes = base::ReadFile(file);
    base::BinaryReader reader(bytes);
    T record;
    record.ReadFrom(reader);
    return record;
}

}

void BattleOrder::Write(const std::filesystem::path& folder) const { WriteWhole(folder / "order", *this); }
BattleOrder BattleOrder::Read(const std::filesystem::path& folder) { return ReadWhole<BattleOrder>(folder / "order"); }

void BattleReport::Write(const std::filesystem::path& folder) const { WriteWhole(folder / "report", *this); }
std::optional<BattleReport> BattleReport::Read(const std::filesystem::path& folder) {
    if (!std::filesystem::exists(folder / "report")) return {};
    return ReadWhole<BattleReport>(folder / "report");
}
void BattleReport::WriteReplay(const std::filesystem::path& folder, base::ByteView replay) {
    base::WriteFile(folder / "replay", replay, base::Readers::OwnerOnly);
}
base::Bytes BattleReport::ReadReplay(const std::filesystem::path& folder) {
    return std::filesystem::exists(folder / "replay") ? base::ReadFile(folder / "replay") : base::Bytes();
}
