/*
 * Carries the player's deeds with heroes, items, cards, offers, bonuses, tasks and raids to the
 * host, and keeps the client's village in step with them. Some methods change the village
 * themselves and send the message with Tell. Others leave the outcome to the host, and an On...
 * method then brings it into the village. TellAndWait also starts a wait of the given kind, which
 * the handling of the answer has to end with UnblockInput, as OnBuyCharacterAnswer does. Where a
 * method calls VillageSessionBase by name, it wants the change alone, without another message.
 */
#include "app/profile/Profile.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "logging/Logger.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TutorialCommands.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/GameTime.h"
#include "village/tasks/TaskController.h"
#include "village/trade/PersonalOffersController.h"

using namespace ZR_MultiplayerCore;

// ---- Who comes, and who goes

// Locked, since other screens open meanwhile: whoever has one free place must not hire two heroes for it.
void VillageSessionClient::BuyCharacter(const StoreCharacterInfo& info) {
    TellAndWait<CmdBuyCharacterDesc>(Waiting::Locked, [&](auto& message) {
        message.StoreCharacterInfo = info;
        message.Time = GameTime();
    });
    // The price is taken at once, but the hero comes only with OnBuyCharacterAnswer. The amount is
    // a change, not a new total: a price of 500 is passed as -500.
    VillageController->ChangeResourceCountClient(info.ResourceType, -info.Price, ResourceChangeReason::BuyCharacter);
}
// Unlike BuyCharacter, takes no price here; the message carries nothing but the time.
void VillageSessionClient::BuyAllCharactersBundle() {
    TellAndWait<CmdBuyAllCharactersBundleDesc>(Waiting::Locked, [](auto& message) { message.Time = GameTime(); });
}

/// Whoever was hired on trial goes when the same hero comes to stay.
void VillageSessionClient::OnBuyCharacterAnswer(const Ref<CmdBuyCharacterAnswerDesc>& answer) {
    // Ends the wait that BuyCharacter began, and must be of the same kind. It comes first, so
    // input is free again whichever way the rest goes.
    UnblockInput(Waiting::Locked);
    const CharacterViewType type = answer->CharacterInfo.Character.Type;
    // The conversion to a premium type is made only after this check. Other heroes are simply
    // added.
    if (IsPremiumCharacter(type))
        if (const auto trial = VillageController->Arsenal().GetTrialPremiumCharacterTry(ToPremiumCharacterType(type)))
            RemoveCharacterFromClient(trial->DBID);
    AddCharacterClient(answer->CharacterInfo);
}

// For a dismissal that the host has yet to hear of. Where the host needs no
// CmdDeleteCharacterDesc, as when a trial ends by purchase, RemoveCharacterFromClient is called
// directly.
void VillageSessionClient::RemoveCharacter(int32_t dbid) {
    RemoveCharacterFromClient(dbid);
    Tell<CmdDeleteCharacterDesc>([&](auto& message) { message.CharacterDBID = dbid; });
}
void VillageSessionClient::RemoveCharacterFromClient(int32_t dbid) {
    // Raised before the base class removes the hero, so listeners hear of it first.
    EventRemoveCharacter.SafeInvoke(dbid);
    // Without the name of the base class, this would call RemoveCharacter above, which calls this
    // method again, without end.
    VillageSessionBase::RemoveCharacter(dbid);
}
// One message carries both directions, so an exchange of heroes reaches the host as a single step.
void VillageSessionClient::MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    VillageSessionBase::MoveCharacters(toDrakkar, fromDrakkar);
    Tell<CmdMoveCharactersDesc>([&](auto& message) {
        message.CharactersToDrakkar = toDrakkar;
        message.CharactersFromDrakkar = fromDrakkar;
    });
}

// ---- Their dice, levels and names

void VillageSessionClient::ThrowDices(int32_t characterDBID, ThrowMode mode) {
    TellAndWait<CmdThrowDiceDesc>(Waiting::Usual, [&](auto& message) {
        message.CharacterDBID = characterDBID;
        message.Mode = mode;
    });
}
// The level rises at once, without a wait; the message names the hero but not the level he
// reaches.
void VillageSessionClient::IncreaseCharacterLevel(int32_t characterDBID) {
    VillageController->Arsenal().IncreaseLevel(characterDBID);
    Tell<CmdIncreaseLevelDesc>([&](auto& message) { message.CharacterDBID = characterDBID; });
}
void VillageSessionClient::ResetCharacterProgress(int32_t characterDBID) {
    VillageController->Arsenal().ResetProgress(characterDBID);
    Tell<CmdWipeCharacterDesc>([&](auto& message) { message.CharacterDBID = characterDBID; });
}

