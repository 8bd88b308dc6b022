#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/Stacks.h"

// A reward is granted in two steps: who takes it says what he chooses, and the village host answers with what he gets.
// The type of the reward decides the class of both.

namespace ZR_Core {

// What somebody chooses.

struct RewardBaseActivateDesc : SharedRecord {
    /// Keeps why the reward is given, where that matters.
    virtual void SetIfNeed(ResourceChangeReason reason, const std::string& sourceID, const std::string& sourceDetails) {
    }
    RECORD(RewardBaseActivateDesc)
};

/// An envelope for it.
class RewardActivateDesc {
public:
    RewardActivateDesc() = default;
    explicit RewardActivateDesc(RewardType type) { SetType(type); }

    base::Ref<RewardBaseActivateDesc> ActivateDesc; // none in a new envelope; shared by copies

    RewardType Type() const { return m_type; }
    /// Makes a new, empty one. Throws Exception for a type without a reward.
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
    int32_t RewardIndex = 0; // of the chosen one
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

// What he gets. Nothing is left to chance in it.

struct RewardBaseApplyDesc : SharedRecord {};

/// An envelope for it.
class RewardApplyDesc {
public:
    RewardApplyDesc() = default;
    explicit RewardApplyDesc(RewardType type) { SetType(type); }
    /// The caller vouches that both match.
    RewardApplyDesc(RewardType type, base::Ref<RewardBaseApplyDesc> applyDesc)
        : ApplyDesc(std::move(applyDesc)), m_type(type) {}

    base::Ref<RewardBaseApplyDesc> ApplyDesc; // none in a new envelope; shared by copies

    RewardType Type() const { return m_type; }
    /// Makes a new, empty one. Throws Exception for a type without a reward.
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
    int32_t EpisodeID = 0; // -1 for none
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
    bool IsResourceEquivalent = false; // he has that character already
    ::CharacterType CharacterType{};
    bool UseResourceEquivalent = false;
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

/// The player gets `Count` of what the type of the reward says.
struct CountRewardApplyDesc : RewardBaseApplyDesc {
    int32_t Count = 0;
    RECORD(CountRewardApplyDesc)
};

// New and empty ones. They throw Exception for a type without a reward.

base::Ref<RewardBaseActivateDesc> CreateActivateDesc(RewardType type);
base::Ref<RewardBaseApplyDesc> CreateApplyDesc(RewardType type);

}
