#pragma once

#include "game/battle/combat/HealthController.h"
#include "game/battle/combat/Punchable.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/BattleHostRecords.h"

namespace ZR_Core::World {

/// A position from which a character can attack a gate.
struct BreakableTargetPoint : base::Object {
    BreakableTargetPoint() = default;
    explicit BreakableTargetPoint(Vector3f position) : Position(position) {}

    Vector3f Position;
    uint32_t CharacterUID = 0; // 0 if it is free
    WIRE_RECORD(BreakableTargetPoint)
};

struct IPhysicBreakable : virtual ICollider {
    using TargetPoints = BXList<BXList<base::Ref<BreakableTargetPoint>>>; // a row on each side of a gate
    virtual void Init() = 0;
    virtual void DeInit() = 0;
    virtual bool FitsSector(const Character& character, float sectorRange, float sectorAngle) const = 0;
    virtual TargetPoints CreateBreakableTargetPoints() const = 0;
    virtual Vector3f HitPosition() const = 0;
};

struct IBreakablePoint : ITargetConfigurationPoint, ISceneObject {
    virtual const std::string& Name() const = 0;
    virtual BreakableViewType BreakableType() const = 0;
    virtual int32_t Durability() const = 0; ///< the number of hits that break it
    virtual TeamType TeamID() const = 0;
    virtual int32_t DefenseGroupId() const = 0;                   ///< its own group; 0 if it has no defenders
    virtual const BXList<int32_t>& DefendersGroupIds() const = 0; ///< the groups of the NPCs that defend it
};

/// Barrels, boxes and gates.
class BreakableBase : public Punchable, public IConfigurationInitable, public ITargetGroupDefend {
public:
    static inline ActionNative<BreakableBase&, IBreakablePoint&> CreateControllerFunc;
    static inline ActionNative<BreakableBase&> DestroyControllerFunc;

    /// Reports the hit that broke it. If it was broken before the player joined the battle, the hit is empty.
    ActionNative<BreakableBase&, const PunchInfo&> EventBreak;

    base::Ptr<IBreakablePoint> Desc;
    base::Ptr<IPhysicBreakable> Controller;
    int32_t Durability = 0;
    int32_t MaxHealth = 0;              ///< the initial durability
    bool InteractionRestricted = false; ///< set by the tutorial to disable it
    IPhysicBreakable::TargetPoints BreakableTargetPoints;
    bool IsDestroy() const { return Durability < 1; }

    void Init(IConfigurationPoint& configPoint) override;
    void DeInit() override;
    void ApplyRespawnData(int32_t durability); ///< for a player who joins the battle
    void SetDurability(int32_t durability) { Durability = durability; }
    void UnlockBreakableTargetPoint(const Character& character);
    BXList<base::Ref<BreakableTargetPoint>> GetBusyBreakableTargetPoints() const;
    void SyncBusyBreakableTargetPoints(const BXList<base::Ref<BreakableTargetPoint>>& hostBusyPoints);

    uint32_t UID() const override { return m_uid; }
    void SetUID(uint32_t uid) override { m_uid = uid; }
    Vector3f HitPosition() const override { return Position(); }
    ::TargetType TargetType() const override { return ::TargetType::Breakable; }
    bool IsTerrain() const override { return false; }
    bool IsValid() const override { return Durability > 0 && Controller->Enabled() && !InteractionRestricted; }
    bool HasValidPosition() const override { return static_cast<bool>(Desc); }
    bool IsInteractableBy(const Character&) const override { return IsValid(); }
    bool IsPossibleToInteractBy(const Character&) const override { return IsValid(); }
    Vector3f Position() const override { return Controller->Position(); }
    Quaternion Rotation() const override { return Controller->Rotation(); }
    std::string ToString() const override;

protected:
    void OnTakeHit() override;

private:
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnMPChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);

    uint32_t m_uid = 0;
};

class BreakableBarrel : public BreakableBase {};
class BreakableBox : public BreakableBase {};
class BreakableGate : public BreakableBase {
public:
    Vector3f HitPosition() const override { return Controller->HitPosition(); }
    /// The row on the character's side.
    const BXList<base::Ref<BreakableTargetPoint>>* GetBestListBreakableTargetPoints(const Character& character) const;
    bool LockBreakableTargetPoint(const Character& character, Vector3f& point);
};

/// Not used yet: breakables count hits instead of health.
class BreakableHealthController : public HealthController {
public:
    explicit BreakableHealthController(BreakableBase& breakable) : BreakableHealtControllerOwner(&breakable) {}
    bool IsBreakableHealth() const override { return true; }
    const base::Ptr<BreakableBase> BreakableHealtControllerOwner;
};

}

namespace ZR_Core::Managers {

class BreakableManager : public TargetManager<BreakableBase> {
public:
    using TargetManager::TargetManager;

    /// Returns null and logs an assertion for an unknown type.
    base::Ptr<BreakableBase> Create(IConfigurationPoint& config) override;
    base::Ptr<BreakableGate> GetTeamGate(TeamType teamType) const;
    base::Ptr<BreakableBase> GetBreakable(uint32_t uid) const {
        return TargetController->GetUidTarget<BreakableBase>(uid);
    }

    // The data for a player who joins the battle.
    BXList<BreakableInfo> GetBreakableInfo() const;
    void SyncBreakableInfo(const BreakableInfo& info);
};

}

using ZR_Core::World::IBreakablePoint;
using ZR_Core::World::IPhysicBreakable;
