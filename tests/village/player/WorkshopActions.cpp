/*
 * Offers the actions a simulated player can take in the village buildings: upgrades, the smithy,
 * the shrine and the daily chests. Each action is a pair of functions. The first reads the const
 * context and lists the options that are possible now; the second takes one option of that list
 * and passes it to the host. The table near the end joins the pairs through Try, and
 * WorkshopActions hands the table out. Options are computed anew from the village's state on each
 * call, so nothing is kept between actions.
 */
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

/// The buildings that players can upgrade. The balance also contains levels for other buildings.
constexpr VillageBuildingType UpgradableBuildings[] = {VillageBuildingType::GreatHall, VillageBuildingType::Smithy,
                                                       VillageBuildingType::Shrine, VillageBuildingType::Drakkar};

Buildings BuildingsToUpgrade(const ActionContext& context) {
    return FindValues(context.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // The count is used as a membership test: it is 1 for the four types in the array and 0
        // for others. For a type that isn't in the array, the obstacle isn't looked up at all.
        return std::ranges::count(UpgradableBuildings, building.BuildingType()) &&
               building.FindUpgradeObstacle() == VillageBuilding::UpgradeObstacle::None;
    });
}
void StartUpgrade(ActionContext& context, const Building& building) { context.Host.StartUpgrade(*building); }

Buildings BuildingsToFinish(const ActionContext& context) {
    return FindValues(context.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // IsUpgrading() has to come first, since the process is dereferenced only for a building
        // that is being upgraded.
        return building.IsUpgrading() && building.UpgradeProcess()->CanBeFinishedInstantly();
    });
}
void FinishBuilding(ActionContext& context, const Building& building) { context.Host.FinishUpgrade(*building); }

/// Upgrades that started more than a day ago are never cancelled, so that long ones are completed, too.
Buildings BuildingsToCancel(const ActionContext& context) {
    return FindValues(context.Owner.VillageBuildingsController->Buildings(), [](const VillageBuilding& building) {
        // The limit is exclusive: an upgrade that is 23 hours old can be cancelled, one that is
        // exactly 24 hours old can't.
        return building.IsUpgrading() && GameTime() - building.UpgradeProcess()->StartTime() < 24h;
    });
}
void CancelBuilding(ActionContext& context, const Building& building) { context.Host.CancelUpgrade(*building); }

// ---- The smithy

BXList<SingleOption> SmithOptions(const ActionContext& context) {
    // The call demands a variable for the reason, but only the returned answer decides whether
    // there is an option.
    Smithy::NotAllowedToBuySmithReason reason{};
    return SingleOptionIf(context.Owner.Smithy().IsBuySmithAllowed(reason));
}
// The option carries no data, so the parameter has no name; its presence in the list is all that
// matters.
void HireSmith(ActionContext& context, SingleOption) { context.Host.BuySmith(); }

// Serves both forging and reforging. Forge ignores ItemToReforge, while Reforge dereferences it,
// so options for Reforge must come from ItemsToReforge, which fills it in from the inventory.
struct ForgeOption {
    RecipeDesc Recipe;
    base::Ref<EquipmentItemDesc> ItemToReforge; ///< null for a new item
};

// Appends one option for each material quality that the smithy accepts for this recipe, so between
// none and three. The recipe must have at least one material, because the quality is written to
// the first one.
void AddForgeOptions(const ActionContext& context, const RecipeDesc& recipe,
                     const base::Ref<EquipmentItemDesc>& itemToReforge, BXList<ForgeOption>& options) {
    for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
        // The quality is set on a copy, because the recipe itself belongs to the smithy or the
        // balance and must stay as it is for the next quality.
        RecipeDesc variant = recipe;
        variant.Materials[0].Quality = quality;
        Smithy::NotAllowedToStartForgeReason reason{};
        // The quality is passed twice, inside the variant and by itself, and both must agree. A
        // null item asks about a new item, any other about reforging that one.
        if (context.Owner.Smithy().IsProductionAllowed(variant, quality, reason, /*discount*/ 0, itemToReforge.Get()))
            options.Add({variant, itemToReforge});
    }
}
BXList<ForgeOption> ItemsToForge(const ActionContext& context) {
    BXList<ForgeOption> options;
    // With 4 recipes, for example, the list has at most 12 options, three qualities for each.
    for (const auto& recipe : context.Owner.Smithy().Recipes()) AddForgeOptions(context, *recipe, nullptr, options);
    return options;
}
void Forge(ActionContext& context, const ForgeOption& option) { context.Host.Forge(option.Recipe); }
BXList<ForgeOption> ItemsToReforge(const ActionContext& context) {
    BXList<ForgeOption> options;
    // Items whose BalanceID has no crafting recipe are skipped. Find returns a pointer to the
    // stored reference, hence the two dereferences below.
    for (const auto& [id, item] : context.Items.Inventory())
        if (const auto* recipe = context.Balance.CraftingRecipes.Find(item->BalanceID))
            AddForgeOptions(context, **recipe, item, options);
    return options;
}
void Reforge(ActionContext& context, const ForgeOption& option) {
    context.Host.Reforge(option.Recipe, *option.ItemToReforge);
}

