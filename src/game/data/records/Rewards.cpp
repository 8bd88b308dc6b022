/*
 * Turns a reward type into an empty contents object of the matching class, and lists the members
 * of each contents class for the record code. CreateRewardBalanceDesc looks the type up in a table
 * of factory functions, and RewardDesc::SetType goes through it, so that type and contents change
 * together. A new reward type needs a row in the table as well as its own DESCRIBE line.
 */
#include "game/data/records/Rewards.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/data/records/RewardContents.h"

namespace ZR_Core {

namespace {
// Returns the base class so that all instantiations have the same signature and fit into the Make
// column below.
template <class T> base::Ref<RewardBalanceDesc> New() { return base::Make<T>(); }

struct RewardRecordType {
    RewardType Type;
    base::Ref<RewardBalanceDesc> (*Make)();
};
constexpr RewardRecordType RecordTypes[] = {
    {RewardType::ChangeResourceCount, New<ChangeResourceCountRewardDesc>},
    {RewardType::IncreaseLevel, New<IncreaseLevelRewardDesc>},
    {RewardType::MaterialsSacks, New<MaterialsSacksRewardDesc>},
    {RewardType::RunesSacks, New<RunesSacksRewardDesc>},
    {RewardType::Materials, New<MaterialsRewardDesc>},
    {RewardType::Runes, New<RunesRewardDesc>},
    {RewardType::ComicsEpisode, New<ComicsEpisodeRewardDesc>},
    {RewardType::Valor, New<ValorRewardDesc>},
    {RewardType::ThrowDicesAttempt, New<ThrowDicesAttemptRewardDesc>},
    {RewardType::Blessing, New<BlessingRewardDesc>},
    {RewardType::Glyphs, New<GlyphsRewardDesc>},
    {RewardType::VIPPoints, New<VIPPointsRewardDesc>},
    {RewardType::Cards, New<CardsRewardDesc>},
    {RewardType::Ring, New<RingRewardDesc>},
    {RewardType::RandomCards, New<RandomCardsRewardDesc>},
    {RewardType::VillageValor, New<VillageValorRewardDesc>},
    {RewardType::Trophies, New<TrophiesRewardDesc>},
    {RewardType::Character, New<CharacterRewardDesc>},
    {RewardType::Medal, New<MedalRewardDesc>},
    {RewardType::Chest, New<ChestRewardDesc>},
    {RewardType::Choice, New<ChoiceRewardDesc>},
    {RewardType::Smiley, New<SmileyRewardDesc>},
};
}

// A type without a row throws here, so callers never get null for it.
base::Ref<RewardBalanceDesc> CreateRewardBalanceDesc(RewardType type) {
    const auto* kind = std::ranges::find(RecordTypes, type, &RewardRecordType::Type);
    if (kind == std::end(RecordTypes))
        throw base::Exception("RewardType '" + base::EnumText(type) + "' is not implemented!");
    return kind->Make();
}

void RewardDesc::SetType(RewardType type) {
    // The null check matters during construction: m_type is already MoneyReward then, and without
    // the check SetType(MoneyReward) would return with no contents, leaving RewardCount() to
    // dereference null. Setting the same type again keeps the filled contents.
    if (BalanceDesc && type == m_type) return;
    // Created before m_type changes: if this throws, the old type and its contents still belong
    // together. Copies that share the old object keep it.
    BalanceDesc = CreateRewardBalanceDesc(type);
    m_type = type;
}

// Type is a property because setting it has to run SetType. Setting a different type after
// BalanceDesc was filled would replace the contents with an empty object.
DESCRIBE(RewardDesc, ID, PROPERTY(Type), BalanceDesc)

DESCRIBE(ChangeResourceCountRewardDesc, ResourceType, ResourceCount)
DESCRIBE(IncreaseLevelRewardDesc, HealthDiceValue, DamageDiceValue, Ability1DiceValue, Ability2DiceValue)
DESCRIBE(MaterialsSacksRewardDesc, MaterialsSackCount)
DESCRIBE(RunesSacksRewardDesc, RunesSackCount)
DESCRIBE(MaterialsRewardDesc, MaterialDesc)
DESCRIBE(RunesRewardDesc, RuneDesc)
DESCRIBE(ComicsEpisodeRewardDesc)
DESCRIBE(ValorRewardDesc, CharacterDBID, CharacterType, IndexNumber, Valor)
DESCRIBE(ThrowDicesAttemptRewardDesc, AddThrowDicesAttemptsCount)
DESCRIBE(BlessingRewardDesc, CountHours)
DESCRIBE(GlyphsRewardDesc, GlyphDesc)
DESCRIBE(VIPPointsRewardDesc, Count)
DESCRIBE(CardsRewardDesc, SettingsID, Quality, Count)
DESCRIBE(RingRewardDesc, RingType)
DESCRIBE(RandomCardsRewardDesc, Quality, Count)
DESCRIBE(VillageValorRewardDesc, Valor)
DESCRIBE(TrophiesRewardDesc, Trophies)
DESCRIBE(CharacterRewardDesc, CharacterType, UseResourceEquivalent, ResourceEquivalent)
DESCRIBE(MedalRewardDesc, Count)
DESCRIBE(ChestRewardDesc, ChestLevel)
DESCRIBE(ChoiceRewardDesc, ChoiceRewards)
DESCRIBE(SmileyRewardDesc, SmileyType)

DESCRIBE(WeightRewardDesc, Weight, Rewards)

}
