#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/balance/Curves.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Rewards.h"

// The progress of villages: ranks, buildings, ships, rewards and emotes.

namespace ZR_Core {

// VIP statuses.

ENUM(VIPStatus, int32_t, Karl, Stiresman, Hevding, Jarl, Konung)

/// The benefits of a status, which players have from VIPPointsCount points on.
struct VIPStatusDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "vip_status";
    ZR_Core::VIPStatus VIPStatus = ZR_Core::VIPStatus::Karl;
    int32_t VIPPointsCount = 0;
    float PremiumModifier = 0; // added to PremiumValorModifier and PremiumSilverModifier
    // The next three are the fractions of time or materials that the player saves.
    float BuildingUpgradeModifier = 0;
    float SmithyCraftTimeModifier = 0;
    float SmithyCraftMaterialsModifier = 0;
    int32_t RethrowDecesCount = 0; // additional throws of the dice
    int32_t VIPPointsMaxCount = 0; // for designers: the next status applies above it
    bool InfiniteDailyTasksChanges = false;
    int32_t GlyphMultiplier = 1; // how many glyphs the player gets for each one that they make
    RECORD(VIPStatusDesc)

    // The time or number of materials that a player with this status needs. The lowest status saves nothing.
    int32_t BuildingUpgradeTime(int32_t seconds) const { return Reduce(BuildingUpgradeModifier, seconds); }
    int32_t SmithyCraftTime(int32_t seconds) const { return Reduce(SmithyCraftTimeModifier, seconds); }
    int32_t SmithyCraftMaterials(int32_t count) const { return Reduce(SmithyCraftMaterialsModifier, count); }

private:
    int32_t Reduce(float modifier, int32_t amount) const;
};

struct VIPRingDesc {
    VIPRingType RingType{};
    int32_t Cost = 0;
    ResourceType CostResourceType = ResourceType::Premium;
    WIRE_RECORD(VIPRingDesc)
};

/// The rings that the trader offers for a status.
struct VIPRingBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "vip_rings";
    ZR_Core::VIPStatus VIPStatus = ZR_Core::VIPStatus::Karl;
    BXList<VIPRingDesc> VIPRings;
    RECORD(VIPRingBalanceDesc)
};

// Buildings and ships.

/// The upgrade of a building from one level to the next.
struct BuildingUpgradeDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "building_upgrades";
    VillageBuildingType BuildingType = VillageBuildingType::Undefined;
    int32_t Level = 0; // before the upgrade
    int32_t Cost = 0;
    ResourceType CostResourceType = ResourceType::Silver;
    int32_t UpgradeTime = 0; // in seconds
    RECORD(BuildingUpgradeDesc)
};

/// A building that a tutorial screen unlocks.
struct BuildingAccessDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "building_access";
    VillageBuildingType BuildingType = VillageBuildingType::Undefined;
    int32_t TutorialPackageID = 0;
    int32_t TutorialScreenID = 0;
    RECORD(BuildingAccessDesc)
};

struct DrakkarBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "drakkars";
    int32_t Level = 0;
    int32_t Durability = 0;
    int32_t MaxCharacterLevel = 0;
    int32_t Cost = 0;
    ResourceType CostResourceType = ResourceType::Silver;
    RECORD(DrakkarBalanceDesc)
};

/// A figurehead, and its bonus for the crew.
class DrakkarHeadBalanceDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "drakkar_heads";

    explicit DrakkarHeadBalanceDesc(CharacterEffectType effectType = NoEffect) { SetEffectType(effectType); }

    DrakkarHeadType Type = DrakkarHeadType::Default;
    int32_t MinDrakkarLevel = 0;
    int32_t Cost = 0;
    ResourceType CostResourceType = ResourceType::Silver;
    base::Ref<EffectBalanceDesc> Effect;

    CharacterEffectType EffectType() const { return m_effectType; }
    /// Replaces the effect with a new one.
    void SetEffectType(CharacterEffectType type);
    RECORD(DrakkarHeadBalanceDesc)

private:
    CharacterEffectType m_effectType{};
};

struct RankDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "ranks";
    int32_t ID = 0;
    int32_t MinLevel = 0;
    int32_t MaxLevel = 0;
    RECORD(RankDesc)
};

// Prices.

ENUM(TimeCostType, int32_t, SmithyCraft = 1, GlyphCraft, Upgrade)

/// The price of immediately finishing a process whose remaining time is EndTime. Between two entries, the price is
/// interpolated.
struct TimeCostDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "time_costs";
    TimeCostType TimeType{};
    int32_t EndTime = 0; // in seconds
    int32_t Cost = 1;
    RECORD(TimeCostDesc)
};

struct DiscreteConversionDesc {
    int32_t Target = 0; // the player gets this amount
    int32_t Source = 0; // and pays this one
    RECORD(DiscreteConversionDesc)
};

/// The price of one resource in another: either any amount by a curve, or fixed offers.
struct ResourceConversionRateDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "resource_conversion_rates";
    ::ResourceConversionPair ResourceConversionPair = ::ResourceConversionPair::Undefined;
    IntPiecewiseLinearDesc PiecewiseLinearDesc;
    BXList<ZR_Core::DiscreteConversionDesc> DiscreteConversionDesc;
    RECORD(ResourceConversionRateDesc)
};

/// A chance in percent that grows with each try: by Chance, up to MaxChance.
struct IncrementalChance {
    float Chance = 0;
    float MaxChance = 0;
    RECORD(IncrementalChance)
};

// Daily rewards, daily tasks and emotes.

struct DailyRewardBalanceDesc {
    INNER_ENUM(RewardType, int32_t, Default, Golden, Epic)
    RewardType Type = RewardType::Default;
    RewardDesc Desc;
    RECORD(DailyRewardBalanceDesc)
};

struct DailyRewardsBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "daily_rewards";
    BXList<DailyRewardBalanceDesc> Rewards; // by day
    RECORD(DailyRewardsBalanceDesc)
};

ENUM(DailyTaskQualityType, int32_t, Easy, Medium, Hard)

/// The qualities of daily tasks from a village level on.
struct DailyTaskQualityDesc {
    int32_t VillageLevel = 0;
    BXList<DailyTaskQualityType> QualityTypes;
    RECORD(DailyTaskQualityDesc)
};

struct SmileyBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "smileys";
    int32_t PremiumCost = 0;
    BXList<SmileyType> BuyableSmileys;
    RECORD(SmileyBalanceDesc)
};

}
