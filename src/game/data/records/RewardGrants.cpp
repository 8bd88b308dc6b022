/*
 * Decides which classes carry a reward of a given type: one for the request to activate it, one
 * for the reward that is then applied. Both choices sit in a single table, which
 * CreateActivateDesc and CreateApplyDesc consult. The SetType methods of the two holders use these
 * functions, so the payload's class follows the type. SetIfNeed adds the reason for the reward to
 * an activation, and the descriptions at the end list the fields of every class.
 */
#include "game/data/records/RewardGrants.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "game/data/kinds/RewardTypes.h"

namespace ZR_Core {

namespace {
// An ActivateDesc can contain the player's choices and the reason for the reward. An ApplyDesc contains the reward.
template <class T> base::Ref<RewardBaseActivateDesc> NewChoice() { return base::Make<T>(); }
// Returning the base type gives all instances the same signature, so the table can store them as
// plain function pointers.
template <class T> base::Ref<RewardBaseApplyDesc> NewGrant() { return base::Make<T>(); }

// Holds functions instead of finished objects, so each request gets a new payload that no other
// holder shares.
struct GrantTypeInfo {
    RewardType Type;
    base::Ref<RewardBaseApplyDesc> (*MakeApplyDesc)();
    // A row that names no second function, such as the one for Materials, gets the base class,
    // which has no fields: there is nothing to choose and no reason to record.
    base::Ref<RewardBaseActivateDesc> (*MakeActivateDesc)() = NewChoice<RewardBaseActivateDesc>;
};
// A new reward type needs a row here, or creating its payloads throws. The search goes by type, so
// the order of the rows is free, but with two rows for one type the first would win. Several types
// share CountRewardApplyDesc, so the type must stay with the payload to tell, for instance, medals
// from trophies.
constexpr GrantTypeInfo GrantTypeInfos[] = {
    {RewardType::ChangeResourceCount, NewGrant<ResourceRewardApplyDesc>, NewChoice<ResourceRewardActivateDesc>},
    {RewardType::IncreaseLevel, NewGrant<IncreaseLevelRewardApplyDesc>, NewChoice<IncreaseLevelRewardActivateDesc>},
    {RewardType::MaterialsSacks, NewGrant<CountRewardApplyDesc>},
    {RewardType::RunesSacks, NewGrant<CountRewardApplyDesc>},
    {RewardType::Materials, NewGrant<MaterialsRewardApplyDesc>},
    {RewardType::Runes, NewGrant<RunesRewardApplyDesc>},
    {RewardType::ComicsEpisode, NewGrant<ComicsEpisodeRewardApplyDesc>},
    {RewardType::Valor, NewGrant<CharacterValorRewardApplyDesc>},
    {RewardType::ThrowDicesAttempt, NewGrant<CountRewardApplyDesc>},
    {RewardType::Blessing, NewGrant<CountRewardApplyDesc>}, // the count is in hours
    {RewardType::Glyphs, NewGrant<GlyphsRewardApplyDesc>},
    {RewardType::VIPPoints, NewGrant<CountRewardApplyDesc>},
    {RewardType::Cards, NewGrant<CardsRewardApplyDesc>},
    {RewardType::Ring, NewGrant<RingRewardApplyDesc>},
    {RewardType::RandomCards, NewGrant<RandomCardsRewardApplyDesc>},
    {RewardType::VillageValor, NewGrant<CountRewardApplyDesc>},
    {RewardType::Trophies, NewGrant<CountRewardApplyDesc>},
    {RewardType::Character, NewGrant<CharacterRewardApplyDesc>, NewChoice<CharacterRewardActivateDesc>},
    {RewardType::Medal, NewGrant<CountRewardApplyDesc>},
    {RewardType::Chest, NewGrant<ChestRewardApplyDesc>, NewChoice<ChestRewardActivateDesc>},
    {RewardType::Choice, NewGrant<ChoiceRewardApplyDesc>, NewChoice<ChoiceRewardActivateDesc>},
    {RewardType::Smiley, NewGrant<SmileyRewardApplyDesc>},
};

const GrantTypeInfo& GrantInfoOf(RewardType type) {
    const auto* info = std::ranges::find(GrantTypeInfos, type, &GrantTypeInfo::Type);
    // The end of the table is no valid row, so this check must come before the dereference below.
    if (info == std::end(GrantTypeInfos))
        throw base::Exception("RewardType '" + base::EnumText(type) + "' is not implemented!");
    // The row belongs to a constant table that lives as long as the program, so the returned
    // reference stays valid.
    return *info;
}
}

base::Ref<RewardBaseActivateDesc> CreateActivateDesc(RewardType type) { return GrantInfoOf(type).MakeActivateDesc(); }
base::Ref<RewardBaseApplyDesc> CreateApplyDesc(RewardType type) { return GrantInfoOf(type).MakeApplyDesc(); }

void RewardActivateDesc::SetType(RewardType type) {
    // The payload is created before the type is stored, so if the type has no row, the exception
    // leaves the old pair intact. Setting the same type again also replaces the payload, so the
    // type has to be set before the payload is filled.
    ActivateDesc = CreateActivateDesc(type);
    m_type = type;
}
void RewardApplyDesc::SetType(RewardType type) {
    // Follows the same order as above, for the same reason.
    ApplyDesc = CreateApplyDesc(type);
    m_type = type;
}

void IResourceChangeReason::SetIfNeed(ResourceChangeReason reason, const std::string& sourceID,
                                      const std::string& sourceDetails) {
    // All three values are replaced on every call, whatever they held before.
    Reason = reason;
    SourceID = sourceID;
    SourceDetails = sourceDetails;
}
// Characters have their own enum of reasons, so the general reason must be translated. The two
// reasons below have a counterpart; any other leaves Reason as it was. The source ID and its
// details are ignored because this class has no fields for them.
void CharacterRewardActivateDesc::SetIfNeed(ResourceChangeReason reason, const std::string&, const std::string&) {
    if (reason == ResourceChangeReason::BattlePassReward) Reason = Analytics::AddCharacterReason::BattlePassReward;
    if (reason == ResourceChangeReason::BonusTransmitter) Reason = Analytics::AddCharacterReason::BonusTransmitter;
}

// Type stands before the payload because setting it creates an object of the right class, which
// the payload's fields can then fill. ChoiceRewardActivateDesc contains another RewardActivateDesc
// for the chosen reward, so this description can apply at more than one depth.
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
