/*
 * Carries out what players ask of their buildings: upgrades, forging, glyphs, chests, premium time
 * and the exchange of gold for silver. A handler gets the request, checks it against the server's
 * copy of the village in context.Owner, changes that copy and, where the client needs the outcome,
 * sends an answer. The code after a Require relies on its condition, so checks must stay ahead of
 * the changes they guard. An upgrade or a forging process may end while a request about it is on
 * its way; such requests get an answer that says so, or are ignored, instead of being treated as
 * errors. A handler takes effect through its entry in AllBuildingRequests.
 */
#include "base/Rounding.h"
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

VillageBuilding& BuildingOf(const VillageRequest& context, VillageBuildingType type) {
    return context.Owner.VillageBuildingsController->GetBuilding(type);
}

/// Calls `change`, and returns by how much it increases a resource.
template <class F> int32_t MeasureGain(const VillageRequest& context, ResourceType type, F change) {
    // Measures the change instead of predicting it, so the number sent to the client is what
    // really happened to the village. If `change` spends the resource, the result is negative: 500
    // before and 470 after give -30. Callers that report a cost therefore negate it.
    const int32_t previousCount = context.Owner.GetResourceCount(type);
    change();
    return context.Owner.GetResourceCount(type) - previousCount;
}

// ---- Upgrades

/// Takes over the start time from the player's own copy of the building, so that both finish at the same time.
void StartUpgrade(const VillageRequest& context, const CmdUpgradeBuildingDesc& request) {
    VillageBuilding& building = BuildingOf(context, request.BuildingType);
    // Must be checked before StartUpgrade changes anything. The name of the obstacle becomes the
    // error text.
    const auto obstacle = building.FindUpgradeObstacle();
    context.Require(obstacle == VillageBuilding::UpgradeObstacle::None, base::EnumText(obstacle));
    building.StartUpgrade();
    const base::DateTime now = GameTime();
    // The client's time counts only if it isn't in the future and is at most MaxMessageDelay old.
    // Otherwise the process stays as StartUpgrade has made it. Without the lower limit, a request
    // with an old time could finish an upgrade at once; a time in the future would make it finish
    // late.
    if (request.Time <= now && request.Time + MaxMessageDelay >= now) building.UpgradeProcess()->Start(request.Time);
}

void FinishUpgrade(const VillageRequest& context, const CmdInstantFinishUpgradeDesc& request) {
    const base::Ref<UpgradeProcess> upgrade = BuildingOf(context, request.BuildingType).UpgradeProcess();
    // Gold is only needed while there is something to finish. If the upgrade is already over, the
    // player gets an answer with a cost of 0 instead of an error.
    if (upgrade) context.Require(upgrade->CanBeFinishedInstantly(), "not enough gold");
    // Paying lowers the gold, so the gain is negative and the sign is turned: a gain of -30 is
    // reported as a cost of 30.
    const int32_t cost =
        upgrade ? -MeasureGain(context, ResourceType::Premium, [&] { upgrade->FinishInstantly(/*changeMoney*/ true); })
                : 0;
    context.Answer<CmdInstantFinishUpgradeAnswerDesc>([&](auto& answer) {
        answer.FinishedInstantly = bool(upgrade); // otherwise it has finished by itself
        answer.ResourceType = ResourceType::Premium;
        answer.ResourceCount = cost;
    });
}

void CancelUpgrade(const VillageRequest& context, const CmdCancelUpgradeDesc& request) {
    VillageBuilding& building = BuildingOf(context, request.BuildingType);
    const bool isRunning = building.IsUpgrading(); // otherwise it has just finished
    // The type has to be read before the upgrade is cancelled, because the running process
    // supplies it. Silver merely fills the field of the answer when nothing is refunded.
    const ResourceType type = isRunning ? building.UpgradeProcess()->CostResourceType() : ResourceType::Silver;
    // CancelUpgrade itself returns the resources; this only measures how many arrived, to tell the
    // client.
    const int32_t refund =
        isRunning ? MeasureGain(context, type, [&] { building.CancelUpgrade(/*changeResources*/ true); }) : 0;
    context.Answer<CmdCancelUpgradeAnswerDesc>([&](auto& answer) {
        answer.CanceledSuccessfully = isRunning;
        answer.ReturnedResourceType = type;
        answer.ReturnedResourceCount = refund;
    });
}

