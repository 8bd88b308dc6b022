/*
 * Packs a hit for the network, unpacks it again, and answers questions about its effects.
 * ToSyncData replaces the characters and the weapon by their UIDs, and WriteTo sends a 16 bit
 * header, a fixed block and those optional parts that the header announces. On the receiving end
 * ReadFrom fills a record from the same sequence, then ApplySyncData looks up the UIDs in the
 * current battle. WriteTo and ReadFrom have to change together, since nothing but the order tells
 * which member a value belongs to.
 */
#include "game/battle/combat/PunchInfo.h"

#include "base/Describe.h"
#include "base/Wire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::SyncData {

// The order here doesn't set the binary layout: WriteTo and ReadFrom follow their own.
DESCRIBE(PunchInfoSyncData, DamageDone, AbsorbedAmount, RemainingAbsorbAmount, BleedingPower, BleedingTime,
         StunningTime, StunningType, Flags, PunchType, Valid, EnemyUID, EnemyUids, WeaponUID, AttackTaskId, BeBlocked,
         GoreName, PartHide, PartCutoff, PartPrecut, IsNeedReactOnAttack, PunchTime, PunchCount, IsAbilityAttack,
         EnemyDBID, EnemyAccountID, HitImmuneChanged, ShockTimeStart, ShockTimeEnd, HitImmuneTimeStart,
         HitImmuneTimeEnd)

namespace {

/// The bool members of a hit, and which of its optional parts follow. Most hits have few of these parts.
enum Bits : uint16_t {
    // These values travel in the header, so both ends must agree on them.
    IsValid = 0x1,
    NeedsReaction = 0x2,
    IsAbility = 0x4,
    IsBlocked = 0x8,
    // Doubles as HitImmuneChanged itself: the four times follow exactly when that member is true.
    HasTimeWindows = 0x10,
    HasAbsorb = 0x20,
    HasBleeding = 0x40,
    HasStun = 0x80,
    HasFlags = 0x100,
    HasType = 0x200,
    HasEnemies = 0x400, // not set if EnemyUids contains only EnemyUID
    HasGore = 0x800,
    // If neither this nor CountIsOne is set, the count follows as a number. A count of 3 takes
    // this longer way.
    CountIsZero = 0x1000,
    CountIsOne = 0x2000,
    HasAccount = 0x4000,
};

// Tests each condition on its own and joins the bits of those that hold. A valid hit that needs a
// reaction, has a PunchCount of 1 and meets no other condition gives 0x1 + 0x2 + 0x2000 = 0x2003.
// A part may only be left out if ReadFrom can restore its values without it, so a condition has to
// match the defaults of the record.
uint16_t BitsOf(const PunchInfoSyncData& hit) {
    const std::pair<bool, uint16_t> conditions[] = {
        {hit.Valid, IsValid},
        {hit.IsNeedReactOnAttack, NeedsReaction},
        {hit.IsAbilityAttack, IsAbility},
        {hit.BeBlocked, IsBlocked},
        {hit.HitImmuneChanged, HasTimeWindows},
        {!Mathf::IsNearZero(hit.AbsorbedAmount), HasAbsorb},
        {!Mathf::IsNearZero(hit.BleedingPower) || hit.BleedingTime != 0, HasBleeding},
        {!Mathf::IsNearZero(hit.StunningTime) || hit.StunningType != StunningType::Default, HasStun},
        {hit.Flags != PunchInfoFlags{}, HasFlags},
        {hit.PunchType != PunchType::Default, HasType},
        {hit.EnemyUids.Count() >= 2 || !hit.EnemyUids.Contains(hit.EnemyUID), HasEnemies},
        {!hit.GoreName.empty() || (hit.PartHide | hit.PartCutoff | hit.PartPrecut) != CharacterPart::None, HasGore},
        {hit.PunchCount == 0, CountIsZero},
        {hit.PunchCount == 1, CountIsOne},
        {hit.EnemyAccountID != -1, HasAccount},
    };
    uint16_t bits = 0;
    for (const auto& [holds, bit] : conditions)
        if (holds) bits |= bit;
    return bits;
}

}

