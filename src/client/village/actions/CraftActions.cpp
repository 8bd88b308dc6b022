/*
 * Runs the player's orders for the smithy, the shrine and the destruction of items and glyphs, and
 * books the answers in the local village. Forging, runespells and enchantments change the village
 * only after the answer, whereas finishing, cancelling, destroying and setting a glyph change it
 * first. Prices, refunds and returned materials then follow with the host's answer. CancelledWork
 * in the session links a cancellation to a finished item that may arrive in spite of it.
 */
#include "client/village/actions/CraftActions.h"

#include "app/texts/TextProvider.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "services/analytics/IAnalytics.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/cards/CardsHelper.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/DeepCopy.h"
#include "village/trade/AdsController.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using BX::Network::CmdHandler;
using ZR_Client::UI::UIManager;

// ---- Smiths

void SmithyBuySmith() {
    Smithy& smithy = Village().Smithy();
    // Filled by the check but not used, so a refusal has no visible effect here.
    Smithy::NotAllowedToBuySmithReason reason{};
    if (!smithy.IsBuySmithAllowed(reason)) return;
    LogEvent(ZRFirebaseEvents::SmithyTableBought);
    smithy.BuySmith();
    VillageSession().SendAction<CmdBuySmithDesc>();
}

// A null card gives an empty list, a card with ID 7 a list with just 7. The list holds copies of
// the ID, so it stays valid without the card.
static BXList<int32_t> ToCardIds(const InventoryCardBase* card) { return card ? BXList{card->ID} : BXList<int32_t>(); }
static void RemoveCards(const BXList<int32_t>& cards) {
    for (const int32_t id : cards) PlayerCardList().RemovePlayerCard(id);
}

// Shared by forging and reforging; the reforged item is null for a new one. The quality comes from
// the recipe, so a caller must put the wanted quality into the recipe first.
static bool CanForge(const RecipeDesc& recipe, const InventoryCardBase* card,
                     const EquipmentItemDesc* reforgedItem = nullptr) {
    Smithy::NotAllowedToStartForgeReason reason{};
    return Village().Smithy().IsProductionAllowed(recipe, recipe.MainMaterialQuality(), reason,
                                                  CardsHelper::GetForgingDiscount(card), reforgedItem);
}

Task<> SmithyStartProductionProcess(const RecipeDesc& recipe, const InventoryCardBase* card, Token token) {
    // An empty task means that the smithy has refused: nothing was sent and input isn't blocked.
    if (!CanForge(recipe, card)) return {};
    auto request = CmdDesc::Get<CmdStartSmithingProcessDesc>();
    request->BalanceID = recipe.ID;
    request->MainMaterialQuality = recipe.MainMaterialQuality();
    request->CardList = ToCardIds(card);
    // The callback runs later and must own its data. Capturing with = copies the recipe itself,
    // although it is a reference here, and the card is reduced to its discount and ID, so its
    // pointer isn't needed any more.
    return VillageSession().RequestAndWait(
        WaitMode::Locked, std::move(request), std::move(token),
        [=, discount = CardsHelper::GetForgingDiscount(card), used = ToCardIds(card)](const auto& answer) {
            // Takes the host's start time, so the delay of the answer doesn't shift the local
            // process.
            Village().Smithy().StartProductionProcess(recipe, answer.StartTime, discount);
            // The card is used up only now; without an answer the player keeps it.
            RemoveCards(used);
        });
}

Task<> SmithyStartReforgingProcess(const EquipmentItemDesc& item, MaterialQuality mainMaterialQuality,
                                   CharacterEffectType glyph, const InventoryCardBase* card, Token token) {
    // Combines the item's recipe with the chosen quality, because CanForge reads the quality from
    // the recipe.
    const RecipeDesc recipe = RecipeWithMaterial(item.BalanceID, mainMaterialQuality);
    if (!CanForge(recipe, card, &item)) return {};
    auto request = CmdDesc::Get<CmdStartReforgingProcessDesc>();
    // DBID names this one item, whereas BalanceID above selects its recipe.
    request->ItemID = item.DBID;
    request->MainMaterialQuality = mainMaterialQuality;
    // The glyph goes only to the host; the local process is started without it.
    request->GlyphBalanceID = glyph;
    request->CardList = ToCardIds(card);
    return VillageSession().RequestAndWait(WaitMode::Locked, std::move(request), std::move(token),
                                           [=, item = DeepCopy(item), discount = CardsHelper::GetForgingDiscount(card),
                                            used = ToCardIds(card)](const auto& answer) {
                                               // Gets the copy made when the request was sent, as
                                               // the caller's item may have changed or gone by now.
                                               Village().Smithy().StartReforgingProcess(recipe, item, answer.StartTime,
                                                                                        discount);
                                               RemoveCards(used);
                                           });
}

