#pragma once

#include "client/hud/result/ResultContainer.h"
#include "game/data/records/Rewards.h"

/// The players of a team, the best first. Designers select the team and the number of rows.
class ResultTeamContainer final : public UIBehaviourBase {
public:
    /// From the player's point of view.
    INNER_ENUM(TeamType, int32_t, Undefined, FriendlyTeam, EnemyTeam)

    /// Raised when the like button of any row is clicked.
    ActionNative<ResultContainer&, SessionInfoPlayer&> EventPlayerChangedForLike;

    void OnInit() override;
    /// For the tutorial: adds a reward to those shown for the local player, as soon as their row is visible.
    void AddFakeReward(const ZR_Core::RewardDesc& reward);
    const BXList<engine::Handle<ResultContainer>>& Rows() const noexcept { return m_container; }
    RECORD(ResultTeamContainer)

private:
    void OnAppearStart() override;
    void Fill();
    BXList<base::Ref<SessionInfoPlayer>> Players() const;

    TeamType m_teamType{};
    BXList<engine::Handle<ResultContainer>> m_container;
    ::TeamType m_teamUID = ::TeamType::Neutral;
    BXList<ZR_Core::RewardDesc> m_fakeRewards; // waiting for the row of the local player
};
