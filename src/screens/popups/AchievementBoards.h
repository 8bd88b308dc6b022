#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/players/VIPStatusIcon.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "village/Forward.h"

// Boards for special achievements.

struct ZRUniqueRewardMessageBoardSettings final : ZRMessageBoardPanelSettings {
    int32_t CountOfThrowDices = 0;
    base::Ref<ZR_Core::ComicsEpisodeRewardDesc> ComicsEpisode; // optional
    /// Reads a reward or a bonus, which must consist of dice or a story episode. Throws Exception for anything else.
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRUniqueRewardMessageBoardSettings)
};

/// Shows a unique reward, such as a story episode.
class ZRUniqueRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    struct UniqueReward {
        RewardType Type{};
        base::Ref<engine::Sprite> RewardIcon;
        std::string MesasgeHeader, Mesasge; // text IDs
        RECORD(UniqueReward)
    };

    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRUniqueRewardMessageBoard)

private:
    void ShowReward(RewardType type, const MessageBoardArgs& arguments);

    BXList<UniqueReward> UniqueRewards;
    engine::Handle<engine::Image> m_image;
    engine::Handle<ZRText> m_mesasgeHeader, m_mesasge;
};

struct ZRLevelUpMessageBoardSettings final : ZRMessageBoardPanelSettings {
    base::Ref<Tasks::Task> Task; // the task that required this level
    void ReadArguments(MessageBoardArgs& arguments) override { Task = arguments.PopFirst<base::Ref<Tasks::Task>>(); }
    RECORD(ZRLevelUpMessageBoardSettings)
};

/// Shows the player's new level, what it unlocks and its rewards.
class ZRLevelUpMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void HideFinish() override;
    RECORD(ZRLevelUpMessageBoard)

private:
    engine::Handle<ZRText> m_experience;         // announces the level
    engine::Handle<engine::SceneObject> m_arena; // shown if the level unlocks an arena
    engine::Handle<engine::Image> m_arenaPicture;
    engine::Handle<engine::SceneObject> m_rewardGroupRootObject;
    BXList<RewardItemDesc> m_rewardsItems;
};

/// Shows the player's new title.
class ZRTitleEarnedMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRTitleEarnedMessageBoard)

private:
    BXList<VIPStatusIcon> m_icons;
    engine::Handle<ZRText> m_playerTitle;
};
