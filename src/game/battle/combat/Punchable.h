#pragma once

#include "game/battle/combat/PunchInfo.h"

namespace ZR_Core::Punch {

/// Everything that can be hit. Weapons and effects propose hits with CallEventMPTakeHit; TakeHit applies the accepted
/// ones.
class Punchable : public ITarget {
public:
    ActionNative<Punchable&, PunchInfo&> EventMPTakeHit;
    /// The hit is null if the damage was done before the player joined the battle.
    ActionNative<Punchable&, base::Ptr<const PunchInfo>> EventTakeHit;
    ActionNative<Punchable&, CharacterEffect&, bool> EventCharacterEffectChanged; ///< true if it was added

    BXList<base::Ptr<CharacterEffect>> CharacterEffects;
    PunchInfo ReceivePunch;         ///< the last accepted hit
    base::Ptr<PunchInfo> SendPunch; ///< unused

    /// Does nothing if there are no subscribers.
    void CallEventMPTakeHit(PunchInfo& punchInfo);
    void TakeHit(const PunchInfo& info);

    bool IsHitImmune() const { return m_hitImmuneCount > 0; }
    /// Counts: immunity that was enabled twice has to be disabled twice.
    void SetHitImmune(bool enabled) { m_hitImmuneCount += enabled ? 1 : -1; }

    void AddCharacterEffect(CharacterEffect& effect);
    void RemoveCharacterEffect(CharacterEffect& effect);
    bool HasEffect(CharacterEffectType type) const;

    /// Case-insensitive. Throws ArgumentException for an unknown name.
    static PunchType GetPunchTypeByName(std::string_view name);
    static CharacterPart GetPartTypeByName(std::string_view name);

protected:
    /// Called before a hit is proposed.
    virtual void OnBeforeCallEventMPTakeHit(PunchInfo& punchInfo);
    /// Applies ReceivePunch.
    virtual void OnTakeHit() {}

private:
    int32_t m_hitImmuneCount = 0;
};

}
