#include "game/data/records/RewardGrants.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/data/kinds/RewardTypes.h"

namespace ZR_Core {

namespace {
template <class T> base::Ref<RewardBaseActivateDesc> Choice() { return base::Make<T>(); }
template <class T> base::Ref<RewardBaseApplyDesc> Grant() { return base::Make<T>(); }

struct GrantTypeInfo {
    RewardType Type;
    base::Ref<RewardBaseApplyDesc> (*MakeApplyDesc)();
    base::Ref<RewardBaseActivateDesc> (*MakeActivateDesc)() = Choice<RewardBaseActivateDesc>;
};
constexpr GrantTypeInfo GrantTypeInfos[] = {
    {RewardType::ChangeResourceCount, Grant<ResourceRewardApplyDesc>, Choice<ResourceRewardActivateDesc>},
    {RewardType::IncreaseLevel, Grant<IncreaseLevelRewardApplyDesc>, Choice<IncreaseLevelRewardActivateDesc>},
    {RewardType::MaterialsSacks, Grant<CountRewardApplyDesc>},
    {RewardType::RunesSacks, Grant<CountRewardApplyDesc>},
    {RewardType::Materials, Grant<MaterialsRewardApplyDesc>},
    {RewardType::Runes, Grant<RunesRewardApplyDesc>},
    {RewardType::ComicsEpisode, Grant<ComicsEpisodeRewardApplyDesc>},
    {RewardType::Valor, Grant<CharacterValorRewardApplyDesc>},
    {RewardType::ThrowDicesAttempt, Grant<CountRewardApplyDesc>},
    {RewardType::Blessing, Grant<CountRewardApplyDesc>}, // in hours
    {RewardType::Glyphs, Grant<GlyphsRewardApplyDesc>},
    {RewardType::VIPPoints, Grant<CountRewardApplyDesc>},
    {RewardType::Cards, Grant<CardsRewardApplyDesc>},
    {RewardType::Ring, Grant<RingRewardApplyDesc>},
    {RewardType::RandomCards, Grant<RandomCardsRewardApplyDesc>},
    {RewardType::VillageValor, Grant<CountRewardApplyDesc>},
    {RewardType::Trophies, Grant<CountRewardApplyDesc>},
    {RewardType::Character, Grant<CharacterRewardApplyDesc>, Choice<CharacterRewardActivateDesc>},
    {RewardType::Medal, Grant<CountRewardApplyDesc>},
    {RewardType::Chest, Grant<ChestRewardApplyDesc>, Choice<ChestRewardActivateDesc>},
    {RewardType::Choice, Grant<ChoiceRewardApplyDesc>, Choice<ChoiceRewardActivateDesc>},
    {RewardType::Smiley, Grant<SmileyRewardApplyDesc>},
};

const GrantTypeInfo& KindOf(RewardType type) {
    const auto* info = std::ranges::find(GrantTypeInfos, type, &GrantTypeInfo::Type);
    if (info == std::end(GrantTypeInfos))
        throw base::Exception("RewardType '" + base::EnumText(type) + "' is not implemented!");
    return *info;
}
}

base::Ref<RewardBaseActivateDesc> CreateActivateDesc(RewardType type) { return KindOf(type).MakeActivateDesc(); }
base::Ref<RewardBaseApplyDesc> CreateApplyDesc(RewardType type) { return KindOf(type).MakeApplyDesc(); }

void RewardActivateDesc::SetType(RewardType type) {
    ActivateDesc = CreateActivateDesc(type);
    m_type = type;
}
void RewardApplyDesc::SetType(RewardType type) {
    ApplyDesc = CreateApplyDesc(type);
    m_type = type;
}

void IResourceChangeReason::SetIfNeed(ResourceChangeReason reason, const std::string& sourceID,
                                      const std::string& sourceDetails) {
    Reason = reason;
    SourceID = sourceID;
    SourceDetails = sourceDetails;
}
void CharacterRewardActivateDesc::SetIfNeed(ResourceChangeReason reason, const std::string&, const std::string&) {
    if (reason == ResourceChangeReason::BattlePassReward) Reason = Analytics::AddCharacterReason::BattlePassReward;
    if (reason == ResourceChangeReason::BonusTransmitter) Reason = Analytics::AddCharacterReason::BonusTransmitter;
}

DESCRIBE(RewardActivateDesc, PROPERTY(Type), ActivateDesc)
DESCRIBE(RewardBaseActivateDesc)
DESCRIBE(IResourceChangeReason, Base<RewardBaseActivateDesc>, Reason, SourceID, SourceDetails)
DESCRIBE(ResourceRewardActivateDesc, Base<IResourceChangeReason>)
DESCRIBE(ChestRewardActivateDesc, Base<IResourceChangeReason>)
DESCRIBE(ChoiceRewardActivateDesc, Base<IResourceChangeReason>, RewardIndex, RewardActivateDesc)
DESCRIBE(IncreaseLevelRewardActivateDesc, Base<RewardBaseActivateDesc>, CharacterDBID)
DESCRIBE(CharacterRewardActivateDesc, Base<RewardBaseActivateDesc>, Reason, Currency, Cost)

DESCRIBE(RewardApplyDesc, PROPERTY(Type), ApplyDesc)
DESCRIBE(ResourceRewardApplyDesc, ResourceType, ResourceCount, Reason, SourceID, SourceDetails)
DESCRIBE(IncreaseLevelRewardApplyDesc, CharacterDBID, HealthDiceValue, DamageDiceValue, Ability1DiceValue,
         Ability2DiceValue)
DESCRIBE(MaterialsRewardApplyDesc, MaterialDesc)
DESCRIBE(RunesRewardApplyDesc, RuneDesc)
DESCRIBE(GlyphsRewardApplyDesc, GlyphDesc)
DESCRIBE(ComicsEpisodeRewardApplyDesc, EpisodeID)
DESCRIBE(CharacterValorRewardApplyDesc, CharacterDBID, Valor)
DESCRIBE(CardsRewardApplyDesc, SettingsID, Quality, Count)
DESCRIBE(RandomCardsRewardApplyDesc, SettingsIDs, Quality)
DESCRIBE(RingRewardApplyDesc, RingType)
DESCRIBE(SmileyRewardApplyDesc, SmileyType)
DESCRIBE(CharacterRewardApplyDesc, IsResourceEquivalent, CharacterType, UseResourceEquivalent, ResourceEquivalent,
         Reason, Currency, Cost)
DESCRIBE(ChestRewardApplyDesc, MaterialsSackCount, RunesSackCount, Silver, Gold, Reason, SourceId, SourceDetails)
DESCRIBE(ChoiceRewardApplyDesc, RewardApplyDesc)
DESCRIBE(CountRewardApplyDesc, Count)

}
