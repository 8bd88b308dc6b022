/*
 * Decides what the houses of a battle contain and how robbing them turns out.
 * RandomizeLootAndGameEvents gives houses their RobbingEvent in a fixed series of steps. A step
 * picks among houses that have no event yet, so earlier steps have priority and loot takes the
 * rest. Guards and loot are then spread over the houses chosen for them. RandomizeRobberyType
 * later reads the assigned event, and VerifyLevelGoods adds up the houses these steps may need and
 * throws if the arena has too few.
 */
#include "game/battle/robbing/BuildingContents.h"

#include "core/diagnostics/Assert.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/data/balance/BattleBalance.h"
#include "game/data/util/ZRRandomUtils.h"
#include "logging/Logger.h"

namespace ZR_Core::Rob {

using BX::Core::RandomUtils;
using Utils::ZRRandomUtils;

namespace {

bool HasNoEvent(const RobBuilding& building) { return !building.RobbingEvent; }
bool HasEvent(const RobBuilding& building, RobbingEventType type) {
    return building.RobbingEvent && building.RobbingEvent->Type == type;
}

// Also used by VerifyLevelGoods, whose count of key candidates is therefore lower once events have
// been assigned.
bool CanHaveKey(const RobBuilding& building) { return HasNoEvent(building) && building.Desc->AllowKeyGeneration(); }

const RobBuildingTypeDesc& BalanceOf(RobBuildingType type) {
    return *Managers::BalanceManager::Instance().RobBuildingTypes[type];
}

// Removing the element keeps a later draw from choosing the same house again. The list must not be
// empty; callers limit their loops to its count.
template <class T> T PopRandom(BXList<T>& from) {
    const int32_t index = RandomUtils::GetRandomNumber(0, from.Count());
    T element = from[index];
    from.RemoveAt(index);
    return element;
}

// The cast is unchecked, so the house must already have a guard event.
BXList<CharacterViewType>& GuardsOf(RobBuilding& building) {
    return static_cast<GuardsRobbingEvent&>(*building.RobbingEvent).Guards;
}

bool HasNoLoot(const LevelGoodsDesc& goods) {
    return goods.AllEmpty || GameProgram().BattleSettings()->LootDropsDisabled;
}

}

BXList<base::Ptr<RobBuilding>>
BuildingContents::FindBuildings(const std::function<bool(const RobBuilding&)>& condition) const {
    BXList<base::Ptr<RobBuilding>> found;
    for (const auto& building : m_buildings)
        if (condition(*building)) found.Add(building.Get());
    return found;
}

/// The buildings of each type that have the given event, or those without any event if it isn't set.
BuildingContents::BuildingsByType
BuildingContents::GetBuildingListsByRobbingEventType(std::optional<RobbingEventType> event) const {
    // Every house type gets an entry, even if its list is empty.
    BuildingsByType lists;
    for (const RobBuildingType type : base::EnumValues<RobBuildingType>())
        lists.Add(type, FindBuildings([&](const RobBuilding& building) {
                      return building.Desc->BuildingType() == type &&
                             (event ? HasEvent(building, *event) : HasNoEvent(building));
                  }));
    return lists;
}

void BuildingContents::RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier,
                                                  float goldMultiplier, float materialMultiplier,
                                                  float runeMultiplier) {
    if (HasNoLoot(goods)) {
        // All houses that are still without an event become empty. They provide no loot
        // containers, so the distribution at the end has nothing to fill from them.
        RandomizeEmptyBuildingsEvents(goods);
    } else {
        // The order matters. The key house is chosen while all free houses are still available.
        // RandomizeLootEvents takes every house that is left, so it must follow the empty and
        // guard steps. It may also turn a guard house into a loot house, so guards are placed only
        // after it.
        RandomizeKeyAndLancelotEvent();
        RandomizeEmptyBuildingsEvents(goods);
        RandomizeGuardsEvents(goods);
        RandomizeLootEvents();
        RandomizeGuards(goods);
    }
    Utils::RandomLootUtils::RandomizeLoot(GetLootBuildingsWithWeights(), goods.LootInBuildingsCount, silverMultiplier,
                                          goldMultiplier, materialMultiplier, runeMultiplier);
}

