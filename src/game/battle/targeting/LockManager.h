#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/session/ITarget.h"

#include <functional>
#include <unordered_set>

namespace ZR_Core::Targeting {

/// Tracks which character is locked on which target. If a player's character moves away from its target, the lock
/// ends automatically.
class LockManager : public base::Object {
public:
    ActionNative<Character&> EventMPAutoUnLock;
    ActionNative<Character&, Character&> EventLock;
    ActionNative<Character&, Character&> EventUnLock;
    /// The previous target, and whether the character was running to it.
    ActionNative<CharacterHuman&, base::Ptr<ITarget>, bool> EventUnLockFinished;

    float SqrFightModeDistanceLeave = 0;
    float SqrFightModeDistanceEnter = 0;
    static inline bool DeadTargetReportSent = false; ///< only the first error is reported to the developers

    void Init();
    void Tick();
    void DeInit();
    void Lock(Character& character, const base::Ref<ITarget>& opponent) {
        Lock(character, opponent, {}, /*runToTarget*/ false);
    }
    void Lock(Character& character, const base::Ref<ITarget>& opponent, Vector3f targetPoint, bool runToTarget);
    void UnLock(Character& character, bool resetRunToTarget);
    /// Does nothing if the character has no target.
    void TryUnLock(Character& character);
    /// Ends the character's lock and all locks on it.
    void ProcessUnlock(Character& character);
    /// Proposes to end the locks on a character that has become invisible, except those of forced attacks.
    void UnLockFromInvisible(CharacterHuman& invisibleTarget);
    /// Ends all locks on the target, except that of one character.
    void UnLockFromExcept(const ITarget& fromTarget, const Character& exceptCharacter);
    void ExecuteForEachAttacker(const Character& target, const std::function<void(Character&)>& action);

private:
    BXList<base::Ptr<Character>> GetCharactersLockedOn(const ITarget& target) const;
    bool IsFightOver(Character& character, const ITarget& target);
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnDead(Character& character, const PunchInfo& punchInfo) { ProcessUnlock(character); }

    BXDictionary<base::Ptr<Character>, base::Ref<ITarget>> m_lockCharacters;
    // Players' characters that have come close to their target. Always empty on clients of a battle host.
    std::unordered_set<Character*> m_charactersInFight;
};

}
