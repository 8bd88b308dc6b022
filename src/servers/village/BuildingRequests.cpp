#include "game/balance/BalanceManager.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"

// Buildings, and what they produce.

namespace GameServers {
namespace {

using ZR_Core::Managers::BalanceManager;

VillageBuilding& BuildingOf(const VillageRequest& at, VillageBuildingType type) {
    return at.Owner.VillageBuildingsController->GetBuilding(type);
}

/// Returns by how much `change` increases a resource.
template <class F> int32_t Gain(const VillageRequest& at, ResourceType type, F change) {
    const int32_t before = at.Owner.GetResourceCount(type);
    change();
    return at.Owner.GetResourceCount(type) - before;
}

// ---- Upgrades

/// Takes over the start time from the player's own copy of the building, so that both finish at the same time.
void StartUpgrade(const VillageRequest& at, const CmdUpgradeBuildingDesc& wish) {
    VillageBuilding& building = BuildingOf(at, wish.BuildingType);
    const auto obstacle = building.FindUpgradeObstacle();
    at.Require(obstacle == VillageBuilding::UpgradeObstacle::None, base::EnumText(obstacle));
    building.StartUpgrade();
    const base::DateTime now = GameTime();
    if (wish.Time <= now && wish.Time + MaxMessageDelay >= now) building.UpgradeProcess()->Start(wish.Time);
}

void FinishUpgrade(const VillageRequest& at, const CmdInstantFinishUpgradeDesc& wish) {
    const base::Ref<UpgradeProcess> upgrade = BuildingOf(at, wish.BuildingType).UpgradeProcess();
    if (upgrade) at.Require(upgrade->CanBeFinishedInstantly(), "not enough gold");
    const int32_t cost = upgrade ? -Gain(at, ResourceType::Premium, [&] { upgrade->FinishInstantly(true); }) : 0;
    at.Answer<CmdInstantFinishUpgradeAnswerDesc>([&](auto& answer) {
        answer.FinishedInstantly = bool(upgrade); // otherwise it has finished by itself
        answer.ResourceType = ResourceType::Premium;
        answer.ResourceCount = cost;
    });
}

void CancelUpgrade(const VillageRequest& at, const CmdCancelUpgradeDesc& wish) {
    VillageBuilding& building = BuildingOf(at, wish.BuildingType);
    const bool isRunning = building.IsUpgrading(); // otherwise it has just finished
    const ResourceType type = isRunning ? building.UpgradeProcess()->CostResourceType() : ResourceType::Silver;
    const int32_t back = isRunning ? Gain(at, type, [&] { building.CancelUpgrade(true); }) : 0;
    at.Answer<CmdCancelUpgradeAnswerDesc>([&](auto& answer) {
        answer.CanceledSuccessfully = isRunning;
        answer.ReturnedResourceType = type;
        answer.ReturnedResourceCount = back;
    });
}

// ---- The smithy

void BuySmith(const VillageRequest& at, const CmdBuySmithDesc&) {
    Smithy::NotAllowedToBuySmithReason reason{};
    at.Require(at.Owner.Smithy().IsBuySmithAllowed(reason));
    at.Owner.Smithy().BuySmith();
}

RecipeDesc Chosen(int32_t recipe, MaterialQuality quality) {
    RecipeDesc chosen = *BalanceManager::Instance().GetCraftingRecipe(recipe);
    chosen.Materials[0].Quality = quality;
    return chosen;
}
/// Currently, no card makes forging cheaper.
void RequireForging(const VillageRequest& at, const RecipeDesc& recipe, const BXList<int32_t>& cards,
                    const EquipmentItemDesc* old = nullptr) {
    at.Require(cards.empty(), "not a card for forging");
    Smithy::NotAllowedToStartForgeReason reason{};
    at.Require(at.Owner.Smithy().IsProductionAllowed(recipe, recipe.MainMaterialQuality(), reason, 0, old),
               base::EnumText(reason));
}

void Forge(const VillageRequest& at, const CmdStartSmithingProcessDesc& wish) {
    const RecipeDesc recipe = Chosen(wish.BalanceID, wish.MainMaterialQuality);
    RequireForging(at, recipe, wish.CardList);
    const base::DateTime now = GameTime();
    at.Owner.Smithy().StartProductionProcess(recipe, now, 0);
    at.Answer<CmdStartSmithingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = now; });
}