// The hero keeps his old name until OnRenameCharacterAnswer, because the host may refuse the new
// one.
void VillageSessionClient::RenameCharacter(int32_t characterDBID, std::string name) {
    Tell<CmdRenameCharacterDesc>([&](auto& message) {
        message.CharacterDBID = characterDBID;
        message.NewCharacterName = std::move(name);
    });
}
void VillageSessionClient::OnRenameCharacterAnswer(const Ref<CmdRenameCharacterAnswerDesc>& answer) {
    const auto* known = VillageController->Arsenal().Characters().Find(answer->CharacterDBID);
    if (!known) return BX::Core::Logger::LogWarning("The hero has gone who was to get another name.");
    // A reference of its own, because the found pointer leads into the arsenal's collection. The
    // hero stays alive through the event below even if a listener removes him.
    const Ref<CharacterDesc> character = *known;
    if (answer->Error == TextMessage::None) {
        character->UseCustomName = true;
        character->Name = answer->NewCharacterName;
    }
    // Raised on refusal too: the hero then still has his old name, and the listener learns the
    // reason from the error.
    Show(EventCharacterRenamed, *character, answer->NewCharacterName, answer->Error);
}

// ---- Items and glyphs

void VillageSessionClient::EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot) {
    // Read before the inventory changes, so the message doesn't depend on what the reference holds
    // after the item has been put on.
    const int32_t itemID = item.DBID;
    VillageController->InventoryEquip->EquipItem(character, item, slot, true);
    Tell<CmdEquipItemDesc>([&](auto& message) {
        message.CharacterDBID = character.DBID;
        message.ItemDBID = itemID;
        message.Slot = slot;
    });
}
// The message names heroes and slots but no items, so each slot has to stay with its own hero:
// firstSlot belongs to first, secondSlot to second.
void VillageSessionClient::SwapItems(CharacterDesc& first, CharacterDesc& second, CharacterSlotType firstSlot,
                                     CharacterSlotType secondSlot) {
    VillageController->InventoryEquip->SwapItems(first, second, firstSlot, secondSlot, true);
    Tell<CmdSwapItemsDesc>([&](auto& message) {
        message.CharacterDBID = first.DBID;
        message.SecondCharacterDBID = second.DBID;
        message.FirstSlot = firstSlot;
        message.SecondSlot = secondSlot;
    });
}
// The item leaves the client's village before the message goes, and input stays locked afterwards.
void VillageSessionClient::DestroyItem(int32_t dbid) {
    VillageSessionBase::DestroyItem(dbid);
    TellAndWait<CmdDestroyEquipmentItemDesc>(Waiting::Locked, [&](auto& message) { message.ItemDBID = dbid; });
}
void VillageSessionClient::DestroyGlyph(const VillageGlyph& glyph) {
    const CharacterEffectType type = glyph.BalanceID(); // the last one of them goes for good
    VillageSessionBase::DestroyGlyph(glyph);
    Tell<CmdDestroyGlyphDesc>([&](auto& message) { message.GlyphBalanceID = type; });
}
// Only tells the host. A null glyph empties the slot and is sent as CharacterEffectType::None.
void VillageSessionClient::SetGlyph(int32_t slotID, const VillageGlyph* glyph) {
    Tell<CmdSetGlyphDesc>([&](auto& message) {
        message.SlotID = slotID;
        message.GlyphType = glyph ? glyph->BalanceID() : CharacterEffectType::None;
    });
}

// The host decides through NeedUnreserve whether the item takes up a place that was reserved for
// it.
void VillageSessionClient::OnPlayerEquipmentItemCreated(const Ref<CmdPlayerEquipmentItemCreatedDesc>& created) {
    VillageController->InventoryEquip->AddUnequippedItemToInventory(*created->Item, created->NeedUnreserve);
}
void VillageSessionClient::OnPlayerEquipmentItemCreatedInSmithy(
    const Ref<CmdPlayerEquipmentItemCreatedInSmithyDesc>& created) {
    Smithy& smithy = VillageController->Smithy();
    // The process may already be gone here, and then there is nothing to finish. The item is added
    // in either case, and always into a reserved place.
    if (smithy.TryGetProcessByIndex(created->ProcessID)) smithy.SyncFinishProductionProcess(created->ProcessID);
    VillageController->InventoryEquip->AddUnequippedItemToInventory(*created->Item, true);
}

// ---- Cards

void VillageSessionClient::BuyCard(int32_t storeCardID, CardCostType costMode) {
    // Marks the card before the message is sent. If Begin returns false, nothing is sent and no
    // wait starts. No price is taken here.
    if (!CardsController().InPurchase.Begin(storeCardID)) return;
    TellAndWait<CmdBuyCardDesc>(Waiting::Usual, [&](auto& message) {
        message.StoreCardID = storeCardID;
        message.CostMode = costMode;
    });
}
void VillageSessionClient::ApplyCard(const CardDesc& card, Ref<CardDataForApply> choice) {
    // Guarded as in BuyCard, but by a separate mark and by the card's own ID instead of its ID in
    // the store.
    if (!CardsController().InUse.Begin(card.Card->ID)) return;
    TellAndWait<CmdApplyCardDesc>(Waiting::Usual, [&](auto& message) {
        message.CardID = card.Card->ID;
        message.SetCardType(card.Type());
        message.DataForApply = std::move(choice);
    });
}
void VillageSessionClient::ViewNewCards() {
    // Keeps the time of the store's next update rather than the present time, so the value tells
    // which assortment the player has seen.
    Profile::Instance().MiscSettings.NewCardsViewedDay = CardsController().NextUpdateCardsStoreTime();
    EventShowCardStore.SafeInvoke();
}
void VillageSessionClient::OnCardStoreUpdate(const Ref<CmdUpdateCardsStoreDesc>& store) {
    EventCardStoreUpdate.SafeInvoke(store);
}

