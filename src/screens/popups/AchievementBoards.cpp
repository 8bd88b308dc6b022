#include "screens/popups/AchievementBoards.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/rewards/LevelUnlocks.h"
#include "village/rewards/RewardFacade.h"
#include "village/tasks/Task.h"

using ZR_Core::Managers::BalanceManager;

DESCRIBE(ZRUniqueRewardMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, CountOfThrowDices, ComicsEpisode)
DESCRIBE(ZRUniqueRewardMessageBoard::UniqueReward, Type, RewardIcon, MesasgeHeader, Mesasge)
DESCRIBE(ZRUniqueRewardMessageBoard, Base<ZRMessageBoardPanel>, UniqueRewards, m_image, m_mesasgeHeader, m_mesasge)
DESCRIBE(ZRLevelUpMessageBoardSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(ZRLevelUpMessageBoard, Base<ZRMessageBoardPanel>, m_experience, m_arena, m_arenaPicture,
         m_rewardGroupRootObject, m_rewardsItems)
DESCRIBE(ZRTitleEarnedMessageBoard, Base<ZRMessageBoardPanel>, m_icons, m_playerTitle)

// ---- Unique rewards

void ZRUniqueRewardMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    using Reward = ZR_Core::IBonusTransmitterOrRewardDesc;
    const auto reward = arguments.ValueAt(0).Is<ZR_Core::BonusTransmitterDesc>()
                            ? Reward(arguments.PopFirst<ZR_Core::BonusTransmitterDesc>())
                            : Reward(arguments.PopFirst<ZR_Core::RewardDesc>());
    if (const auto* dice = dynamic_cast<const ZR_Core::ThrowDicesAttemptRewardDesc*>(reward.BalanceDesc.Get()))
        CountOfThrowDices = dice->AddThrowDicesAttemptsCount;
    else if (const auto episode = base::As<ZR_Core::ComicsEpisodeRewardDesc>(reward.BalanceDesc))
        ComicsEpisode = episode;
    else
        throw base::Exception(base::Format("Unique reward {0} not found.", reward.Type));
}

/// Returns the names of the character and of the story episode.
static MessageBoardArgs GetEpisodeNames(const ZR_Core::ComicsEpisodeRewardDesc& reward) {
    const auto applied = RewardFacade::CreateApplyDesc(PlayerSession(), reward, RewardType::ComicsEpisode, {});
    const int32_t episode = dynamic_cast<const ZR_Core::ComicsEpisodeRewardApplyDesc&>(*applied).EpisodeID;
    return {TextProvider::GetPremiumCharacterName(BalanceManager::Instance().CharacterEpisodes[episode]->CharacterType),
            TextProvider::GetComicsEpisodeName(episode)};
}

void ZRUniqueRewardMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                             const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const auto& boardSettings = dynamic_cast<const ZRUniqueRewardMessageBoardSettings&>(settings);
    if (boardSettings.ComicsEpisode)
        ShowReward(RewardType::ComicsEpisode, GetEpisodeNames(*boardSettings.ComicsEpisode));
    else if (boardSettings.CountOfThrowDices != 0)
        ShowReward(RewardType::ThrowDicesAttempt, {});
    else
        BX::Core::Engine::Assert::Throw("Unique reward not found!");
}

void ZRUniqueRewardMessageBoard::ShowReward(RewardType type, const MessageBoardArgs& arguments) {
    const UniqueReward* const reward =
        UniqueRewards.Find([=](const UniqueReward& entry) { return entry.Type == type; });
    if (!reward) return;
    m_image->Sprite = reward->RewardIcon;
    m_mesasgeHeader->SetText(StringExt::Translate(reward->MesasgeHeader));
    m_mesasgeHeader->GetObject().SetActive(MessageType() != UIMessageBoardType::UniqueBonusRewardReceived);
    m_mesasge->SetText(arguments.Fill(StringExt::Translate(reward->Mesasge)));
}

// ---- Level

void ZRLevelUpMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const Tasks::Task& task = *dynamic_cast<const ZRLevelUpMessageBoardSettings&>(settings).Task;
    const int32_t level = task.GoalScore();
    m_experience->SetText(LevelUnlocks::GetLevelText(level, level - 1));
    const auto arenas = LevelUnlocks::GetUnlockedArenas(level, level - 1);
    m_arena->SetActive(!arenas.empty());
    if (!arenas.empty()) SetSprite(m_arenaPicture, AssetPathProvider::GetArenaPreviewPath(arenas[0]));
    for (const ZR_Core::RewardDesc& reward : task.Rewards())
        if (RewardFacade::IsCanApply(PlayerSession(), reward))
            RewardItemDesc::Create(m_rewardsItems, reward.Type(), *m_rewardGroupRootObject).SetInfo(reward);
}

void ZRLevelUpMessageBoard::HideFinish() {
    while (m_rewardGroupRootObject->ChildCount() > 0) engine::DestroyNow(m_rewardGroupRootObject->Child(0));
    ZRMessageBoardPanel::HideFinish();
}

// ---- Title

void ZRTitleEarnedMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                            const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    const int32_t points = Village().VIPPoints();
    const auto status = BalanceManager::Instance().GetVIPStatusByVIPPoints(points);
    m_playerTitle->SetText(TextProvider::GetVIPStatusTitle(status));
    VIPStatusIcon::Show(m_icons, status);
}
