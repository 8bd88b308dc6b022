#include "game/characters/respawn/CharacterRespawnData.h"

#include "base/DescribeWire.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Core {

DESCRIBE(CharacterRespawnData, IsSyncData, Alive, HasUniqueWeapon, DBID, AccountID, BaseHealth, ChestHealth,
         HelmetHealth, ShieldHealth, CurrentHealth, RPGHealth, Absorb, TotalDamage, RPGDamage, Position, TargetDir,
         ControlType, UID, TeamUID, Name, ViewType, ActiveActions, HasTarget, TargetType, TargetUID, TargetPoint,
         IsRunToTarget, SessionInfoIndex, AbilityLevels, AbilityLastActivateTimes, AppliedComboActions,
         ComboActionCurrentTime, RightWeaponInfo, LeftWeaponInfo, Helmet, Chest, LocomotionSyncData, IsHidenWeaponValid,
         IsHidenWeaponRightHand, HidenWeaponInfo, IsHiddenSecondaryWeaponValid, IsHiddenSecondaryWeaponRightHand,
         HiddenSecondaryWeaponInfo, StunningTime, NPCConfig, HaveGrail, NeedMoveToPointAfterSpawn, MoveTargetPoint,
         NPCLevel, ReceivePunchSyncData, SelectedAIMode, RespawnPointName)

namespace {

// A single list of the parts, in byte order, is used for both writing and reading. Flags at the start say which parts
// are omitted.
template <class Record, class Form> void Serialize(Record& rd, Form form) {
    form(rd.IsSyncData, rd.Alive, rd.HasUniqueWeapon, rd.DBID, rd.AccountID, rd.BaseHealth, rd.ChestHealth,
         rd.HelmetHealth, rd.ShieldHealth, rd.CurrentHealth, rd.RPGHealth, rd.Absorb, rd.TotalDamage, rd.RPGDamage,
         rd.Position, rd.TargetDir);
    form.template Narrow<int8_t>(rd.ControlType);
    form(rd.UID, rd.TeamUID, rd.Name, rd.ViewType, rd.ActiveActions, rd.HasTarget);
    form.template Narrow<uint8_t>(rd.TargetType);
    form(rd.TargetUID, rd.TargetPoint, rd.IsRunToTarget, rd.SessionInfoIndex, rd.AbilityLevels,
         rd.AbilityLastActivateTimes, rd.AppliedComboActions, rd.ComboActionCurrentTime, rd.RightWeaponInfo,
         rd.LeftWeaponInfo, rd.Helmet, rd.Chest, rd.LocomotionSyncData, rd.IsHidenWeaponValid);
    if (rd.IsHidenWeaponValid) form(rd.IsHidenWeaponRightHand, rd.HidenWeaponInfo);
    form(rd.IsHiddenSecondaryWeaponValid);
    if (rd.IsHiddenSecondaryWeaponValid) form(rd.IsHiddenSecondaryWeaponRightHand, rd.HiddenSecondaryWeaponInfo);
    form(rd.StunningTime);
    if (rd.IsNPC()) form(rd.NPCConfig);
    form(rd.HaveGrail, rd.NeedMoveToPointAfterSpawn);
    if (rd.NeedMoveToPointAfterSpawn) form(rd.MoveTargetPoint);
    form(rd.NPCLevel, rd.ReceivePunchSyncData, rd.SelectedAIMode);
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
    template <class T, class V> void Narrow(V& value) const { value = static_cast<V>(Reader.Read<T>()); }
};

}

void CharacterRespawnData::WriteTo(base::BinaryWriter& writer) const { Serialize(*this, OutputArchive{writer}); }
void CharacterRespawnData::ReadFrom(base::BinaryReader& reader) { Serialize(*this, InputArchive{reader}); }

void CharacterRespawnData::CopyFrom(const CharacterRespawnData& rd) {
    // Parts that aren't sent keep their values.
    CharacterRespawnData copy = rd;
    if (!rd.IsHidenWeaponValid) {
        copy.IsHidenWeaponRightHand = IsHidenWeaponRightHand;
        copy.HidenWeaponInfo = HidenWeaponInfo;
    }
    if (!rd.IsHiddenSecondaryWeaponValid) {
        copy.IsHiddenSecondaryWeaponRightHand = IsHiddenSecondaryWeaponRightHand;
        copy.HiddenSecondaryWeaponInfo = HiddenSecondaryWeaponInfo;
    }
    if (!rd.IsNPC()) copy.NPCConfig = NPCConfig;
    if (!rd.NeedMoveToPointAfterSpawn) copy.MoveTargetPoint = MoveTargetPoint;
    copy.RespawnPointName = RespawnPointName;
    *this = std::move(copy);
}

CharacterRespawnData CharacterRespawnData::Clone() const {
    CharacterRespawnData clone;
    clone.CopyFrom(*this);
    return clone;
}

std::string CharacterRespawnData::ToString() const { return JsonSerializer::ToJson(*this); }

}
