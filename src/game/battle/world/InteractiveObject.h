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

/// What an object is made from: a point of the scene, a drop, or an object that exists elsewhere.
struct InteractiveObjectRespawnData : SharedWireRecord, ITargetConfigurationPoint {
    uint32_t UID = 0;
    bool IsSynced = false; // it was there before we came
    Vector3f Position;
    Quaternion Rotation;
    uint32_t ScenarioInteractivePointId = 0; // NoUID for what no point of the scenario owns
    std::string Name;
    ::InteractiveType InteractiveType{};
    WIRE_RECORD(InteractiveObjectRespawnData)
    uint32_t GetUID() const override { return UID; }
};

/// The state of an object, as it travels. The type goes ahead of it.
struct InteractiveObjectInfo : SharedWireRecord {
    ::InteractiveType Type{};
    uint32_t UID = 0;
    uint32_t InteractingCharacterUID = NoUID;
    WIRE_RECORD(InteractiveObjectInfo)

protected:
    InteractiveObjectInfo() = default; // each kind of object has a class of its own
};

struct IInteractivObjectCooldown {
    virtual float CooldownTimeLeft() const = 0;
    virtual float CooldownTimeTotal() const = 0;
};

/// Something that characters use: keys, gates, fires, grails, loot, hammer and torches.
class InteractiveObject : public ITarget, public IConfigurationInitable {
public:
    static inline ActionNative<InteractiveObject&, InteractiveObjectRespawnData&> CreateControllerFunc;
    static inline ActionNative<InteractiveObject&> DestroyControllerFunc;

    ActionNative<ITargetGroupDefend&> EventGroupDefendTriggered;
    ActionNative<InteractiveObject&> EventBeginProcessInteract;
    ActionNative<InteractiveObject&, bool> EventEndProcessInteract;

    uint32_t ScenarioInteractivePointId = 0;
    ::InteractiveType InteractiveType{};
    base::Ptr<IPhysicInteractiv> Controller;
    std::string Name;
    bool IsSynced = false;
    bool IsInited = false;
    bool Locked = false; ///< nobody may use it
    base::Ptr<CharacterHuman> InteractingCharacter;

    void Init(IConfigurationPoint& configPoint) override;
    void DeInit() override;
    virtual void Tick() {}
    virtual bool IsExpired() const { return false; }
    virtual void BeginProcessInteract(CharacterHuman& human);
    virtual void EndProcessInteract(CharacterHuman& character, bool isSuccess);
    /// The task that uses it; -1 for none.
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
    /// Now.
    bool IsInteractableBy(const Character& character) const override { return IsPossibleToInteractBy(character); }
    /// Whether he can use it at all.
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

}

namespace ZR_Core::Interactive {

/// Makes what belongs to a kind of object. Throws NotImplementedException for an unknown kind.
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
    /// Throws KeyNotFoundException for an unknown uid; none for another kind of target.
    base::Ptr<InteractiveObject> GetInteractive(uint32_t uid) const {
        return TargetController->GetUidTarget<InteractiveObject>(uid);
    }
    /// The first of a kind, or none.
    base::Ptr<InteractiveObject> FindOfType(InteractiveType type) const;
};

}

using ZR_Core::Interactive::InteractiveFactory;
using ZR_Core::Interactive::InteractiveObjectInfo;
using ZR_Core::Interactive::InteractiveObjectRespawnData;
