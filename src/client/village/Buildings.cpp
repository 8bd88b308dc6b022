/*
 * Sends the player's actions with buildings, production and trade to the host, and applies the
 * answers to the local village. Simple actions are sent with Tell or TellAndWait and change
 * nothing here. Where a result is needed, the method awaits RequestAsync or passes it to Apply,
 * and the local building changes only once the host has answered. Buying a smith is the exception,
 * as it is applied locally before the command goes out. Unpacked sacks come back separately,
 * through OnUnpackResourcesAnswer.
 */
#include "app/utils/Assert.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "services/analytics/IAnalytics.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/cards/CardsHelper.h"
#include "village/items/InventoryJunk.h"
#include "village/session/OwnCopy.h"

using namespace ZR_MultiplayerCore;
using BX::Core::Engine::Assert;
using Duskel::Async::Task;
using ZR_Core::Managers::BalanceManager;

// ---- Upgrades

static EventParams ParamsOf(const VillageBuilding& building) {
    // The upgrade events share these parameters, so their reports can be compared by the same
    // keys. The level is the one at the time of logging.
    return {{"building", base::EnumText(building.BuildingType())}, {"level", building.Level()}};
}

void VillageSessionClient::BuildingStartUpgrade(const VillageBuilding& building, base::DateTime startTime) {
    LogEvent(ZRFirebaseEvents::BuildingUpgradeFinish, ParamsOf(building));
    Tell<CmdUpgradeBuildingDesc>([&](auto& message) {
        message.Time = startTime;
        message.BuildingType = building.BuildingType();
    });
}
void VillageSessionClient::FinishUpgradeProcessInstantly(const VillageBuilding& building) {
    LogEvent(ZRFirebaseEvents::BuildingUpgradeInstant, ParamsOf(building));
    TellAndWait<CmdInstantFinishUpgradeDesc>(Waiting::Usual,
                                             [&](auto& message) { message.BuildingType = building.BuildingType(); });
}
void VillageSessionClient::CancelBuildingUpgrade(const VillageBuilding& building) {
    LogEvent(ZRFirebaseEvents::BuildingUpgradeCancel, ParamsOf(building));
    Tell<CmdCancelUpgradeDesc>([&](auto& message) { message.BuildingType = building.BuildingType(); });
}

// ---- Production

void VillageSessionClient::CancelProductionProcess(VillageBuildingType buildingType, int32_t processIndex) {
    TellAndWait<CmdCancelProductionProcessDesc>(Waiting::Locked, [&](auto& message) {
        message.BuildingType = buildingType;
        message.ProcessIndex = processIndex;
    });
}
void VillageSessionClient::FinishProductionProcessInstantly(const VillageBuilding& building, int32_t processIndex) {
    TellAndWait<CmdFinishProductionProcessInstantlyDesc>(Waiting::Usual, [&](auto& message) {
        message.BuildingType = building.BuildingType();
        message.ProcessIndex = processIndex;
    });
}

void VillageSessionClient::SmithyBuySmith(Smithy& smithy) {
    LogEvent(ZRFirebaseEvents::SmithyTableBought);
    // The smith is added without waiting for the host, and this method handles no answer.
    smithy.BuySmith();
    Tell<CmdBuySmithDesc>();
}

// The commands take a list, but at most one card is used here. Null means that no card was chosen
// and gives an empty list.
static BXList<int32_t> ListOf(const InventoryCardBase* card) { return card ? BXList{card->ID} : BXList<int32_t>(); }

Task<> VillageSessionClient::SmithyStartProductionProcess(const RecipeDesc& recipe, const InventoryCardBase* card,
                                                          Token token) {
    auto request = CmdDesc::Get<CmdStartSmithingProcessDesc>();
    request->BalanceID = recipe.ID;
    request->MainMaterialQuality = recipe.MainMaterialQuality();
    request->CardList = ListOf(card);
    // The lambda runs after this method has returned, so it must not use the caller's references.
    // It holds its own copy of the recipe, and the discount and the card's ID are worked out now,
    // since the card may be gone by then.
    return Apply(RequestAsync(std::move(request), std::move(token)), Waiting::Locked,
                 [=, this, discount = CardsHelper::GetForgingDiscount(card), used = ListOf(card)](const auto& answer) {
                     // The start time comes from the host, so that the local process runs by the
                     // same clock as the host's.
                     VillageController->Smithy().StartProductionProcess(recipe, answer.StartTime, discount);
                     // The card is spent only after the host has answered. Without a card the list
                     // is empty and the loop does nothing.
                     for (const int32_t id : used) CardsController().RemovePlayerCard(id);
                 });
}

Task<> VillageSessionClient::SmithyStartReforgingProcess(const EquipmentItemDesc& item,
                                                         MaterialQuality mainMaterialQuality, CharacterEffectType glyph,
                                                         const InventoryCardBase* card, Token token) {
    auto request = CmdDesc::Get<CmdStartReforgingProcessDesc>();
    request->ItemID = item.DBID;
    request->MainMaterialQuality = mainMaterialQuality;
    request->GlyphBalanceID = glyph;
    request->CardList = ListOf(card);
    return Apply(RequestAsync(std::move(request), std::move(token)), Waiting::Locked,
                 [=, this, item = OwnCopy(item), discount = CardsHelper::GetForgingDiscount(card),
                  used = ListOf(card)](const auto& answer) {
                     // Reforging has no recipe of its own and starts from the one that crafts the
                     // item, so the item must have a crafting recipe. The copy is local, and the
                     // first material, the main one, gets the quality that was sent to the host.
                     RecipeDesc recipe = *BalanceManager::Instance().GetCraftingRecipe(item.BalanceID);
                     recipe.Materials[0].Quality = mainMaterialQuality;
                     VillageController->Smithy().StartReforgingProcess(recipe, item, answer.StartTime, discount);
                     for (const int32_t id : used) CardsController().RemovePlayerCard(id);
                 });
}