void VillageSessionClient::SendPersonalOfferViewed(PersonalOfferType type) {
    VillageController->PersonalOffersController->SetPersonalOfferViewed(type);
    Tell<CmdViewPersonalOfferDesc>([&](auto& message) { message.Type = type; });
}
// Personal and instant offers share one type but have separate marks and messages, so viewing one
// doesn't count for the other.
void VillageSessionClient::SetInstantOfferViewed(PersonalOfferType type) {
    VillageController->PersonalOffersController->SetInstantOfferViewed(type);
    Tell<CmdViewInstantOfferDesc>([&](auto& message) { message.Type = type; });
}

// ---- Gifts and tasks

void VillageSessionClient::AcceptBonuses() {
    Tell<CmdAcceptBonusesDesc>([&](auto& message) { message.Bonuses = ReceivedBonuses.Keys(); });
    // The base class's AcceptBonus is needed here: the one below would send a message for each
    // bonus and remove entries from ReceivedBonuses during this loop.
    for (const BonusTransmitterDesc& bonus : ReceivedBonuses.Values())
        if (VillageSessionBase::AcceptBonus(bonus.ID))
            VillageCompleteProcessClient->ShowBonusTaken(bonus);
        else
            BX::Core::Logger::LogWarning(base::Format("Bonus ({0}) can't apply: ", bonus.ID));
    ReceivedBonuses.Clear();
}
// Shows nothing itself but returns whether the bonus was applied. The bonus leaves ReceivedBonuses
// even if it wasn't, so it isn't offered again by AcceptBonuses.
bool VillageSessionClient::AcceptBonus(int32_t bonusID) {
    Tell<CmdAcceptBonusesDesc>([&](auto& message) { message.Bonuses.Add(bonusID); });
    const bool isAccepted = VillageSessionBase::AcceptBonus(bonusID);
    if (!isAccepted) BX::Core::Logger::LogWarning(base::Format("Bonus ({0}) can't apply: ", bonusID));
    ReceivedBonuses.Remove(bonusID);
    return isAccepted;
}

void VillageSessionClient::TakeTaskReward(int32_t taskID) {
    // Sent first, so anything told to the host while the reward is given out comes after it.
    Tell<CmdTakeTaskRewardDesc>([&](auto& message) { message.TaskID = taskID; });
    VillageSessionBase::TakeTaskReward(taskID);
}
void VillageSessionClient::ChangeDailyTask(int32_t taskID) {
    // Sets the flag and returns what it was before. If tasks 7 and 8 are chosen in quick
    // succession, 7 finds false and is sent, 8 finds true and is dropped. The host's answer or a
    // suitable OnUpdateDailyTasks clears the flag.
    if (std::exchange(m_changesDailyTask, true)) return;
    Tell<CmdChangeDailyTaskDesc>([&](auto& message) { message.TaskID = taskID; });
}
void VillageSessionClient::OnChangeDailyTaskAnswer(const Ref<CmdChangeDailyTaskAnswerDesc>& answer) {
    m_changesDailyTask = false;
    TaskController->ChangeDailyTask(answer->TaskIDForDelete, answer->TaskProgressForAdd);
}
void VillageSessionClient::OnUpdateDailyTasks(const Ref<CmdUpdateDailyTasksDesc>& tasks) {
    // Without UpdateChangeCounter the flag stays, since a requested exchange may still await its
    // own answer.
    if (tasks->UpdateChangeCounter) m_changesDailyTask = false; // the one that he wanted to exchange has gone
    TaskController->UpdateAllDailyTasks(tasks->TasksForDelete, tasks->TasksForAdd, tasks->UpdateChangeCounter);
}

void VillageSessionClient::ConfirmChangeVIPStatus() {
    Tell<CmdConfirmChangeVIPStatusDesc>();
    VillageController->UpdatePrevVIPPoints();
}
void VillageSessionClient::PlayTutorialPackage(int32_t packageID) {
    VillageSessionBase::PlayTutorialPackage(packageID);
    Tell<CmdPlayTutorialPackageDesc>([&](auto& message) { message.PackageID = packageID; });
}
void VillageSessionClient::SetCurrentRaidProgress(int32_t raidBalanceID) {
    VillageSessionBase::SetCurrentRaidProgress(raidBalanceID);
    Tell<CmdSetRaidProgressDesc>([&](auto& message) { message.RaidBalanceID = raidBalanceID; });
}
