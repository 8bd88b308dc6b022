#pragma once

#include "game/battle/combat/PunchInfo.h"

namespace ZR_Core::Punch {

/// Everything that can be hit. A weapon or effect proposes its hit with CallEventMPTakeHit; whoever decides applies it
/// with TakeHit.
class Punchable : public ITarget {
public:
    ActionNative<Punchable&, PunchInfo&> EventMPTakeHit;
    /// None for damage that came without a hit.
    ActionNative<Punchable&, base::Ptr<const PunchInfo>> EventTakeHit;
    ActionNative<Punchable&, CharacterEffect&, bool> EventCharacterEffectChanged; ///< true when it was added

    BXList<base::Ptr<CharacterEffect>> CharacterEffects;
    PunchInfo ReceivePunch; ///< the last one that was applied
    base::Ptr<PunchInfo> SendPunch;

    /// Does nothing when nobody listens.
    void CallEventMPTakeHit(PunchInfo& punchInfo);
    void TakeHit(const PunchInfo& info);

    bool IsHitImmune() const { return m_hitImmuneCount > 0; }
    /// Counts: who was made immune twice needs to lose it twice.
    void SetHitImmune(bool enabled) { m_hitImmuneCount += enabled ? 1 : -1; }

    void AddCharacterEffect(CharacterEffect& effect);
    void RemoveCharacterEffect(CharacterEffect& effect);
    bool HasEffect(CharacterEffectType type) const;

    /// Ignoring case. Throws ArgumentException for no name.
    static PunchType GetPunchTypeByName(std::string_view name);
    static CharacterPart GetPartTypeByName(std::string_view name);

protected:
    /// Before a hit is proposed.
    virtual void OnBeforeCallEventMPTakeHit(PunchInfo& punchInfo);
    /// ReceivePunch has been applied.
    virtual void OnTakeHit() {}

private:
    int32_t m_hitImmuneCount = 0;
};

}