Task<NotAllowedToStartRunespellReason> VillageSessionClient::StartRunespellProcess(CharacterEffectType glyph,
                                                                                   int32_t count, Token token) {
    auto request = CmdDesc::Get<CmdStartRunespellProcessDesc>();
    request->BalanceID = int32_t(glyph);
    request->Count = count;
    const auto answer = co_await RequestAsync(std::move(request), std::move(token));
    // Undefined means that the host gave no reason to refuse, so production starts locally only
    // then. A refusal isn't an exception: the caller gets the reason as the result and has to
    // check it.
    if (answer->DisallowReason == NotAllowedToStartRunespellReason::Undefined)
        VillageController->Shrine().Produce(glyph, count);
    co_return answer->DisallowReason;
}

Task<> VillageSessionClient::CollectChest(int32_t chestLevel, Token token) {
    auto request = CmdDesc::Get<CmdCollectVidezevudOfferingsDesc>();
    request->ChestLevel = chestLevel;
    const auto answer = co_await RequestAsync(std::move(request), std::move(token));
    Videzevud& offerings = VillageController->Videzevud();
    // The chests are searched after the answer, because they may have changed during the wait.
    // Both the level and the ability to open the chest must match, or OpenChest is skipped.
    const auto isMeant = [=](const auto& chest) { return chest.Level == chestLevel && CanOpen(chest); };
    if (offerings.AllChests().Exists(isMeant)) offerings.OpenChest(chestLevel); // or it has gone with its day
    // The content is added even if the chest is no longer there, because the host has already
    // handed it out.
    offerings.CollectChestContent(answer->CollectedChest);
}
void VillageSessionClient::VidezevudChestsStateChanged() { Show(EventChestsStateChanged); }

// ---- Trade

void VillageSessionClient::BuyResourcesSacks(CraftingResourceType resource, SackStoreType sack) {
    Tell<CmdBuyResourcesDesc>([&](auto& message) {
        message.CraftingResourceType = resource;
        message.Type = sack;
    });
}
// The request names just the kind of resource and the number of sacks. What was inside is known
// only from the host's answer.
void VillageSessionClient::UnpackResourcesSacks(CraftingResourceType resource, int32_t count) {
    Tell<CmdUnpackResourcesDesc>([&](auto& message) {
        message.CraftingResourceType = resource;
        message.Count = count;
    });
}
void VillageSessionClient::OnUnpackResourcesAnswer(const Ref<CmdUnpackResourcesAnswerDesc>& answer) {
    InventoryJunk& junk = *VillageController->InventoryJunk;
    // The resource type tells which list of the answer to read. The inventory is filled before the
    // event is raised, so listeners already find the new items there. A type other than these two
    // is treated as an error, not ignored.
    switch (answer->CraftingResourceType) {
    case CraftingResourceType::Rune: junk.AddRunes(answer->Runes); return Show(EventRunesUnpacked, answer->Runes);
    case CraftingResourceType::Material:
        junk.AddMaterials(answer->Materials);
        Show(EventMaterialsUnpacked, answer->Materials);
        return LogEvent(ZRFirebaseEvents::MaterialsSackUnpacked);
    default: Assert::Throw("Unknown resource type: " + base::EnumText(answer->CraftingResourceType));
    }
}

void VillageSessionClient::BuyDrakkarHead(const DrakkarHeadBalanceDesc& head) {
    // The purchase is logged when it is requested, before the host has answered. Neither this
    // method nor SetupDrakkarHead changes the local village.
    LogEvent(ZRFirebaseEvents::DrakkarHeadBought, {{"head_type", base::EnumText(head.Type)}});
    Tell<CmdBuyDrakkarHeadDesc>([&](auto& message) { message.HeadType = head.Type; });
}
void VillageSessionClient::SetupDrakkarHead(const DrakkarHeadBalanceDesc& head) {
    Tell<CmdSetupDrakkarHeadDesc>([&](auto& message) { message.HeadType = head.Type; });
}
void VillageSessionClient::BuyRing(const VIPRingDesc& ring) {
    Tell<CmdBuyRingDesc>([&](auto& message) { message.RingType = ring.RingType; });
}
void VillageSessionClient::SetupRing(const VIPRingDesc& ring) {
    Tell<CmdSetupRingDesc>([&](auto& message) { message.RingType = ring.RingType; });
}
void VillageSessionClient::PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& purchase) {
    // Only the ID goes out. The other fields of the purchase are not part of the message.
    Tell<CmdPurchasePremiumTimeDesc>([&](auto& message) { message.PurchaseDescID = purchase.ID; });
}

void VillageSessionClient::ConvertResource(ResourceConversionPair pair, int32_t targetResourceAmount,
                                           std::string sourceID, Handler<> callback) {
    // The string is taken by value and captured by reference, so that it can be moved into the
    // message. It must not be read after this call.
    const bool isAnswered = TellAndWait<CmdConvertResourceDesc>(Waiting::Usual, [&](auto& message) {
        message.ResourceConversionPair = pair;
        message.TargetResourceAmount = targetResourceAmount;
        message.SourceID = std::move(sourceID);
    });
    // Without an answer to expect, no handler is added, and the callback isn't called.
    if (!isAnswered) return;
    // The kind of waiting has to be the one passed to TellAndWait above, so that the block being
    // lifted is the one that was set.
    CmdConvertResourceAnswer::EventExecute += [] { UnblockInput(Waiting::Usual); };
    CmdConvertResourceAnswer::EventExecute += callback;
}
