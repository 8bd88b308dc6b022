/*
 * Makes and ends locks. Lock first ends the previous lock through UnLock, then records the new
 * target and sets it on the character. EventLock and EventUnLock are raised only for targets that
 * are characters. Death and deregistration end locks in both directions, by and on the character.
 * On the machine that runs the battle logic, Tick looks for players' characters that have left a
 * fight and raises EventMPAutoUnLock for them.
 */
#include "game/battle/targeting/LockManager.h"

#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Targeting {

namespace {

/// Reports a state that should never occur. The battle continues, and only the first case is sent to the developers.
void Report(std::string_view format, const auto&... values) {
    if (std::exchange(LockManager::DeadTargetReportSent, true)) return;
    GameProgram().SaveClientCrashLog(base::Format(format, values...));
}

// The cast is unchecked: pass only CharacterHuman objects.
CharacterModeControllerHumanNormal& ModeOf(Character& character) {
    return *static_cast<CharacterHuman&>(character).Locomotion().ModeNormal;
}

bool IsRunningToTarget(const Character& character) {
    return static_cast<const CharacterHuman&>(character).StateController().IsRunToTarget;
}

}

void LockManager::Init() {
    const auto& settings = Rules();
    GameProgram().BattleController()->CharacterManager->StartObjectCollection(
        Method<&LockManager::OnCharacterRegistered>(this), Method<&LockManager::OnCharacterDeregistered>(this));
    // Stored squared, so that IsFightOver can compare squared lengths without a root.
    SqrFightModeDistanceLeave = settings.FightModeDistanceLeave * settings.FightModeDistanceLeave;
    SqrFightModeDistanceEnter = settings.FightModeDistanceEnter * settings.FightModeDistanceEnter;
}

void LockManager::DeInit() {
    GameProgram().BattleController()->CharacterManager->StopObjectCollection(
        Method<&LockManager::OnCharacterRegistered>(this), Method<&LockManager::OnCharacterDeregistered>(this));
    m_lockCharacters.Clear();
    m_charactersInFight.clear();
}

void LockManager::OnCharacterRegistered(CharacterHuman& character) {
    character.EventDead += Method<&LockManager::OnDead>(this);
}

void LockManager::OnCharacterDeregistered(CharacterHuman& character) {
    character.EventDead -= Method<&LockManager::OnDead>(this);
    ProcessUnlock(character);
}

void LockManager::Lock(Character& character, const base::Ref<ITarget>& opponent, Vector3f targetPoint,
                       bool runToTarget) {
    // Null for targets that aren't characters; the check for dead targets doesn't apply to them.
    const auto* victim = dynamic_cast<Character*>(opponent.Get());
    if (!character.IsRegistered())
        return Report("ZR-15162 Unregistered character locks on target {0}", character.UID());
    if (character.Dead()) return Report("ZR-15162 Dead character locks on target {0}", character.ToString());
    if (victim && (victim->Dead() || !victim->IsRegistered()))
        return Report("ZR-15162 Character {0} locks on dead target {1}", character.ToString(), victim->ToString());
    const base::Ref<ITarget> newTarget = opponent; // `opponent` can refer to the target that UnLock clears
    if (character.Target()) {
        const bool hasNewAim = newTarget || targetPoint != Vector3f();
        // A run goes on only if the new lock has an aim and asks for running. The short overload
        // passes false, so it stops the run.
        UnLock(character, !hasNewAim || !runToTarget);
    }
    // Raised before the character gets its new target, so listeners have to use the arguments:
    // character.Target() doesn't return the new one yet.
    if (auto* enemy = dynamic_cast<Character*>(newTarget.Get())) EventLock.SafeInvoke(character, *enemy);
    m_lockCharacters.Set(&character, newTarget);
    // A new lock starts outside the fight, even on the same target. The character must come close
    // again before distance can end it.
    m_charactersInFight.erase(&character);
    character.SetTarget(newTarget);
    character.TargetPoint = targetPoint;
}

