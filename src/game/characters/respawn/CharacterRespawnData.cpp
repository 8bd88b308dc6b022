/*
 * Converts the data of a character to bytes and back, and to JSON text. WriteTo and ReadFrom run
 * the same Serialize template with an archive that either writes or reads, so their order can't
 * diverge. Each flag precedes the part that it governs, because the reader needs it to know
 * whether that part follows. CopyFrom applies the same conditions in memory, and Clone builds on
 * it.
 */
#include "game/characters/respawn/CharacterRespawnData.h"

#include "base/DescribeWire.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Core {

// Unlike Serialize, this list includes RespawnPointName and has no conditions.
DESCRIBE(CharacterRespawnData, IsSyncData, Alive, HasUniqueWeapon, DBID, AccountID, BaseHealth, ChestHealth,
         HelmetHealth, ShieldHealth, CurrentHealth, RPGHealth, Absorb, TotalDamage, RPGDamage, Position, TargetDir,
         ControlType, UID, TeamUID, Name, ViewType, ActiveActions, HasTarget, TargetType, TargetUID, TargetPoint,
         IsRunToTarget, SessionInfoIndex, AbilityLevels, AbilityLastActivateTimes, AppliedComboActions,
         ComboActionCurrentTime, RightWeaponInfo, LeftWeaponInfo, Helmet, Chest, LocomotionSyncData, IsHidenWeaponValid,
         IsHidenWeaponRightHand, HidenWeaponInfo, IsHiddenSecondaryWeaponValid, IsHiddenSecondaryWeaponRightHand,
         HiddenSecondaryWeaponInfo, StunningTime, NPCConfig, HaveGrail, NeedMoveToPointAfterSpawn, MoveTargetPoint,
         NPCLevel, ReceivePunchSyncData, SelectedAIMode, RespawnPointName)

namespace {

// A single list of the parts, in the order in which they are sent, is used for both writing and reading. Flags say
// which parts are omitted.
template <class Record, class Archive> void Serialize(Record& data, Archive archive) {
    // The archive gets values without names, so both ends must agree on the order and the types. A
    // field that is added here changes the format for both.
    archive(data.IsSyncData, data.Alive, data.HasUniqueWeapon, data.DBID, data.AccountID, data.BaseHealth,
            data.ChestHealth, data.HelmetHealth, data.ShieldHealth, data.CurrentHealth, data.RPGHealth, data.Absorb,
            data.TotalDamage, data.RPGDamage, data.Position, data.TargetDir);
    // Sent as one signed byte, so the enum's values must lie between -128 and 127.
    archive.template Narrow<int8_t>(data.ControlType);
    archive(data.UID, data.TeamUID, data.Name, data.ViewType, data.ActiveActions, data.HasTarget);
    archive.template Narrow<uint8_t>(data.TargetType);
    archive(data.TargetUID, data.TargetPoint, data.IsRunToTarget, data.SessionInfoIndex, data.AbilityLevels,
            data.AbilityLastActivateTimes, data.AppliedComboActions, data.ComboActionCurrentTime, data.RightWeaponInfo,
            data.LeftWeaponInfo, data.Helmet, data.Chest, data.LocomotionSyncData, data.IsHidenWeaponValid);
    // When reading, an omitted part keeps the value that the record had before.
    if (data.IsHidenWeaponValid) archive(data.IsHidenWeaponRightHand, data.HidenWeaponInfo);
    archive(data.IsHiddenSecondaryWeaponValid);
    if (data.IsHiddenSecondaryWeaponValid)
        archive(data.IsHiddenSecondaryWeaponRightHand, data.HiddenSecondaryWeaponInfo);
    archive(data.StunningTime);
    // IsNPC depends on TeamUID, which must therefore be read before this point.
    if (data.IsNPC()) archive(data.NPCConfig);
    archive(data.HaveGrail, data.NeedMoveToPointAfterSpawn);
    if (data.NeedMoveToPointAfterSpawn) archive(data.MoveTargetPoint);
    archive(data.NPCLevel, data.ReceivePunchSyncData, data.SelectedAIMode);
}

struct OutputArchive {
    base::BinaryWriter& Writer;
    template <class... V> void operator()(const V&... values) const {
        (base::wire::DefaultFormat::Write(Writer, values), ...);
    }
    template <class T, class V> void Narrow(const V& value) const { Writer.Write(static_cast<T>(value)); }
};
struct InputArchive {
    base::BinaryReader& Reader;
    template <class... V> void operator()(V&... values) const {
        (base::wire::DefaultFormat::Read(Reader, values), ...);
    }
    // `T` must be the type that was written, or all later values would be read from the wrong
    // place.
    template <class T, class V> void Narrow(V& value) const { value = static_cast<V>(Reader.Read<T>()); }
};

}

void CharacterRespawnData::WriteTo(base::BinaryWriter& writer) const { Serialize(*this, OutputArchive{writer}); }
void CharacterRespawnData::ReadFrom(base::BinaryReader& reader) { Serialize(*this, InputArchive{reader}); }

// Leaves this record as if it had read what `data` writes. A condition that changes in Serialize
// must change here too.
void CharacterRespawnData::CopyFrom(const CharacterRespawnData& data) {
    // Parts that aren't sent keep their values.
    CharacterRespawnData copy = data;
    if (!data.IsHidenWeaponValid) {
        copy.IsHidenWeaponRightHand = IsHidenWeaponRightHand;
        copy.HidenWeaponInfo = HidenWeaponInfo;
    }
    if (!data.IsHiddenSecondaryWeaponValid) {
        copy.IsHiddenSecondaryWeaponRightHand = IsHiddenSecondaryWeaponRightHand;
        copy.HiddenSecondaryWeaponInfo = HiddenSecondaryWeaponInfo;
    }
    if (!data.IsNPC()) copy.NPCConfig = NPCConfig;
    if (!data.NeedMoveToPointAfterSpawn) copy.MoveTargetPoint = MoveTargetPoint;
    copy.RespawnPointName = RespawnPointName;
    *this = std::move(copy);
}

CharacterRespawnData CharacterRespawnData::Clone() const {
    // The clone starts from defaults, so parts that aren't sent, such as RespawnPointName, don't
    // carry over from this record.
    CharacterRespawnData clone;
    clone.CopyFrom(*this);
    return clone;
}

std::string CharacterRespawnData::ToString() const { return JsonSerializer::ToJson(*this); }

}
