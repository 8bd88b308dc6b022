#include "game/battle/world/ThorHammer.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectManager.h"

namespace ZR_Core::Interactive {

namespace {

void WriteEffects(base::BinaryWriter& writer, const HammerEffects& effects) {
    writer.Write(effects.Count());
    for (const auto& effect : effects) CharacterEffectManager::WriteBalanceDesc(writer, *effect);
}

HammerEffects ReadEffects(base::BinaryReader& reader) {
    HammerEffects effects;
    for (auto left = reader.ReadCount(); left > 0; left--) effects.Add(CharacterEffectManager::ReadBalanceDesc(reader));
    return effects;
}

}

DESCRIBE(ThorHammerInfo, Base<InteractiveObjectInfo>, Position, Rotation, CooldownTime)
void ThorHammerInfo::WriteTo(base::BinaryWriter& writer) const {
    InteractiveObjectInfo::WriteTo(writer);
    base::wire::WriteFields(writer, this, Position, Rotation);
    WriteEffects(writer, CharacterEffects);
    writer.Write(CooldownTime);
}
void ThorHammerInfo::ReadFrom(base::BinaryReader& reader) {
    InteractiveObjectInfo::ReadFrom(reader);
    base::wire::ReadFields(reader, this, Position, Rotation);
    CharacterEffects = ReadEffects(reader);
    CooldownTime = reader.Read<float>();
}

DESCRIBE(ThorHammerRespawnData, Base<InteractiveObjectRespawnData>, DroppedByAccountId, CooldownTime)
void ThorHammerRespawnData::WriteTo(base::BinaryWriter& writer) const {
    InteractiveObjectRespawnData::WriteTo(writer);
    WriteEffects(writer, CharacterEffects);
    writer.Write(DroppedByAccountId);
    writer.Write(CooldownTime);
}
void ThorHammerRespawnData::ReadFrom(base::BinaryReader& reader) {
    InteractiveObjectRespawnData::ReadFrom(reader);
    CharacterEffects = ReadEffects(reader);
    DroppedByAccountId = reader.Read<int32_t>();
    CooldownTime = reader.Read<float>();
}

void ThorHammer::Init(IConfigurationPoint& configPoint) {
    InteractiveObject::Init(configPoint);
    const auto& point = PointAs<ThorHammerRespawnData>(configPoint);
    CharacterEffects = point.CharacterEffects;
    m_cooldownTimeLeft = m_cooldownTimeTotal = point.CooldownTime;
    DroppedByAccountId = point.DroppedByAccountId;
}

void ThorHammer::Tick() {
    if (m_cooldownTimeLeft > 0) m_cooldownTimeLeft -= TimeManager::DeltaTime;
}

bool ThorHammer::IsInteractableBy(const Character& character) const {
    return IsPossibleToInteractBy(character) && m_cooldownTimeLeft <= 0;
}

int32_t ThorHammer::GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman& id) const {
    return id.PickUpLoot;
}

void ThorHammer::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    const auto listener = GameProgram().SceneController()->ScenarioManager()->Listener;
    if (isSuccess && IsInteracting(character) && listener) listener->OnThorHammerPickedUp(character, *this);
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

void ThorHammer::ApplyThorEffect(CharacterHuman& target) {
    BattleController& battle = *GameProgram().BattleController();
    for (const auto& effect : CharacterEffects) {
        const auto desc = base::Make<EffectActivateDesc>();
        desc->SetDirectBalanceDesc(effect);
        desc->OwnerUID = target.UID();
        desc->OwnerAccountID = target.AccountID();
        desc->ActivateTime = TimeManager::BattleHostTime();
        battle.CharacterEffectManager->Create(*desc);
    }
    EventPickedUp.SafeInvoke(target);
    battle.InteractivObjectManager->DeregisterImmediate(*this);
}

base::Ref<InteractiveObjectInfo> ThorHammer::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    auto& hammer = static_cast<ThorHammerInfo&>(*info);
    hammer.Position = m_position;
    hammer.Rotation = m_rotation;
    hammer.CharacterEffects = CharacterEffects;
    hammer.CooldownTime = m_cooldownTimeLeft;
    return info;
}

void ThorHammer::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& hammer = dynamic_cast<const ThorHammerInfo&>(info);
    m_position = hammer.Position;
    m_rotation = hammer.Rotation;
    CharacterEffects = hammer.CharacterEffects;
    m_cooldownTimeLeft = hammer.CooldownTime;
}

}