Utils::RandomLootUtils::Ranges BuildingContents::GetLootBuildingsWithWeights() const {
    Utils::RandomLootUtils::Ranges containers;
    // The loot event itself is the container. The cast yields null for a house with another event
    // or none, which skips it. The weights come from the balance of the house type.
    for (const auto& building : m_buildings)
        if (auto* loot = dynamic_cast<LootRobbingEvent*>(building->RobbingEvent.Get()))
            containers.Add(loot, &BalanceOf(building->Desc->BuildingType()).LootRandomizingWeights);
    return containers;
}

// ---- Assigning contents to houses

void BuildingContents::RandomizeKeyAndLancelotEvent() {
    const auto candidates = FindBuildings(CanHaveKey);
    if (candidates.empty()) return;
    // The key is a flag on the event, so the house that holds it needs an event first.
    const auto event = base::Make<LancelotRobbingEvent>();
    event->IsKeyPresented = true;
    RandomUtils::GetRandomElement(candidates)->RobbingEvent = event;
}

void BuildingContents::RandomizeEmptyBuildingsEvents(const LevelGoodsDesc& goods) {
    auto candidates = FindBuildings(HasNoEvent);
    // The drawn number is a wish: if 4 empty houses are drawn but only 3 are free, the loop below
    // stops at 3.
    const int32_t emptyCount = HasNoLoot(goods) ? candidates.Count() : ZRRandomUtils::Draw(goods.EmptyBuildingsCount);
    for (int32_t left = std::min(emptyCount, candidates.Count()); left > 0; left--)
        PopRandom(candidates)->RobbingEvent = base::Make<EmptyRobbingEvent>();
}

void BuildingContents::RandomizeGuardsEvents(const LevelGoodsDesc& goods) {
    for (auto& [type, candidates] : GetBuildingListsByRobbingEventType(std::nullopt)) {
        // House types that the goods don't mention get no guards.
        const MinMaxCount* range = goods.BuildingsWithGuardsCount.Find(type);
        if (!range) continue;
        const int32_t maximum = candidates.Count();
        // Both ends of the range are limited to the free houses of this type. With 3 houses, a
        // range of 2 to 5 becomes 2 to 3, so PopRandom never runs on an empty list.
        for (int32_t left =
                 ZRRandomUtils::Draw({std::min(range->MinCount, maximum), std::min(range->MaxCount, maximum)});
             left > 0; left--)
            PopRandom(candidates)->RobbingEvent = base::Make<GuardsRobbingEvent>();
    }
}

void BuildingContents::RandomizeLootEvents() {
    auto buildings = FindBuildings(HasNoEvent);
    // A battle with loot needs at least one house to put it in. If none is free, the first guard
    // or empty house is converted. A Lancelot house is not considered, which keeps the key in
    // place.
    if (buildings.empty()) {
        const auto others = FindBuildings([](const RobBuilding& building) {
            return HasEvent(building, RobbingEventType::Guard) || HasEvent(building, RobbingEventType::Empty);
        });
        if (others.empty())
            throw base::Exception("No GuardsRobbingEvent or EmptyRobbingEvent for replacing with LootRobbingEvent");
        buildings.Add(others[0]);
    }
    for (const auto& building : buildings) building->RobbingEvent = base::Make<LootRobbingEvent>();
}

void BuildingContents::RandomizeLancelotEvent() {
    BXDictionary<RobBuilding*, int32_t> weights;
    for (const auto& building : FindBuildings(HasNoEvent))
        if (const int32_t chance = BalanceOf(building->Desc->BuildingType()).LancelotChance; chance != 0)
            weights.Add(building.Get(), chance);
    if (RobBuilding* building = RandomUtils::GetRandomElementWeighted(weights))
        building->RobbingEvent = base::Make<LancelotRobbingEvent>();
}