// The header goes first because the reader needs it to know which parts come next.
void PunchInfoSyncData::WriteTo(base::BinaryWriter& writer) const {
    const uint16_t bits = BitsOf(*this);
    // The fold over the comma operator writes the arguments from left to right, so their order in
    // a call is their order in the stream.
    const auto write = [&writer](const auto&... values) { (writer.Write(values), ...); };
    // AttackTaskId is sent as a signed 16 bit number, which keeps the default of -1 intact.
    write(bits, DamageDone, PunchTime, EnemyDBID, EnemyUID, WeaponUID, static_cast<int16_t>(AttackTaskId));
    if (bits & HasTimeWindows) write(ShockTimeStart, ShockTimeEnd, HitImmuneTimeStart, HitImmuneTimeEnd);
    // The remaining amount depends on the absorbed one: if AbsorbedAmount is near zero, neither is
    // sent.
    if (bits & HasAbsorb) write(AbsorbedAmount, RemainingAbsorbAmount);
    if (bits & HasBleeding) write(BleedingPower, BleedingTime);
    if (bits & HasStun) write(StunningTime, static_cast<uint8_t>(StunningType));
    if (bits & HasFlags) write(static_cast<int32_t>(Flags));
    if (bits & HasType) write(static_cast<uint8_t>(PunchType));
    // An empty list is sent too, because it doesn't contain EnemyUID. Without the bit, the reader
    // would make it a list of one.
    if (bits & HasEnemies) write(EnemyUids);
    if (bits & HasGore) {
        write(GoreName);
        for (const CharacterPart part : {PartHide, PartCutoff, PartPrecut}) write(static_cast<int16_t>(part));
    }
    if (!(bits & (CountIsZero | CountIsOne))) write(PunchCount);
    if (bits & HasAccount) write(EnemyAccountID);
}

// Expects a newly created or Reset record. Most parts that are absent leave their members
// untouched, so values of an earlier hit would show through, and EnemyUID would be added to a list
// that already has entries.
void PunchInfoSyncData::ReadFrom(base::BinaryReader& reader) {
    const auto bits = reader.Read<uint16_t>();
    const auto read = [&reader](auto&... values) { (reader.Read(values), ...); };
    Valid = bits & IsValid;
    IsNeedReactOnAttack = bits & NeedsReaction;
    IsAbilityAttack = bits & IsAbility;
    BeBlocked = bits & IsBlocked;
    HitImmuneChanged = bits & HasTimeWindows;
    read(DamageDone, PunchTime, EnemyDBID, EnemyUID, WeaponUID);
    AttackTaskId = reader.Read<int16_t>();
    if (bits & HasTimeWindows) read(ShockTimeStart, ShockTimeEnd, HitImmuneTimeStart, HitImmuneTimeEnd);
    if (bits & HasAbsorb) read(AbsorbedAmount, RemainingAbsorbAmount);
    if (bits & HasBleeding) read(BleedingPower, BleedingTime);
    if (bits & HasStun) {
        read(StunningTime);
        // The member StunningType hides the enum of the same name in here, hence the qualified
        // name. PunchType below needs the same.
        StunningType = static_cast<ZR_Core::StunningType>(reader.Read<uint8_t>());
    }
    if (bits & HasFlags) Flags = static_cast<PunchInfoFlags>(reader.Read<int32_t>());
    // Default is set explicitly when the type is absent, because a new record starts with
    // PunchType::Number.
    PunchType = bits & HasType ? static_cast<::PunchType>(reader.Read<uint8_t>()) : ::PunchType::Default;
    if (bits & HasEnemies)
        read(EnemyUids);
    else
        EnemyUids.Add(EnemyUID);
    // The name and the three parts share one bit, so a hit with just a PartCutoff also carries an
    // empty name and two values of None.
    if (bits & HasGore) {
        read(GoreName);
        for (CharacterPart* part : {&PartHide, &PartCutoff, &PartPrecut})
            *part = static_cast<CharacterPart>(reader.Read<int16_t>());
    }
    // Reads from the stream only if both count bits are clear, matching the condition in WriteTo.
    PunchCount = bits & CountIsZero ? 0 : bits & CountIsOne ? 1 : reader.Read<uint16_t>();
    if (bits & HasAccount) read(EnemyAccountID);
    // NaN or infinity in these amounts would spread through later arithmetic, such as health. The
    // check comes after the last read, so the record is already filled when this throws.
    for (const float amount : {DamageDone, AbsorbedAmount, RemainingAbsorbAmount, BleedingPower, StunningTime})
        if (!std::isfinite(amount)) throw base::FormatException("A hit contains a value that isn't finite.");
}

}

