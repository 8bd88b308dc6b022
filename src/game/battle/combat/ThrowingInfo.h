#pragma once

#include "game/battle/session/ITarget.h"

namespace ZR_Core::Weapons {

struct IThrowing {
    virtual ~IThrowing() = default;
    virtual uint32_t UID() const = 0;
    virtual Vector3f Position() const = 0;
    virtual void SetPosition(Vector3f position) = 0;
    virtual void SetRotation(Quaternion rotation) = 0;
    virtual bool Throwing() const = 0;
    virtual void SetThrowing(bool throwing) = 0;
};

/// A throw that is planned or under way. The object flies in an arc to its target.
class ThrowingInfo : public base::Object {
public:
    ThrowingInfo() = default;
    ThrowingInfo(IThrowing& thing, CharacterHuman& owner, base::Ref<ITarget> target, float height, float throwDamage,
                 float flyTime);

    base::Ptr<IThrowing> ThrowingThing;
    base::Ref<ITarget> Target;
    base::Ptr<CharacterHuman> Owner;
    Vector3f StartPosition;
    float CurrentFlyTime = 0; ///< the fraction of FlyTime that has passed, from 0 to 1
    float DivCoef = 0;        ///< 1 / FlyTime
    float FlyTime = 0;
    float ThrowDamage = 0;
    float Height = 0;

    void Init() { SubsribeTargetRedirection(); }
    void DeInit();
    void Tick();
    bool IsFly() const { return CurrentFlyTime < 1; }
    bool IsTerrainTarget() const { return Target && Target->IsTerrain(); }
    Vector3f HitPosition() const;
    Vector3f TargetPosition() const { return Target->Position(); }
    /// From now on, if the target disappears, the object flies to the target's last position.
    void SubsribeTargetRedirection();
    void UnsubsribeTargetRedirection();

    /// The throw as sent to players who join the battle.
    struct SyncData {
        uint32_t OwnerUID = NoUID;
        uint32_t ThrowingThingUID = NoUID;
        bool IsTerrainTarget = false;
        Vector3f TerrainPosition;
        uint32_t TargetUID = NoUID;
        Vector3f StartPosition;
        float CurrentFlyTime = 0;
        float DivCoef = 0;
        float FlyTime = 0;
        float ThrowDamage = 0;
        float Height = 0;
        WIRE_RECORD(SyncData)
    };
    SyncData ToRespawnData();
    void ApplyRespawnData(const SyncData& respawnData);

private:
    void FlyTo(Vector3f point);
    void OnTargetDestroyed(Vector3f position, const PunchInfo& punch);
    void HandleInvalidPosition();

    Subscriptions m_redirections;
};

}

using ZR_Core::Weapons::IThrowing;
