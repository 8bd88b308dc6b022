#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/player/PlayerActions.h"
#include "village/session/GameTime.h"

// Actions in the buildings.

namespace {

using namespace std::chrono_literals;

// ---- All buildings

using Buildings = BXList<base::Ref<VillageBuilding>>;
using Building = base::Ref<VillageBuilding>;

/// The other buildings have levels too, but no screen offers their upgrades.
constexpr VillageBuildingType UpgradableBuildings[] = {VillageBuildingType::GreatHall, VillageBuildingType::Smithy,
                                                       VillageBuildingType::Shrine, VillageBuildingType::Drakkar,
                                                       VillageBuildingType::Shipyard};

Buildings BuildingsToUpgrade(const ActionContext& place) {
    return FindValues(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        return std::ranges::count(UpgradableBuildings, building.BuildingType()) &&
               building.FindUpgradeObstacle() == VillageBuilding::UpgradeObstacle::None;
    });
}
void StartUpgrade(ActionContext& place, const Building& building) { place.Host.StartUpgrade(*building); }

Buildings BuildingsToFinish(const ActionContext& place) {
    return FindValues(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        return building.IsUpgrading() && building.UpgradeProcess()->CanBeFinishedInstantly();
    });
}
void FinishBuilding(ActionContext& place, const Building& building) { place.Host.FinishUpgrade(*building); }

/// Upgrades that started yesterday or earlier are never cancelled.
Buildings BuildingsToCancel(const ActionContext& place) {
    return FindValues(place.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        return building.IsUpgrading() && GameTime() - building.UpgradeProcess()->StartTime() < 24h;
    });
}
void CancelBuilding(ActionContext& place, const Building& building) { place.Host.CancelUpgrade(*building); }

// ---- The smithy

BXList<SingleOption> SmithOptions(const ActionContext& place) {
    Smithy::NotAllowedToBuySmithReason reason{};
    return SingleOptionIf(place.Owner.Smithy().IsBuySmithAllowed(reason));
}
void HireSmith(ActionContext& place, SingleOption) { place.Host.BuySmith(); }

struct ForgeOption {
    RecipeDesc Recipe;
    base::Ref<EquipmentItemDesc> ItemToReforge; ///< null for a new item
};

void AddForgeOptions(const ActionContext& place, const RecipeDesc& recipe, const base::Ref<EquipmentItemDesc>& old,
                     BXList<ForgeOption>& forgings) {
    for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
        RecipeDesc chosen = recipe;
        chosen.Materials[0].Quality = quality;
        Smithy::NotAllowedToStartForgeReason reason{};
        if (place.Owner.Smithy().IsProductionAllowed(chosen, quality, reason, 0, old.Get()))
            forgings.Add({chosen, old});
    }
}
BXList<ForgeOption> NewItems(const ActionContext& place) {
    BXList<ForgeOption> forgings;
    for (const auto& recipe : place.Owner.Smithy().Recipes()) AddForgeOptions(place, *recipe, nullptr, forgings);
    return forgings;
}
void Forge(ActionContext& place, const ForgeOption& forging) { place.Host.Forge(forging.Recipe); }
BXList<ForgeOption> BetterItems(const ActionContext& place) {
    BXList<ForgeOption> forgings;
    for (const auto& [id, item] : place.Items.Inventory())
        if (const auto* recipe = place.Balance.CraftingRecipes.Find(item->BalanceID))
            AddForgeOptions(place, **recipe, item, forgings);
    return forgings;
}
void Reforge(ActionContext& place, const ForgeOption& forging) {
    place.Host.Reforge(forging.Recipe, *forging.ItemToReforge);
}

BXList<base::Ref<SmithingProcess>> ItemsToFinish(const ActionContext& place) {
    return FindValues(place.Owner.Smithy().Processes(),
                      [](const SmithingProcess& process) { return process.CanBeFinishedInstantly(); });
}
void FinishItem(ActionContext& place, const base::Ref<SmithingProcess>& process) {
    place.Host.FinishForging(place.Owner.Smithy().GetProcessIndex(*process));
}

