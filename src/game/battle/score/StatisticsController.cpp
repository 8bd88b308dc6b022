/*
 * Counts what the characters of a battle do and adds the counters up for accounts and teams. Each
 * registered character that isn't an NPC has a StatisticsItem, which is found again by DBID when
 * the character returns. The item counts the events of its own character, while the controller
 * counts those of world objects and those that concern several accounts. Changed counters raise
 * EventStatisticsChanged, which the controller passes on while the character is registered. When a
 * player joins a running battle, SyncCreateItems must come before SyncStatistics, which throws if
 * the item doesn't exist.
 */
#include "game/battle/score/StatisticsController.h"

#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/data/records/AbilityCounters.h"
#include "game/effects/Abilities.h"

namespace ZR_Core::Controllers {

namespace {

/// The kill counter for this type of victim, or nullopt.
std::optional<StatisticsActionType> FindKillCounter(CharacterViewType victim) {
    // Variants of a type share a counter, as the three Lancelots do. A victim type without an
    // entry makes OnCharacterKill raise an assertion, so a new type that can be killed needs one
    // here.
    static const BXDictionary<CharacterViewType, StatisticsActionType> Counters{
        {CharacterViewType::Swordsman, StatisticsActionType::TotalKilledSwordsmans},
        {CharacterViewType::Spearman, StatisticsActionType::TotalKilledSpearsmans},
        {CharacterViewType::Strider, StatisticsActionType::TotalKilledStriders},
        {CharacterViewType::Axefighter, StatisticsActionType::TotalKilledAxefighters},
        {CharacterViewType::Berserk, StatisticsActionType::TotalKilledBerserks},
        {CharacterViewType::Rurik, StatisticsActionType::TotalKilledRuriks},
        {CharacterViewType::Gunnar, StatisticsActionType::TotalKilledGunnars},
        {CharacterViewType::Witch, StatisticsActionType::TotalKilledWitches},
        {CharacterViewType::Brynhildr, StatisticsActionType::TotalKilledBrynhildrs},
        {CharacterViewType::Stirfus, StatisticsActionType::TotalKilledStirfuses},
        {CharacterViewType::Ingvarr, StatisticsActionType::TotalKilledIngvarrs},
        {CharacterViewType::Murdoch, StatisticsActionType::TotalKilledMurdochs},
        {CharacterViewType::Eogan, StatisticsActionType::TotalKilledEogans},
        {CharacterViewType::Weylin, StatisticsActionType::TotalKilledWeylins},
        {CharacterViewType::Galvin, StatisticsActionType::TotalKilledGalvins},
        {CharacterViewType::Fergus, StatisticsActionType::TotalKilledFerguses},
        {CharacterViewType::Guardian, StatisticsActionType::TotalKilledGuardians},
        {CharacterViewType::GuardianTrollheim, StatisticsActionType::TotalKilledGuardians},
        {CharacterViewType::Peasant, StatisticsActionType::TotalKilledPeasants},
        {CharacterViewType::Militiaman, StatisticsActionType::TotalKilledMilitiamans},
        {CharacterViewType::MilitiamanTrollheim, StatisticsActionType::TotalKilledMilitiamans},
        {CharacterViewType::Lancelot, StatisticsActionType::TotalKilledLancelots},
        {CharacterViewType::Lancelot01, StatisticsActionType::TotalKilledLancelots},
        {CharacterViewType::Lancelot02, StatisticsActionType::TotalKilledLancelots},
    };
    const StatisticsActionType* counter = Counters.Find(victim);
    return counter ? std::optional(*counter) : std::nullopt;
}

// Gives each statistic an entry, so that one that never changed reads as 0.
StatisticsItem::Counters ZeroCounters() {
    StatisticsItem::Counters counters;
    for (const StatisticsActionType type : StatisticsActionTypes()) counters.Add(type, 0);
    return counters;
}

}

// ---- The counters of a character

StatisticsItem::StatisticsItem(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID)
    : AccountID(accountID), CharacterDBID(characterDBID), TeamUID(teamUID), SpawnID(spawnID),
      m_counters(ZeroCounters()) {}

// Called again with a new object when the character returns. The counters go on from their old
// values, and the new subscriptions replace the old ones.
void StatisticsItem::HandleCharacterRegister(CharacterHuman& character) {
    m_character = &character;
    m_subscriptions = std::make_unique<Subscriptions>();
    Subscriptions& subscriptions = *m_subscriptions;
    subscriptions.Add(character.EventCharacterPunch, Method<&StatisticsItem::OnCharacterPunch>(this));
    subscriptions.Add(character.EventCharacterKill, Method<&StatisticsItem::OnCharacterKill>(this));
    // Counts on the side of the victim, whoever the killer was, so a character that kills itself
    // has a death but no kill.
    subscriptions.Add(character.EventCharacterKilled, [this](Character&, Character&, const PunchInfo&) {
        IncreaseStatisticValue(StatisticsActionType::TotalDeaths, 1);
    });
    subscriptions.Add(character.Locomotion().EventStepProcessed, [this] { OnStepProcessed(); });
    subscriptions.Add(character.EventActiveState, [this](CharacterHuman& human) {
        IncreaseStatisticValue(ToTotalPlayedStatistics(human.ViewType), 1);
    });
    subscriptions.Add(character.EventShocked, [this](CharacterHuman& human) {
        if (human.IsPlayer()) IncreaseStatisticValue(StatisticsActionType::TotalLocalPlayerShocks, 1);
    });
    subscriptions.Add(character.EventGainedHitImmune, [this](CharacterHuman& human) {
        if (human.IsPlayer()) IncreaseStatisticValue(StatisticsActionType::TotalLocalPlayerHitImmunities, 1);
    });
    // Covers the abilities that the character has at this moment. One that joins the list later
    // isn't counted.
    for (const auto& ability : character.Abilities)
        subscriptions.Add(ability->EventActivated, Method<&StatisticsItem::OnAbilityActivated>(this));
}

// The subscriptions end first, because OnStepProcessed dereferences m_character. The part of a
// metre walked so far is kept for the next registration.
void StatisticsItem::HandleCharacterDeregister() {
    m_subscriptions.reset();
    m_character = nullptr;
}

void StatisticsItem::IncreaseStatisticValue(StatisticsActionType type, int64_t value) {
    // Adding 0 raises no event. After the end of the battle the counters are frozen, and even a
    // negative value is then ignored instead of throwing.
    if (value == 0 || IsAnyFinish(GameProgram().Session()->SessionState())) return;
    int64_t& counter = m_counters[type];
    if (value < 0)
        throw base::ArgumentException(
            base::Format("Statistic {0} with value {1} is not increasing but decreasing by {2}.", base::EnumName(type),
                         counter, -value));
    // Compares before adding, because signed overflow is undefined. With a counter of INT64_MAX -
    // 5, a value of 5 still fits and 6 throws.
    if (counter > INT64_MAX - value)
        throw base::OverflowException(base::Format("Overflow of statistic {0} with value {1} on increasing it by {2}.",
                                                   base::EnumName(type), counter, value));
    counter += value;
    EventStatisticsChanged.SafeInvoke(*this);
}

// Has no lower bound, so a correction may arrive before the count that it corrects: the counter
// goes from 0 to -1 and then back to 0. GetTeamTotal throws for a counter that is still negative.
void StatisticsItem::DecreaseStatisticValueUnsafe(StatisticsActionType type, int64_t value) {
    if (value == 0 || IsAnyFinish(GameProgram().Session()->SessionState())) return;
    m_counters[type] -= value;
    EventStatisticsChanged.SafeInvoke(*this);
}

void StatisticsItem::SyncStatistics(const Counters& statistics, int32_t spawnID, int32_t deathID) {
    // Starts from zeros, so a statistic missing from the message becomes 0 instead of keeping its
    // old value.
    m_counters = ZeroCounters();
    for (const auto& [type, value] : statistics) m_counters.Set(type, value);
    SpawnID = spawnID;
    DeathID = deathID;
    // Raised once, after the counters and both IDs are set, so listeners don't see a mixture of
    // old and new values.
    EventStatisticsChanged.SafeInvoke(*this);
}

// One kill raises several counters. A Berserk of another player who carries a torch adds 1 to
// TotalKills, TotalKillsCharactersWithTorch, TotalKillsAll and TotalKilledBerserks.
void StatisticsItem::OnCharacterKill(Character& attacker, Character& target, const PunchInfo&) {
    if (&attacker == &target) return;
    if (target.IsNPC()) {
        IncreaseStatisticValue(StatisticsActionType::TotalKilledNPC, 1);
    } else {
        IncreaseStatisticValue(StatisticsActionType::TotalKills, 1);
        if (GameProgram().BattleController()->CharacterLogController->IsTorchBearer(target))
            IncreaseStatisticValue(StatisticsActionType::TotalKillsCharactersWithTorch, 1);
    }
    IncreaseStatisticValue(StatisticsActionType::TotalKillsAll, 1);
    if (const auto counter = FindKillCounter(target.ViewType)) return IncreaseStatisticValue(*counter, 1);
    // The general counters have already gone up by now, so the kill isn't lost for them.
    BX::Core::Assert::Throw(std::string(base::EnumName(target.ViewType)) + " is not found in StatisticsActionType.");
}

void StatisticsItem::OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch) {
    if (&attacker == &target) return;
    // Any fraction is dropped for each hit, not for the sum: two hits of 12.7 count as 24.
    IncreaseStatisticValue(StatisticsActionType::TotalMakeDamage, static_cast<int64_t>(punch.m_damageDone));
    // Also raised for a hit without damage, although the counter doesn't change then.
    EventCharacterPunch.SafeInvoke(*this, target);
}