void Reforge(const VillageRequest& at, const CmdStartReforgingProcessDesc& wish) {
    const base::Ref<EquipmentItemDesc> item = at.Owner.InventoryEquip->GetItem(wish.ItemID);
    const RecipeDesc recipe = Chosen(item->BalanceID, wish.MainMaterialQuality);
    RequireForging(at, recipe, wish.CardList, item.Get());
    const base::DateTime now = GameTime();
    at.Owner.Smithy().StartReforgingProcess(recipe, *item, now, 0);
    at.Answer<CmdStartReforgingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = now; });
}

/// Only the smithy takes time, so nothing else can be finished early.
void FinishForging(const VillageRequest& at, VillageBuildingType building, int32_t place, bool isPaid) {
    at.Require(building == VillageBuildingType::Smithy, "nothing is made there");
    auto process = at.Owner.Smithy().TryGetProcessByIndex(place);
    if (process && !process->IsRunning()) process = nullptr; // it is finished, and only waits for space
    if (process && isPaid) at.Require(process->CanBeFinishedInstantly(), "not enough gold");
    if (process && !isPaid) at.Require(at.Village.ClaimLessonGift(), "no lesson pays for it");
    const int32_t cost = process ? -Gain(at, ResourceType::Premium, [&] { process->FinishInstantly(isPaid); }) : 0;
    at.Owner.Smithy().Tick(); // adds the item immediately
    if (isPaid)
        at.Answer<CmdFinishProductionProcessInstantlyAnswerDesc>([&](auto& answer) {
            answer.BuildingType = building;
            answer.FinishedInstantly = bool(process);
            answer.ResourceType = ResourceType::Premium;
            answer.ResourceCount = cost;
        });
}
void FinishItem(const VillageRequest& at, const CmdFinishProductionProcessInstantlyDesc& wish) {
    FinishForging(at, wish.BuildingType, wish.ProcessIndex, true);
}
/// Free as part of a tutorial lesson.
void FinishItemInTutorial(const VillageRequest& at, const CmdFinishProductionProcessInstantlyTutorialDesc& wish) {
    FinishForging(at, wish.BuildingType, wish.ProcessIndex, false);
}

/// Returns what the player gets back when forging is cancelled. A finished item that waits for space is scrapped. An
/// item that is being reforged is returned unchanged, with a share of the price, which depends on the player's title at
/// the time of payment.
Scrap GetRefund(const SmithingProcess& process, int32_t vipPoints) {
    const auto& balance = BalanceManager::Instance();
    const MaterialQuality quality = process.Recipe.MainMaterialQuality();
    if (!process.IsRunning() && !process.Reforging()) return Scrap::Of(*balance.AllRecipes[process.Recipe.ID], quality);
    const int32_t percent = balance.GeneralSettings->ForgeCancelReturningResourcesPercent;
    BXList<MaterialDesc> materials = Smithy::RequiredMaterials(vipPoints, Chosen(process.Recipe.ID, quality),
                                                               process.Discount, process.ReforgedItem());
    for (MaterialDesc& material : materials) material.Count = material.Count * percent / 100;
    return {std::move(materials), balance.GetPercentageCount(process.Cost(), percent)};
}

void CancelForging(const VillageRequest& at, const CmdCancelProductionProcessDesc& wish) {
    Smithy& smithy = at.Owner.Smithy();
    at.Require(wish.BuildingType == smithy.BuildingType(), "nothing is made there");
    const auto process = smithy.TryGetProcessByIndex(wish.ProcessIndex);
    if (!process) return at.Answer<CmdSmithingProcessCancelledDesc>([](auto&) {}); // it has just finished
    const int32_t* const points = at.Village.ServerData.ForgingTitles.Find(wish.ProcessIndex);
    const Scrap left = GetRefund(*process, points ? *points : at.Owner.VIPPoints());
    smithy.CancelProductionProcess(wish.ProcessIndex);
    at.Owner.ChangeResourceCount(ResourceType::Silver, left.Silver, ResourceChangeReason::SmithyProcessCancel);
    at.Owner.InventoryJunk->AddMaterials(left.Materials);
    at.Answer<CmdSmithingProcessCancelledDesc>([&](auto& answer) {
        answer.CanceledSuccessfully = true;
        answer.ReturnedResourceCount = left.Silver;
        answer.ReturnedMaterials = left.Materials;
    });
}

// ---- The shrine

