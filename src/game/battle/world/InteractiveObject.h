#pragma once

#include "base/Record.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/SharedRecord.h"

namespace ZR_Core::Interactive {

struct IPhysicInteractiv {
    virtual ~IPhysicInteractiv() = default;
    virtual void Init() = 0;
    virtual void DeInit() = 0;
};

/// The data that an object is created from: a point in the scene, a dropped item, or an object that exists on another
/// machine.
struct InteractiveObjectRespawnData : SharedWireRecord, ITargetConfigurationPoint {
    uint32_t UID = 0;
    bool IsSynced = false; // it existed before the player joined
    Vector3f Position;
    Quaternion Rotation;
    uint32_t ScenarioInteractivePointId = 0; // NoUID if it doesn't belong to a point of the scenario
    std::string Name;
    ::InteractiveType InteractiveType{};
    WIRE_RECORD(InteractiveObjectRespawnData)
    uint32_t GetUID() const override { return UID; }
};

/// The state of an object, as sent over the network. The type is sent first.
struct InteractiveObjectInfo : SharedWireRecord {
    ::InteractiveType Type{};
    uint32_t UID = 0;
    uint32_t InteractingCharacterUID = NoUID;
    WIRE_RECORD(InteractiveObjectInfo)

protected:
    InteractiveObjectInfo() = default; // each object type has its own subclass
};

struct IInteractivObjectCooldown {
    virtual float CooldownTimeLeft() const = 0;
    virtual float CooldownTimeTotal() const = 0;
};

/// An object that characters can use: keys, gates, fires, grails, loot, hammers and torches.
class InteractiveObject : public ITarget, public IConfigurationInitable {
public:
    // Installed once by arena/bridge. They create and destroy the Controller.
    static inline ActionNative<InteractiveObject&, InteractiveObjectRespawnData&> CreateControllerFunc;
    static inline ActionNative<InteractiveObject&> DestroyControllerFunc;

    ActionNative<ITargetGroupDefend&> EventGroupDefendTriggered; ///< not used
    ActionNative<InteractiveObject&> EventBeginProcessInteract;
    ActionNative<InteractiveObject&, bool> EventEndProcessInteract;

    uint32_t ScenarioInteractivePointId = 0;
    ::InteractiveType InteractiveType{};
    base::Ptr<IPhysicInteractiv> Controller;
    std::string Name;
    bool IsSynced = false;
    bool IsInited = false;
    bool Locked = false; ///< can't be used by anyone
    base::Ptr<CharacterHuman> InteractingCharacter;

    void Init(IConfigurationPoint& configPoint) override;
    void DeInit() override;
    virtual void Tick() {}
    virtual bool IsExpired() const { return false; }
    virtual void BeginProcessInteract(CharacterHuman& human);
    virtual void EndProcessInteract(CharacterHuman& character, bool isSuccess);
    /// The animation task for using the object; -1 if there is none.
    virtual int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const = 0;
    virtual base::Ref<InteractiveObjectInfo> GetSyncData() const;
    virtual void ApplySyncData(const InteractiveObjectInfo& info);

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    Vector3f HitPosition() const override { return m_position; }
    ::TargetType TargetType() const override { return ::TargetType::InteractivObject; }
    bool IsTerrain() const override { return false; }
    bool IsValid() const override { return IsInited; }
    bool HasValidPosition() const override { return IsInited; }
    /// True if the character can use it now. Objects with a cooldown override this.
    bool IsInteractableBy(const Character& character) const override { return IsPossibleToInteractBy(character); }
    /// True if the character can use it now, or as soon as its cooldown has ended.
    bool IsPossibleToInteractBy(const Character& character) const override;
    Vector3f Position() const override { return m_position; }
    Quaternion Rotation() const override { return m_rotation; }
    std::string ToString() const override;

protected:
    bool IsInteracting(const CharacterHuman& character) const { return InteractingCharacter == &character; }
    Vector3f m_position;
    Quaternion m_rotation;

private:
    uint32_t m_uid = 0;
};

/// Creates the objects and records of each object type. Throws NotImplementedException for an unknown type.
struct InteractiveFactory {
    static base::Ref<InteractiveObject> Create(InteractiveType type);
    static base::Ref<InteractiveObjectInfo> CreateObjectInfo(InteractiveType type);
    static base::Ref<InteractiveObjectRespawnData> CreateRespawnData(InteractiveType type);
};

}

namespace ZR_Core::Managers {

class InteractivObjectManager : public TargetManager<InteractiveObject> {
public:
    using TargetManager::TargetManager;

    void Tick() override;
    base::Ptr<InteractiveObject> Create(IConfigurationPoint& config) override;
    /// Throws KeyNotFoundException for an unknown UID; returns null if the target isn't an interactive object.
    base::Ptr<InteractiveObject> GetInteractive(uint32_t uid) const {
        return TargetController->GetUidTarget<InteractiveObject>(uid);
    }
    /// The first object of the type, or null.
    base::Ptr<InteractiveObject> FindByType(InteractiveType type) const;
};

}

using ZR_Core::Interactive::InteractiveFactory;
using ZR_Core::Interactive::InteractiveObjectInfo;
using ZR_Core::Interactive::InteractiveObjectRespawnData;