void StatisticsItem::OnStepProcessed() {
    if (!m_character->IsPlayer()) return;
    // Steps are collected until they exceed one metre, and the rest is carried over. With 0.4
    // left, a step of 0.7 makes 1.1, which counts 1 metre and leaves about 0.1. Without the rest,
    // short steps would never count.
    m_currentMovementDistance += m_character->Locomotion().StepLength;
    if (m_currentMovementDistance <= 1) return;
    const auto metres = static_cast<int64_t>(m_currentMovementDistance);
    IncreaseStatisticValue(StatisticsActionType::TotalMetersMoved, metres);
    m_currentMovementDistance -= static_cast<float>(metres);
}

void StatisticsItem::OnAbilityActivated(Ability& ability) {
    IncreaseStatisticValue(StatisticsActionType::TotalUsedAbilities, 1);
    // Unlike a victim type, an ability without its own counter is no error. It still counts in
    // TotalUsedAbilities.
    if (const auto counter = FindUsedCounter(ability.EffectType())) IncreaseStatisticValue(*counter, 1);
}

// ---- All counters

void StatisticsController::Init(BattleController& battleController) {
    // Set before the subscriptions start, because the handlers use it.
    m_battleController = &battleController;
    m_characters.Start(
        *battleController.CharacterManager,
        [this](CharacterHuman& character, Subscriptions& subscriptions) {
            // The deaths of NPCs are followed as well, since helping to kill one counts. They get
            // no item of their own.
            subscriptions.Add(character.EventDead, Method<&StatisticsController::OnCharacterDead>(this));
            if (!character.IsNPC()) SubscribeToCharacter(character, subscriptions);
        },
        [this](CharacterHuman& character) { OnCharacterLeft(character); });
    m_drakars.Start(*battleController.DrakarManager, [this](Drakar& drakar, Subscriptions& subscriptions) {
        subscriptions.Add(drakar.EventBreak, Method<&StatisticsController::OnDrakarBreak>(this));
    });
    m_interactives.Start(*battleController.InteractivObjectManager,
                         [this](InteractiveObject& object, Subscriptions& subscriptions) {
                             SubscribeToInteractive(object, subscriptions);
                         });
    m_breakables.Start(
        *battleController.BreakableManager, [this](BreakableBase& breakable, Subscriptions& subscriptions) {
            // Other breakable objects aren't counted.
            if (dynamic_cast<BreakableGate*>(&breakable))
                subscriptions.Add(breakable.EventBreak, Method<&StatisticsController::OnGateBreak>(this));
        });
    m_subscriptions = std::make_unique<Subscriptions>();
    m_subscriptions->Add(battleController.RobBuildingController->EventRobbingHouseEnter,
                         Method<&StatisticsController::OnRobbingHouseEnter>(this));
}

