/*
 * Checks what the player wants to do with a hero against the local village, then changes the
 * village and sends the host a command. Slots, removals, moves, levels and equipment are applied
 * locally at once. Hiring, dice and new names are completed by the answer handlers below, because
 * the host supplies the hero, the numbers or the verdict. Between request and answer a hero may
 * disappear, so the handlers for dice and names look it up again by DBID. The handlers take effect
 * only after Answers::RegisterHeroes has registered them.
 */
#include "client/village/actions/HeroActions.h"

#include "app/utils/Assert.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/Answers.h"
#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "services/analytics/IAnalytics.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/session/GameTime.h"

namespace PlayerActions {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdHandler;
using ZR_Client::UI::UIManager;

// ---- Hiring

/// False for a village that never had a host.
static bool IsHostDisconnected() { return VillageSession().NetworkSession && !VillageSession().IsConnected(); }

// The player pays before the host answers, so the host has to be connected. With WaitMode::Locked, input stays blocked
// until the answer, even if another screen opens. Otherwise, a player with one free slot could hire two heroes.
void BuyCharacter(const StoreCharacterInfo& info) {
    // IsBuyCharacterAllowed needs somewhere to put its reason, but here only the yes or no
    // matters.
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    if (IsHostDisconnected() || !Buildings().GreatHall().IsBuyCharacterAllowed(info, reason)) return;
    VillageSession().SendActionAndWait<CmdBuyCharacterDesc>(WaitMode::Locked, [&](auto& message) {
        message.StoreCharacterInfo = info;
        message.Time = GameTime();
    });
    // Only the payment is made here, as a negative change: a price of 300 is passed as -300. The
    // hero is added later by CmdBuyCharacterAnswerClient.
    Village().ChangeResourceCountClient(info.ResourceType, -info.Price, ResourceChangeReason::BuyCharacter);
}

void BuyAllCharactersBundle() {
    const GreatHall& hall = Buildings().GreatHall();
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    if (IsHostDisconnected() || !hall.IsBuyAllCharactersAllowed(reason)) return;
    // One payment covers the whole bundle. The price comes from the hall, and the currency from
    // the balance settings rather than from a single hero's store entry as in BuyCharacter.
    Village().ChangeResourceCountClient(Balance().GeneralSettings->PremiumCharacterCostResourceType,
                                        -hall.GetAllCharactersBundlePrice(), ResourceChangeReason::BuyCharacter);
    VillageSession().SendActionAndWait<CmdBuyAllCharactersBundleDesc>(WaitMode::Locked,
                                                                      [](auto& message) { message.Time = GameTime(); });
}

/// Removes the visitor without a farewell, because the hero stays.
static void ReplaceVisitor(int32_t dbid) {
    // This is a reference to the shared popup flag, which is switched off just for the removal.
    // The previous value is put back instead of `true`, so popups that were already off stay off.
    bool& arePopupsCreated = PlayerPopups().IsNeedCreatePopup;
    const bool previous = std::exchange(arePopupsCreated, false);
    VillageSession().RemoveCharacterFromClient(dbid);
    arePopupsCreated = previous;
}

/// A hero on trial is removed when the player hires the same hero permanently.
struct CmdBuyCharacterAnswerClient : CmdBuyCharacterAnswer {
    // The order matters. Input is released first, then a trial hero of the same type is removed,
    // and only then is the hired one added, so the two are never in the arsenal together. The
    // trial lookup is limited to premium types, because only those convert to a
    // PremiumCharacterType. The base handler runs last and finds the village already updated.
    void Execute() override {
        VillageSessionClient::UnblockInput(WaitMode::Locked);
        const CharacterViewType type = Desc->CharacterInfo.Character.Type;
        if (IsPremiumCharacter(type))
            if (const auto trial = Village().Arsenal().GetTrialPremiumCharacterTry(ToPremiumCharacterType(type)))
                ReplaceVisitor(trial->DBID);
        VillageSession().AddCharacterClient(Desc->CharacterInfo);
        CmdBuyCharacterAnswer::Execute();
    }
};

// `isDrakkarSlot` chooses which kind of slot is checked, bought and reported, so the same value
// has to reach all three calls.
void BuyCharacterSlot(bool isDrakkarSlot) {
    if (!Village().CanBuyCharacterSlot(isDrakkarSlot)) return;
    Village().BuyAdditionalCharacterSlot(isDrakkarSlot);
    VillageSession().SendAction<CmdBuyCharactersCountDesc>(
        [&](auto& message) { message.IsDrakkarSlot = isDrakkarSlot; });
}

// ---- Removing and moving

static bool HasHero(int32_t dbid) { return Village().Arsenal().IsMyCharacter(dbid); }

// CanRemoveCharacter decides before anything changes. A refusal leaves the village as it was and
// sends nothing.
void RemoveCharacter(int32_t dbid) {
    if (!Village().Arsenal().CanRemoveCharacter(dbid)) return;
    VillageSession().RemoveCharacterFromClient(dbid);
    VillageSession().SendAction<CmdDeleteCharacterDesc>([&](auto& message) { message.CharacterDBID = dbid; });
}

// Both directions are checked and applied in one call, so an exchange is judged as a whole.
// Splitting it into two moves would have the first one checked without the second.
void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    if (!Village().Arsenal().CanMoveCharacters(toDrakkar, fromDrakkar)) return;
    Village().Arsenal().MoveCharacters(toDrakkar, fromDrakkar);
    VillageSession().SendAction<CmdMoveCharactersDesc>([&](auto& message) {
        message.CharactersToDrakkar = toDrakkar;
        message.CharactersFromDrakkar = fromDrakkar;
    });
}

