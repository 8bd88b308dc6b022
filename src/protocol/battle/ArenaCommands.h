#pragma once

#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/SyncVariablesData.h"
#include "game/battle/world/ControlPoints.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"
#include "protocol/core/CommandBases.h"

// Messages about the objects of an arena: ships, things that characters use, buildings, control points and zones.

namespace ZR_MultiplayerCore {

// ---- Ships

/// Nothing sends this at the moment: CmdStartGameDesc contains all ships.
struct CmdDrakarRespawnDesc : CmdDesc {
    DrakarRespawnData RespawnData;
    WIRE_RECORD(CmdDrakarRespawnDesc)
};

struct CmdDrakkarBreakDesc : CmdDesc {
    uint32_t DrakkarId = 0;
    ZR_Core::SyncData::PunchInfoSyncData PunchInfoSyncData;
    WIRE_RECORD(CmdDrakkarBreakDesc)
};

// ---- Objects that characters use

class CmdCreateInteractiveDesc : public CmdDesc {
    // Received data is read into m_received, which is reused while the type stays the same.
    InteractiveType m_receivedType = InteractiveType::Key;
    base::Ref<InteractiveObjectRespawnData> m_received = InteractiveFactory::CreateRespawnData(m_receivedType);

public:
    base::Ref<InteractiveObjectRespawnData> RespawnData = m_received; ///< its class depends on its InteractiveType
    WIRE_RECORD(CmdCreateInteractiveDesc)

protected:
    void Clear() override;
};

struct CmdCreateLootDesc : CmdDesc {
    ZR_Core::Interactive::LootRespawnData LootRespawnData;
    WIRE_RECORD(CmdCreateLootDesc)
};

struct CmdBeginProcessInteractDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint32_t InteractivObjectUID = 0;
    WIRE_RECORD(CmdBeginProcessInteractDesc)
};

struct CmdEndProcessInteractDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint32_t InteractivObjectUID = 0;
    bool IsSuccess = false;
    WIRE_RECORD(CmdEndProcessInteractDesc)
};

struct CmdInteractiveExpiredDesc : CmdDesc {
    uint32_t TargetUID = 0;
    WIRE_RECORD(CmdInteractiveExpiredDesc)
};

struct CmdTorchPickedUpDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint32_t TorchUID = 0;
    WIRE_RECORD(CmdTorchPickedUpDesc)
};

struct CmdThorHammerPickedUpDesc : CmdDesc {
    uint32_t CharacterUID = 0;
    uint32_t HammerUID = 0;
    WIRE_RECORD(CmdThorHammerPickedUpDesc)
};

/// A character drops their torch.
struct CmdDropFireDesc : CmdDesc {
    uint32_t CharacterUid = 0;
    WIRE_RECORD(CmdDropFireDesc)
};

/// The character who carries the grail drops it at this position.
struct CmdDropGrailDesc : CmdDesc {
    Vector3f Position;
    WIRE_RECORD(CmdDropGrailDesc)
};

/// Opens all gates, whatever BreakableScenarioId is.
struct CmdOpenGateDesc : CmdDesc {
    uint32_t BreakableScenarioId = 0;
    WIRE_RECORD(CmdOpenGateDesc)
};

// ---- Buildings

struct CmdMoveToRobBuildingDesc : CmdDesc {
    uint32_t CharacterUID = NoUID;
    int32_t RobBuildingID = -1;
    WIRE_RECORD(CmdMoveToRobBuildingDesc)
};

struct CmdStartRobbingBuildingDesc : CmdDesc {
    uint32_t CharacterUID = NoUID;
    RobBuildingInfo BuildingInfo;
    WIRE_RECORD(CmdStartRobbingBuildingDesc)
};

/// The members that all steps after the start of a robbery have in common.
struct CmdCharacterAndBuildingDesc : CmdDesc {
    uint32_t CharacterUID = NoUID;
    int32_t BuildingID = -1;
    WIRE_RECORD(CmdCharacterAndBuildingDesc)

protected:
    CmdCharacterAndBuildingDesc() = default;
};
struct CmdCharacterRobbingDoorBreakDesc : CmdCharacterAndBuildingDesc {
    WIRE_RECORD(CmdCharacterRobbingDoorBreakDesc)
};
struct CmdCharacterRobbingHouseEnterDesc : CmdCharacterAndBuildingDesc {
    WIRE_RECORD(CmdCharacterRobbingHouseEnterDesc)
};
struct CmdCharacterRobbingHouseLeaveDesc : CmdCharacterAndBuildingDesc {
    WIRE_RECORD(CmdCharacterRobbingHouseLeaveDesc)
};
struct CmdFinishRobbingBuildingDesc : CmdCharacterAndBuildingDesc {
    WIRE_RECORD(CmdFinishRobbingBuildingDesc)
};

// ---- The scene

struct CmdEnableZoneDesc : CmdDesc {
    BattleZone ZoneForEnable{};
    WIRE_RECORD(CmdEnableZoneDesc)
};

struct CmdControlPointStateChangedDesc : CmdDesc {
    ZR_Core::ControlPointSyncData SyncData;
    WIRE_RECORD(CmdControlPointStateChangedDesc)

protected:
    /// Also clears the members of the state that aren't described.
    void Clear() override { SyncData = ZR_Core::ControlPointSyncData(); }
};

struct CmdSetActiveSceneObjectDesc : CmdJsonDesc {
    int32_t Index = 0; ///< in the list of the arena's scenario
    bool State = false;
    RECORD(CmdSetActiveSceneObjectDesc)
};

struct CmdSyncScenarioVariablesDesc : CmdDesc {
    ZR_Core::SyncVariablesData VariableData;
    WIRE_RECORD(CmdSyncScenarioVariablesDesc)
};

}