// The sources of events stop before m_battleController is cleared, because their handlers
// dereference it. The items stay, so the sums over them can still be read, but
// GetCharactersOrderedBy needs the battle controller.
void StatisticsController::DeInit() {
    m_subscriptions.reset();
    m_breakables.Stop();
    m_interactives.Stop();
    m_drakars.Stop();
    m_characters.Stop();
    m_battleController = nullptr;
    m_accountStatistics.Clear();
}

base::Ptr<StatisticsItem> StatisticsController::FindItem(int32_t characterDBID) const {
    const auto* found = m_items.Find([&](const auto& item) { return item->CharacterDBID == characterDBID; });
    return found ? found->Get() : nullptr;
}

// For callers that rely on the item. Where a character may have none, as an NPC does, use
// FindItem, which returns null.
StatisticsItem& StatisticsController::GetItemByCharacterDBID(int32_t characterDBID) const {
    if (const auto item = FindItem(characterDBID)) return *item;
    throw base::ArgumentException(
        base::Format("StatisticsController item with CharacterDBID {0} not found.", characterDBID), "characterDBID");
}

// Used for events that are credited to an account rather than to one of its characters. They all
// go to the item that was added first, so these counters are meaningful as a sum over the account,
// not for a single character.
StatisticsItem& StatisticsController::GetFirstItem(int32_t accountID) const {
    if (const auto* found = m_items.Find([&](const auto& item) { return item->AccountID == accountID; }))
        return **found;
    throw base::ArgumentException(base::Format("StatisticsController item with AccountId {0} not found.", accountID),
                                  "accountID");
}

