/*
 * Keeps the running loot totals of one account. Init subscribes to the human characters with this
 * account's ID, and their pick-ups, grails and entered buildings arrive in the On... handlers.
 * These pass the amounts to the Change... methods, which update a total first and then raise the
 * matching event. The handlers do nothing once the session has reached a finish state.
 */
#include "game/battle/loot/AccountLootItem.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/world/Grail.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Loot {

DESCRIBE_WIRE(AccountLootInfo, AccountID, TotalLootGoldCount, TotalLootSilverCount, TotalRobbedGoldCount,
              TotalRobbedSilverCount, LootedMaterials, LootedRunes)
DESCRIBE_WIRE(LootInfo, AccountLootInfos)

void AccountLootItem::Init() {
    m_characters.Start(*Battle().CharacterManager, [this](CharacterHuman& human, Subscriptions& subscriptions) {
        // The registry reports the characters of all accounts. Several characters of one account
        // feed the same totals.
        if (human.AccountID() != SessionInfoPlayer->AccountID) return;
        subscriptions.Add(human.EventLootObjectCollected, Method<&AccountLootItem::OnLootObjectCollected>(this));
        subscriptions.Add(human.EventEnteredBuilding, Method<&AccountLootItem::OnEnteredBuilding>(this));
        subscriptions.Add(human.EventGrailCollected, Method<&AccountLootItem::OnGrailCollected>(this));
    });
}

// The total is updated before the event, so handlers read the new value. A change can be negative:
// 40 silver with a change of -15 becomes 25, and the event carries -15. A change of 0 raises
// nothing.
void AccountLootItem::Change(int32_t& count, int32_t change, const ActionNative<AccountLootItem&, int32_t>& event) {
    count += change;
    if (change != 0) event.SafeInvoke(*this, change);
}

void AccountLootItem::ChangeLootedMaterials(const BXList<MaterialDesc>& materials) {
    for (const MaterialDesc& material : materials) {
        // Stacks are keyed by type, then by quality. Adding 2 and later 3 of the same type and
        // quality leaves one stack of 5, while the second event carries only the 3.
        auto& stacks = LootedMaterials.GetOrAdd(material.Type);
        if (MaterialDesc* stack = stacks.Find(material.Quality))
            stack->Count += material.Count;
        else
            stacks.Add(material.Quality, material);
    }
    if (!materials.empty()) EventLootedMaterialsChanged.SafeInvoke(*this, materials);
}

void AccountLootItem::ChangeLootedRunes(const BXList<RuneDesc>& runes) {
    for (const RuneDesc& rune : runes) {
        if (RuneDesc* stack = LootedRunes.Find(rune.Type))
            stack->Count += rune.Count;
        else
            LootedRunes.Add(rune.Type, rune);
    }
    if (!runes.empty()) EventLootedRunesChanged.SafeInvoke(*this, runes);
}

/// Once the battle is decided, its rewards have been settled and nothing more counts.
static bool AreRewardsSettled() { return IsAnyFinish(GameProgram().Session()->SessionState()); }

void AccountLootItem::OnLootObjectCollected(Character&, LootObject& loot) {
    if (AreRewardsSettled()) return;
    ChangeLootSilverCount(loot.SilverCount);
    ChangeLootGoldCount(loot.GoldCount);
    ChangeLootedMaterials(loot.Materials);
    ChangeLootedRunes(loot.Runes);
    // Raised after the totals have changed, so handlers see them with this object included.
    EventLootObjectCollected.SafeInvoke(*this, loot);
}

void AccountLootItem::OnGrailCollected(CharacterHuman&, Grail& grail) {
    if (AreRewardsSettled()) return;
    ChangeLootGoldCount(grail.GoldCount);
    ChangeLootSilverCount(grail.SilverCount);
}

void AccountLootItem::OnEnteredBuilding(Character& character, RobBuilding& building) {
    if (AreRewardsSettled()) return;
    const Rob::RobbingEvent& event = *building.RobbingEvent;
    if (event.IsKeyPresented && event.Key) event.Key->PickUp(character.AccountID(), /*isInvokedOnSync*/ false);
    // Other kinds of event, such as guards, give no loot, but the key above and the count below
    // apply to them too.
    if (const auto* loot = dynamic_cast<const Rob::LootRobbingEvent*>(&event)) {
        ChangeRobbedGoldCount(loot->GoldCount);
        ChangeRobbedSilverCount(loot->SilverCount);
        ChangeLootedMaterials(loot->Materials);
        ChangeLootedRunes(loot->Runes);
    }
    TotalBuildingsLooted++;
}

}