// ---- Dice

bool ThrowDices(int32_t characterDBID, ThrowMode mode) {
    // Nothing about the dice changes in this function. It takes the payment and sends the request,
    // while the values and the remaining attempts are updated by CmdThrowDiceAnswer.
    const Arsenal& arsenal = Village().Arsenal();
    if (!HasHero(characterDBID) || !VillageSession().IsConnected()) return false;
    // The index is used only after HasHero has confirmed the ID.
    const CharacterDesc& character = *arsenal.Characters()[characterDBID];
    if (!arsenal.CanThrowDices(character)) return false;
    // The cost is read before the request goes out, while the hero is still in the state that
    // CanThrowDices approved. A throw that costs 0 skips the resource change entirely.
    const int32_t cost = arsenal.ThrowDicesCost(character);
    if (cost > 0)
        Village().ChangeResourceCountClient(Balance().GeneralSettings->ReThrowDiceCostResourceType, -cost,
                                            ResourceChangeReason::ReThrowDice);
    VillageSession().SendActionAndWait<CmdThrowDiceDesc>(WaitMode::Default, [&](auto& message) {
        message.CharacterDBID = characterDBID;
        message.Mode = mode;
    });
    return true;
}

// Ties a throw mode to the members that belong to one die: the setter in Arsenal, the new and
// previous values in the answer, and the hero's field for the previous value. The pointers to
// members let the handler treat the dice in loops instead of repeating the code for each.
struct Die {
    ThrowMode Mode;
    void (Arsenal::*Set)(int32_t dbid, int32_t value);
    int32_t CmdThrowDiceAnswerDesc::*Thrown;
    int32_t CmdThrowDiceAnswerDesc::*PreviousThrown;
    int32_t CharacterDesc::*Previous;
};
// A further die needs a row here to be reset and stored. ThrowMode::All has no row, because it
// stands for the whole table and is handled in OnRethrow.
constexpr Die Dice[] = {
    {ThrowMode::Health, &Arsenal::SetHealthDiceValue, &CmdThrowDiceAnswerDesc::HealthDice,
     &CmdThrowDiceAnswerDesc::HealthPrev, &CharacterDesc::PreviousHealthDiceValue},
    {ThrowMode::Damage, &Arsenal::SetDamageDiceValue, &CmdThrowDiceAnswerDesc::DamageDice,
     &CmdThrowDiceAnswerDesc::DamagePrev, &CharacterDesc::PreviousDamageDiceValue},
    {ThrowMode::Ability1, &Arsenal::SetAbility1DiceValue, &CmdThrowDiceAnswerDesc::Ability1Dice,
     &CmdThrowDiceAnswerDesc::Ability1Prev, &CharacterDesc::PreviousAbility1DiceValue},
    {ThrowMode::Ability2, &Arsenal::SetAbility2DiceValue, &CmdThrowDiceAnswerDesc::Ability2Dice,
     &CmdThrowDiceAnswerDesc::Ability2Prev, &CharacterDesc::PreviousAbility2DiceValue},
};

struct CmdThrowDiceAnswer : CmdHandler<CmdThrowDiceAnswerDesc> {
    void Execute() override {
        // Input is released before the lookup, so the screen doesn't stay blocked when the hero is
        // gone and the handler returns early.
        UIManager::UnblockUI();
        Arsenal& arsenal = Village().Arsenal();
        const auto* found = arsenal.Characters().Find(Desc->CharacterDBID);
        if (!found) return BX::Core::Logger::LogWarning("Ignored a throw of dice: the hero no longer exists.");
        // Holds its own reference, so the hero outlives any change that the calls below make to
        // the collection `found` points into.
        const base::Ref<CharacterDesc> character = *found;
        // Has to be read before the setters run, since they change the very dice it asks about.
        const bool isRethrow = character->IsDicesThrown();
        --character->CurThrowDicesAttemptsCount;
        if (isRethrow) OnRethrow(arsenal);
        // The previous values are stored for all four dice before any new value is set. A screen
        // that reacts to a setter then finds the matching previous values. Both loops ignore the
        // mode, so dice that weren't thrown are also written with what the host sent.
        for (const Die& die : Dice) *character.*die.Previous = *Desc.*die.PreviousThrown;
        for (const Die& die : Dice) (arsenal.*die.Set)(Desc->CharacterDBID, *Desc.*die.Thrown);
    }

private:
    /// Counts paid throws. Resets each die that is thrown again, so that screens are informed even if it shows the same
    /// number as before.
    void OnRethrow(Arsenal& arsenal) {
        if (Desc->PaidRethrow) {
            ++arsenal.TotalPaidThrowDicesAttempts;
            LogEvent(ZRFirebaseEvents::PaidDiceRethrow);
        }
        // A mode without a name matches no row of the table, so it is reported here instead of
        // silently resetting nothing.
        if (base::EnumName(Desc->Mode).empty())
            BX::Core::Engine::Assert::Throw("Unknown ThrowNode " + base::EnumText(Desc->Mode)); // an old misspelling
        // With ThrowMode::Damage only the damage die goes to 0, with ThrowMode::All all four do. A
        // damage die that showed 4 and lands on 4 again thus goes 4, 0, 4, and the setter sees a
        // change.
        for (const Die& die : Dice)
            if (Desc->Mode == die.Mode || Desc->Mode == ThrowMode::All) (arsenal.*die.Set)(Desc->CharacterDBID, 0);
    }
};