void StatisticsController::SubscribeToCharacter(CharacterHuman& character, Subscriptions& subscriptions) {
    // The entry also makes the account known to OnCharacterDead and OnChangeSoul, which go through
    // m_accountStatistics to find who has hit a character.
    AccountStatistics& account = m_accountStatistics.GetOrAdd(character.AccountID());
    auto item = FindItem(character.DBID);
    if (!item) {
        // SpawnID numbers the characters of an account from 1, in the order of their first
        // appearance. A character that returns keeps its item and its number.
        m_items.Add(base::Make<StatisticsItem>(character.AccountID(), character.DBID, character.TeamUID(),
                                               ++account.SpawnCounter));
        item = m_items[m_items.Count() - 1].Get();
    }
    item->HandleCharacterRegister(character);
    subscriptions.Add(item->EventStatisticsChanged,
                      [this](StatisticsItem& changed) { EventStatisticsChanged.SafeInvoke(changed); });
    subscriptions.Add(character.EventChangeSoul, Method<&StatisticsController::OnChangeSoul>(this));
    subscriptions.Add(character.EventBeforeDetachWeapon, [this](CharacterHuman& human, Weapon& weapon) {
        // Any torch that leaves the hand counts as lost at first. Lighting a fireplace or burning
        // a ship with it takes that back.
        if (weapon.IsTorch())
            GetItemByCharacterDBID(human.DBID).IncreaseStatisticValue(StatisticsActionType::TotalTorchesLost, 1);
    });
}

// The item stays in m_items with its counters and waits for the character to return.
void StatisticsController::OnCharacterLeft(CharacterHuman& character) {
    if (character.IsNPC()) return;
    if (const auto item = FindItem(character.DBID)) item->HandleCharacterDeregister();
}