BXList<base::Ref<SmithingProcess>> ItemsToFinish(const ActionContext& context) {
    return FindValues(context.Owner.Smithy().Processes(),
                      [](const SmithingProcess& process) { return process.CanBeFinishedInstantly(); });
}
void FinishItem(ActionContext& context, const base::Ref<SmithingProcess>& process) {
    // The host expects an index instead of the process. It is looked up only now, when the action
    // is carried out, so that it fits the current list of processes.
    context.Host.FinishForging(context.Owner.Smithy().GetProcessIndex(*process));
}

BXList<base::Ref<SmithingProcess>> ItemsToCancel(const ActionContext& context) {
    return FindValues(context.Owner.Smithy().Processes(),
                      [](const SmithingProcess& process) { return process.IsRunning(); });
}
void CancelItem(ActionContext& context, const base::Ref<SmithingProcess>& process) {
    context.Host.CancelForging(context.Owner.Smithy().GetProcessIndex(*process));
}

// ---- The shrine

BXList<CharacterEffectType> GlyphsToMake(const ActionContext& context) {
    const Shrine& shrine = context.Owner.Shrine();
    BXList<CharacterEffectType> glyphs;
    // The balance groups the glyph types by activity. The activity itself doesn't matter here, so
    // the groups are flattened into one list.
    for (const auto& [activity, types] : context.Balance.GlyphTypes)
        for (const CharacterEffectType type : types) {
            Shrine::NotAllowedToStartRunespellReason reason{};
            if (shrine.IsGlyphAllowed(type, /*count*/ 1, reason)) glyphs.Add(type);
        }
    return glyphs;
}
void MakeGlyph(ActionContext& context, CharacterEffectType glyph) { context.Host.MakeGlyph(glyph); }

struct EnchantOption {
    int32_t Item;
    CharacterEffectType Glyph;
};
BXList<EnchantOption> ItemsToEnchant(const ActionContext& context) {
    BXList<EnchantOption> options;
    // Only passive glyphs are used for enchanting. Each is combined with each item in the
    // inventory, so 2 passive types and 3 items give 6 options, and an empty inventory gives none.
    for (const auto& [type, glyph] : context.Junk.Glyphs())
        if (ToGlyphActivity(type) == GlyphActivity::Passive)
            for (const auto& [id, item] : context.Items.Inventory()) options.Add({id, type});
    return options;
}
void Enchant(ActionContext& context, const EnchantOption& option) { context.Host.Enchant(option.Item, option.Glyph); }

BXList<base::Ref<VillageGlyph>> GlyphsForLocket(const ActionContext& context) {
    return context.Junk.GetGlyphsList().FindAll(
        [&](const auto& glyph) { return context.Items.CanPutIntoLocket(*glyph); });
}
void PutIntoLocket(ActionContext& context, const base::Ref<VillageGlyph>& glyph) {
    // The first argument is drawn at random when the action is carried out, so the option only
    // needs to hold the glyph.
    context.Host.SetLocketGlyph(BX::Core::RandomUtils::GetRandomNumber(0, 3), glyph);
}

BXList<base::Ref<VillageGlyph>> GlyphsToScrap(const ActionContext& context) {
    // Glyphs that are in the locket are left out, so taking one apart can't empty a place there.
    return context.Junk.GetGlyphsList().FindAll(
        [&](const auto& glyph) { return !context.Items.IsGlyphInLocket(*glyph); });
}
void ScrapGlyph(ActionContext& context, const base::Ref<VillageGlyph>& glyph) { context.Host.ScrapGlyph(*glyph); }

// ---- Daily chests

BXList<VidezevudChest> ChestsToOpen(const ActionContext& context) {
    return context.Owner.Videzevud().AllChests().FindAll(CanOpen);
}
void OpenChest(ActionContext& context, const VidezevudChest& chest) { context.Host.OpenChest(chest.Level); }

// The function that lists comes first, the one that acts second, and the elements of the list must
// have the type that the second one takes. Four rows have no third entry: upgrading, enchanting,
// the locket and the chests. They keep the default of that member.
constexpr PlayerAction WorkshopActionTable[] = {
    {"upgrade a building", Try<BuildingsToUpgrade, StartUpgrade>},
    {"finish a building at once", Try<BuildingsToFinish, FinishBuilding>, IsSkippedWhileSavingMoney},
    {"cancel a building", Try<BuildingsToCancel, CancelBuilding>, IsSkippedWhileSavingMoney},
    {"hire a smith", Try<SmithOptions, HireSmith>, IsSkippedWhileSavingMoney},
    {"forge an item", Try<ItemsToForge, Forge>, IsSkippedWhileSavingMoney},
    {"reforge an item", Try<ItemsToReforge, Reforge>, IsSkippedWhileSavingMoney},
    {"finish an item at once", Try<ItemsToFinish, FinishItem>, IsSkippedWhileSavingMoney},
    {"cancel an item", Try<ItemsToCancel, CancelItem>, IsSkippedWhileSavingMoney},
    {"make a glyph", Try<GlyphsToMake, MakeGlyph>, IsSkippedWhileSavingMoney},
    {"take a glyph apart", Try<GlyphsToScrap, ScrapGlyph>, IsSkippedWhileSavingMoney},
    {"enchant an item", Try<ItemsToEnchant, Enchant>},
    {"put a glyph into the locket", Try<GlyphsForLocket, PutIntoLocket>},
    {"open a chest", Try<ChestsToOpen, OpenChest>},
};

}

// The span points to an array with static lifetime, so callers may keep it. The table and its
// functions stay local to the unnamed namespace.
std::span<const PlayerAction> WorkshopActions() { return WorkshopActionTable; }
