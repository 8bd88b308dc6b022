/*
 * Hands out attack roles. Each registered character has an item that links to the item of its
 * target, and the links follow the lock and unlock events of LockManager. A new attacker becomes
 * active if its target has room and otherwise waits. On an unlock the free place is filled at
 * once; after a stun or fall, waiting attackers claim it in their regular tick. Init has to run
 * first, because it creates the items that the other calls look up.
 */
#include "game/battle/targeting/Distributor.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Targeting {

namespace {

constexpr float ReroleTime = 0.5f;

/// Only companions and NPCs get attack roles, and only when they fight enemies.
bool NeedsAttackRole(const Character& attacker, const Character& target) {
    return !attacker.IsPlayer() && !CharacterHelper::CharactersAreAlly(attacker, target);
}

}

void Distributor::Init(BattleController& battleController) {
    if (!GameProgram().IsLocalBattleLogic()) return;
    m_characters.Start(
        *battleController.CharacterManager,
        [this](CharacterHuman& character, Subscriptions& subscriptions) {
            m_characterItems.Add(&character, base::Make<Item>(character, m_maxActiveOpponents));
            subscriptions.Add(character.EventCharacterStunChanged,
                              [this](Character& stunned, bool, StunningType) { ForceReRole(stunned); });
            subscriptions.Add(character.EventFallDown, [this](Character& fallen, bool) { ForceReRole(fallen); });
        },
        [this](CharacterHuman& character) { Deregister(character); });
    m_subscriptions = std::make_unique<Subscriptions>();
    m_subscriptions->Add(battleController.LockManager->EventLock, Method<&Distributor::OnLock>(this));
    m_subscriptions->Add(battleController.LockManager->EventUnLock, Method<&Distributor::OnUnLock>(this));
}

void Distributor::DeInit() {
    m_subscriptions.reset();
    m_characters.Stop();
}

void Distributor::Tick() {
    for (const auto& [character, item] : m_characterItems) item->Tick();
}

// Without local battle logic, Init creates no items, so the role is Active without a lookup.
Distributor::Role Distributor::GetCharacterRole(const Character& character) const {
    return GameProgram().IsLocalBattleLogic() ? m_characterItems[&character]->Role : Role::Active;
}

bool Distributor::CanBeActive(const Character& target) const { return m_characterItems[&target]->HasFreeSlot(); }

void Distributor::Deregister(CharacterHuman& character) {
    const auto leaving = m_characterItems[&character];
    // Loops over a copy, because UnLock removes the attacker from leaving->Opponents.
    for (const auto& attacker : BXList(leaving->Opponents)) attacker->UnLock();
    leaving->UnLock();
    m_characterItems.Remove(&character);
}

void Distributor::OnLock(Character& character, Character& target) {
    if (!NeedsAttackRole(character, target)) return;
    Item& attacker = *m_characterItems[&character];
    Item& victim = *m_characterItems[&target];
    attacker.LockOn(victim);
    // Passive first, so that the count below covers only the other attackers; LockOn has already
    // put this one in the list. With a limit of 2, one other active attacker gives 1 < 2 and the
    // role Active, while two leave it waiting.
    attacker.Role = Role::Passive;
    if (victim.ActiveOpponents() < m_maxActiveOpponents) attacker.Role = Role::Active;
}

/// Also frees the place of a companion that was attacking when the player switched to it.
void Distributor::OnUnLock(Character& character, Character& target) {
    Item& attacker = *m_characterItems[&character];
    if (!attacker.Target && !NeedsAttackRole(character, target)) return;
    Item& victim = *m_characterItems[&target];
    attacker.UnLock();
    attacker.Role = Role::Active;
    // Counted after UnLock, so the leaving attacker is no longer included.
    int32_t active = victim.ActiveOpponents();
    for (const auto& opponent : victim.Opponents) {
        if (active >= m_maxActiveOpponents) return;
        if (opponent->Role != Role::Passive) continue;
        opponent->Role = Role::Active;
        active++;
    }
}

/// Called when the character can no longer fight, or can fight again. It loses its place among the active attackers.
/// In Item::Tick, free places go to attackers that can fight.
void Distributor::ForceReRole(const Character& character) {
    Item& item = *m_characterItems[&character];
    if (character.IsPlayer() || !item.Target) return;
    item.Role = Role::Passive;
    // Reassigns roles only if too many attackers are active. Otherwise it just restarts the
    // target's timer, and the freed place is taken in Item::Tick.
    item.Target->ForceReRoleOpponents();
}

// ---- A single character

void Distributor::Item::LockOn(Item& target) {
    // An item is in at most one Opponents list, that of its Target. Without this step, the old
    // target would go on counting it.
    UnLock();
    Target = &target;
    target.Opponents.Add(this);
}

void Distributor::Item::UnLock() {
    if (Target) std::exchange(Target, nullptr)->Opponents.Remove(base::Ptr<Item>(this));
}

bool Distributor::Item::CanFight() const { return Character->IsValid() && !Character->IsStunned(); }

int32_t Distributor::Item::ActiveOpponents() const {
    return static_cast<int32_t>(
        std::ranges::count_if(Opponents, [](const auto& opponent) { return opponent->Role == Role::Active; }));
}

void Distributor::Item::Tick() {
    if (!Character->IsValid()) return;
    TimeNextRerole -= TimeManager::DeltaTime;
    if (TimeNextRerole > 0) return;
    ReRoleOpponents();
    // Items tick one after another and the count is taken anew, so with one free place the first
    // waiting attacker takes it and the next finds none.
    if (Target && Role == Role::Passive && CanFight() && Target->HasFreeSlot()) Role = Role::Active;
}

void Distributor::Item::ForceReRoleOpponents() {
    TimeNextRerole = 0;
    ReRoleOpponents();
}

void Distributor::Item::ReRoleOpponents() {
    if (TimeNextRerole > 0) return;
    TimeNextRerole = ReroleTime;
    // MaxActiveOponents can only be exceeded after OverrideMaxActiveOpponents: targets that joined earlier keep their
    // old limit here, but OnLock uses the new one.
    if (ActiveOpponents() <= MaxActiveOponents) return;
    // Valid attackers come first, because false sorts before true, then the nearer ones.
    std::ranges::sort(Opponents, {}, [this](const auto& opponent) {
        Vector3f offset = opponent->Character->Position() - Character->Position();
        offset.Y = 0;
        return std::pair(!opponent->Character->IsValid(), offset.sqrMagnitude());
    });
    // With a limit of 2 and attackers at distances 1, 2 and 3, the nearest of them stunned, the
    // other two become Active.
    int32_t active = 0;
    for (const auto& opponent : Opponents) {
        const bool isChosen = active < MaxActiveOponents && opponent->CanFight();
        opponent->Role = isChosen ? Role::Active : Role::Passive;
        if (isChosen) active++;
    }
}

}