// ---- Levels and names

void IncreaseCharacterLevel(int32_t characterDBID) {
    // The ID is tested first, so the lookup on the right runs only for a hero that exists.
    if (!HasHero(characterDBID) || !Arsenal::CanIncreaseLevel(*Village().Arsenal().Characters()[characterDBID])) return;
    Village().Arsenal().IncreaseLevel(characterDBID);
    VillageSession().SendAction<CmdIncreaseLevelDesc>([&](auto& message) { message.CharacterDBID = characterDBID; });
}
/// The level was already increased by the player's action.
struct CmdIncreaseLevelAnswer : CmdHandler<CmdIncreaseLevelAnswerDesc> {
    // Deliberately empty: raising the level here as well would count one action twice.
    void Execute() override {}
};

void ResetCharacterProgress(int32_t characterDBID) {
    if (!HasHero(characterDBID)) return;
    Village().Arsenal().ResetProgress(characterDBID);
    VillageSession().SendAction<CmdWipeCharacterDesc>([&](auto& message) { message.CharacterDBID = characterDBID; });
}

// The hero keeps the old name for now. Only CmdRenameCharacterAnswer changes it, once the host has
// accepted the new one.
void RenameCharacter(int32_t characterDBID, std::string name) {
    if (!HasHero(characterDBID)) return;
    VillageSession().SendAction<CmdRenameCharacterDesc>([&](auto& message) {
        message.CharacterDBID = characterDBID;
        message.NewCharacterName = std::move(name);
    });
}
struct CmdRenameCharacterAnswer : CmdHandler<CmdRenameCharacterAnswerDesc> {
    void Execute() override {
        const auto* found = Village().Arsenal().Characters().Find(Desc->CharacterDBID);
        if (!found) return BX::Core::Logger::LogWarning("Ignored a new name: the hero no longer exists.");
        const base::Ref<CharacterDesc> character = *found;
        // Any other value is a refusal, which leaves the name and the UseCustomName flag
        // untouched. Screens are notified either way and have to look at the error, because the
        // name they receive is the requested one even when it was refused.
        if (Desc->Error == TextMessage::None) {
            character->UseCustomName = true;
            character->Name = Desc->NewCharacterName;
        }
        OnlineVillage::NotifyScreens(VillageSession().EventCharacterRenamed, *character, Desc->NewCharacterName,
                                     Desc->Error);
    }
};

// ---- Equipment

void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot) {
    // Copied before the item is equipped, because `item` is a reference to something the inventory
    // may change or release during EquipItem. The message below uses the copy.
    const int32_t itemID = item.DBID;
    if (!Village().InventoryEquip->CanEquipItem(character, item, slot)) return;
    Village().InventoryEquip->EquipItem(character, item, slot, /*needSave*/ true);
    VillageSession().SendAction<CmdEquipItemDesc>([&](auto& message) {
        message.CharacterDBID = character.DBID;
        message.ItemDBID = itemID;
        message.Slot = slot;
    });
}

// Slots and heroes are paired by position: `firstSlot` belongs to `first` and `secondSlot` to
// `second`. The message keeps this pairing.
void SwapItems(CharacterDesc& first, CharacterDesc& second, CharacterSlotType firstSlot, CharacterSlotType secondSlot) {
    if (!Village().InventoryEquip->CanSwapItems(first, second, firstSlot, secondSlot)) return;
    Village().InventoryEquip->SwapItems(first, second, firstSlot, secondSlot, /*needSave*/ true);
    VillageSession().SendAction<CmdSwapItemsDesc>([&](auto& message) {
        message.CharacterDBID = first.DBID;
        message.SecondCharacterDBID = second.DBID;
        message.FirstSlot = firstSlot;
        message.SecondSlot = secondSlot;
    });
}

// ---- Registration

void Answers::RegisterHeroes() {
    // A new answer handler in this file has to be added to this list.
    BX::Network::CmdHandlerContainer::RegisterHandlers<CmdBuyCharacterAnswerClient, CmdThrowDiceAnswer,
                                                       CmdIncreaseLevelAnswer, CmdRenameCharacterAnswer>();
}

}