// ---- The smithy

void BuySmith(const VillageRequest& context, const CmdBuySmithDesc&) {
    Smithy::NotAllowedToBuySmithReason reason{};
    context.Require(context.Owner.Smithy().IsBuySmithAllowed(reason));
    context.Owner.Smithy().BuySmith();
}

/// Currently, no card makes forging cheaper.
void RequireForging(const VillageRequest& context, const RecipeDesc& recipe, const BXList<int32_t>& cards,
                    const EquipmentItemDesc* old = nullptr) {
    context.Require(cards.empty(), "no card can be used for forging");
    Smithy::NotAllowedToStartForgeReason reason{};
    // `old` is the item to reforge, or null for a new one. The discount has to be the same as in
    // Forge and Reforge, or the check would concern another price than the one paid.
    const bool isAllowed =
        context.Owner.Smithy().IsProductionAllowed(recipe, recipe.MainMaterialQuality(), reason, /*discount*/ 0, old);
    context.Require(isAllowed, base::EnumText(reason));
}

void Forge(const VillageRequest& context, const CmdStartSmithingProcessDesc& request) {
    const RecipeDesc recipe = RecipeWithMaterial(request.BalanceID, request.MainMaterialQuality);
    RequireForging(context, recipe, request.CardList);
    // A single reading of the clock serves both the process and the answer, so that the client's
    // copy of the process starts at the same moment as the server's.
    const base::DateTime now = GameTime();
    context.Owner.Smithy().StartProductionProcess(recipe, now, /*discount*/ 0);
    context.Answer<CmdStartSmithingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = now; });
}

void Reforge(const VillageRequest& context, const CmdStartReforgingProcessDesc& request) {
    const base::Ref<EquipmentItemDesc> item = context.Owner.InventoryEquip->GetItem(request.ItemID);
    // The request names only the item and the material. The recipe follows from the item in the
    // player's inventory, so it can't be one for a different item.
    const RecipeDesc recipe = RecipeWithMaterial(item->BalanceID, request.MainMaterialQuality);
    RequireForging(context, recipe, request.CardList, item.Get());
    const base::DateTime now = GameTime();
    context.Owner.Smithy().StartReforgingProcess(recipe, *item, now, /*discount*/ 0);
    context.Answer<CmdStartReforgingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = now; });
}

/// Only the smithy's production takes time, so no other production can be finished early.
void FinishForging(const VillageRequest& context, VillageBuildingType building, int32_t processIndex, bool isPaid) {
    context.Require(building == VillageBuildingType::Smithy, "only the smithy has production processes");
    auto process = context.Owner.Smithy().TryGetProcessByIndex(processIndex);
    // From here on, a null process means that there is nothing left to speed up. Neither gold nor
    // a gift is required then, the cost is 0, and the Tick below still tries to deliver the
    // finished item.
    if (process && !process->IsRunning()) process = nullptr; // it is finished, and only waits for space
    if (process && isPaid) context.Require(process->CanBeFinishedInstantly(), "not enough gold");
    // Claimed only while the process is running, so a request that comes too late doesn't claim a
    // gift.
    if (process && !isPaid) context.Require(context.Village.ClaimLessonGift(), "no tutorial step pays for this");
    const int32_t cost =
        process ? -MeasureGain(context, ResourceType::Premium, [&] { process->FinishInstantly(isPaid); }) : 0;
    context.Owner.Smithy().Tick(); // adds the item immediately
    if (isPaid)
        context.Answer<CmdFinishProductionProcessInstantlyAnswerDesc>([&](auto& answer) {
            // Only the paid request has an answer. FinishedInstantly is false if the process was
            // over before the request arrived, and the cost is 0 in that case.
            answer.BuildingType = building;
            answer.FinishedInstantly = bool(process);
            answer.ResourceType = ResourceType::Premium;
            answer.ResourceCount = cost;
        });
}
void FinishItem(const VillageRequest& context, const CmdFinishProductionProcessInstantlyDesc& request) {
    FinishForging(context, request.BuildingType, request.ProcessIndex, /*isPaid*/ true);
}
/// Free as part of a tutorial lesson.
void FinishItemInTutorial(const VillageRequest& context,
                          const CmdFinishProductionProcessInstantlyTutorialDesc& request) {
    FinishForging(context, request.BuildingType, request.ProcessIndex, /*isPaid*/ false);
}

