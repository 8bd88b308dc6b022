#pragma once

#include "screens/challenges/ChallengeLeaderScrollItem.h"
#include "screens/challenges/ChallengeList.h"
#include "screens/challenges/ChallengeRewardRows.h"
#include "screens/challenges/ChallengeScrollItem.h"
#include "screens/shared/prices/Prices.h"
#include "ui/toggles/UITabBehaviour.h"

/// All challenges, and the selected one with its rewards, leaders and rules. Each challenge is loaded once, and again
/// when it changes.
class PersonalChallengesTab final : public UITabBehaviour {
public:
    void OnInit() override;
    void OnDeInit() override;
    // Called when the panel is shown and hidden.
    void OnShow(const ChallengeIcons& icons);
    void OnHide();

    /// Returns false while a challenge is loading, or if there is no such challenge.
    bool SelectChallengeItem(int32_t challengeID);
    void SelectFirstItem();
    bool IsLoadingChallenge() const { return !m_leadersRequest.IsCompleted(); }

    // Works even while challenges are loading. 0 is the selected challenge.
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

    // ---- Challenge list

    ChallengeScrollItem* FindRow(int32_t challengeID) const;
    void AddRow(const ZR_Core::ChallengeDesc& challenge);
    void OnChallengeSelected(int32_t challengeID);
    void OnChallengeCreated(int32_t challengeID);
    void OnChallengeStatusChanged(int32_t challengeID, int32_t balanceID, bool wasJoined,
                                  ZR_Core::ChallengeStatus status);
    void OnChallengeResultUpdated(const ZR_Core::ChallengeDesc& challenge,
                                  const ZR_Core::PersonalChallengeResultDesc& result);

    // ---- Selected challenge

    /// Null if there are no challenges.
    const ZR_Core::ChallengeDesc* SelectedChallenge() const;
    void Load();
    void OnLoaded(int32_t challengeID, const Leaders& leaders);
    void Reload(int32_t challengeID);
    void UpdateChallengeInfo();
    void OnTimerUpdated(base::TimeSpan);
    void Join(int32_t challengeID);
    void OnJoined(int32_t challengeID, ZR_Core::ChallengeJoiningResult result);

    // ---- Tabs

    void ShowTab(const Toggle& tab, int32_t challengeID);
    void OpenNextTab();
    void UpdateContent();
    void FillRewards(const ZR_Core::ChallengeDesc& challenge);
    void FillLeaders(const ZR_Core::ChallengeDesc& challenge);
    /// Adds a text, in red if the player can't join.
    void AddText(const std::string& text, bool canJoin = true);
    ChallengeLeaderScrollItem& AddLeader(const ZR_Core::ZRChallengeLeaderboardDesc& leader, SeparatorLineType line);
    std::string GetRewardDescription(const ZR_Core::ChallengeDesc& challenge,
                                     const ZR_Core::ZRChallengeLeaderboardDesc* ownEntry) const;
    void OnPlayerClick(ChallengeLeaderScrollItem& row);

    engine::Handle<ChallengeList> m_challengesScrollList, m_contentScrollList;
    engine::Handle<engine::SceneObject> m_challengeInfo; // the selected challenge
    engine::Handle<engine::SceneObject> m_noChallenges;  // shown if there are no challenges
    Toggle m_rewardsTab, m_leadersTab, m_rulesTab;
    BXList<engine::Handle<ZRText>> m_leadersTabNames;
    engine::Handle<engine::SceneObject> m_challengeIconRootObject;
    engine::Handle<ZRText> m_challengeName, m_challengeTime, m_challengeTimerLabel;
    engine::Handle<VillageTimerBehaviour> m_challengeTimer;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_joinButton, m_rewardButton, m_findMeButton, m_backOnTopButton;
    engine::Handle<StoreDescCostBehaviour> m_joinCost;
    engine::Handle<engine::SceneObject> m_joinCostDummy; // shown only if joining costs something
    engine::Handle<ZRText> m_stateLabel;                 // such as "Taking part" or "You have your reward"
    base::Ref<ChallengeScrollItem> m_challengeItemPrototype;
    base::Ref<ChallengeRewardDescriptionScrollItem> m_rewardDescriptionScrollItemPrototype, m_ruleScrollItemPrototype;
    base::Ref<ChallengeRewardGroup> m_mainRewardScrollItemPrototype;
    base::Ref<ChallengeGuaranteeRewardPlaceScrollItem> m_guaranteeRewardScrollItemPrototype;
    base::Ref<ChallengeLeaderScrollItem> m_leaderScrollItemPrototype;

    base::Ptr<const ChallengeIcons> m_icons;
    BXList<engine::Handle<ChallengeScrollItem>> m_rows;
    int32_t m_currentChallenge = 0;
    Duskel::Async::Task<Leaders> m_leadersRequest = Leaders(); // loads the selected challenge
    bool m_isOutdated = false;                                 // the challenge has changed since it was requested
    std::map<int32_t, Leaders> m_curentLeaders;                // by challenge ID, until the challenge changes
    Toggle m_openTab;
    Toggle m_nextTab;            // opens when the selected challenge is loaded; null for the rewards
    int32_t m_nextChallenge = 0; // requested while another challenge was loading
    engine::Handle<ChallengeLeaderScrollItem> m_selectedPlayer, m_ownRow;
    Subscriptions m_tabSubscriptions;
};