// ---- The smiths' work

void FinishProductionProcessInstantly(int32_t processIndex) {
    // The Ref keeps the process alive during this function, even if finishing makes the smithy
    // drop it.
    const base::Ref work(Village().Smithy().TryGetProcessByIndex(processIndex));
    if (!work || !work->IsRunning() || !work->CanBeFinishedInstantly()) return;
    work->FinishInstantly(/*changeMoney*/ false); // the host's answer contains the price
    VillageSession().SendActionAndWait<CmdFinishProductionProcessInstantlyDesc>(WaitMode::Default, [&](auto& message) {
        message.BuildingType = VillageBuildingType::Smithy;
        message.ProcessIndex = processIndex;
    });
}
struct CmdFinishProductionProcessInstantlyAnswer : CmdHandler<CmdFinishProductionProcessInstantlyAnswerDesc> {
    void Execute() override {
        // Released before the result is checked, or a refusal would leave input blocked.
        UIManager::UnblockUI();
        if (!Desc->FinishedInstantly) return;
        // The price is negated to be taken away. The answer may concern the smithy or the shrine,
        // and its building type decides the reason that is booked.
        Village().ChangeResourceCountClient(Desc->ResourceType, -Desc->ResourceCount,
                                            Desc->BuildingType == VillageBuildingType::Smithy
                                                ? ResourceChangeReason::SmithyProcessFinish
                                                : ResourceChangeReason::ShrineProcessFinish);
        LogEvent(ZRFirebaseEvents::InstantProcessFinish, {{"building", base::EnumText(Desc->BuildingType)}});
    }
};

/// Shows a message with the returned resources.
static void ShowReturned(UIMessageBoardType board, MessageBoardArgs arguments) {
    UIMessageBoard::Instance().ShowMessage(board, {.Args = std::move(arguments)});
}

void CancelProductionProcess(int32_t processIndex) {
    Smithy& smithy = Village().Smithy();
    const auto process = smithy.TryGetProcessByIndex(processIndex);
    if (!process) return;
    // Stored before the process is cancelled, because the host may already have completed it. The
    // handler for items from the smithy then needs the index and the old process to recognise the
    // late item.
    VillageSession().CancelledWork = {processIndex, process};
    smithy.CancelProductionProcess(processIndex);
    VillageSession().SendActionAndWait<CmdCancelProductionProcessDesc>(WaitMode::Locked, [&](auto& message) {
        message.BuildingType = VillageBuildingType::Smithy;
        message.ProcessIndex = processIndex;
    });
}
struct CmdSmithingProcessCancelledAnswer : CmdHandler<CmdSmithingProcessCancelledDesc> {
    void Execute() override {
        UIManager::UnblockUI(/*unlock*/ true);
        // Cleared whatever the result, or a later item from the same smith would be taken for the
        // cancelled one. An item that the host had already completed is therefore recognised only
        // if it arrives before this answer.
        VillageSession().CancelledWork = {};
        if (!Desc->CanceledSuccessfully) return; // the item has been completed
        const auto& materials = Desc->ReturnedMaterials;
        Village().ChangeResourceCountClient(Desc->ReturnedResourceType, Desc->ReturnedResourceCount,
                                            ResourceChangeReason::SmithyProcessCancel);
        Village().InventoryJunk->AddMaterials(materials);
        // No message appears if nothing came back. Either some materials or a resource count of at
        // least 1 is enough to show it.
        if (!materials.empty() || Desc->ReturnedResourceCount >= 1)
            ShowReturned(
                UIMessageBoardType::ResourcesReceivedAfterSmithingCancelled,
                {CraftingResourceType::Material, materials, Desc->ReturnedResourceType, Desc->ReturnedResourceCount});
    }
};

