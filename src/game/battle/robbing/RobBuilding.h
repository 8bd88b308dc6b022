#pragma once

#include "game/battle/robbing/RobbingEvents.h"
#include "game/battle/session/ITarget.h"
#include "game/data/balance/Loot.h"
#include "game/data/kinds/CharacterKinds.h"

namespace ZR_Core::Rob {

/// A house in the scene.
struct IRobBuildingPoint : IConfigurationPoint, ISceneObject {
    virtual int32_t ID() const = 0;
    virtual Vector3f WayPointPosition() const = 0; ///< in front of the door
    virtual Quaternion WayPointRotation() const = 0;
    virtual Vector3f SpawnNpcPosition() const = 0;
    virtual Quaternion SpawnNpcRotation() const = 0;
    virtual RobBuildingType BuildingType() const = 0;
    virtual bool AllowKeyGeneration() const = 0; ///< true if the house may contain the key to a gate
    virtual float TimeBetweenSpawnGuards() const = 0;
    virtual const std::string& Name() const = 0;
};

/// The active phase is the time inside the house. Before it, the robber breaks down the door; after it, they come out.
ENUM(RobbingState, int32_t, Idle, RobbingBeforeActivePhase, Robbing, RobbingActivePhaseFinished, Robbed)

struct RobBuildingInfo;

/// A house that can be robbed once. A character breaks down the door, stays inside for a while and comes out with any
/// loot.
class RobBuilding : public base::Object, public IConfigurationInitable {
public:
    RobBuilding(IRobBuildingPoint& desc, RobbingState state);

    ActionNative<> EventDoorBreak;
    ActionNative<RobBuilding&, ::Character&> EventStartRobbingBuilding;
    ActionNative<RobBuilding&> EventRobbingHouseEnter;
    ActionNative<RobBuilding&, ::Character&> EventHouseLeave;
    ActionNative<> EventStartFinishingRobbingBuilding;
    ActionNative<RobBuilding&, CharacterViewType> EventRequestSpawnGuardian;
    ActionNative<RobBuilding&, ::Character&> EventGuardianSpawned;
    ActionNative<RobBuilding&, ::Character&> EventGuardianDeadOrHouseLeave;

    RobbingState CurrentState;
    float StartRobbingTime = -1;               ///< the battle time at which the robber entered the house
    uint32_t RobCharacterUID = NoUID;          ///< still set after the robber has left
    base::Ref<Rob::RobbingEvent> RobbingEvent; ///< the contents: loot, guards or nothing
    const base::Ptr<IRobBuildingPoint> Desc;
    base::Ptr<CharacterHuman> Character; ///< during the robbery
    ZR_Core::RobberyType RobberyType{};
    float RobbingTime = 0;                ///< how many seconds the robber stays in the house
    bool SpawnLancelotImmediately = true; ///< the tutorial can delay Lancelot, a knight who comes out after the robber

    void Init(IConfigurationPoint& configPoint) override;
    void DeInit() override;
    void Tick();
    /// `hostInfo` is the host's data about the house, or null if this program decides the battle.
    void StartRobbing(CharacterHuman& character, const RobBuildingInfo* hostInfo);
    void OnStartFinishingRobbingBuilding(CharacterHuman& human);
    void FinishRobbing();
    void SetRobbingCharacter(CharacterHuman& character);
    void UnsetRobbingCharacter();
    bool IsRobbing() const;
    bool IsRobbingActivePhaseFinished() const { return CurrentState == RobbingState::RobbingActivePhaseFinished; }
    bool IsRobbed() const { return CurrentState == RobbingState::Robbed; }
    bool CanRobBuilding() const { return CurrentState == RobbingState::Idle; }
    RobBuildingInfo ToSyncInfo(bool copyEvent) const;
    void ApplySyncInfo(const RobBuildingInfo& info);
    void ApplySyncInfoEvent(const RobBuildingInfo& info);
    std::string ToString() const;

private:
    void OnDoorBreak();
    void OnHouseEnter();
    void OnHouseLeave();
    void TickGuardians();
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregistered(CharacterHuman& character);
    void OnHumanReachMovePoint(CharacterHuman& human);
    void OnHumanDead(::Character& character, const PunchInfo& punch);
    void DeregisterFromRequestedNpc(CharacterHuman& human);

    bool m_startSpawnGuardians = false; // true while more guards have to come out
    bool m_needSpawnLancelot = false;
    int32_t m_currentGuardIndex = 0;
    float m_nextGuardSpawnTime = 0;
    BXList<uint32_t> m_requestedNpcUids; // on their way to their positions
    Subscriptions m_robbery;
};

/// The state of a house, as sent over the network.
struct RobBuildingInfo {
    int32_t ID = 0;
    float StartRobbingTime = 0;
    float RobbingTime = 0;
    uint32_t CharacterUID = NoUID;             // the robber, during the robbery
    uint32_t RobCharacterUID = NoUID;          // also afterwards
    base::Ref<Rob::RobbingEvent> RobbingEvent; // only if the receiver is allowed to know it
    ZR_Core::RobberyType RobberyType{};
    RobbingState CurrentState{};
    WIRE_RECORD(RobBuildingInfo)
};

}

using ZR_Core::Rob::IRobBuildingPoint;
using ZR_Core::Rob::RobBuildingInfo;
