#include "screens/shared/rewards/ResourcesReceivedBoard.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Rectangle.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardContents.h"

using namespace ZR_Core;
using Reward = IBonusTransmitterOrRewardDesc;

DESCRIBE(ZRResourcesReceivedMessageBoardSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(ZRResourcesReceivedMessageBoard, Base<ZRMessageBoardPanel>, m_rewardsItems, m_rootObject)

// ---- Grouping rewards

namespace {

template <class T> const T& DescriptionOf(const Reward& reward) { return dynamic_cast<const T&>(*reward.BalanceDesc); }

/// Rewards with the same key are shown as one. Rewards without a key are shown separately.
using Key = std::optional<std::pair<int32_t, int32_t>>;

struct ShownRewardType {
    RewardType Type;
    Key (*GetKey)(const Reward& reward);
    RewardLook (*MakeLook)(const Reward& first, int32_t count);
    bool UsesLastCount = false; // shows the last count instead of the sum
    RewardType Widget = Type;   // the type whose widget shows the reward
};

Key CommonKey(const Reward&) { return {{0, 0}}; }
Key NoKey(const Reward&) { return {}; }
RewardLook LookByType(const Reward& first, int32_t count) { return RewardLook::Of(first.Type, count); }

/// In display order. Types without a look are hidden.
constexpr ShownRewardType ShownRewardTypes[] = {
    {RewardType::MaterialsSacks, CommonKey, LookByType},
    {RewardType::RunesSacks, CommonKey, LookByType},
    {RewardType::Streak, CommonKey, LookByType, /*UsesLastCount*/ true},
    {RewardType::VIPPoints, CommonKey, LookByType},
    {RewardType::Trophies, CommonKey, LookByType},
    {RewardType::Medal, CommonKey, LookByType},
    {RewardType::Blessing, CommonKey, [](const Reward&, int32_t hours) { return RewardLook::OfBlessing(hours); },
     /*UsesLastCount*/ true},
    {RewardType::Character, NoKey,
     [](const Reward& hero, int32_t) {
         return RewardLook::Of(DescriptionOf<CharacterRewardDesc>(hero).CharacterType);
     }},
    {RewardType::Chest, NoKey,
     [](const Reward& chest, int32_t) { return RewardLook::Of(DescriptionOf<ChestRewardDesc>(chest)); }},
    {RewardType::ChangeResourceCount,
     [](const Reward& reward) {
         return Key({int32_t(DescriptionOf<ChangeResourceCountRewardDesc>(reward).ResourceType), 0});
     },
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<ChangeResourceCountRewardDesc>(reward).ResourceType, count);
     }},
    {RewardType::Materials,
     [](const Reward& reward) {
         const MaterialDesc& material = DescriptionOf<MaterialsRewardDesc>(reward).MaterialDesc;
         return Key({int32_t(material.Type), int32_t(material.Quality)});
     },
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<MaterialsRewardDesc>(reward).MaterialDesc, count);
     }},
    {RewardType::Runes,
     [](const Reward& reward) {
         return Key({int32_t(DescriptionOf<RunesRewardDesc>(reward).RuneDesc.Type), 0});
     },
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<RunesRewardDesc>(reward).RuneDesc, count);
     }},
    {RewardType::Glyphs,
     [](const Reward& reward) {
         return Key({DescriptionOf<GlyphsRewardDesc>(reward).GlyphDesc.BalanceID, 0});
     },
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<GlyphsRewardDesc>(reward).GlyphDesc, count);
     }},
    {RewardType::Valor, NoKey,
     [](const Reward& reward, int32_t count) { return RewardLook::Of(DescriptionOf<ValorRewardDesc>(reward), count); }},
    {RewardType::VillageValor, NoKey,
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<VillageValorRewardDesc>(reward), count);
     },
     /*UsesLastCount*/ false, /*Widget*/ RewardType::Valor},
    {RewardType::Cards,
     [](const Reward& reward) {
         const auto& cards = DescriptionOf<CardsRewardDesc>(reward);
         return Key({cards.SettingsID, int32_t(cards.Quality)});
     },
     [](const Reward& reward, int32_t count) {
         const auto& cards = DescriptionOf<CardsRewardDesc>(reward);
         return RewardLook::Of(cards.SettingsID, cards.Quality, count);
     }},
    {RewardType::Ring, NoKey,
     [](const Reward& reward, int32_t) { return RewardLook::Of(DescriptionOf<RingRewardDesc>(reward).RingType); }},
    {RewardType::Smiley, NoKey,
     [](const Reward& reward, int32_t) { return RewardLook::Of(DescriptionOf<SmileyRewardDesc>(reward).SmileyType); }},
    {RewardType::ThrowDicesAttempt, CommonKey, nullptr},
    {RewardType::ComicsEpisode, CommonKey, nullptr},
    {RewardType::RandomCards,
     [](const Reward& reward) {
         return Key({int32_t(DescriptionOf<RandomCardsRewardDesc>(reward).Quality), 0});
     },
     [](const Reward& reward, int32_t count) {
         return RewardLook::Of(DescriptionOf<RandomCardsRewardDesc>(reward).Quality, count);
     }},
};

struct Group {
    const Reward* First;
    Key Key;
    int32_t Count;
};