/// Returns what the player gets back when forging is cancelled: a share of the price that they have paid, or the scrap
/// of a new item that is finished and only waits for space. `vipPoints` are those at the time of payment, since titles
/// lower the price.
Scrap GetRefund(const SmithingProcess& process, int32_t vipPoints) {
    const auto& balance = BalanceManager::Instance();
    const MaterialQuality quality = process.Recipe.MainMaterialQuality();
    // Applies to new items only. A reforging process gets the share of its price below, even when
    // it is finished.
    if (!process.IsRunning() && !process.Reforging()) return Scrap::Of(*balance.AllRecipes[process.Recipe.ID], quality);
    const int32_t percent = balance.GeneralSettings->ForgeCancelReturningResourcesPercent;
    // Calculates the materials again from the recipe, the discount and the reforged item, with the
    // titles of the time of payment. With the player's present points, somebody who gained a title
    // since then would get back too little.
    BXList<MaterialDesc> materials = Smithy::RequiredMaterials(
        vipPoints, RecipeWithMaterial(process.Recipe.ID, quality), process.Discount, process.ReforgedItem());
    // Divides in floating point, so that Rounded sees the fraction: 7 pieces at 25 percent are
    // 1.75, where an integer division would already have cut them to 1.
    for (MaterialDesc& material : materials) material.Count = base::Rounded(material.Count * percent / 100.0);
    return {std::move(materials), balance.GetPercentageCount(process.Cost(), percent)};
}

void CancelForging(const VillageRequest& context, const CmdCancelProductionProcessDesc& request) {
    Smithy& smithy = context.Owner.Smithy();
    context.Require(request.BuildingType == smithy.BuildingType(), "only the smithy has production processes");
    const auto process = smithy.TryGetProcessByIndex(request.ProcessIndex);
    if (!process) return context.Answer<CmdSmithingProcessCancelledDesc>([](auto&) {}); // it has just finished
    // ForgingTitles holds the points by process index. If there is no entry for this process, the
    // player's present points are used.
    const int32_t* const points = context.Village.ServerData.ForgingTitles.Find(request.ProcessIndex);
    // Has to be calculated before the process is cancelled, while its recipe, cost and state are
    // still those of the smithy's process.
    const Scrap refund = GetRefund(*process, points ? *points : context.Owner.VIPPoints());
    smithy.CancelProductionProcess(request.ProcessIndex);
    context.Owner.ChangeResourceCount(ResourceType::Silver, refund.Silver, ResourceChangeReason::SmithyProcessCancel);
    context.Owner.InventoryJunk->AddMaterials(refund.Materials);
    context.Answer<CmdSmithingProcessCancelledDesc>([&](auto& answer) {
        // Reports the same refund that was just added, so the client's copy of the village
        // receives equal amounts.
        answer.CanceledSuccessfully = true;
        answer.ReturnedResourceCount = refund.Silver;
        answer.ReturnedMaterials = refund.Materials;
    });
}

// ---- The shrine

void MakeGlyph(const VillageRequest& context, const CmdStartRunespellProcessDesc& request) {
    Shrine& shrine = context.Owner.Shrine();
    // For glyphs, the balance ID in the request is the number of the effect type.
    const auto type = static_cast<CharacterEffectType>(request.BalanceID);
    context.Require(request.Count > 0, "the number of glyphs must be positive");
    Shrine::NotAllowedToStartRunespellReason reason{};
    // A glyph that isn't allowed is no error here: nothing is produced, and the answer, which is
    // sent in both cases, tells the client the reason.
    if (shrine.IsGlyphAllowed(type, request.Count, reason)) shrine.Produce(type, request.Count);
    context.Answer<CmdStartRunespellProcessAnswerDesc>([&](auto& answer) { answer.DisallowReason = reason; });
}

// ---- Chests, premium time, and silver for gold