BXList<base::Ref<SmithingProcess>> ItemsAtWork(const ActionContext& place) {
    return FindValues(place.Owner.Smithy().Processes(),
                      [](const SmithingProcess& process) { return process.IsRunning(); });
}
void CancelItem(ActionContext& place, const base::Ref<SmithingProcess>& process) {
    place.Host.CancelForging(place.Owner.Smithy().GetProcessIndex(*process));
}

// ---- The shrine

BXList<CharacterEffectType> GlyphsToMake(const ActionContext& place) {
    const Shrine& shrine = place.Owner.Shrine();
    BXList<CharacterEffectType> glyphs;
    for (const auto& [activity, types] : place.Balance.GlyphTypes)
        for (const CharacterEffectType type : types) {
            Shrine::NotAllowedToStartRunespellReason reason{};
            if (shrine.IsGlyphAllowed(type, 1, reason)) glyphs.Add(type);
        }
    return glyphs;
}
void MakeGlyph(ActionContext& place, CharacterEffectType glyph) { place.Host.MakeGlyph(glyph); }

struct EnchantOption {
    int32_t Item;
    CharacterEffectType Glyph;
};
BXList<EnchantOption> ItemsToEnchant(const ActionContext& place) {
    BXList<EnchantOption> options;
    for (const auto& [type, glyph] : place.Junk.Glyphs())
        if (ToGlyphActivity(type) == GlyphActivity::Passive)
            for (const auto& [id, item] : place.Items.Inventory()) options.Add({id, type});
    return options;
}
void Enchant(ActionContext& place, const EnchantOption& option) { place.Host.Enchant(option.Item, option.Glyph); }

BXList<base::Ref<VillageGlyph>> GlyphsForLocket(const ActionContext& place) {
    return place.Junk.GetGlyphsList().FindAll([&](const auto& glyph) { return place.Items.CanPutIntoLocket(*glyph); });
}
void PutIntoLocket(ActionContext& place, const base::Ref<VillageGlyph>& glyph) {
    place.Host.SetLocketGlyph(BX::Core::RandomUtils::GetRandomNumber(0, 3), glyph);
}

BXList<base::Ref<VillageGlyph>> GlyphsToScrap(const ActionContext& place) {
    return place.Junk.GetGlyphsList().FindAll([&](const auto& glyph) { return !place.Items.IsGlyphInLocket(*glyph); });
}
void ScrapGlyph(ActionContext& place, const base::Ref<VillageGlyph>& glyph) { place.Host.ScrapGlyph(*glyph); }

// ---- Daily chests

BXList<VidezevudChest> ChestsToOpen(const ActionContext& place) {
    return place.Owner.Videzevud().AllChests().FindAll(CanOpen);
}
void OpenChest(ActionContext& place, const VidezevudChest& chest) { place.Host.OpenChest(chest.Level); }

constexpr PlayerAction WorkshopActionTable[] = {
    {"raise a building", Try<BuildingsToUpgrade, StartUpgrade>},
    {"finish a building at once", Try<BuildingsToFinish, FinishBuilding>, SpendsMoney},
    {"cancel a building", Try<BuildingsToCancel, CancelBuilding>, SpendsMoney},
    {"take on a smith", Try<SmithOptions, HireSmith>, SpendsMoney},
    {"forge an item", Try<NewItems, Forge>, SpendsMoney},
    {"forge an item anew", Try<BetterItems, Reforge>, SpendsMoney},
    {"finish an item at once", Try<ItemsToFinish, FinishItem>, SpendsMoney},
    {"cancel an item", Try<ItemsAtWork, CancelItem>, SpendsMoney},
    {"make a glyph", Try<GlyphsToMake, MakeGlyph>, SpendsMoney},
    {"take a glyph apart", Try<GlyphsToScrap, ScrapGlyph>, SpendsMoney},
    {"enchant an item", Try<ItemsToEnchant, Enchant>},
    {"put a glyph into the locket", Try<GlyphsForLocket, PutIntoLocket>},
    {"open a chest", Try<ChestsToOpen, OpenChest>},
};

}

std::span<const PlayerAction> WorkshopActions() { return WorkshopActionTable; }
