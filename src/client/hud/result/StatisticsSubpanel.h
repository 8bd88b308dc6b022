#pragma once

#include "client/hud/result/ResultTeamContainer.h"
#include "client/hud/result/StatisticLikeSubpanel.h"
#include "ui/screens/Subpanel.h"

/// Shows how far a new player has come on his way out of the league for novices.
struct INoviceLeagueProgress {
    virtual ~INoviceLeagueProgress() = default;
    virtual void SetLeagueProgress(int64_t battles, int64_t maxCount) = 0;
};

/// The players of a battle and what they have done. When the battle has ended, its result lies over them: a touch on
/// it, or on the score above, leads from one to the other.
class StatisticsSubpanel final : public Subpanel {
public:
    ActionNative<bool> EventDetailedStatisticsStatusChanged; ///< whether the tables are shown without the result

    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    bool ShowDetailedStatistics() const noexcept { return m_showDetailedStatistics; }
    void RefreshControlStates();
    /// Nothing happens while the present change is still to be seen.
    void SetDetailedStatistics(bool isDetailed, bool isAnimated, bool hasLocalPlayerWon);

    void OnBattleHeaderButtonClicked();
    void OnOverlaySpriteClick() { SetDetailedStatistics(true, true, false); }
    void OnOverlaySpriteHideAnimationFinish();
    /// Called for a press beside the tables, and beside the result that lies over them.
    void OnClosePanelColliderClick();

    // ---- What the player thinks of others

    void OnShowPanelLikeByPlayer(ResultContainer& row, SessionInfoPlayer& player);
    void OnLikeSelected(base::Ptr<SessionInfoPlayer> player, ZR_Core::RateAccountType rate);
    void ChangeRate(base::Ptr<SessionInfoPlayer> player, ZR_Core::RateAccountType rate);
    /// Throws ArgumentOutOfRangeException for an unknown one.
    base::Ref<engine::Sprite> GetSpriteForRate(ZR_Core::RateAccountType rateType) const;
    /// All of this battle, as servers want them.
    RECORD(StatisticsSubpanel)

private:
    void SetShowDetailedStatistics(bool isShown);
    void ShowEndReason(BattleEndReason reason);
    void ShowResult(); // and let it be heard
    void ShowTrophies();
    void ShowNoviceLeague();
    void OnSessionStateChanged(BattleSessionState state);

    engine::Handle<engine::Animation> m_animation;
    engine::Handle<engine::SceneObject> m_overlaySpriteVictory, m_overlaySpriteDefeat, m_resultScreenDummy;
    engine::Handle<engine::SceneObject> m_victoryRibbon, m_defeatRibbon; // behind its header
    engine::Handle<ZRText> m_resultScreenHeader, m_battleEndReasonLabel;
    engine::Handle<ResultTeamContainer> m_firstTeamContainer, m_secondTeamContainer;
    engine::Handle<StatisticLikeSubpanel> m_panelLike;
    base::Ref<engine::Sprite> m_likeSprite, m_dislikeSprite, m_neutralLike;
    engine::Handle<ZRText> m_trophiesChangedCount;
    engine::Handle<engine::Component> m_noviceLeagueBehaviour; // an INoviceLeagueProgress, or none
    engine::Handle<engine::SceneObject> m_replayCloseControlDummy, m_ratedModeDummy, m_noviceLeagueModeDummy;
    engine::Handle<engine::SceneObject> m_shipsNote; // what their sign means, where they can burn

    bool m_showDetailedStatistics = false;
    engine::Handle<ResultContainer> m_selectedResultContainer; // whose player is being rated
    Subscriptions m_shownSubscriptions;
};
