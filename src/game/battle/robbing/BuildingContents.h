#pragma once

#include "game/battle/loot/RandomLoot.h"
#include "game/battle/robbing/RobBuilding.h"

namespace ZR_Core::Rob {

/// Decides what the houses of a battle hold: one has the Lancelot and the key, some nothing, some guards, all others
/// loot.
class BuildingContents {
public:
    using Buildings = BXList<base::Ref<RobBuilding>>;
    explicit BuildingContents(const Buildings& buildings) : m_buildings(buildings) {}

    /// In this order.
    void RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier, float goldMultiplier,
                                    float materialMultiplier, float runeMultiplier);
    void RandomizeKeyAndLancelotEvent();
    void RandomizeEmptyBuildingsEvents(const LevelGoodsDesc& goods);
    void RandomizeGuardsEvents(const LevelGoodsDesc& goods);
    /// Throws Exception when no house can hold loot.
    void RandomizeLootEvents();
    /// Puts guards into the houses that have them.
    void RandomizeGuards(const LevelGoodsDesc& goods);

    // Other ways to place them, for arenas that want it so. None does.
    void RandomizeLancelotEvent();
    void RandomizeKeyAppearence();

    static RobberyType RandomizeRobberyType(const RobBuilding& building, CharacterViewType robber);

    /// Checks the houses of the arena against its goods. Throws Exception with a report when there are too few.
    /// Developers call it.
    void VerifyLevelGoods(ArenaType arena) const;
    void VerifyLevelGoods(std::string report, const LevelGoodsDesc& goods) const;

    // These tell the log how many houses there are of each kind, and who waits in them.
    void LogRobbingEventTypes() const;
    void LogCharactersInBuildingsOnce() const;
    template <class K, class V> static void LogDictionary(const std::string& message, const BXDictionary<K, V>& rows) {
        Log(message);
        for (const auto& [key, value] : rows) Log(base::Format("Key: {0}, value: {1}", key, value));
    }

private:
    static void Log(const std::string& message);

    using ByType = BXDictionary<RobBuildingType, BXList<base::Ptr<RobBuilding>>>;
    ByType GetBuildingListsByRobbingEventType(std::optional<RobbingEventType> type) const;
    BXList<base::Ptr<RobBuilding>> Where(const std::function<bool(const RobBuilding&)>& condition) const;
    Utils::RandomLootUtils::Ranges GetLootBuildingsWithWeights() const;

    const Buildings& m_buildings;
};

}
