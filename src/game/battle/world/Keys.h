#pragma once

#include "game/battle/world/InteractiveObject.h"

namespace ZR_Core::Interactive {

struct KeyInfo : InteractiveObjectInfo {
    Vector3f Position;
    int32_t AccountID = 0;
    WIRE_RECORD(KeyInfo)
};
struct KeyGateInfo : InteractiveObjectInfo {
    uint32_t KeyUID = 0;
    bool IsOpened = false;
    WIRE_RECORD(KeyGateInfo)
};
struct KeyRespawnData : InteractiveObjectRespawnData {
    WIRE_RECORD(KeyRespawnData)
};

class Key : public InteractiveObject {
public:
    /// Raised when the key is picked up. The value is always false: the key is no longer visible.
    ActionNative<Key&, bool> EventChangeStatus;
    ActionNative<Key&> EventChangePosition;
    int32_t AccountID = -1; ///< the account that has it

    void PickUp(int32_t accountID, bool isInvokedOnSync);

    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    bool IsPossibleToInteractBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;
};

struct IPhysicKeyGate : virtual IPhysicInteractiv {
    virtual void Opened() = 0;
    virtual void Closed() = 0;
};

class KeyGate : public InteractiveObject {
public:
    ActionNative<KeyGate&> EventOpened;
    ActionNative<KeyGate&> EventClosed;
    bool IsOpened = false;
    uint32_t KeyUID = NoUID; ///< the key that opened it

    bool CanOpenByKey(const Key&) const { return true; }
    void Open(const Key& key);
    void Open();
    void Close();

    void Init(IConfigurationPoint& configPoint) override;
    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    /// Characters open gates without an animation.
    int32_t GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman&) const override { return -1; }
    bool IsPossibleToInteractBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;

private:
    IPhysicKeyGate& Gate() const { return dynamic_cast<IPhysicKeyGate&>(*Controller); }
};

}

/// Operations on all objects of a battle at once.
struct InteractivObjectManagerExtensions {
    static inline ActionNative<> EventOpenAllGates;
    /// Raises the event unless all gates were already open.
    static void OpenAllGates(const InteractivObjectManager& objects);

    // The data for a player who joins the battle.
    using Infos = BXList<base::Ref<InteractiveObjectInfo>>;
    static Infos GetInteractivObjectInfos(const InteractivObjectManager& objects);
    /// Creates missing objects. Throws Exception for a missing object that has to be part of the scene.
    static void SyncInteractivObjects(InteractivObjectManager& objects, const Infos& infos);
};
