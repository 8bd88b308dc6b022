#include "game/battle/world/Keys.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_Core::Interactive {

DESCRIBE_WIRE(KeyInfo, Base<InteractiveObjectInfo>, Position, AccountID)
DESCRIBE_WIRE(KeyGateInfo, Base<InteractiveObjectInfo>, KeyUID, IsOpened)
DESCRIBE_WIRE(KeyRespawnData, Base<InteractiveObjectRespawnData>)

void Key::PickUp(int32_t accountID, bool isInvokedOnSync) {
    AccountID = accountID;
    GameProgram().BattleController()->LootController->PickUpKey(accountID, *this, isInvokedOnSync);
    EventChangeStatus.SafeInvoke(*this, /*isVisible*/ false);
}

bool Key::IsPossibleToInteractBy(const Character& character) const {
    return InteractiveObject::IsPossibleToInteractBy(character) && AccountID == -1;
}

int32_t Key::GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman& id) const { return id.PickUpKey; }

void Key::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    if (isSuccess && IsInteracting(character)) PickUp(character.AccountID(), /*isInvokedOnSync*/ false);
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

base::Ref<InteractiveObjectInfo> Key::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData(); // creates the info for this type of object
    auto& key = static_cast<KeyInfo&>(*info);
    key.Position = m_position;
    key.AccountID = AccountID;
    return info;
}

void Key::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& key = dynamic_cast<const KeyInfo&>(info);
    if (m_position != key.Position) {
        m_position = key.Position;
        EventChangePosition.SafeInvoke(*this);
    }
    // Keys are never given back.
    if (key.AccountID != AccountID && key.AccountID != -1) PickUp(key.AccountID, /*isInvokedOnSync*/ true);
}

void KeyGate::Init(IConfigurationPoint& configPoint) {
    InteractiveObject::Init(configPoint);
    if (!dynamic_cast<IPhysicKeyGate*>(Controller.Get()))
        throw base::InvalidCastException("The controller of a key gate has to implement IPhysicKeyGate.");
}

void KeyGate::Open(const Key& key) {
    KeyUID = key.UID();
    Open();
}

void KeyGate::Open() {
    IsOpened = true;
    EventOpened.SafeInvoke(*this);
    Gate().Opened();
}

void KeyGate::Close() {
    if (!IsOpened) return;
    IsOpened = false;
    KeyUID = NoUID;
    EventClosed.SafeInvoke(*this);
    Gate().Closed();
}

bool KeyGate::IsPossibleToInteractBy(const Character& character) const {
    return InteractiveObject::IsPossibleToInteractBy(character) && !IsOpened &&
           !GameProgram().BattleController()->LootController->GetCollectedKeys(character.AccountID()).empty();
}

void KeyGate::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    if (isSuccess && IsInteracting(character)) character.OpenGate(*this);
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

base::Ref<InteractiveObjectInfo> KeyGate::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    auto& gate = static_cast<KeyGateInfo&>(*info);
    gate.KeyUID = KeyUID;
    gate.IsOpened = IsOpened;
    return info;
}

void KeyGate::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& gate = dynamic_cast<const KeyGateInfo&>(info);
    KeyUID = gate.KeyUID;
    if (gate.IsOpened != IsOpened) gate.IsOpened ? Open() : Close();
}

}

void InteractivObjectManagerExtensions::OpenAllGates(const InteractivObjectManager& objects) {
    bool wasClosed = false;
    for (const auto& gate : objects.GetObjects<KeyGate>()) {
        if (gate->IsOpened) continue;
        gate->Open();
        wasClosed = true;
    }
    if (wasClosed) EventOpenAllGates.SafeInvoke();
}
