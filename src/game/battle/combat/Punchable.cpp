/*
 * Carries a hit through its two phases, proposal and application, and keeps the list of active
 * effects. A proposal is stamped and handed to the subscribers of EventMPTakeHit, and changes
 * nothing in the target here; TakeHit stores a hit and applies it.
 */
#include "game/battle/combat/Punchable.h"

#include "base/Text.h"
#include "game/battle/session/TimeManager.h"
#include "game/effects/CharacterEffect.h"

namespace ZR_Core::Punch {

namespace {

template <class E> E ParseEnumIgnoringCase(std::string_view name) {
    for (const auto& entry : EnumInfoOf(E{}).Entries())
        if (base::EqualsIgnoreCase(entry.Name, name)) return static_cast<E>(entry.Value);
    return base::ParseEnum<E>(name); // reads numbers, too
}

}

void Punchable::CallEventMPTakeHit(PunchInfo& punchInfo) {
    // Without subscribers the hit isn't even stamped.
    if (!EventMPTakeHit) return;
    OnBeforeCallEventMPTakeHit(punchInfo);
    EventMPTakeHit.SafeInvoke(*this, punchInfo);
}

void Punchable::OnBeforeCallEventMPTakeHit(PunchInfo& punchInfo) {
    punchInfo.m_valid = true;
    punchInfo.m_punchTime = TimeManager::BattleHostTime();
    punchInfo.m_punchCount = 1;
}

void Punchable::TakeHit(const PunchInfo& info) {
    // Must precede OnTakeHit, which gets no argument and works on ReceivePunch. Subscribers
    // receive a pointer to this same member, so the next hit overwrites what they see.
    ReceivePunch.CopyFrom(info);
    OnTakeHit();
    EventTakeHit.SafeInvoke(*this, &ReceivePunch);
}

void Punchable::AddCharacterEffect(CharacterEffect& effect) {
    CharacterEffects.Add(&effect);
    EventCharacterEffectChanged.SafeInvoke(*this, effect, true);
}

void Punchable::RemoveCharacterEffect(CharacterEffect& effect) {
    CharacterEffects.Remove(&effect);
    EventCharacterEffectChanged.SafeInvoke(*this, effect, false);
}

bool Punchable::HasEffect(CharacterEffectType type) const {
    return CharacterEffects.Exists([&](const auto& effect) { return effect->CharacterEffectType() == type; });
}

PunchType Punchable::GetPunchTypeByName(std::string_view name) { return ParseEnumIgnoringCase<PunchType>(name); }
CharacterPart Punchable::GetPartTypeByName(std::string_view name) { return ParseEnumIgnoringCase<CharacterPart>(name); }

}