void BuildingContents::RandomizeKeyAppearence() {
    // Wider than CanHaveKey: houses that already have loot qualify too.
    const auto candidates = FindBuildings([](const RobBuilding& building) {
        return building.Desc->AllowKeyGeneration() &&
               (HasNoEvent(building) || HasEvent(building, RobbingEventType::Loot));
    });
    if (candidates.empty()) return;
    RobBuilding& building = *RandomUtils::GetRandomElement(candidates);
    // A house without an event gets a loot event, because there would otherwise be nothing to hold
    // the flag.
    if (!building.RobbingEvent) building.RobbingEvent = base::Make<LootRobbingEvent>();
    building.RobbingEvent->IsKeyPresented = true;
}

// ---- Guards

namespace {

using RemainingGuards = BXDictionary<CharacterViewType, int32_t>;

/// A guard type with a count of 0 can still be drawn, but only once.
void AddFirstGuard(RobBuilding& building, RemainingGuards& remaining) {
    const auto& weights = BalanceOf(building.Desc->BuildingType()).GuardsRandomizingWeights;
    RemainingGuards drawable;
    // The draw uses the weights of the house type, not the remaining counts. The counts only
    // decide which guard types take part.
    for (const auto& [kind, count] : remaining) drawable.Add(kind, weights[kind]);
    const auto kind = RandomUtils::GetRandomElementWeighted(drawable);
    int32_t* count = remaining.Find(kind);
    if (!count) return; // none of the remaining guard types is allowed in this house
    GuardsOf(building).Add(kind);
    // A count of 2 drops to 1 and stays. Counts of 1 and 0 drop to 0 and -1, and the type is
    // removed, so RandomizeGuards places no more of it.
    if (--*count < 1) remaining.Remove(kind);
}

/// For each guard type, its weight in each type of house.
BXDictionary<CharacterViewType, BXDictionary<RobBuildingType, int32_t>>
GetTotalBuildingsWeightsByCharacterFromBalance() {
    // Turns the balance around, from guards per house type to house types per guard. Zero weights
    // are left out, so a guard type without an entry fits in no house.
    BXDictionary<CharacterViewType, BXDictionary<RobBuildingType, int32_t>> total;
    for (const auto& [type, balance] : Managers::BalanceManager::Instance().RobBuildingTypes)
        for (const auto& [kind, weight] : balance->GuardsRandomizingWeights)
            if (weight != 0) total.GetOrAdd(kind).Add(type, weight);
    return total;
}

}

void BuildingContents::RandomizeGuards(const LevelGoodsDesc& goods) {
    auto buildings = GetBuildingListsByRobbingEventType(RobbingEventType::Guard);
    RemainingGuards remaining;
    // The number of guards of each type is drawn once for the whole battle, not per house.
    for (const auto& [kind, range] : goods.GuardsInBuildingsCount) remaining.Add(kind, ZRRandomUtils::Draw(range));
    // Every guard house gets its first guard before the others are spread, so that chance doesn't
    // leave some houses without any while guards remain.
    for (const auto& [type, buildingsOfType] : buildings)
        for (const auto& building : buildingsOfType) AddFirstGuard(*building, remaining);

    auto weights = GetTotalBuildingsWeightsByCharacterFromBalance();
    // Both tables have to change together. If the type stayed in `weights`, later guards could
    // still be drawn into houses that are no longer offered.
    const auto excludeType = [&](RobBuildingType type) {
        buildings.Remove(type);
        for (auto& [kind, types] : weights) types.Remove(type);
    };
    // Types without guard houses must go before the draws start, because a guard drawn into such a
    // type would be left out.
    for (const RobBuildingType type : buildings.Keys())
        if (buildings[type].empty()) excludeType(type);
    for (const auto& [kind, count] : remaining) {
        for (int32_t guard = 0; guard < count; guard++) {
            const auto* types = weights.Find(kind);
            // This guard type fits in none of the house types that are left.
            if (!types || types->empty()) continue;
            const RobBuildingType type = RandomUtils::GetRandomElementWeighted(*types);
            auto* candidates = buildings.Find(type);
            if (candidates && !candidates->empty()) {
                const auto building = RandomUtils::GetRandomElement(*candidates);
                GuardsOf(*building).Add(kind);
                // A full house leaves the list, and the first guard counts towards the limit. The
                // type itself stays until it is drawn again with an empty list.
                if (GuardsOf(*building).Count() >= BalanceOf(type).MaxPossibleGuardsCount) candidates->Remove(building);
                continue;
            }
            excludeType(type); // these houses are full, and this guard is left out
            // Other house types may still have room for the next guards. Once no type is left, the
            // distribution ends for all guard types.
            if (!buildings.empty()) continue;
            return BX::Core::Assert::Throw(
                "There are more guards on the scene than can possibly be placed in all buildings in scene. Excessive "
                "guards are discarded. Check balance settings to ensure that 'max possible guards count' is less or "
                "equal than 'min buildings with guards count * max guards in building'");
        }
    }
}

