#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/BattleRecords.h"
#include "screens/shared/rewards/SeasonReward.h"
#include "ui/boards/ZRMessageBoardPanel.h"

// Boards about the player's league.

struct LeagueRewardMessageBoardSettings final : ZRMessageBoardPanelSettings {
    ZR_Core::LeagueRewardDesc LeagueRewardDesc;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(LeagueRewardMessageBoardSettings)
};

/// Shows the league's bonus reward for a victory. The player can watch an advert to increase it.
class LeagueRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void HideFinish() override;

    // Called by the template's buttons.

    void OnCollectButtonClicked();
    void OnWatchAddButtonClicked();
    RECORD(LeagueRewardMessageBoard)

private:
    void CreateRewards();
    UIRewardItemExtra& Create(const UIRewardItemExtra& prototype, int32_t extraCount);
    void UpdateExtra();
    void OnAdViewed();
    void LogAdvert(const char* action) const;

    base::Ref<UIRewardItemExtra> _rewardItemPrototype, _rewardItemRunePrototype;
    engine::Handle<engine::SceneObject> m_rootObject;
    BXList<engine::Handle<engine::SceneObject>> m_leagueIcons; // by league number
    engine::Handle<ZRText> m_leagueNumberText, m_leagueTitleText, m_leagueText;
    engine::Handle<engine::SceneObject> _watchAddButtonDummy;

    std::optional<ZR_Core::LeagueRewardDesc> m_reward; // empty once the player has collected it
    BXList<engine::Handle<UIRewardItemExtra>> m_rewards;
    bool m_isAdViewed = false;
};

/// Tells the player that they have moved to another league.
class ZRLeagueChangedMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRLeagueChangedMessageBoard)

private:
    engine::Handle<ZRText> _title, _leagueNumber;
    engine::Handle<engine::Image> _leagueIcon;
};

/// Tells the player that a new season has started.
class LeagueStartMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(LeagueStartMessageBoard)

private:
    engine::Handle<ZRText> _seasonNumber, _seasonName, _seasonDescription;
    engine::Handle<BattlePassUniqueRewardBehaviour> _rewardBehaviour;
    engine::Handle<ZRText> _place, _resetValue; // for players of the best league, who lose trophies
    engine::Handle<engine::SceneObject> _resetDummy;
};

struct LeagueResetMessageBoardSettings final : ZRMessageBoardPanelSettings {
    int32_t Silver = 0;
    void ReadArguments(MessageBoardArgs& arguments) override { Silver = arguments.PopFirst<int32_t>(); }
    RECORD(LeagueResetMessageBoardSettings)
};

/// Shown when the leagues are reset: the player's new league, and the silver for the trophies that they have lost.
class LeagueResetMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(LeagueResetMessageBoard)

private:
    engine::Handle<ZRText> _metascore, _trophies, _silver, _leagueNumber, _leagueName;
    engine::Handle<engine::Image> _leagueIcon;
};
