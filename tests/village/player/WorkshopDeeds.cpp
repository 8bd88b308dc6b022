/*
 * Builds the list of deeds that a player can do in the buildings of the village. A deed joins a
 * function that collects the possible choices from a const Place with one that carries out a
 * single choice through the host. The choices are buildings, smithing processes, glyphs, chests or
 * small structs that combine several values. The functions share no variables: what one deed
 * changes is seen by the next only through the state that Place refers to. WorkshopDeeds gives
 * access to the finished table.
 */
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/player/Deeds.h"
#include "village/session/GameTime.h"

// Actions in the buildings.

namespace {

using namespace std::chrono_literals;

// ---- All buildings

using Buildings = BXList<base::Ref<VillageBuilding>>;
using Building = base::Ref<VillageBuilding>;

/// The other buildings have levels too, but no screen offers their upgrades.
constexpr VillageBuildingType Raised[] = {VillageBuildingType::GreatHall, VillageBuildingType::Smithy,
                                          VillageBuildingType::Shrine, VillageBuildingType::Drakkar,
                                          VillageBuildingType::Shipyard};

Buildings BuildingsToRaise(const Place& place) {
    return ValuesOf(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // The type is tested before the obstacle. A building of a type outside the array is left
        // out even if nothing stands in the way of its upgrade.
        return std::ranges::count(Raised, building.BuildingType()) &&
               building.FindUpgradeObstacle() == VillageBuilding::UpgradeObstacle::None;
    });
}
void Raise(Place& place, const Building& building) { place.Host.StartUpgrade(*building); }

Buildings BuildingsToFinish(const Place& place) {
    return ValuesOf(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // A building has to be upgrading before its process may be dereferenced; the order of the
        // two conditions ensures that.
        return building.IsUpgrading() && building.UpgradeProcess()->CanBeFinishedInstantly();
    });
}
void FinishBuilding(Place& place, const Building& building) { place.Host.FinishUpgrade(*building); }

/// Upgrades that started yesterday or earlier are never cancelled.
Buildings BuildingsToCancel(const Place& place) {
    return ValuesOf(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // The age is measured in hours, not in calendar days. An upgrade started at 23:00 is still
        // listed at 01:00 the next day, when it is 2 hours old, and drops out when it reaches 24
        // hours.
        return building.IsUpgrading() && GameTime() - building.UpgradeProcess()->StartTime() < 24h;
    });
}
void CancelBuilding(Place& place, const Building& building) { place.Host.CancelUpgrade(*building); }

// ---- The smithy

BXList<Once> SmithToTakeOn(const Place& place) {
    // Only filled in because the call requires it; the reason for a refusal isn't used.
    Smithy::NotAllowedToBuySmithReason reason{};
    return OnlyIf(place.Owner.Smithy().IsBuySmithAllowed(reason));
}
void TakeOnSmith(Place& place, Once) { place.Host.BuySmith(); }

// One way to use the smithy: a recipe with its quality already chosen and, for ForgeAnew, the item
// to work on. Forge reads only the recipe.
struct Forging {
    RecipeDesc Recipe;
    base::Ref<EquipmentItemDesc> Old; ///< null for a new item
};

// Tries the recipe with three qualities of its first material and adds those that the smithy
// allows. Results are appended, so a caller can collect the forgings of many recipes in one list.
void AddForgings(const Place& place, const RecipeDesc& recipe, const base::Ref<EquipmentItemDesc>& old,
                 BXList<Forging>& forgings) {
    for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
        // Each round starts from a fresh copy. The recipe is shared with the smithy or the balance
        // and must not keep the quality that was tried.
        RecipeDesc chosen = recipe;
        chosen.Materials[0].Quality = quality;
        Smithy::NotAllowedToStartForgeReason reason{};
        // The zero is the discount. The quality given here must match the one written into the
        // recipe above.
        if (place.Owner.Smithy().IsProductionAllowed(chosen, quality, reason, 0, old.Get()))
            forgings.Add({chosen, old});
    }
}
BXList<Forging> NewItems(const Place& place) {
    BXList<Forging> forgings;
    // The null item marks these as new, so Old must not be dereferenced for them.
    for (const auto& recipe : place.Owner.Smithy().Recipes()) AddForgings(place, *recipe, nullptr, forgings);
    return forgings;
}
void Forge(Place& place, const Forging& forging) { place.Host.Forge(forging.Recipe); }
BXList<Forging> BetterItems(const Place& place) {
    BXList<Forging> forgings;
    for (const auto& [id, item] : place.Items.Inventory())
        if (const auto* recipe = place.Balance.CraftingRecipes.Find(item->BalanceID))
            AddForgings(place, **recipe, item, forgings);
    return forgings;
}
// Old is dereferenced here, so the forging must come from BetterItems and not from NewItems.
void ForgeAnew(Place& place, const Forging& forging) { place.Host.ForgeAnew(forging.Recipe, *forging.Old); }

