#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/Stacks.h"

// The records for giving a reward: the player's choices, and what the player gets. The reward type determines the
// classes of both.

namespace ZR_Core {

// The player's choices, and the reason for the reward.

struct RewardBaseActivateDesc : SharedRecord {
    /// Stores why the reward is given, if that matters.
    virtual void SetIfNeed(ResourceChangeReason reason, const std::string& sourceID, const std::string& sourceDetails) {
    }
    RECORD(RewardBaseActivateDesc)
};

/// A wrapper that adds the reward type.
class RewardActivateDesc {
public:
    RewardActivateDesc() = default;
    explicit RewardActivateDesc(RewardType type) { SetType(type); }

    base::Ref<RewardBaseActivateDesc> ActivateDesc; // null by default; shared by copies

    RewardType Type() const { return m_type; }
    /// Creates a new, empty object. Throws Exception if the type has no reward.
    void SetType(RewardType type);
    RECORD(RewardActivateDesc)

private:
    RewardType m_type{};
};

struct IResourceChangeReason : RewardBaseActivateDesc {
    ResourceChangeReason Reason{};
    std::string SourceID;
    std::string SourceDetails;
    void SetIfNeed(ResourceChangeReason reason, const std::string& sourceID, const std::string& sourceDetails) final;
    RECORD(IResourceChangeReason)
};
struct ResourceRewardActivateDesc : IResourceChangeReason {
    RECORD(ResourceRewardActivateDesc)
};
struct ChestRewardActivateDesc : IResourceChangeReason {
    RECORD(ChestRewardActivateDesc)
};
struct ChoiceRewardActivateDesc : IResourceChangeReason {
    int32_t RewardIndex = 0; // index of the chosen reward
    ZR_Core::RewardActivateDesc RewardActivateDesc;
    RECORD(ChoiceRewardActivateDesc)
};
struct IncreaseLevelRewardActivateDesc : RewardBaseActivateDesc {
    int32_t CharacterDBID = 0;
    RECORD(IncreaseLevelRewardActivateDesc)
};
struct CharacterRewardActivateDesc : RewardBaseActivateDesc {
    Analytics::AddCharacterReason Reason{};
    std::optional<Analytics::Currency> Currency;
    std::optional<float> Cost;
    void SetIfNeed(ResourceChangeReason reason, const std::string& sourceID, const std::string& sourceDetails) final;
    RECORD(CharacterRewardActivateDesc)
};

// The result of a reward: what the player gets. All random decisions have already been made.

struct RewardBaseApplyDesc : SharedRecord {};

/// A wrapper that adds the reward type.
class RewardApplyDesc {
public:
    RewardApplyDesc() = default;
    explicit RewardApplyDesc(RewardType type) { SetType(type); }
    /// The class of `applyDesc` has to match the type.
    RewardApplyDesc(RewardType type, base::Ref<RewardBaseApplyDesc> applyDesc)
        : ApplyDesc(std::move(applyDesc)), m_type(type) {}

    base::Ref<RewardBaseApplyDesc> ApplyDesc; // null by default; shared by copies

    RewardType Type() const { return m_type; }
    /// Creates a new, empty object. Throws Exception if the type has no reward.
    void SetType(RewardType type);
    RECORD(RewardApplyDesc)

private:
    RewardType m_type{};
};

struct ResourceRewardApplyDesc : RewardBaseApplyDesc {
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    ResourceChangeReason Reason{};
    std::string SourceID;
    std::string SourceDetails;
    RECORD(ResourceRewardApplyDesc)
};
struct IncreaseLevelRewardApplyDesc : RewardBaseApplyDesc {
    int32_t CharacterDBID = 0;
    int32_t HealthDiceValue = 0;
    int32_t DamageDiceValue = 0;
    int32_t Ability1DiceValue = 0;
    int32_t Ability2DiceValue = 0;
    RECORD(IncreaseLevelRewardApplyDesc)
};
struct MaterialsRewardApplyDesc : RewardBaseApplyDesc {
    ZR_Core::MaterialDesc MaterialDesc;
    RECORD(MaterialsRewardApplyDesc)
};
struct RunesRewardApplyDesc : RewardBaseApplyDesc {
    ZR_Core::RuneDesc RuneDesc;
    RECORD(RunesRewardApplyDesc)
};
struct GlyphsRewardApplyDesc : RewardBaseApplyDesc {
    ZR_Core::GlyphDesc GlyphDesc;
    RECORD(GlyphsRewardApplyDesc)
};
struct ComicsEpisodeRewardApplyDesc : RewardBaseApplyDesc {
    int32_t EpisodeID = 0; // -1 if there is none
    RECORD(ComicsEpisodeRewardApplyDesc)
};
struct CharacterValorRewardApplyDesc : RewardBaseApplyDesc {
    int32_t CharacterDBID = 0;
    int32_t Valor = 0;
    RECORD(CharacterValorRewardApplyDesc)
};
struct CardsRewardApplyDesc : RewardBaseApplyDesc {
    int32_t SettingsID = 0;
    CardQuality Quality{};
    int32_t Count = 0;
    RECORD(CardsRewardApplyDesc)
};
struct RandomCardsRewardApplyDesc : RewardBaseApplyDesc {
    BXList<int32_t> SettingsIDs;
    CardQuality Quality{};
    RECORD(RandomCardsRewardApplyDesc)
};
struct RingRewardApplyDesc : RewardBaseApplyDesc {
    VIPRingType RingType{};
    RECORD(RingRewardApplyDesc)
};
struct SmileyRewardApplyDesc : RewardBaseApplyDesc {
    ::SmileyType SmileyType{};
    RECORD(SmileyRewardApplyDesc)
};
struct CharacterRewardApplyDesc : RewardBaseApplyDesc {
    bool IsResourceEquivalent = false; // the player already has the character, and gets ResourceEquivalent instead
    ::CharacterType CharacterType{};
    bool UseResourceEquivalent = false; // if false, screens show the character even to players who get the resource
    ResourceDesc ResourceEquivalent;
    Analytics::AddCharacterReason Reason{};
    std::optional<Analytics::Currency> Currency;
    std::optional<float> Cost;
    RECORD(CharacterRewardApplyDesc)
};
struct ChestRewardApplyDesc : RewardBaseApplyDesc {
    int32_t MaterialsSackCount = 0;
    int32_t RunesSackCount = 0;
    int32_t Silver = 0;
    int32_t Gold = 0;
    ResourceChangeReason Reason{};
    std::string SourceId;
    std::string SourceDetails;
    RECORD(ChestRewardApplyDesc)
};
struct ChoiceRewardApplyDesc : RewardBaseApplyDesc {
    ZR_Core::RewardApplyDesc RewardApplyDesc;
    RECORD(ChoiceRewardApplyDesc)
};

/// The player gets `Count` of what the reward type stands for.
struct CountRewardApplyDesc : RewardBaseApplyDesc {
    int32_t Count = 0;
    RECORD(CountRewardApplyDesc)
};

// These functions create an empty object, or throw Exception if the type has no reward.

base::Ref<RewardBaseActivateDesc> CreateActivateDesc(RewardType type);
base::Ref<RewardBaseApplyDesc> CreateApplyDesc(RewardType type);

}