// ---- The course of a robbery

RobberyType BuildingContents::RandomizeRobberyType(const RobBuilding& building, CharacterViewType robber) {
    const RobbingEventType event = building.RobbingEvent->Type;
    // The chances are looked up for every event, so the balance needs an entry even for those with
    // a fixed result below.
    const auto& chances = *Managers::BalanceManager::Instance().RobberyTypeChances[event];
    switch (event) {
    case RobbingEventType::Loot: {
        // Massacre and Standart are possible for any robber; some robbers add a third outcome with
        // its own weight.
        BXDictionary<RobberyType, int32_t> weights{{RobberyType::Massacre, chances.MassacreRobberyChance},
                                                   {RobberyType::Standart, chances.StandartRobberyChance}};
        if (robber == CharacterViewType::Swordsman || robber == CharacterViewType::Spearman ||
            robber == CharacterViewType::Strider || robber == CharacterViewType::Brynhildr)
            weights.Add(RobberyType::Violation, chances.ViolationRobberyChance);
        else if (robber == CharacterViewType::Stirfus)
            weights.Add(RobberyType::Quiet, chances.QuietRobberyChance);
        return RandomUtils::GetRandomElementWeighted(weights);
    }
    case RobbingEventType::Guard: {
        const auto massacre = static_cast<float>(chances.MassacreRobberyChance);
        const float total = static_cast<float>(chances.StandartRobberyChance) + massacre;
        // With chances of 30 for Massacre and 90 for Standart, the limit is 30 / 120 = 0.25. The
        // conversion to float above matters, as an integer division would give 0.
        return RandomUtils::GetRandomNumber() < massacre / total ? RobberyType::Massacre : RobberyType::Standart;
    }
    case RobbingEventType::Lancelot: return RobberyType::Massacre;
    case RobbingEventType::Empty: return RobberyType::Standart;
    }
    // Reached only for an event type without a case above.
    BX::Core::Assert::Throw("RandomizeRobberyType logic error");
    return RobberyType::Standart;
}

// ---- Logging

void BuildingContents::Log(const std::string& message) { BX::Core::Logger::Log("RobBuildingRandomization:" + message); }

void BuildingContents::LogRobbingEventTypes() const {
    for (const RobbingEventType type : base::EnumValues<RobbingEventType>())
        Log(base::Format("Total count of buildings with {0} robbing events: {1}", type,
                         FindBuildings([&](const RobBuilding& building) { return HasEvent(building, type); }).Count()));
    // Houses without an event are counted separately, so that the logged numbers add up to all
    // houses.
    Log(base::Format("Total count of buildings with NULL robbing events: {0}", FindBuildings(HasNoEvent).Count()));
}

