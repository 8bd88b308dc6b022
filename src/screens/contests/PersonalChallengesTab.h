#pragma once

#include "screens/contests/ChallengeLeaderScrollItem.h"
#include "screens/contests/ChallengeList.h"
#include "screens/contests/ChallengeRewardRows.h"
#include "screens/contests/ChallengeScrollItem.h"
#include "screens/shared/prices/Prices.h"
#include "ui/toggles/UITabBehaviour.h"

/// All challenges, and the selected one: what it gives, who leads, and its rules. The host is asked once for each; what
/// changes afterwards is asked again.
class PersonalChallengesTab final : public UITabBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    // The screen comes and goes.
    void OnShow(const ChallengeIcons& icons);
    void OnHide();

    /// False while the host is asked, and for a challenge that isn't there.
    bool SelectChallengeItem(int32_t challengeID);
    void SelectFirstItem();
    bool IsLoadingChallenge() const { return !m_load.IsCompleted(); }

    // Also while it still loads. 0: the selected challenge.
    void ShowRewards(int32_t challengeID) { ShowTab(m_rewardsTab, challengeID); }
    void ShowLeaders(int32_t challengeID) { ShowTab(m_leadersTab, challengeID); }
    void ShowRules() { ShowTab(m_rulesTab, 0); }

    void JoinTheChallengeClick();
    void OnTakeRewardButtonClick();
    void OnFindMeButtonClick();
    RECORD(PersonalChallengesTab)

private:
    using Leaders = BXList<ZR_Core::ZRChallengeLeaderboardDesc>;
    using Toggle = engine::Handle<UIToggleBehaviour>;

    // ---- The list of all

    ChallengeScrollItem* RowOf(int32_t challengeID) const;
    void AddRow(const ZR_Core::ChallengeDesc& challenge);
    void OnChallengeSelected(int32_t challengeID);
    void OnChallengeCreated(int32_t challengeID);
    void OnChallengeStatusChanged(int32_t challengeID, int32_t balanceID, bool wasJoined,
                                  ZR_Core::ChallengeStatus status);
    void OnChallengeResultUpdated(const ZR_Core::ChallengeDesc& challenge,
                                  const ZR_Core::PersonalChallengeResultDesc& result);

    // ---- The selected one

    /// None when there are no challenges.
    const ZR_Core::ChallengeDesc* Current() const;
    void Load();
    void OnLoaded(int32_t challengeID, const Leaders& leaders);
    void Reload(int32_t challengeID);
    void UpdateChallengeInfo();
    void OnTimerUpdated(base::TimeSpan);
    void Join(int32_t challengeID);
    void OnJoined(int32_t challengeID, ZR_Core::ChallengeJoiningResult result);

    // ---- Its tabs

    void ShowTab(const Toggle& tab, int32_t challengeID);
    void OpenNextTab();
    void UpdateContent();
    void FillRewards(const ZR_Core::ChallengeDesc& challenge);
    void FillLeaders(const ZR_Core::ChallengeDesc& challenge);
    void AddText(const std::string& text, bool canJoin = true);
    ChallengeLeaderScrollItem& AddLeader(const ZR_Core::ZRChallengeLeaderboardDesc& leader, SeparatorLineType line);
    std::string DescriptionOf(const ZR_Core::ChallengeDesc& challenge,
                              const ZR_Core::ZRChallengeLeaderboardDesc* own) const;
    void OnPlayerClick(ChallengeLeaderScrollItem& row);

    engine::Handle<ChallengeList> m_challengesScrollList, m_contentScrollList;
    engine::Handle<engine::SceneObject> m_challengeInfo, m_noChallenges; // the selected one, or that there is none
    Toggle m_rewardsTab, m_leadersTab, m_rulesTab;
    BXList<engine::Handle<ZRText>> m_leadersTabNames;
    engine::Handle<engine::SceneObject> m_challengeIconRootObject;
    engine::Handle<ZRText> m_challengeName, m_challengeTime, m_challengeTimerLabel;
    engine::Handle<VillageTimerBehaviour> m_challengeTimer;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_joinButton, m_rewardButton, m_findMeButton, m_backOnTopButton;
    engine::Handle<StoreDescCostBehaviour> m_joinCost;
    engine::Handle<engine::SceneObject> m_joinCostDummy; // for those that cost something
    engine::Handle<ZRText> m_stateLabel;                 // what he can't or needn't do any more
    base::Ref<ChallengeScrollItem> m_challengeItemPrototype;
    base::Ref<ChallengeRewardDescriptionScrollItem> m_rewardDescriptionScrollItemPrototype, m_ruleScrollItemPrototype;
    base::Ref<ChallengeRewardGroup> m_mainRewardScrollItemPrototype;
    base::Ref<ChallengeGuaranteeRewardPlaceScrollItem> m_guaranteeRewardScrollItemPrototype;
    base::Ref<ChallengeLeaderScrollItem> m_leaderScrollItemPrototype;

    base::Ptr<const ChallengeIcons> m_icons;
    BXList<engine::Handle<ChallengeScrollItem>> m_rows;
    int32_t m_currentChallenge = 0;
    Duskel::Async::Task<Leaders> m_load = Leaders(); // of the current one
    bool m_isOutdated = false;                       // something has changed since the host was asked
    std::map<int32_t, Leaders> m_curentLeaders;      // by challenge, as long as nothing has changed
    Toggle m_openTab;
    Toggle m_nextTab;            // that opens once the next one is loaded; none: the rewards
    int32_t m_nextChallenge = 0; // that somebody has asked for meanwhile
    engine::Handle<ChallengeLeaderScrollItem> m_selectedPlayer, m_ownRow;
    Subscriptions m_shown;
};