BXList<base::Ref<SmithingProcess>> ItemsToFinish(const Place& place) {
    return ValuesOf(place.Owner.Smithy().Processes(),
                    [](const SmithingProcess& process) { return process.CanBeFinishedInstantly(); });
}
void FinishItem(Place& place, const base::Ref<SmithingProcess>& process) {
    place.Host.FinishForging(place.Owner.Smithy().GetProcessIndex(*process));
}

BXList<base::Ref<SmithingProcess>> ItemsAtWork(const Place& place) {
    return ValuesOf(place.Owner.Smithy().Processes(),
                    [](const SmithingProcess& process) { return process.IsRunning(); });
}
void CancelItem(Place& place, const base::Ref<SmithingProcess>& process) {
    // The process is turned into its index at the last moment, because an index taken while
    // listing could be out of date once the list of processes changes.
    place.Host.CancelForging(place.Owner.Smithy().GetProcessIndex(*process));
}

// ---- The shrine

BXList<CharacterEffectType> GlyphsToMake(const Place& place) {
    const Shrine& shrine = place.Owner.Shrine();
    BXList<CharacterEffectType> glyphs;
    for (const auto& [activity, types] : place.Balance.GlyphTypes)
        for (const CharacterEffectType type : types) {
            Shrine::NotAllowedToStartRunespellReason reason{};
            // Asks about a single glyph, which is why the count is 1. A type is offered only if
            // the shrine accepts that amount now.
            if (shrine.IsGlyphAllowed(type, 1, reason)) glyphs.Add(type);
        }
    return glyphs;
}
void MakeGlyph(Place& place, CharacterEffectType glyph) { place.Host.MakeGlyph(glyph); }

// Holds the item's inventory ID and the glyph's type, not references, since that is what the host
// takes.
struct Enchantment {
    int32_t Item;
    CharacterEffectType Glyph;
};
BXList<Enchantment> ItemsToEnchant(const Place& place) {
    BXList<Enchantment> ways;
    for (const auto& [type, glyph] : place.Junk.Glyphs())
        if (ToGlyphActivity(type) == GlyphActivity::Passive)
            for (const auto& [id, item] : place.Items.Inventory()) ways.Add({id, type});
    return ways;
}
void Enchant(Place& place, const Enchantment& way) { place.Host.Enchant(way.Item, way.Glyph); }

BXList<base::Ref<VillageGlyph>> GlyphsForLocket(const Place& place) {
    return place.Junk.GetGlyphsList().FindAll([&](const auto& glyph) { return place.Items.CanPutIntoLocket(*glyph); });
}
void PutIntoLocket(Place& place, const base::Ref<VillageGlyph>& glyph) {
    // The place in the locket isn't part of the choice but is picked at random here, so the same
    // glyph can go to different places on different runs.
    place.Host.SetLocketGlyph(BX::Core::RandomUtils::GetRandomNumber(0, 3), glyph);
}

BXList<base::Ref<VillageGlyph>> GlyphsToTakeApart(const Place& place) {
    // A glyph must leave the locket before it can be chosen here.
    return place.Junk.GetGlyphsList().FindAll([&](const auto& glyph) { return !place.Items.IsGlyphInLocket(*glyph); });
}
void TakeGlyphApart(Place& place, const base::Ref<VillageGlyph>& glyph) { place.Host.TakeGlyphApart(*glyph); }

// ---- Daily chests

BXList<VidezevudChest> ChestsToOpen(const Place& place) { return place.Owner.Videzevud().AllChests().FindAll(CanOpen); }
// The host is told only the chest's level, not the chest itself.
void OpenChest(Place& place, const VidezevudChest& chest) { place.Host.OpenChest(chest.Level); }

// Within a row, the collecting function must come before the acting one, and its list must contain
// what the other takes. Spends also marks the rows that cancel something or take a glyph apart,
// not only those that start work. Raising, enchanting, the locket and the chests go without it.
constexpr Deed WorkshopTable[] = {
    {"raise a building", Try<BuildingsToRaise, Raise>},
    {"finish a building at once", Try<BuildingsToFinish, FinishBuilding>, Spends},
    {"cancel a building", Try<BuildingsToCancel, CancelBuilding>, Spends},
    {"take on a smith", Try<SmithToTakeOn, TakeOnSmith>, Spends},
    {"forge an item", Try<NewItems, Forge>, Spends},
    {"forge an item anew", Try<BetterItems, ForgeAnew>, Spends},
    {"finish an item at once", Try<ItemsToFinish, FinishItem>, Spends},
    {"cancel an item", Try<ItemsAtWork, CancelItem>, Spends},
    {"make a glyph", Try<GlyphsToMake, MakeGlyph>, Spends},
    {"take a glyph apart", Try<GlyphsToTakeApart, TakeGlyphApart>, Spends},
    {"enchant an item", Try<ItemsToEnchant, Enchant>},
    {"put a glyph into the locket", Try<GlyphsForLocket, PutIntoLocket>},
    {"open a chest", Try<ChestsToOpen, OpenChest>},
};

}

// The table lives as long as the program, so the span stays valid after the call.
std::span<const Deed> WorkshopDeeds() { return WorkshopTable; }