namespace ZR_Core::Punch {

// A missing enemy or weapon leaves NoUID in the record, which ApplySyncData turns back into null.
// Entries of m_enemies are dereferenced unchecked, so the list must not hold null.
SyncData::PunchInfoSyncData PunchInfo::ToSyncData() const {
    SyncData::PunchInfoSyncData data;
    data.DamageDone = m_damageDone;
    data.AbsorbedAmount = m_absorbedAmount;
    data.RemainingAbsorbAmount = m_remainingAbsorbAmount;
    data.BleedingPower = m_bleedingPower;
    data.BleedingTime = m_bleedingTime;
    data.StunningTime = m_stunningTime;
    data.StunningType = m_stunningType;
    data.Flags = m_punchInfoFlags;
    data.PunchType = m_type;
    data.Valid = m_valid;
    if (m_enemy) data.EnemyUID = m_enemy->UID();
    data.EnemyUids = m_enemies.ConvertAll([](const base::Ptr<Character>& enemy) { return enemy->UID(); });
    if (m_weapon) data.WeaponUID = m_weapon->UID();
    data.AttackTaskId = m_attackTaskId;
    data.BeBlocked = m_beBlocked;
    data.GoreName = m_goreName;
    data.PartHide = m_partHide;
    data.PartCutoff = m_partCutoff;
    data.PartPrecut = m_partPrecut;
    data.IsNeedReactOnAttack = m_isNeedReactOnAttack;
    data.PunchTime = m_punchTime;
    data.PunchCount = static_cast<uint16_t>(m_punchCount);
    data.IsAbilityAttack = m_isAbilityAttack;
    data.EnemyDBID = m_enemyDBID;
    data.EnemyAccountID = m_enemyAccountID;
    data.HitImmuneChanged = m_hitImmuneChanged;
    data.ShockTimeStart = m_shockTimeStart;
    data.ShockTimeEnd = m_shockTimeEnd;
    data.HitImmuneTimeStart = m_hitImmuneTimeStart;
    data.HitImmuneTimeEnd = m_hitImmuneTimeEnd;
    return data;
}

// Needs a running battle, as the controller is dereferenced at once. All members are overwritten,
// so the hit may have been used before.
void PunchInfo::ApplySyncData(const SyncData::PunchInfoSyncData& syncData) {
    const BattleController& battle = *GameProgram().BattleController();
    const auto characterOf = [&battle](uint32_t uid) -> base::Ptr<Character> {
        return uid == NoUID ? nullptr : battle.CharacterManager->TryGetCharacterHuman(uid);
    };
    m_damageDone = syncData.DamageDone;
    m_absorbedAmount = syncData.AbsorbedAmount;
    m_remainingAbsorbAmount = syncData.RemainingAbsorbAmount;
    m_bleedingPower = syncData.BleedingPower;
    m_bleedingTime = syncData.BleedingTime;
    m_stunningTime = syncData.StunningTime;
    m_stunningType = syncData.StunningType;
    m_punchInfoFlags = syncData.Flags;
    m_type = syncData.PunchType;
    m_valid = syncData.Valid;
    // Cleared first because the loop only adds; the enemies of the previous hit would stay
    // otherwise.
    m_enemies.Clear();
    for (const uint32_t uid : syncData.EnemyUids)
        if (const auto enemy = characterOf(uid)) m_enemies.Add(enemy);
    // Becomes null if the character can't be found. The DBID and the account ID are still copied
    // below, so they can identify an enemy who has left.
    m_enemy = characterOf(syncData.EnemyUID);
    m_weapon = syncData.WeaponUID == NoUID ? nullptr : battle.WeaponManager->TryGetWeapon(syncData.WeaponUID);
    m_beBlocked = syncData.BeBlocked;
    m_goreName = syncData.GoreName;
    m_partHide = syncData.PartHide;
    m_partCutoff = syncData.PartCutoff;
    m_partPrecut = syncData.PartPrecut;
    m_punchTime = syncData.PunchTime;
    m_punchCount = syncData.PunchCount;
    m_isAbilityAttack = syncData.IsAbilityAttack;
    m_enemyDBID = syncData.EnemyDBID;
    m_enemyAccountID = syncData.EnemyAccountID;
    m_hitImmuneChanged = syncData.HitImmuneChanged;
    m_shockTimeStart = syncData.ShockTimeStart;
    m_shockTimeEnd = syncData.ShockTimeEnd;
    m_hitImmuneTimeStart = syncData.HitImmuneTimeStart;
    m_hitImmuneTimeEnd = syncData.HitImmuneTimeEnd;
    m_attackTaskId = syncData.AttackTaskId;
    m_isNeedReactOnAttack = syncData.IsNeedReactOnAttack;
}

// Compares object identity, not UIDs. A hit without an enemy matches nobody, because the address
// of a reference is never null.
bool PunchInfo::IsAttacker(const Character& character) const {
    return m_enemy == &character || m_enemies.Exists([&](const auto& enemy) { return enemy == &character; });
}

// Either sign is enough: a hit of a bleeding type counts even with a power of 0.
bool PunchInfo::HasBleedEffect() const { return m_bleedingPower > 0 || IsBleeding(m_type); }

bool PunchInfo::HasStunEffect() const {
    return m_type == PunchType::Stunning || m_type == PunchType::Interrupt || m_stunningTime > 0;
}

bool PunchInfo::HasAbilityHitReaction() const {
    return m_isAbilityAttack || HasFlag(PunchInfoFlags::OverrideHitAsAbility);
}

// A blocked hit passes the first test even if it needs no reaction. Bleeding then rules out a
// response whatever the flags say, while an interrupt attack is let through if it has
// IgnoreStunWhenApplyingShock. A blocked interrupt attack without that flag therefore gives false.
bool PunchInfo::MayCauseHitResponse() const {
    if (!m_isNeedReactOnAttack && !m_beBlocked) return false;
    if (HasBleedEffect()) return false;
    return !IsInterruptAttack(m_type) || HasFlag(PunchInfoFlags::IgnoreStunWhenApplyingShock);
}

// A short summary with enums as numbers. A missing enemy or weapon appears as an empty JSON value,
// so the four keys are present in either case.
std::string PunchInfo::ToString() const {
    base::Json json = base::Json::Object();
    json.Set("Damage", base::Json(m_damageDone));
    json.Set("Type", base::Json(static_cast<int32_t>(m_type)));
    json.Set("Enemy", m_enemy ? base::Json(static_cast<int32_t>(m_enemy->ViewType)) : base::Json());
    json.Set("Weapon", m_weapon ? base::Json(static_cast<int32_t>(m_weapon->WeaponType())) : base::Json());
    return json.ToString();
}

}