void StatisticsController::SubscribeToInteractive(InteractiveObject& object, Subscriptions& subscriptions) {
    if (auto* hammer = dynamic_cast<ThorHammer*>(&object)) {
        subscriptions.Add(hammer->EventPickedUp, [this](Character& character) {
            // The exchange stores the new owner and returns the previous one, so passing the
            // hammer within a team doesn't count. If a team has it, pickups by the same team, the
            // other, the other again and the first add 2.
            if (character.TeamUID() == std::exchange(m_thorHammerLastOwnerTeam, character.TeamUID())) return;
            ThorHammerTeamOwnership++;
        });
    } else if (auto* key = dynamic_cast<Key*>(&object)) {
        subscriptions.Add(key->EventChangeStatus, [this](Key& changed, bool) {
            GetFirstItem(changed.AccountID).IncreaseStatisticValue(StatisticsActionType::TotalKeysFound, 1);
        });
    } else if (auto* fireplace = dynamic_cast<Fireplace*>(&object)) {
        subscriptions.Add(fireplace->EventTorchFired, [this](Weapon&, CharacterHuman& character, Fireplace&) {
            // Credited to the first item of the account, whereas lighting a fireplace is credited
            // to the character itself.
            GetFirstItem(character.AccountID()).IncreaseStatisticValue(StatisticsActionType::TotalTorchesTaken, 1);
        });
        subscriptions.Add(fireplace->EventFireplaceIgnited, [this](CharacterHuman& character) {
            StatisticsItem& item = GetItemByCharacterDBID(character.DBID);
            item.IncreaseStatisticValue(StatisticsActionType::TotalFireplacesIgnited, 1);
            // The torch has already been counted as lost, but it was used.
            item.DecreaseStatisticValueUnsafe(StatisticsActionType::TotalTorchesLost, 1);
        });
    } else if (auto* grail = dynamic_cast<Grail*>(&object)) {
        subscriptions.Add(grail->EventChangeStatus, [this](Grail& changed) {
            if (changed.CurrentState == Grail::State::GrailReceive) // the treasure counts as a bag of gold
                GetFirstItem(changed.AccountID).IncreaseStatisticValue(StatisticsActionType::TotalLootGoldBags, 1);
        });
    } else if (auto* loot = dynamic_cast<LootObject*>(&object)) {
        subscriptions.Add(loot->EventCollected, [this](LootObject& bag, Character& character) {
            StatisticsItem& item = GetFirstItem(character.AccountID());
            // One piece of gold makes it a gold bag, whatever else is in it. A bag with 3 gold and
            // 20 silver adds 1 gold bag, 3 gold and 20 silver, but no silver bag.
            item.IncreaseStatisticValue(bag.GoldCount >= 1 ? StatisticsActionType::TotalLootGoldBags
                                                           : StatisticsActionType::TotalLootSilverBags,
                                        1);
            item.IncreaseStatisticValue(StatisticsActionType::TotalLootGold, bag.GoldCount);
            item.IncreaseStatisticValue(StatisticsActionType::TotalLootSilver, bag.SilverCount);
        });
    }
}

void StatisticsController::OnDrakarBreak(Drakar&, const PunchInfo& punch, bool invokedOnSync) {
    const auto item = FindItem(punch.m_enemyDBID);
    // Breaks reported during synchronisation aren't counted, nor are those by someone without an
    // item.
    if (invokedOnSync || !item) return;
    item->IncreaseStatisticValue(StatisticsActionType::TotalDrakarsBurns, 1);
    item->DecreaseStatisticValueUnsafe(StatisticsActionType::TotalTorchesLost, 1); // the torch was used, not lost
}

