#pragma once

#include "base/Record.h"
#include "core/collections/BXList.h"
#include "game/battle/session/ITarget.h"
#include "game/data/kinds/Combat.h"
#include "game/data/kinds/EffectGroups.h"
#include "game/data/kinds/EffectRules.h"

namespace ZR_Core::SyncData {

/// A hit as sent over the network.
struct PunchInfoSyncData {
    float DamageDone = 0;
    float AbsorbedAmount = 0;
    float RemainingAbsorbAmount = 0;
    float BleedingPower = 0;
    int32_t BleedingTime = 0;
    float StunningTime = 0;
    ZR_Core::StunningType StunningType{};
    PunchInfoFlags Flags{};
    ::PunchType PunchType = ::PunchType::Number;
    bool Valid = false;
    uint32_t EnemyUID = NoUID;
    BXList<uint32_t> EnemyUids;
    uint32_t WeaponUID = NoUID;
    int32_t AttackTaskId = -1;
    bool BeBlocked = false;
    std::string GoreName;
    CharacterPart PartHide = CharacterPart::None;
    CharacterPart PartCutoff = CharacterPart::None;
    CharacterPart PartPrecut = CharacterPart::None;
    bool IsNeedReactOnAttack = true;
    float PunchTime = 0;
    uint16_t PunchCount = 0;
    bool IsAbilityAttack = false;
    int32_t EnemyDBID = -1;
    int32_t EnemyAccountID = -1;
    bool HitImmuneChanged = false;
    float ShockTimeStart = -1;
    float ShockTimeEnd = -1;
    float HitImmuneTimeStart = -1;
    float HitImmuneTimeEnd = -1;
    WIRE_RECORD(PunchInfoSyncData)

    void Reset() { *this = {}; }
};

}

namespace ZR_Core::Punch {

/// One hit: who deals it (the "enemy"), what with, and what it does to the victim.
struct PunchInfo {
    float m_damageDone = 0;
    float m_absorbedAmount = 0;
    float m_remainingAbsorbAmount = 0;
    float m_bleedingPower = 0;
    int32_t m_bleedingTime = 0;
    float m_stunningTime = 0;
    StunningType m_stunningType{};
    PunchInfoFlags m_punchInfoFlags{};
    PunchType m_type = PunchType::Number;
    bool m_valid = false; // the last hit of a victim is only valid for one tick
    base::Ptr<Character> m_enemy;
    BXList<base::Ptr<Character>> m_enemies; // for hits by several characters; always empty at the moment
    base::Ptr<Weapon> m_weapon;
    int32_t m_attackTaskId = -1;
    bool m_beBlocked = false;
    std::string m_goreName;
    // Body parts that a deadly hit hides, cuts off, or leaves on the body as separate meshes.
    CharacterPart m_partHide = CharacterPart::None;
    CharacterPart m_partCutoff = CharacterPart::None;
    CharacterPart m_partPrecut = CharacterPart::None;
    bool m_isNeedReactOnAttack = true;
    float m_punchTime = 0;
    int32_t m_punchCount = 0; // position in the victim's chain of reactions
    bool m_isAbilityAttack = false;
    int32_t m_enemyDBID = INT32_MIN; // the enemy's Character::DBID
    int32_t m_enemyAccountID = -1;
    // When the victim's shock and its immunity to hits start and end, in battle time; -1 if the hit doesn't cause them.
    // A shocked victim can't interrupt its reaction with an attack.
    float m_shockTimeStart = -1;
    float m_shockTimeEnd = -1;
    float m_hitImmuneTimeStart = -1;
    float m_hitImmuneTimeEnd = -1;
    bool m_hitImmuneChanged = false; // if false, the victim keeps the times that it already has

    void CopyFrom(const PunchInfo& info) { *this = info; }
    SyncData::PunchInfoSyncData ToSyncData() const;
    /// Skips characters that are no longer in this battle.
    void ApplySyncData(const SyncData::PunchInfoSyncData& syncData);

    bool IsAttacker(const Character& character) const;
    bool HasFlag(PunchInfoFlags flag) const { return HasAnyFlag(m_punchInfoFlags, flag); }
    bool HasBleedEffect() const;
    bool HasStunEffect() const;
    bool HasAbilityHitReaction() const;
    bool MayCauseHitResponse() const;
    std::string ToString() const;
};

}

using ZR_Core::MissType;
using ZR_Core::StunningType;
using ZR_Core::SyncData::PunchInfoSyncData;
