#pragma once

#include "client/hud/result/ResultTeamContainer.h"
#include "client/hud/result/StatisticLikeSubpanel.h"
#include "ui/screens/Subpanel.h"

/// Shows a new player's progress towards leaving the newcomers' league.
struct INoviceLeagueProgress {
    virtual ~INoviceLeagueProgress() = default;
    virtual void SetLeagueProgress(int64_t battles, int64_t maxCount) = 0;
};

/// The players of a battle and their statistics, in tables. When the battle has ended, the result covers them. A tap on
/// the result uncovers them, and a tap on the score above switches between the two.
class StatisticsSubpanel final : public Subpanel {
public:
    ActionNative<bool> EventDetailedStatisticsStatusChanged; ///< true while the tables are shown without the result

    void OnInit() override;
    void OnDeInit() override;
    void Show() override;
    void Hide() override;

    bool ShowDetailedStatistics() const noexcept { return m_showDetailedStatistics; }
    void RefreshControlStates();
    /// Uncovers the tables, or covers them with the result. `hasLocalPlayerWon` only matters for the result. Can't
    /// uncover the tables without an animation, and does nothing while the last change is still being animated.
    void SetDetailedStatistics(bool isDetailed, bool isAnimated, bool hasLocalPlayerWon);

    void OnBattleHeaderButtonClicked();
    void OnOverlaySpriteClick() {
        SetDetailedStatistics(/*isDetailed*/ true, /*isAnimated*/ true, /*hasLocalPlayerWon*/ false);
    }
    void OnOverlaySpriteHideAnimationFinish();
    /// Called for a press beside the tables, or beside the result that covers them.
    void OnClosePanelColliderClick();

    // ---- Rating other players

    void OnShowPanelLikeByPlayer(ResultContainer& row, SessionInfoPlayer& player);
    void OnLikeSelected(base::Ptr<SessionInfoPlayer> player, ZR_Core::RateAccountType rate);
    void ChangeRate(base::Ptr<SessionInfoPlayer> player, ZR_Core::RateAccountType rate);
    /// Returns the ratings that the local player has given in this battle.
    BXList<ZR_Core::RateAccountDesc> GetRateAccounts() const;
    /// Throws ArgumentOutOfRangeException for an unknown type.
    base::Ref<engine::Sprite> GetSpriteForRate(ZR_Core::RateAccountType rateType) const;
    RECORD(StatisticsSubpanel)

private:
    /// Remembers and reports whether the tables are uncovered, but doesn't uncover or cover them.
    void OnDetailedStatisticsChanged(bool isShown);
    void ShowEndReason(BattleEndReason reason);
    /// Also plays the music for victory or defeat.
    void ShowResult();
    void ShowTrophies();
    void ShowNoviceLeague();
    void OnSessionStateChanged(BattleSessionState state);

    engine::Handle<engine::Animation> m_animation;
    engine::Handle<engine::SceneObject> m_overlaySpriteVictory, m_overlaySpriteDefeat, m_resultScreenDummy;
    engine::Handle<engine::SceneObject> m_victoryRibbon, m_defeatRibbon; // behind the result's header
    engine::Handle<ZRText> m_resultScreenHeader, m_battleEndReasonLabel;
    engine::Handle<ResultTeamContainer> m_firstTeamContainer, m_secondTeamContainer;
    engine::Handle<StatisticLikeSubpanel> m_panelLike;
    base::Ref<engine::Sprite> m_likeSprite, m_dislikeSprite, m_neutralLike;
    engine::Handle<ZRText> m_trophiesChangedCount;
    engine::Handle<engine::Component> m_noviceLeagueBehaviour; // an INoviceLeagueProgress, or null
    engine::Handle<engine::SceneObject> m_replayCloseControlDummy, m_ratedModeDummy, m_noviceLeagueModeDummy;
    engine::Handle<engine::SceneObject> m_shipsNote; // explains the icon of ships, in battles where they can burn

    bool m_showDetailedStatistics = false;
    engine::Handle<ResultContainer> m_selectedResultContainer; // the row of the player who is being rated
    Subscriptions m_shownSubscriptions;
};