void StatisticsController::OnGateBreak(BreakableBase&, const PunchInfo& punch) {
    // The DBID in the punch stands in when there is no enemy object. A negative one means that
    // nobody is credited, and any other must belong to a character with an item, or the lookup
    // throws.
    const int32_t breakerDBID = punch.m_enemy ? punch.m_enemy->DBID : punch.m_enemyDBID;
    if (breakerDBID >= 0)
        GetItemByCharacterDBID(breakerDBID).IncreaseStatisticValue(StatisticsActionType::TotalDestroyGates, 1);
}

void StatisticsController::OnRobbingHouseEnter(RobBuilding& building) {
    // The building must have its RobbingEvent and its Character by the time this event is raised,
    // as both are used unchecked.
    const RobbingEventType type = building.RobbingEvent->Type;
    if (type == RobbingEventType::Guard || type == RobbingEventType::Empty)
        GetFirstItem(building.Character->AccountID()).Count(StatisticsActionType::TotalRobberyBotched);
}

void StatisticsController::OnChangeSoul(Character& character, bool fromAliveCharacter) {
    // Leaving a dead hero is the normal course and isn't counted here.
    if (character.IsPlayer() && fromAliveCharacter)
        GetFirstItem(character.AccountID()).Count(StatisticsActionType::TotalSoulChangedIfCurrentAlive);
    // In spite of its name, TotalChangeSoulsDone counts switches from or to heroes that the account has hit.
    for (const auto& [account, statistics] : m_accountStatistics)
        if (m_battleController->CharacterLogController->HasAccountHit(account, character))
            GetFirstItem(account).Count(StatisticsActionType::TotalChangeSoulsDone);
}

// ---- Assists

void StatisticsController::OnCharacterDead(Character& character, const PunchInfo& punch) {
    if (AccountStatistics* account = m_accountStatistics.Find(character.AccountID())) {
        account->DeathCounter++;
        // A later death overwrites the number, so DeathID gives the order of the latest deaths. If
        // hero A dies, then B, then A again, B has 2 and A has 3.
        if (const auto item = FindItem(character.DBID)) item->DeathID = account->DeathCounter;
    }
    // A character that kills itself has a death, but neither a killer nor helpers to credit.
    if (punch.m_enemy == &character) return;
    // The hits of a bleeding wound have no m_enemy, but an m_enemyDBID, which leads to the enemy's ship and account.
    const auto drakar = m_battleController->DrakarManager->GetDrakarByCharacterDBID(punch.m_enemyDBID);
    // 0 stands for an unknown killer. It excludes no account from the helpers, and the check for
    // at least 1 below keeps it from being credited.
    const int32_t killerAccount = punch.m_enemy ? punch.m_enemy->AccountID() : drakar ? drakar->AccountID : 0;
    bool hasHelpers = false;
    // Each account other than the killer's that has hit the victim is a helper. If account 1 kills
    // a hero that 2 and 3 have hit, 2 and 3 get TotalHelpKills. Had nobody else hit it, 1 would
    // get TotalKillsWithoutAsist.
    for (const auto& [account, statistics] : m_accountStatistics) {
        if (account == killerAccount || !m_battleController->CharacterLogController->HasAccountHit(account, character))
            continue;
        GetFirstItem(account).Count(StatisticsActionType::TotalHelpKills);
        hasHelpers = true;
    }
    // Unlike the helpers, who are also credited for NPCs, a kill without help counts for heroes
    // alone.
    if (killerAccount >= 1 && !hasHelpers && !character.IsNPC())
        GetFirstItem(killerAccount).Count(StatisticsActionType::TotalKillsWithoutAsist);
}

// ---- Totals

int64_t StatisticsController::GetTotalStatisticsForAllAccountCharacters(int32_t accountID,
                                                                        StatisticsActionType type) const {
    int64_t sum = 0;
    // The builtin stores the sum and reports whether it overflowed, so no separate check is needed
    // before adding. An account without items gives 0.
    for (const auto& item : m_items)
        if (item->AccountID == accountID && __builtin_add_overflow(sum, (*item)[type], &sum))
            throw base::OverflowException("Overflow while adding up a battle statistic.");
    return sum;
}