std::vector<Group> GroupRewards(const ShownRewardType& type, const std::vector<Reward>& rewards) {
    std::vector<Group> groups;
    for (const Reward& reward : rewards) {
        if (reward.Type != type.Type) continue;
        const Key key = type.GetKey(reward);
        const auto group = key ? std::ranges::find(groups, key, &Group::Key) : groups.end();
        if (group == groups.end())
            groups.push_back({&reward, key, reward.RewardCount});
        else
            group->Count = type.UsesLastCount ? reward.RewardCount : group->Count + reward.RewardCount;
    }
    return groups;
}

std::vector<Reward> GetCards(const ZR_MultiplayerCore::CmdAddCardToPlayerDesc& message) {
    std::vector<Reward> cards;
    for (const CardDesc& card : message.Cards) {
        const auto reward = base::Make<CardsRewardDesc>();
        reward->SettingsID = card.Card->SettingsID;
        reward->Quality = card.Card->Quality;
        reward->Count = 1;
        cards.emplace_back(RewardDesc(RewardType::Cards, reward));
    }
    return cards;
}

}

void ZRResourcesReceivedMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    if (MessageType == UIMessageBoardType::BonusRewards) arguments.PopFirst<ReasonType>(); // only used for the title
    const auto tryRead = [&]<class T>(const BXList<T>&) {
        if (!arguments.ValueAt(0).Is<BXList<T>>()) return false;
        for (const T& reward : arguments.PopFirst<BXList<T>>()) Rewards.emplace_back(reward);
        return true;
    };
    if (!tryRead(BXList<Reward>()) && !tryRead(BXList<RewardDesc>()) && !tryRead(BXList<BonusTransmitterDesc>())) {
        for (const MaterialDesc& material : arguments.PopFirst<BXList<MaterialDesc>>())
            Rewards.emplace_back(RewardDesc(RewardType::Materials, base::Make<MaterialsRewardDesc>(material)));
        for (const RuneDesc& rune : arguments.PopFirst<BXList<RuneDesc>>())
            Rewards.emplace_back(RewardDesc(RewardType::Runes, base::Make<RunesRewardDesc>(rune)));
    }
    for (const Reward& reward : Rewards)
        if (std::ranges::find(ShownRewardTypes, reward.Type, &ShownRewardType::Type) == std::end(ShownRewardTypes))
            throw base::Exception(base::Format("Reward {0} not found.", reward.Type));
    m_subscriptions.Add(ZR_MultiplayerCore::CmdAddCardToPlayer::EventExecute, [this](const auto& message) {
        std::ranges::move(GetCards(*message), std::back_inserter(Rewards));
    });
}

// ---- Board

void ZRResourcesReceivedMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                  const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    Add(dynamic_cast<const ZRResourcesReceivedMessageBoardSettings&>(settings).Rewards);
}

void ZRResourcesReceivedMessageBoard::Add(const std::vector<Reward>& rewards) {
    for (const ShownRewardType& type : ShownRewardTypes)
        for (const Group& group : GroupRewards(type, rewards))
            if (type.MakeLook && group.Count > 0) {
                engine::SceneObject& cell = engine::Scene::Create("cell", m_rootObject); // the grid sets its size
                cell.Add<engine::Rectangle>();
                RewardItemDesc::Create(m_rewardsItems, type.Widget, cell)
                    .Show(type.MakeLook(*group.First, group.Count));
            }
    FitRewards();
}

/// Makes the rewards as large as possible below the board's picture of a gift: five fit into one row, and fourteen
/// smaller ones into two. If there is more space, they are wider, so that their names fit.
void ZRResourcesReceivedMessageBoard::FitRewards() const {
    constexpr float BoardWidth = 5 * 152, MaxWidth = 198;
    const int32_t count = m_rootObject->ChildCount();
    int32_t columns = 5;
    while ((count + columns - 1) / columns * 7 > columns * 2) ++columns; // two rows need seven columns
    const float scale = 5.f / float(columns);
    const int32_t rows = std::max((count + columns - 1) / columns, 1);
    const auto grid = m_rootObject->Get<engine::Arrangement>();
    grid->ColumnCount = std::max((count + rows - 1) / rows, 1); // all rows are equally long
    grid->CellSize = {std::min(BoardWidth / float(grid->ColumnCount), MaxWidth * scale), 208 * scale};
    for (int32_t i = 0; i < count; ++i) {
        engine::SceneObject& card = m_rootObject->Child(i).Child(0);
        card.SetLocalScale({scale, scale, 1});
        card.Get<engine::Rectangle>()->SetSizeDelta({grid->CellSize.X / scale - 8, 200});
    }
    m_rootObject->MarkSizeHintChanged();
}

void ZRResourcesReceivedMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    m_cardSubscriptions.Add(ZR_MultiplayerCore::CmdAddCardToPlayer::EventExecute,
                            Method<&ZRResourcesReceivedMessageBoard::OnAddCardToPlayer>(this));
}

void ZRResourcesReceivedMessageBoard::Hide() {
    m_cardSubscriptions.Clear();
    ZRMessageBoardPanel::Hide();
}

void ZRResourcesReceivedMessageBoard::HideFinish() {
    while (m_rootObject->ChildCount() > 0) engine::DestroyNow(m_rootObject->Child(0));
    ZRMessageBoardPanel::HideFinish();
}

void ZRResourcesReceivedMessageBoard::OnAddCardToPlayer(
    const base::Ref<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>& message) {
    Add(GetCards(*message));
}
