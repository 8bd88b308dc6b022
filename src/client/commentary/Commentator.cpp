#include "client/commentary/Commentator.h"

#include "app/texts/TextProvider.h"
#include "base/Format.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/BattleRecords.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageBuildingsController.h"

namespace {

template <class... A> void PrintLine(std::string_view line, const A&... arguments) {
    Commentator::Say(base::Format(line, arguments...));
}
/// Includes the time of the battle.
template <class... A> void PrintBattleLine(std::string_view line, const A&... arguments) {
    const int32_t seconds = int32_t(Battle().CurrBattleTime());
    PrintLine("  {0}:{1:D2}  {2}", seconds / 60, seconds % 60, base::Format(line, arguments...));
}

/// "silver, gold and fame"
std::string JoinList(const BXList<std::string>& parts) {
    std::string text;
    for (int32_t i = 0; i < parts.Count(); ++i)
        text += (i == 0 ? "" : i + 1 < parts.Count() ? ", " : " and ") + parts[i];
    return text;
}

std::string NameOf(const SessionInfoPlayer& player) {
    return player.Name() + (IsLocalTeam(player.TeamUID) ? "" : " (enemy)");
}
std::string NameOf(int32_t account) { return NameOf(*Session().GetSessionInfoPlayerByAccount(account)); }

std::string NamesOf(const Team& team) {
    BXList<std::string> names;
    for (const auto& [account, player] : team.Players) names.Add(player->SessionInfo->Name());
    return JoinList(names);
}

template <class T> int32_t CountOf(const BXList<T>& stacks) {
    int32_t count = 0;
    for (const T& stack : stacks) count += stack.Count;
    return count;
}

/// Describes what the player has won or lost, in the battle and with the raid squad.
std::string DescribeGains(const ZR_Core::PlayerBattleRewardDesc& result) {
    BXList<std::string> gains;
    const auto add = [&](int32_t count, const char* plural, const char* singular = nullptr) {
        if (count != 0) gains.Add(base::Format("{0:N0} {1}", count, singular && count == 1 ? singular : plural));
    };
    const auto &battle = result.BattleReward, &raid = result.RaidReward.BattleReward;
    add(battle.Silver + battle.PremiumBonusSilver + raid.Silver + raid.PremiumBonusSilver + result.LeagueReward.Silver,
        "silver");
    add(battle.Gold + raid.Gold, "gold");
    add(battle.BattlePoints + raid.BattlePoints, "fame");
    add(result.TotalTrophies(), "trophies", "trophy");
    add(CountOf(battle.Materials) + CountOf(raid.Materials), "materials", "material");
    add(CountOf(battle.Runes) + CountOf(raid.Runes), "runes", "rune");
    return gains.empty() ? "nothing" : JoinList(gains);
}

void OnDeath(Character& victim, const PunchInfo& punch) {
    if (victim.IsNPC()) return;
    // If the hero has bled to death, only the account of the enemy is known.
    const int32_t account = punch.m_enemy ? punch.m_enemy->AccountID() : punch.m_enemyAccountID;
    const auto enemy = Session().GetSessionInfoPlayerByAccount(account);
    if (enemy && enemy->AccountID != victim.AccountID())
        PrintBattleLine("{0} defeats a hero of {1}.", NameOf(*enemy), NameOf(victim.AccountID()));
    else
        PrintBattleLine("{0} loses a hero.", NameOf(victim.AccountID()));
}

void OnDecided(const base::Ptr<const Team>& winner) {
    const Team &own = Session().GetPlayerTeam(), &others = Session().GetEnemyTeam();
    const auto valor = [](const Team& team) { return Battle().ScoreController->GetScoresByTeam(team.TeamUID); };
    PrintBattleLine("{0}: valour {1:N0} to {2:N0}, ships burned {3} to {4}.",
                    !winner          ? "A draw"
                    : winner == &own ? "Victory"
                                     : "Defeat",
                    valor(own), valor(others), own.GetBurnedDrakarsCount(Battle()),
                    others.GetBurnedDrakarsCount(Battle()));
}

}

Commentator::Commentator() {
    m_program.Add(MultiPlayerManager::Instance().EventVillageReceived, [this](const auto&) { OnVillage(); });
    m_program.Add(MainManager::Instance()->EventClientGameShown, [this] { OnBattle(); });
    m_program.Add(BX::Core::SingletonManual<IMessageBoardEvents>::Instance()->EventShowMessage, [] {
        const auto& boards = UIMessageBoard::Instance();
        if (boards.IsCurrentPanelImportant()) PrintLine("{0}", boards.CurrentMessage()->Message());
    });
}

void Commentator::OnVillage() {
    PrintLine("{0} is at home, with {1:N0} silver and {2:N0} gold.", PlayerSession().PlayerName(), Village().Silver(),
              Village().Gold());
    m_village.Clear();
    m_village.Add(PlayerEvents().EventProcessedBattleEndAction,
                  [] { PrintLine("The battle brings {0}.", DescribeGains(PlayerBattleResults().back())); });
    m_village.Add(Buildings().EventBuildingUpgradeStarted, [](const VillageBuilding& building) {
        const auto next = Balance().GetBuildingUpgradeDesc(building.BuildingType(), building.Level());
        PrintLine("\"{0}\" rises to level {1} for {2:N0} silver.", TextProvider::Get(building.BuildingType()),
                  building.Level() + 1, next->Cost);
    });
}

void Commentator::OnBattle() {
    PrintLine("A battle in {0}: {1} against {2}.", Session().ArenaType(), NamesOf(Session().GetPlayerTeam()),
              NamesOf(Session().GetEnemyTeam()));
    m_battle.Clear();
    m_battle.Add(Battle().CharacterManager->EventCharacterDead, Method<&OnDeath>());
    m_battle.Add(Battle().ScoreController->EventScoreChanged, [](int32_t account, int32_t, ActionType action) {
        if (action == ActionType::GateOpened) PrintBattleLine("{0} opens a gate.", NameOf(account));
    });
    m_battle.Add(InteractivObjectManagerExtensions::EventOpenAllGates, [] { PrintBattleLine("The gates are open."); });
    for (const auto& ship : Battle().DrakarManager->Objects)
        m_battle.Add(ship->EventBreak, [](const Drakar& burned, const PunchInfo& punch, bool) {
            PrintBattleLine("{0} burns the ship of {1}.", NameOf(punch.m_enemyAccountID), NameOf(burned.AccountID));
        });
    m_battle.Add(Session().SessionController->EventTeamWin, [this](const base::Ptr<Team>& winner, BattleEndReason) {
        OnDecided(winner);
        m_battle.Clear();
    });
}
