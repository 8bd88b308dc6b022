#pragma once

#include "base/DateTime.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/BattleRecords.h"

// The metagame service's data about battles.

namespace ZR::MetagameService {

using ZR_Core::AccountExtra;

// All arenas, and those that aren't disabled, in numeric order.
const BXList<ArenaType>& ArenaTypes();
const BXList<ArenaType>& ArenaTypesEnabled();
/// The position of an arena in lists; unknown arenas come last.
int32_t Order(ArenaType arenaType);
bool HasControlPoints(ArenaType arenaType);
/// True if not even developers can choose the arena.
bool IsDisabled(ArenaType arenaType);
/// True if not even developers can see the arena. Currently, there is no such arena.
constexpr bool IsDisplayDisabled(ArenaType) { return false; }
bool IsDevelopmentOnly(ArenaType arenaType);
/// The next arena in the rotation. Throws ArgumentOutOfRangeException if the arena isn't part of it.
ArenaType Next(ArenaType arenaType);

bool IsMultiplayer(BattleMode mode);
/// True if players can choose a random arena in this mode.
bool IsRandomAvailable(BattleMode mode);
BXList<BattleMode> MultiplayerBattleModes();

bool IsLike(ZR_Core::RateAccountType type);
bool IsDislike(ZR_Core::RateAccountType type);

/// An entry in the battle history. The JSON form doesn't include the mode.
struct BattleResult {
    int32_t BattleId = -1;
    base::DateTime Date;
    ::ArenaType ArenaType{};
    bool Team1Win = false;
    bool Team2Win = false;
    int32_t Team1Metascore = -1;
    int32_t Team2Metascore = -1;
    int32_t Team1DrakkarScore = -1; // points for the ships that the team has burnt
    int32_t Team2DrakkarScore = -1;
    int32_t Team1TotalScore = 0;
    int32_t Team2TotalScore = 0;
    BXList<int32_t> Team1Accounts;
    BXList<int32_t> Team2Accounts;
    int32_t Views = -1;
    int32_t CmdVersion = -1;
    int32_t BalanceVersion = -1;
    int32_t ReplaysVersion = -1;
    MetagameService::AccountExtra AccountExtra;
    ::BattleMode BattleMode = ::BattleMode::RealtimeMultiplayer;
    WIRE_RECORD(BattleResult)
};

/// A replay stored on the servers.
struct ReplayDesc {
    int32_t ID = 0;
    base::DateTime Date;
    int32_t BattleID = 0;
    WIRE_RECORD(ReplayDesc)
};

/// One player's opinion of another.
struct RateInfo {
    int32_t BattleID = -1;
    int32_t SenderAccountID = -1;
    int32_t ReceiverAccountID = -1;
    ZR_Core::RateAccountType Type = ZR_Core::RateAccountType::Neutral;
    std::string SenderName;
    bool IsViewed = false;
    WIRE_RECORD(RateInfo)
};

}