void BuildingContents::LogCharactersInBuildingsOnce() const {
    // Only guard houses may be passed to GuardsOf, hence the filter.
    for (const auto& building :
         FindBuildings([](const RobBuilding& building) { return HasEvent(building, RobbingEventType::Guard); })) {
        Log(base::Format("Guards in {0} building: ", building->Desc->BuildingType()));
        for (const CharacterViewType guard : GuardsOf(*building)) Log(base::Format("Type: {0}", guard));
    }
}

// ---- Validation of an arena

void BuildingContents::VerifyLevelGoods(ArenaType arena) const {
    const auto* levels = Managers::BalanceManager::Instance().LevelGoods.Find(arena);
    // An arena without level goods passes unchecked.
    if (!levels) return;
    // The first level that needs too many houses throws, so later levels are not examined then.
    for (const auto& [level, goods] : *levels)
        VerifyLevelGoods(base::Format("ArenaType: {0} BattleLevel: {1}\n", arena, level), *goods);
}

// The report is built up in full but only leaves this method as the text of the exception.
void BuildingContents::VerifyLevelGoods(std::string report, const LevelGoodsDesc& goods) const {
    const auto add = [&report](std::string_view format, const auto&... values) {
        report += base::Format(format, values...) + "\n";
    };
    const int32_t keyCandidates = FindBuildings(CanHaveKey).Count();
    // RandomizeKeyAndLancelotEvent uses at most one house, however many could hold the key.
    const int32_t neededForKey = keyCandidates > 0 ? 1 : 0;
    add("RandomizeKeyAndLancelotEvent:");
    add("RobBuildingDesc.AllowKeyGeneration: {0}", keyCandidates);
    add("RobBuildings required: {0}\n", neededForKey);
    add("RandomizeEmptyBuildingsEvents:");
    add("EmptyBuildingsCount: {0}", goods.EmptyBuildingsCount.MaxCount);
    add("RobBuildings required: {0}\n", goods.EmptyBuildingsCount.MaxCount);
    add("RandomizeGuardsEvents:");
    add("BuildingsWithGuardsCount: ");
    int32_t optional = 0;
    for (const auto& [type, range] : goods.BuildingsWithGuardsCount) {
        const auto buildingsOfType =
            FindBuildings([&](const RobBuilding& building) { return building.Desc->BuildingType() == type; });
        const bool mayHaveKey = std::ranges::any_of(
            buildingsOfType, [](const auto& building) { return building->Desc->AllowKeyGeneration(); });
        // The key may take one house of this type before guards are assigned. With 4 houses and a
        // maximum of 3, the remaining 3 are just enough.
        const int32_t reserved = mayHaveKey ? 1 : 0;
        add("{0} - need ({1}) total in scene ({2}) minus allowKeyGenerationCount ({3}) enough {4}", type,
            range.MaxCount, buildingsOfType.Count(), reserved, buildingsOfType.Count() - reserved >= range.MaxCount);
        // Guard houses don't count as required, since RandomizeGuardsEvents makes do with the
        // houses that are free. A shortage here only shows in the report.
        optional += range.MaxCount;
    }
    add("RobBuildings optional: {0}\n", optional);
    // RandomizeLootEvents can put loot into an empty house. If there are none, one more house is needed.
    const int32_t neededForLoot = goods.EmptyBuildingsCount.MaxCount > 0 ? 0 : 1;
    add("RandomizeLootEvents & RandomizeGold:");
    add("GoldInBuildingsCount.MaxCount: {0}", goods.LootInBuildingsCount.Gold.MaxCount);
    add("RobBuildings required: {0}\n", neededForLoot);
    // The worst case is counted: with a key candidate and up to 3 empty houses, 1 + 3 + 0 = 4 are
    // required; with no empty houses, 1 + 0 + 1 = 2.
    const int32_t required = neededForKey + goods.EmptyBuildingsCount.MaxCount + neededForLoot;
    add("Max Required RobBuildings: {0}", required);
    add("RobBuildings in scene: {0}", m_buildings.Count());
    add("RobBuildings enough: {0}", m_buildings.Count() >= required);
    if (m_buildings.Count() < required) throw base::Exception(report);
}

}
