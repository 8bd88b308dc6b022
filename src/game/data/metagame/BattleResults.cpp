/*
 * Classifies arenas, battle modes and ratings, and lists the fields of the battle records for JSON
 * and the wire. Two hand-written tables give an arena's position in lists and its successor in the
 * rotation. The enabled arenas are filtered from the full list, and both lists are built once and
 * then shared by all callers.
 */
#include "game/data/metagame/BattleResults.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"
#include "game/data/kinds/Arenas.h"

namespace ZR::MetagameService {

namespace {
constexpr std::array DisplayOrder = {ArenaType::Breendalen,  ArenaType::Nemeton, ArenaType::Trollheim,
                                     ArenaType::Lindisfarne, ArenaType::Paris,   ArenaType::Ting,
                                     ArenaType::TestingRoom};
// Ting is missing here, so Next throws for it.
constexpr std::array Rotation = {ArenaType::Lindisfarne, ArenaType::Paris,   ArenaType::Trollheim,
                                 ArenaType::Breendalen,  ArenaType::Nemeton, ArenaType::TestingRoom};
}

const BXList<ArenaType>& ArenaTypes() {
    static const auto types = BX::Core::ToBXList(base::EnumValues<ArenaType>());
    return types;
}

const BXList<ArenaType>& ArenaTypesEnabled() {
    // The filter runs only at the first call, so IsDisabled has to give the same answers for the
    // whole run.
    static const auto types = ArenaTypes().FindAll([](ArenaType type) { return !IsDisabled(type); });
    return types;
}

int32_t Order(ArenaType arenaType) {
    const auto* found = std::ranges::find(DisplayOrder, arenaType);
    // Positions start at 1: Breendalen gives 0 + 1 = 1, TestingRoom 6 + 1 = 7.
    return found == DisplayOrder.end() ? std::numeric_limits<int32_t>::max()
                                       : static_cast<int32_t>(found - DisplayOrder.begin()) + 1;
}

bool HasControlPoints(ArenaType arenaType) { return arenaType == ArenaType::Nemeton || arenaType == ArenaType::Paris; }

bool IsDisabled(ArenaType arenaType) { return arenaType == ArenaType::Paris; }

bool IsDevelopmentOnly(ArenaType arenaType) {
    return arenaType == ArenaType::Ting || arenaType == ArenaType::TestingRoom;
}

ArenaType Next(ArenaType arenaType) {
    const auto* found = std::ranges::find(Rotation, arenaType);
    if (found == Rotation.end())
        throw base::ArgumentOutOfRangeException("arenaType", base::EnumText(arenaType) + " is not in the rotation.");
    // The remainder leads from the last arena back to the first: TestingRoom has index 5, and (5 +
    // 1) % 6 = 0 is Lindisfarne.
    return Rotation[static_cast<size_t>(found - Rotation.begin() + 1) % Rotation.size()];
}

bool IsMultiplayer(BattleMode mode) { return IsRandomAvailable(mode) || mode == BattleMode::WeeklyMod; }

bool IsRandomAvailable(BattleMode mode) {
    return mode == BattleMode::RealtimeMultiplayer || mode == BattleMode::Rating;
}

BXList<BattleMode> MultiplayerBattleModes() {
    return BX::Core::ToBXList(base::EnumValues<BattleMode>()).FindAll(IsMultiplayer);
}

// Compares numbers, so the likes have to stay together in the enum, from LikeStrongPlayer to Like.
bool IsLike(ZR_Core::RateAccountType type) {
    return type >= ZR_Core::RateAccountType::LikeStrongPlayer && type <= ZR_Core::RateAccountType::Like;
}

bool IsDislike(ZR_Core::RateAccountType type) {
    return type >= ZR_Core::RateAccountType::DislikeWeakBattle &&
           type <= ZR_Core::RateAccountType::DislikeWithoutExplanation;
}

// Only the wire form has the mode, hence two lists. A field for both forms has to be added to
// both.
DESCRIBE(BattleResult, BattleId, Date, ArenaType, Team1Win, Team2Win, Team1Metascore, Team2Metascore, Team1DrakkarScore,
         Team2DrakkarScore, Team1TotalScore, Team2TotalScore, Team1Accounts, Team2Accounts, Views, CmdVersion,
         BalanceVersion, ReplaysVersion, AccountExtra, NotInJson(BattleMode))
WIRE(BattleResult, BattleId, Date, ArenaType, Team1Win, Team2Win, Team1Metascore, Team2Metascore, Team1DrakkarScore,
     Team2DrakkarScore, Team1TotalScore, Team2TotalScore, Team1Accounts, Team2Accounts, Views, CmdVersion,
     BalanceVersion, ReplaysVersion, AccountExtra, BattleMode)

DESCRIBE_WIRE(ReplayDesc, ID, Date, BattleID)

DESCRIBE_WIRE(RateInfo, BattleID, SenderAccountID, ReceiverAccountID, Type, SenderName, IsViewed)

}