PlayerStatisticDesc StatisticsController::GetTotalStatisticsForAccount(int32_t accountID) const {
    PlayerStatisticDesc desc(accountID);
    for (const auto& item : m_items)
        if (item->AccountID == accountID) desc.Add(item->Statistics());
    return desc;
}

int32_t StatisticsController::GetTeamTotal(TeamType team, StatisticsActionType type) const {
    int32_t sum = 0;
    // The counters have 64 bits but the sum has 32, and the builtin checks the exact result
    // against the narrower type. From 2147483000, adding 647 still fits and 648 throws. A negative
    // counter throws too, so this suits statistics that don't fall below 0.
    for (const auto& item : m_items)
        if (item->TeamUID == team && ((*item)[type] < 0 || __builtin_add_overflow(sum, (*item)[type], &sum)))
            throw base::OverflowException("Overflow while adding up a battle statistic.");
    return sum;
}

// `order` points to the member, SpawnID or DeathID, that becomes the Value of each entry and the
// sort key. Characters with fewer than `minDeaths` deaths are left out.
BXList<StatisticsCharacter> StatisticsController::GetCharactersOrderedBy(int32_t accountID,
                                                                         int32_t StatisticsItem::*order,
                                                                         int64_t minDeaths) const {
    BXList<StatisticsCharacter> characters;
    const auto drakar = m_battleController->DrakarManager->GetCharacterDrakar(accountID);
    // Type and level come from the crew of the account's ship, so without a ship the list is
    // empty.
    if (!drakar) return characters;
    for (const auto& item : m_items) {
        if (item->AccountID != accountID || (*item)[StatisticsActionType::TotalDeaths] < minDeaths) continue;
        const auto* hero =
            drakar->Characters.Find([&](const auto& candidate) { return candidate->DBID() == item->CharacterDBID; });
        // An item whose hero isn't in the crew is skipped.
        if (hero) characters.Add({ToCharacterType((*hero)->Type()), (*hero)->Level(), (*item).*order});
    }
    // Sorts in ascending order, so numbers 3, 1, 2 come out as 1, 2, 3. Entries with equal values
    // may end up in any order.
    std::ranges::sort(characters, {}, &StatisticsCharacter::Value);
    return characters;
}

BXList<StatisticsCharacter> StatisticsController::GetSpawnedCharacters(int32_t accountID) const {
    return GetCharactersOrderedBy(accountID, &StatisticsItem::SpawnID, 0);
}

BXList<StatisticsCharacter> StatisticsController::GetDeadCharacters(int32_t accountID) const {
    // At least one death is required, because a character that hasn't died has no place in this
    // order.
    return GetCharactersOrderedBy(accountID, &StatisticsItem::DeathID, 1);
}

// ---- Joining a battle

void StatisticsController::SyncCreateItems(int32_t accountID, int32_t characterDBID, TeamType teamUID, int32_t spawnID,
                                           int32_t deathID) {
    // An existing item is left as it is, with its IDs. SyncStatistics updates those afterwards.
    if (FindItem(characterDBID)) return;
    m_items.Add(base::Make<StatisticsItem>(accountID, characterDBID, teamUID, spawnID));
    m_items[m_items.Count() - 1]->DeathID = deathID;
}

void StatisticsController::SyncStatistics(int32_t characterDBID, const Counters& statistics, int32_t spawnID,
                                          int32_t deathID) {
    StatisticsItem& item = GetItemByCharacterDBID(characterDBID);
    item.SyncStatistics(statistics, spawnID, deathID);
    // The next SpawnID and DeathID continue from these counters.
    AccountStatistics& account = m_accountStatistics.GetOrAdd(item.AccountID);
    // Taking the maximum makes the order of the calls irrelevant. After SpawnIDs 2, 3 and 1 the
    // counter is 3, and the next new character of the account gets 4. Assigning the last value
    // would hand out 2 a second time.
    account.SpawnCounter = std::max(account.SpawnCounter, spawnID);
    account.DeathCounter = std::max(account.DeathCounter, deathID);
}

}