void SpeedUpForging(int32_t processIndex) {
    AdsController& adverts = *VillageSession().AdsController;
    const auto process = Village().Smithy().TryGetProcessByIndex(processIndex);
    // The null test must come first, because the next one reads the process. An order that fails
    // here sends nothing and uses up no advert.
    if (!process || !process->IsRunning() || adverts.ValidateSpeedUp() != AdsController::SpeedUpError::None) return;
    VillageSession().SendAction<CmdSpeedUpCraftForAdDesc>([&](auto& message) {
        message.BuildingType = VillageBuildingType::Smithy;
        message.ProcessId = processIndex;
    });
    adverts.ApplyProcessSpeedUp(VillageBuildingType::Smithy, processIndex);
    VillageSession().AdvertisementViewed(0); // counts for tasks; all adverts have type 0
}

/// Received when a smith has finished an item.
struct CmdPlayerEquipmentItemCreatedInSmithy : CmdHandler<CmdPlayerEquipmentItemCreatedInSmithyDesc> {
    void Execute() override {
        Smithy& smithy = Village().Smithy();
        InventoryEquip& items = *Village().InventoryEquip;
        // Refers to the session's entry without clearing it; that is left to the answer to the
        // cancellation.
        const auto& [processIndex, cancelled] = VillageSession().CancelledWork;
        // If the work of smith 2 was cancelled, an item from process 2 matches and one from
        // process 1 doesn't. An empty entry has no process and so never matches, whatever its
        // index.
        const bool isCancelled = cancelled && processIndex == Desc->ProcessID; // too late: the host had completed it
        // The cancellation has returned the old item, which the new one replaces.
        if (isCancelled && cancelled->Reforging()) items.DestroyItem(cancelled->ReforgedItem()->DBID);
        // After a cancellation there may be no process left at this index, and then there is
        // nothing to finish.
        if (smithy.TryGetProcessByIndex(Desc->ProcessID)) smithy.SyncFinishProductionProcess(Desc->ProcessID);
        items.AddUnequippedItemToInventory(*Desc->Item, !isCancelled); // a cancelled process has no reserved space
    }
};
/// Received when a card has given the player an item.
struct CmdPlayerEquipmentItemCreated : CmdHandler<CmdPlayerEquipmentItemCreatedDesc> {
    void Execute() override {
        // Here the host says whether space was reserved for the item, while the smithy's handler
        // works it out from the cancellation.
        Village().InventoryEquip->AddUnequippedItemToInventory(*Desc->Item, Desc->NeedUnreserve);
    }
};

// ---- Destroying items and glyphs

void DestroyItem(int32_t dbid) {
    InventoryEquip& items = *Village().InventoryEquip;
    if (!items.CanDestroyItem(dbid)) return;
    // The item goes at once, but what the player gets for it is known only from the answer. Input
    // stays locked until then.
    items.DestroyItem(dbid);
    VillageSession().SendActionAndWait<CmdDestroyEquipmentItemDesc>(WaitMode::Locked,
                                                                    [&](auto& message) { message.ItemDBID = dbid; });
}
struct CmdDestroyEquipmentItemAnswer : CmdHandler<CmdDestroyEquipmentItemAnswerDesc> {
    void Execute() override {
        UIManager::UnblockUI(/*unlock*/ true);
        LogEvent(ZRFirebaseEvents::EquipmentItemDestroyed, {{"item_balance_id", Desc->ItemBalanceID}});
        Village().InventoryJunk->AddMaterials(Desc->ReturnedMaterials);
        Village().ChangeResourceCountClient(Desc->ReturnedResoucesType, Desc->ReturnedResourceCount,
                                            ResourceChangeReason::DestroyEquipment);
        // The item has already left the inventory, so its name is made from the balance ID and the
        // uniqueness in the answer.
        ShowReturned(UIMessageBoardType::MaterialsReceivedAfterItemDestroy,
                     {CraftingResourceType::Material, Desc->ReturnedMaterials, Desc->ReturnedResoucesType,
                      Desc->ReturnedResourceCount,
                      TextProvider::GetEquipmentItem(Desc->ItemBalanceID, Desc->IsUnique)});
    }
};

