#include "client/hud/result/ResultTeamContainer.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/panels/Panel.h"

DESCRIBE(ResultTeamContainer, Base<UIBehaviourBase>, m_teamType, m_container)

void ResultTeamContainer::OnInit() {
    for (const auto& row : m_container)
        m_subscriptions.Add(row->EventPlayerChangedForLike,
                            [this](ResultContainer& container, SessionInfoPlayer& player) {
                                EventPlayerChangedForLike.SafeInvoke(container, player);
                            });
    SubscribeToPanel();
}

/// Fills the rows again at the end of the battle, in the order of the final scores.
void ResultTeamContainer::OnAppearStart() {
    Fill();
    ViewSubscriptions::Add(m_shownSubscriptions, GameProgram().Session()->EventSessionStateChanged,
                           [this](BattleSessionState state) {
                               if (state == BattleSessionState::BattleFinished) Fill();
                           });
}

void ResultTeamContainer::Fill() {
    m_teamUID = m_teamType == TeamType::FriendlyTeam ? LocalTeam() : Session().GetEnemyTeam().TeamUID;
    const auto players = Players();
    for (int32_t i = 0; i < m_container.Count(); i++) {
        ResultContainer& row = *m_container[i];
        const bool hasPlayer = i < players.Count();
        row.GetObject().SetActive(hasPlayer);
        if (!hasPlayer) {
            row.Reset();
            continue;
        }
        row.Configure(*players[i]);
        if (row.IsLocalPlayer())
            for (const auto& reward : std::exchange(m_fakeRewards, {})) row.AddFakeReward(reward);
    }
}

BXList<base::Ref<SessionInfoPlayer>> ResultTeamContainer::Players() const {
    BXList<base::Ref<SessionInfoPlayer>> players;
    for (const auto& player : GameProgram().Session()->SessionInfoPlayers)
        if (player->TeamUID == m_teamUID) players.Add(player);
    std::ranges::stable_sort(players, std::greater(), [](const auto& player) {
        return GameProgram().BattleController()->ScoreController->GetTotalScoreByAccount(player->AccountID);
    });
    return players;
}

void ResultTeamContainer::AddFakeReward(const ZR_Core::RewardDesc& reward) {
    const auto ownRow = std::ranges::find_if(m_container, [](const auto& row) { return row->IsLocalPlayer(); });
    if (ownRow != m_container.end() && IsVisible(Panel()->State()))
        (*ownRow)->AddFakeReward(reward);
    else
        m_fakeRewards.Add(reward);
}
