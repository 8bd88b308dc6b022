/*
 * Defines what each kind of reward contains and gives them all a common answer to "how many":
 * RewardCount. Rewards that are amounts return the stored amount, while single things such as a
 * ring, a chest or a character return 1. Code that holds a RewardBalanceDesc can thus ask for the
 * number without knowing the class. The number has no common unit: it may mean resources, hours,
 * points or options.
 */
#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/Stacks.h"

// The contents of each reward type.

namespace ZR_Core {

// The leading :: on the member's type is needed because the member has the same name as the type.
// Other records here do the same, some with ZR_Core.
struct ChangeResourceCountRewardDesc : RewardBalanceDesc {
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    int32_t RewardCount() const override { return ResourceCount; }
    RECORD(ChangeResourceCountRewardDesc)
};

// The four dice values describe one level, so they do not add to the count: values of 3, 2, 1 and
// 1 still give 1.
struct IncreaseLevelRewardDesc : RewardBalanceDesc {
    int32_t HealthDiceValue = 0;
    int32_t DamageDiceValue = 0;
    int32_t Ability1DiceValue = 0;
    int32_t Ability2DiceValue = 0;
    int32_t RewardCount() const override { return 1; }
    RECORD(IncreaseLevelRewardDesc)
};

struct MaterialsSacksRewardDesc : RewardBalanceDesc {
    int32_t MaterialsSackCount = 0;
    int32_t RewardCount() const override { return MaterialsSackCount; }
    RECORD(MaterialsSacksRewardDesc)
};

struct RunesSacksRewardDesc : RewardBalanceDesc {
    int32_t RunesSackCount = 0;
    int32_t RewardCount() const override { return RunesSackCount; }
    RECORD(RunesSacksRewardDesc)
};

struct MaterialsRewardDesc : RewardBalanceDesc {
    // The constructor below would suppress the implicit default one, which is needed to create an
    // empty record before its fields are filled.
    MaterialsRewardDesc() = default;
    // Explicit, so that a material does not silently turn into a reward.
    explicit MaterialsRewardDesc(ZR_Core::MaterialDesc material) : MaterialDesc(material) {}
    ZR_Core::MaterialDesc MaterialDesc;
    // The count lives in the nested description alone, so there is no second number to keep in
    // step.
    int32_t RewardCount() const override { return MaterialDesc.Count; }
    RECORD(MaterialsRewardDesc)
};

struct RunesRewardDesc : RewardBalanceDesc {
    RunesRewardDesc() = default;
    explicit RunesRewardDesc(ZR_Core::RuneDesc runes) : RuneDesc(runes) {}
    ZR_Core::RuneDesc RuneDesc;
    int32_t RewardCount() const override { return RuneDesc.Count; }
    RECORD(RunesRewardDesc)
};

// Has no fields because the reward does not name an episode; the EpisodeID appears in
// ComicsEpisodeRewardApplyDesc when the reward is granted.
struct ComicsEpisodeRewardDesc : RewardBalanceDesc {
    int32_t RewardCount() const override { return 1; }
    RECORD(ComicsEpisodeRewardDesc)
};

/// Valor for the character with this ID. If the ID is 0, IndexNumber selects one of the characters of the type.
struct ValorRewardDesc : RewardBalanceDesc {
    int32_t CharacterDBID = 0;
    CharacterViewType CharacterType{};
    int32_t IndexNumber = 0;
    int32_t Valor = 0;
    // Counts valor points, not characters: 50 valor for one character gives 50.
    int32_t RewardCount() const override { return Valor; }
    RECORD(ValorRewardDesc)
};

struct ThrowDicesAttemptRewardDesc : RewardBalanceDesc {
    int32_t AddThrowDicesAttemptsCount = 0;
    int32_t RewardCount() const override { return AddThrowDicesAttemptsCount; }
    RECORD(ThrowDicesAttemptRewardDesc)
};

struct BlessingRewardDesc : RewardBalanceDesc {
    int32_t CountHours = 0;
    // The unit is hours, so a single blessing of 24 hours gives 24, not 1.
    int32_t RewardCount() const override { return CountHours; }
    RECORD(BlessingRewardDesc)
};

struct GlyphsRewardDesc : RewardBalanceDesc {
    ZR_Core::GlyphDesc GlyphDesc;
    int32_t RewardCount() const override { return GlyphDesc.Count; }
    RECORD(GlyphsRewardDesc)
};

struct VIPPointsRewardDesc : RewardBalanceDesc {
    int32_t Count = 0;
    int32_t RewardCount() const override { return Count; }
    RECORD(VIPPointsRewardDesc)
};

struct CardsRewardDesc : RewardBalanceDesc {
    int32_t SettingsID = 0;
    CardQuality Quality{};
    int32_t Count = 0;
    int32_t RewardCount() const override { return Count; }
    RECORD(CardsRewardDesc)
};

struct RingRewardDesc : RewardBalanceDesc {
    VIPRingType RingType{};
    int32_t RewardCount() const override { return 1; }
    RECORD(RingRewardDesc)
};

// Unlike CardsRewardDesc it has no SettingsID, just a quality and a number. The concrete cards are
// listed as SettingsIDs in RandomCardsRewardApplyDesc.
struct RandomCardsRewardDesc : RewardBalanceDesc {
    CardQuality Quality{};
    int32_t Count = 0;
    int32_t RewardCount() const override { return Count; }
    RECORD(RandomCardsRewardDesc)
};

/// Battle points, which raise the player's level; not the valor of heroes.
struct VillageValorRewardDesc : RewardBalanceDesc {
    int32_t Valor = 0;
    int32_t RewardCount() const override { return Valor; }
    RECORD(VillageValorRewardDesc)
};

struct TrophiesRewardDesc : RewardBalanceDesc {
    int32_t Trophies = 0;
    int32_t RewardCount() const override { return Trophies; }
    RECORD(TrophiesRewardDesc)
};

struct CharacterRewardDesc : RewardBalanceDesc {
    ::CharacterType CharacterType{};
    bool UseResourceEquivalent = false; // if false, screens show the character even to players who get the resource
    ResourceDesc ResourceEquivalent;    // players who already have the character get this instead
    // Stays 1 even for players who receive the resource instead; the amount of the equivalent has
    // to be read from ResourceEquivalent.
    int32_t RewardCount() const override { return 1; }
    RECORD(CharacterRewardDesc)
};

struct MedalRewardDesc : RewardBalanceDesc {
    int32_t Count = 0;
    int32_t RewardCount() const override { return Count; }
    RECORD(MedalRewardDesc)
};

struct ChestRewardDesc : RewardBalanceDesc {
    int32_t ChestLevel = 0;
    // ChestLevel is a level and not a quantity, so a chest of level 3 counts as 1.
    int32_t RewardCount() const override { return 1; }
    RECORD(ChestRewardDesc)
};

/// The player chooses one of the rewards.
struct ChoiceRewardDesc : RewardBalanceDesc {
    BXList<RewardDesc> ChoiceRewards;
    // Counts the options on offer, not what the player receives: three options give 3 although one
    // is chosen, and an empty list gives 0.
    int32_t RewardCount() const override { return ChoiceRewards.Count(); }
    RECORD(ChoiceRewardDesc)
};

struct SmileyRewardDesc : RewardBalanceDesc {
    ::SmileyType SmileyType{};
    int32_t RewardCount() const override { return 1; }
    RECORD(SmileyRewardDesc)
};

}