void LockManager::UnLock(Character& character, bool resetRunToTarget) {
    // Keeps the target for EventUnLockFinished, which is raised after SetTarget(nullptr).
    const base::Ref<ITarget> target = character.Target();
    const auto forget = [&] {
        m_lockCharacters.Remove(&character);
        m_charactersInFight.erase(&character);
    };
    // An unregistered character only loses its records here: no unlock events are raised, and its
    // own target isn't cleared.
    if (!character.IsRegistered()) {
        Report("ZR-15162 Trying to unlock from unregistered character: {0} with Target: {1}", character.UID(),
               target ? target->ToString() : "None");
        return forget();
    }
    if (character.Dead() && !target) return;
    if (auto* enemy = dynamic_cast<Character*>(target.Get())) EventUnLock.SafeInvoke(character, *enemy);
    forget();
    ModeOf(character).GamepadLockActive = false;
    // Read before RunToTarget can change it, because EventUnLockFinished reports whether the
    // character was running when the lock ended.
    const bool isRunning = IsRunningToTarget(character);
    if (isRunning && resetRunToTarget) ModeOf(character).RunToTarget(false, /*hostTime*/ -1, /*isResetTarget*/ false);
    character.SetTarget(nullptr);
    character.TargetPoint = {};
    EventUnLockFinished.SafeInvoke(static_cast<CharacterHuman&>(character), base::Ptr<ITarget>(target.Get()),
                                   isRunning);
}

void LockManager::TryUnLock(Character& character) {
    if (character.Target()) UnLock(character, /*resetRunToTarget*/ true);
}

// ---- Characters locked on a target

BXList<base::Ptr<Character>> LockManager::GetCharactersLockedOn(const ITarget& target) const {
    // A separate list lets callers unlock while they loop, although UnLock removes entries from
    // m_lockCharacters.
    BXList<base::Ptr<Character>> attackers;
    for (const auto& [attacker, locked] : m_lockCharacters)
        if (locked.Get() == &target) attackers.Add(attacker);
    return attackers;
}

void LockManager::ExecuteForEachAttacker(const Character& target, const std::function<void(Character&)>& action) {
    for (const auto& attacker : GetCharactersLockedOn(target))
        if (action) action(*attacker);
}

void LockManager::ProcessUnlock(Character& character) {
    for (const auto& attacker : GetCharactersLockedOn(character)) UnLock(*attacker, /*resetRunToTarget*/ true);
    TryUnLock(character);
    // TryUnLock skips a character without a target. The set holds raw pointers, so a deregistered
    // character must not stay in it.
    m_charactersInFight.erase(&character);
}

void LockManager::UnLockFromInvisible(CharacterHuman& invisibleTarget) {
    for (const auto& attacker : GetCharactersLockedOn(invisibleTarget))
        if (!ModeOf(*attacker).ForceAutoAttack()) EventMPAutoUnLock.SafeInvoke(*attacker);
}

void LockManager::UnLockFromExcept(const ITarget& fromTarget, const Character& exceptCharacter) {
    for (const auto& attacker : GetCharactersLockedOn(fromTarget))
        if (attacker.Get() != &exceptCharacter) UnLock(*attacker, /*resetRunToTarget*/ true);
}

// ---- Locks that end by distance

void LockManager::Tick() {
    if (!GameProgram().IsLocalBattleLogic()) return;
    // Collected first, because handlers of EventMPAutoUnLock may change m_lockCharacters.
    BXList<base::Ptr<Character>> unlocked;
    for (const auto& [character, target] : m_lockCharacters) {
        if (!target) BX::Core::Assert::Throw("mLockCharacter.Value == null"); // only logs
        if (!target || IsFightOver(*character, *target)) unlocked.Add(character);
    }
    for (const auto& character : unlocked) {
        // Looked up again, because the handler for an earlier character may have removed or
        // replaced this lock. If the entry has a target, it stays, and only the event is raised.
        const auto* target = m_lockCharacters.Find(character);
        if (target && !*target) m_lockCharacters.Remove(character); // nothing else would end a lock without a target
        EventMPAutoUnLock.SafeInvoke(*character);
    }
}

/// A player's character that has come close to its target is in a fight with it until the two are far apart.
bool LockManager::IsFightOver(Character& character, const ITarget& target) {
    if (character.IsControlledByAI() || !character.IsValid()) return false;
    if (!target.IsValid()) return static_cast<bool>(character.Target());
    const float sqrDistance = Vector3f::SqrMagnitude(character.Position() - target.Position());
    // Two limits keep the state from flickering. With 3 to enter and 5 to leave, a lock made at 10
    // isn't over, since the fight hasn't begun. At 3 it begins, at 4 nothing changes, and at 5 it
    // is over, unless the attack is forced or the character is running to its target.
    if (sqrDistance >= SqrFightModeDistanceLeave)
        return m_charactersInFight.contains(&character) && !ModeOf(character).ForceAutoAttack() &&
               !IsRunningToTarget(character);
    // An obstruction only delays the start of a fight; it doesn't end one that has begun.
    if (sqrDistance <= SqrFightModeDistanceEnter && !ModeOf(character).Obstructed())
        m_charactersInFight.insert(&character);
    return false;
}

}
