#include "client/hud/result/BattleAchievements.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(BattleAchievements::Deed, m_type, m_count, m_line)
DESCRIBE(BattleAchievements, Base<UIBehaviourBase>, m_deeds, m_bestOfBattle, m_bestOfTeam)

void BattleAchievements::OnAppearStart() {
    Show();
    ViewSubscriptions::Add(m_shownSubscriptions, Session().EventSessionStateChanged,
                           [this](BattleSessionState) { Show(); });
}

/// True if the player has any valor, and none of the players compared has more.
static bool IsBest(const SessionInfoPlayer& player, auto isCompared) {
    const auto valor = [](const SessionInfoPlayer& candidate) {
        return Battle().ScoreController->GetTotalScoreByAccount(candidate.AccountID);
    };
    return valor(player) > 0 && std::ranges::none_of(Session().SessionInfoPlayers, [&](const auto& other) {
               return isCompared(*other) && valor(*other) > valor(player);
           });
}

static int64_t CountOf(int32_t account, ZR_Core::StatisticsActionType action) {
    const auto& battle = Battle();
    if (action != ZR_Core::StatisticsActionType::TotalRobbedBuildings)
        return battle.StatisticsController->GetTotalStatisticsForAllAccountCharacters(account, action);
    int64_t houses = 0; // StatisticsController doesn't count them
    for (const auto& [id, hero] : battle.BattleStatisticsController->StatisticsItems())
        if (hero.AccountID == account) houses += hero.Count(ZR_Core::BattleStatisticsType::TotalRobbedBuildings);
    return houses;
}

void BattleAchievements::Show() {
    const SessionInfoPlayer& player = LocalPlayerInfo();
    const bool isBest = IsBest(player, [](const SessionInfoPlayer&) { return true; });
    m_bestOfBattle->SetActive(isBest);
    m_bestOfTeam->SetActive(
        !isBest && IsBest(player, [&](const SessionInfoPlayer& other) { return other.TeamUID == player.TeamUID; }));
    for (const Deed& deed : m_deeds) {
        const int64_t count = CountOf(player.AccountID, deed.m_type);
        deed.m_line->SetActive(count > 0);
        deed.m_count->SetText(Numbers::FormatGrouped(count));
    }
}