void DestroyGlyph(const VillageGlyph& glyph) {
    const CharacterEffectType type = glyph.BalanceID(); // the glyph may be deleted below
    if (!Village().InventoryJunk->HasAtLeastOneGlyph(type)) return;
    // Removes one glyph, however many of the type there are. The runes are added when the host
    // answers.
    Village().InventoryJunk->RemoveGlyphs(type, 1);
    VillageSession().SendAction<CmdDestroyGlyphDesc>([&](auto& message) { message.GlyphBalanceID = type; });
}
struct CmdDestroyGlyphAnswer : CmdHandler<CmdDestroyGlyphAnswerDesc> {
    void Execute() override {
        Village().InventoryJunk->AddRunes(Desc->ReturnedRunes);
        // A glyph returns only runes, so the resource is given as 0 silver.
        ShowReturned(UIMessageBoardType::RunesReceivedAfterGlyphDestroy,
                     {CraftingResourceType::Rune, Desc->ReturnedRunes, ResourceType::Silver, 0,
                      TextProvider::Get(ProductType::Glyph, Desc->GlyphID)});
    }
};

// ---- The shrine

Task<NotAllowedToStartRunespellReason> StartRunespellProcess(CharacterEffectType glyph, int32_t count) {
    // Keeps the village for the code after the co_await.
    const base::Ref village(&Village());
    NotAllowedToStartRunespellReason reason{};
    if (count <= 0 || !village->Shrine().IsGlyphAllowed(glyph, count, reason)) co_return reason;
    auto request = CmdDesc::Get<CmdStartRunespellProcessDesc>();
    request->BalanceID = int32_t(glyph);
    request->Count = count;
    const auto answer = co_await VillageSession().RequestAsync(std::move(request));
    // The host has the last word: the local check can pass and the host still refuse. The shrine
    // then makes nothing, and the caller gets the host's reason.
    if (answer->DisallowReason == NotAllowedToStartRunespellReason::Undefined) village->Shrine().Produce(glyph, count);
    co_return answer->DisallowReason;
}

void SetGlyph(int32_t slotID, const base::Ref<VillageGlyph>& glyph) {
    // Only a real glyph is checked. Null passes, clears the slot and is sent as NoEffect.
    if (glyph && !Village().InventoryEquip->CanPutIntoLocket(*glyph)) return;
    Village().InventoryEquip->SetLocketGlyph(slotID, glyph);
    VillageSession().SendAction<CmdSetGlyphDesc>([&](auto& message) {
        message.SlotID = slotID;
        message.GlyphType = glyph ? glyph->BalanceID() : NoEffect;
    });
}

// These requests go to the metagame service, which informs the village host itself.

Task<EnchantResponseStatus> StartEnchantment(int32_t itemID, CharacterEffectType glyph, int32_t slot) {
    const base::Ref village(&Village());
    const auto answer = co_await VillageSession().MetagameRequestController->SpellEquipment(itemID, glyph, slot, {});
    // EnchantInfo is read only with the status Ok. With any other status the shrine stays as it
    // was.
    if (answer.Status == EnchantResponseStatus::Ok)
        village->Shrine().StartItemEnchantment(itemID, glyph, *answer.EnchantInfo);
    co_return answer.Status;
}

Task<GlyphSlotResponse> ApplyEnchantment(int32_t itemID, int32_t option) {
    const base::Ref village(&Village());
    const auto answer = co_await VillageSession().MetagameRequestController->ConfirmSpellEquipment(itemID, option, {});
    if (answer.Status == EnchantResponseStatus::Ok) {
        village->Shrine().ApplyItemEnchantment(itemID, option, answer.SlotAdded);
        // ApplyItemEnchantment isn't given this chance, so it is copied from the answer to the
        // item separately.
        village->InventoryEquip->GetItem(itemID)->EnchantInfo->NextSlotChance = answer.EnchantInfo->NextSlotChance;
    }
    // Returns the whole answer and not just the status, so the caller can also see whether a slot
    // was added.
    co_return answer;
}

// ---- Registration

void Answers::RegisterCrafts() {
    // Must run before the first action that blocks input through SendActionAndWait, because these
    // handlers release it.
    BX::Network::CmdHandlerContainer::RegisterHandlers<
        CmdFinishProductionProcessInstantlyAnswer, CmdSmithingProcessCancelledAnswer,
        CmdPlayerEquipmentItemCreatedInSmithy, CmdPlayerEquipmentItemCreated, CmdDestroyEquipmentItemAnswer,
        CmdDestroyGlyphAnswer>();
}

}
