#pragma once

#include "core/utils/IBalanceDesc.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/records/SharedRecord.h"
#include "game/data/records/Stacks.h"

// What tasks, leagues, chests and so on give. The type of a reward decides the class of what it holds.

namespace ZR_Core {

struct RewardBalanceDesc : SharedRecord {
    virtual int32_t RewardCount() const = 0;
};

class RewardDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "rewards";

    RewardDesc() : RewardDesc(0, RewardType::ChangeResourceCount) {}
    RewardDesc(int32_t id, RewardType type) : ID(id) { SetType(type); }
    /// The caller vouches that both match.
    RewardDesc(RewardType type, base::Ref<RewardBalanceDesc> balanceDesc)
        : BalanceDesc(std::move(balanceDesc)), m_type(type) {}

    int32_t ID = 0;
    /// Shared by copies. Another type makes a new, empty one.
    base::Ref<RewardBalanceDesc> BalanceDesc;

    RewardType Type() const { return m_type; }
    /// Throws Exception for a type that holds nothing.
    void SetType(RewardType type);
    int32_t RewardCount() const { return BalanceDesc->RewardCount(); }
    RECORD(RewardDesc)

private:
    RewardType m_type = RewardType::ChangeResourceCount;
};

base::Ref<RewardBalanceDesc> CreateRewardBalanceDesc(RewardType type);

/// A RewardDesc or a BonusTransmitterDesc, as the board that tells of it needs it.
struct IBonusTransmitterOrRewardDesc {
    template <class T>
    IBonusTransmitterOrRewardDesc(const T& desc)
        : BalanceDesc(desc.BalanceDesc), Type(desc.Type()), RewardCount(desc.RewardCount()) {}

    base::Ref<RewardBalanceDesc> BalanceDesc;
    RewardType Type;
    int32_t RewardCount;
};

struct ChangeResourceCountRewardDesc : RewardBalanceDesc {
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    int32_t RewardCount() const override { return ResourceCount; }
    RECORD(ChangeResourceCountRewardDesc)
};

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
    MaterialsRewardDesc() = default;
    explicit MaterialsRewardDesc(ZR_Core::MaterialDesc material) : MaterialDesc(material) {}
    ZR_Core::MaterialDesc MaterialDesc;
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

struct ComicsEpisodeRewardDesc : RewardBalanceDesc {
    int32_t RewardCount() const override { return 1; }
    RECORD(ComicsEpisodeRewardDesc)
};

struct ValorRewardDesc : RewardBalanceDesc {
    int32_t CharacterDBID = 0;
    CharacterViewType CharacterType{};
    int32_t IndexNumber = 0;
    int32_t Valor = 0;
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

struct RandomCardsRewardDesc : RewardBalanceDesc {
    CardQuality Quality{};
    int32_t Count = 0;
    int32_t RewardCount() const override { return Count; }
    RECORD(RandomCardsRewardDesc)
};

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
    bool UseResourceEquivalent = false;
    ResourceDesc ResourceEquivalent;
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
    int32_t RewardCount() const override { return 1; }
    RECORD(ChestRewardDesc)
};

/// The player takes one of them.
struct ChoiceRewardDesc : RewardBalanceDesc {
    BXList<RewardDesc> ChoiceRewards;
    int32_t RewardCount() const override { return ChoiceRewards.Count(); }
    RECORD(ChoiceRewardDesc)
};

struct SmileyRewardDesc : RewardBalanceDesc {
    ::SmileyType SmileyType{};
    int32_t RewardCount() const override { return 1; }
    RECORD(SmileyRewardDesc)
};

// Groups of rewards.

struct WeightRewardDesc {
    int32_t Weight = 0;
    BXList<RewardDesc> Rewards;
    RECORD(WeightRewardDesc)
};

/// Rewards for a number of trophies or battles.
struct LeagueIntermediateReward {
    int32_t Count = 0;
    BXList<RewardDesc> Rewards;
    RECORD(LeagueIntermediateReward)

    /// They repeat without end.
    const RewardDesc& GetReward(int32_t index) const { return Rewards[index % std::max(Rewards.Count(), 1)]; }
};

struct LeagueMaterialReward {
    MaterialQuality Quality{};
    int32_t Count = 0;
    RECORD(LeagueMaterialReward)
};

struct LeagueRuneReward {
    RuneType Type{};
    int32_t Count = 0;
    RECORD(LeagueRuneReward)
};

struct LeagueMaterialRewardExtra : LeagueMaterialReward {
    int32_t ExtraCount = 0;
    RECORD(LeagueMaterialRewardExtra)
};

struct LeagueRuneRewardExtra : LeagueRuneReward {
    int32_t ExtraCount = 0;
    RECORD(LeagueRuneRewardExtra)
};

/// The reward for one victory in an arena.
struct LeagueReward {
    int32_t Silver = 0;
    int32_t ExtraSilver = 0;
    BXList<LeagueMaterialRewardExtra> MaterialRewards;
    BXList<LeagueRuneRewardExtra> RunesRewards;
    RECORD(LeagueReward)
};

}
