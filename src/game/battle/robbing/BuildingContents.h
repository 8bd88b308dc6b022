#pragma once

#include "game/battle/loot/RandomLoot.h"
#include "game/battle/robbing/RobBuilding.h"

namespace ZR_Core::Rob {

/// Decides what the houses of a battle contain: one has the key and Lancelot, a strong knight. Some are empty, some
/// have guards, and all others have loot.
class BuildingContents {
public:
    using Buildings = BXList<base::Ref<RobBuilding>>;
    explicit BuildingContents(const Buildings& buildings) : m_buildings(buildings) {}

    /// Runs the steps below in this order, then puts loot into the houses that RandomizeLootEvents has chosen. If the
    /// battle has no loot, leaves all houses empty.
    void RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier, float goldMultiplier,
                                    float materialMultiplier, float runeMultiplier);
    void RandomizeKeyAndLancelotEvent();
    void RandomizeEmptyBuildingsEvents(const LevelGoodsDesc& goods);
    void RandomizeGuardsEvents(const LevelGoodsDesc& goods);
    /// Throws Exception if no house can hold loot.
    void RandomizeLootEvents();
    /// Puts random guards into the houses that RandomizeGuardsEvents has chosen.
    void RandomizeGuards(const LevelGoodsDesc& goods);

    // Other ways to place Lancelot and the key. Currently, nothing uses them.
    void RandomizeLancelotEvent();
    void RandomizeKeyAppearence();

    static RobberyType RandomizeRobberyType(const RobBuilding& building, CharacterViewType robber);

    /// Checks the houses of the arena against its goods. Throws Exception with a report if there are too few houses.
    void VerifyLevelGoods(ArenaType arena) const;
    void VerifyLevelGoods(std::string report, const LevelGoodsDesc& goods) const;

    // Log how many houses have each type of contents, and which guards are in them.
    void LogRobbingEventTypes() const;
    void LogCharactersInBuildingsOnce() const;
    template <class K, class V> static void LogDictionary(const std::string& message, const BXDictionary<K, V>& rows) {
        Log(message);
        for (const auto& [key, value] : rows) Log(base::Format("Key: {0}, value: {1}", key, value));
    }

private:
    static void Log(const std::string& message);

    using BuildingsByType = BXDictionary<RobBuildingType, BXList<base::Ptr<RobBuilding>>>;
    BuildingsByType GetBuildingListsByRobbingEventType(std::optional<RobbingEventType> type) const;
    BXList<base::Ptr<RobBuilding>> FindBuildings(const std::function<bool(const RobBuilding&)>& condition) const;
    Utils::RandomLootUtils::Ranges GetLootBuildingsWithWeights() const;

    const Buildings& m_buildings;
};

}