void OpenChest(const VillageRequest& context, const CmdCollectVidezevudOfferingsDesc& request) {
    Videzevud& offerings = context.Owner.Videzevud();
    // The level alone isn't enough, since a chest of that level may not be ready to open; such
    // chests are passed over.
    const auto* found = offerings.AllChests().Find(
        [&](const auto& candidate) { return candidate.Level == request.ChestLevel && CanOpen(candidate); });
    context.Require(found, "the chest can't be opened");
    // Copied before the chest is opened, so that the collected content and the answer both
    // describe the chest as it was found.
    const VidezevudChest chest = *found;
    // If the chest expired while the request was on its way, bonuses have replaced it.
    context.Village.RemoveBonuses(HostVillage::NameOf(chest));
    // The bonuses have to be removed before this point, or the player would have both them and the
    // content of the chest.
    offerings.OpenChest(chest.Level);
    offerings.CollectChestContent(chest);
    context.Answer<CmdCollectVidezevudOfferingsAnswerDesc>([&](auto& answer) { answer.CollectedChest = chest; });
}
/// Clients are able to send this message, but only the server may.
void RejectChestAnswer(const VillageRequest& context, const CmdCollectVidezevudOfferingsAnswerDesc&) {
    // The condition is constant, so the message is refused and changes nothing.
    context.Require(/*isAllowed*/ false, "only the host may send this message");
}

void BuyPremiumTime(const VillageRequest& context, const CmdPurchasePremiumTimeDesc& request) {
    // The request only names an offer. What it costs and how long it lasts come from the server's
    // own data.
    const PremiumAccountPurchaseDesc& offer = VillageController::GetPremiumDescById(request.PurchaseDescID);
    context.Require(context.Owner.Videzevud().CanBuyPremiumTime(offer), "not enough gold");
    context.Owner.Videzevud().PurchasePremiumAccountTime(offer, /*changeMoney*/ true);
}

void ConvertGold(const VillageRequest& context, const CmdConvertResourceDesc& request) {
    ResourceConverter& converter = *context.Owner.ResourceConverter;
    context.Require(converter.CanConvert(request.ResourceConversionPair, request.TargetResourceAmount),
                    "not enough gold");
    // SourceID is optional, but the converter needs a text. The answer returns the field as it
    // came, set or not.
    converter.ConvertResource(request.ResourceConversionPair, request.SourceID.value_or(""),
                              request.TargetResourceAmount);
    // The answer has the same class as the request.
    context.Answer<CmdConvertResourceDesc>([&](auto& answer) {
        answer.ResourceConversionPair = request.ResourceConversionPair;
        answer.TargetResourceAmount = request.TargetResourceAmount;
        answer.SourceID = request.SourceID;
    });
}
void ConvertOfferedGold(const VillageRequest& context, const CmdDiscreteConvertResourceDesc& request) {
    ResourceConverter& converter = *context.Owner.ResourceConverter;
    context.Require(converter.CanBuyOffer(request.ResourceConversionPair, request.TargetResourceAmount),
                    "not enough gold");
    // An offer is identified by its pair of resources and the amount to receive; its price is in
    // `Source`. CanBuyOffer has to come first, as the offer is used below without another check.
    const auto offer = BalanceManager::Instance().GetDiscreteConversionDesc(request.ResourceConversionPair,
                                                                            request.TargetResourceAmount);
    // Unlike ConvertGold, this passes the offer's own price along, and the same figure goes into
    // the answer. The source ID is fixed, because this request isn't asked for one.
    converter.ConvertResource(request.ResourceConversionPair, "GoldSilverDirectConvertion",
                              request.TargetResourceAmount, offer->Source);
    context.Answer<CmdDiscreteConvertResourceAnswerDesc>([&](auto& answer) {
        answer.ResourceConversionPair = request.ResourceConversionPair;
        answer.SourceResourceAmount = offer->Source;
    });
}

// A new handler must be added here: the functions above are local to this file, so this table is
// the only way to reach them from outside.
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

// The span refers to a constant array that exists as long as the program, so callers may keep it.
std::span<const VillageRequestHandler> BuildingRequests() { return AllBuildingRequests; }

}