void MakeGlyph(const VillageRequest& at, const CmdStartRunespellProcessDesc& wish) {
    Shrine& shrine = at.Owner.Shrine();
    const auto type = static_cast<CharacterEffectType>(wish.BalanceID);
    at.Require(wish.Count > 0, "no glyphs");
    Shrine::NotAllowedToStartRunespellReason reason{};
    if (shrine.IsGlyphAllowed(type, wish.Count, reason)) shrine.Produce(type, wish.Count);
    at.Answer<CmdStartRunespellProcessAnswerDesc>([&](auto& answer) { answer.DisallowReason = reason; });
}

// ---- Chests, premium time, and silver for gold

void OpenChest(const VillageRequest& at, const CmdCollectVidezevudOfferingsDesc& wish) {
    Videzevud& offerings = at.Owner.Videzevud();
    const auto* found =
        offerings.AllChests().Find([&](const auto& known) { return known.Level == wish.ChestLevel && CanOpen(known); });
    at.Require(found, "the chest can't be opened");
    const VidezevudChest chest = *found;
    at.Village.RemoveBonuses(HostVillage::NameOf(chest));
    offerings.OpenChest(chest.Level);
    offerings.CollectChestContent(chest);
    at.Answer<CmdCollectVidezevudOfferingsAnswerDesc>([&](auto& answer) { answer.CollectedChest = chest; });
}
/// Only the server may send this message, though clients are able to.
void RejectChestAnswer(const VillageRequest& at, const CmdCollectVidezevudOfferingsAnswerDesc&) {
    at.Require(false, "hosts say what chests hold");
}

void BuyPremiumTime(const VillageRequest& at, const CmdPurchasePremiumTimeDesc& wish) {
    const PremiumAccountPurchaseDesc& offer = VillageController::GetPremiumDescById(wish.PurchaseDescID);
    at.Require(at.Owner.Videzevud().CanBuyPremiumTime(offer), "not enough gold");
    at.Owner.Videzevud().PurchasePremiumAccountTime(offer, true);
}

void ConvertGold(const VillageRequest& at, CmdConvertResourceDesc& wish) {
    ResourceConverter& converter = *at.Owner.ResourceConverter;
    at.Require(converter.CanConvert(wish.ResourceConversionPair, wish.TargetResourceAmount), "not enough gold");
    converter.ConvertResource(wish.ResourceConversionPair, wish.SourceID.value_or(""), wish.TargetResourceAmount);
    at.Answer<CmdConvertResourceDesc>([&](auto& answer) {
        answer.ResourceConversionPair = wish.ResourceConversionPair;
        answer.TargetResourceAmount = wish.TargetResourceAmount;
        answer.SourceID = wish.SourceID;
    });
}
void ConvertOfferedGold(const VillageRequest& at, const CmdDiscreteConvertResourceDesc& wish) {
    ResourceConverter& converter = *at.Owner.ResourceConverter;
    at.Require(converter.CanBuyOffer(wish.ResourceConversionPair, wish.TargetResourceAmount), "not enough gold");
    const auto offer =
        BalanceManager::Instance().GetDiscreteConversionDesc(wish.ResourceConversionPair, wish.TargetResourceAmount);
    converter.ConvertResource(wish.ResourceConversionPair, "GoldSilverDirectConvertion", wish.TargetResourceAmount,
                              offer->Source);
    at.Answer<CmdDiscreteConvertResourceAnswerDesc>([&](auto& answer) {
        answer.ResourceConversionPair = wish.ResourceConversionPair;
        answer.SourceResourceAmount = offer->Source;
    });
}

constexpr VillageRequestHandler AllBuildingRequests[] = {
    HandlerFor<StartUpgrade>,
    HandlerFor<FinishUpgrade>,
    HandlerFor<CancelUpgrade>,
    HandlerFor<BuySmith>,
    HandlerFor<Forge>,
    HandlerFor<Reforge>,
    HandlerFor<FinishItem>,
    HandlerFor<FinishItemInTutorial>,
    HandlerFor<CancelForging>,
    HandlerFor<MakeGlyph>,
    HandlerFor<OpenChest>,
    HandlerFor<RejectChestAnswer>,
    HandlerFor<BuyPremiumTime>,
    HandlerFor<ConvertGold>,
    HandlerFor<ConvertOfferedGold>,
};

}

std::span<const VillageRequestHandler> BuildingRequests() { return AllBuildingRequests; }

}
