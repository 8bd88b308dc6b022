/*
 * Lays out how the arena messages travel, as lists of fields for each message.
 * CmdCreateInteractiveDesc is written and read by hand, because the class of its data depends on a
 * type that has to be read first. It reads into an object of its own, which it keeps from one
 * message to the next.
 */
#include "protocol/battle/ArenaCommands.h"

#include "base/DescribeWire.h"
#include "base/WireType.h"

namespace ZR_MultiplayerCore {

// ---- Ships

DESCRIBE_WIRE(CmdDrakarRespawnDesc, Base<CmdDesc>, RespawnData)
DESCRIBE_WIRE(CmdDrakkarBreakDesc, Base<CmdDesc>, As<uint16_t>(DrakkarId), PunchInfoSyncData)

// ---- Objects that characters use

DESCRIBE(CmdCreateInteractiveDesc, Base<CmdDesc>)
void CmdCreateInteractiveDesc::WriteTo(base::BinaryWriter& writer) const {
    // The type goes first, since ReadFrom can't parse the rest before it knows the class.
    base::wire::WriteFields(writer, this, RespawnData->InteractiveType, RespawnData);
}
void CmdCreateInteractiveDesc::ReadFrom(base::BinaryReader& reader) {
    const auto type = static_cast<InteractiveType>(reader.Read<int32_t>());
    // Two keys in a row share one object; a different type after them gets a new one. The type is
    // stored after the factory has returned, so if that throws, m_received and m_receivedType
    // still match.
    if (type != m_receivedType) m_received = InteractiveFactory::CreateRespawnData(type);
    m_receivedType = type;
    RespawnData = m_received;
    RespawnData->ReadFrom(reader);
    // The object has to hold the same type that chose its class.
    base::wire::RequireType(type, RespawnData->InteractiveType);
}
void CmdCreateInteractiveDesc::Clear() {
    RespawnData = m_received; // senders set it to an object of the battle, which mustn't be cleared
    // m_receivedType stays, so the next message of this type can reuse the object.
    base::ClearRecord(*m_received);
}

DESCRIBE_WIRE(CmdCreateLootDesc, Base<CmdDesc>, LootRespawnData)

DESCRIBE_WIRE(CmdBeginProcessInteractDesc, Base<CmdDesc>, CharacterUID, InteractivObjectUID)
DESCRIBE_WIRE(CmdEndProcessInteractDesc, Base<CmdDesc>, CharacterUID, InteractivObjectUID, IsSuccess)
DESCRIBE_WIRE(CmdInteractiveExpiredDesc, Base<CmdDesc>, TargetUID)
DESCRIBE_WIRE(CmdTorchPickedUpDesc, Base<CmdDesc>, CharacterUID, TorchUID)
DESCRIBE_WIRE(CmdThorHammerPickedUpDesc, Base<CmdDesc>, CharacterUID, HammerUID)
DESCRIBE_WIRE(CmdDropFireDesc, Base<CmdDesc>, CharacterUid)
DESCRIBE_WIRE(CmdDropGrailDesc, Base<CmdDesc>, Position)
DESCRIBE_WIRE(CmdOpenGateDesc, Base<CmdDesc>, BreakableScenarioId)

// ---- Buildings

DESCRIBE_WIRE(CmdMoveToRobBuildingDesc, Base<CmdDesc>, CharacterUID, RobBuildingID)
DESCRIBE_WIRE(CmdStartRobbingBuildingDesc, Base<CmdDesc>, CharacterUID, BuildingInfo)
DESCRIBE_WIRE(CmdCharacterAndBuildingDesc, Base<CmdDesc>, CharacterUID, BuildingID)
DESCRIBE_WIRE(CmdCharacterRobbingDoorBreakDesc, Base<CmdCharacterAndBuildingDesc>)
DESCRIBE_WIRE(CmdCharacterRobbingHouseEnterDesc, Base<CmdCharacterAndBuildingDesc>)
DESCRIBE_WIRE(CmdCharacterRobbingHouseLeaveDesc, Base<CmdCharacterAndBuildingDesc>)
DESCRIBE_WIRE(CmdFinishRobbingBuildingDesc, Base<CmdCharacterAndBuildingDesc>)

// ---- The scene

DESCRIBE_WIRE(CmdEnableZoneDesc, Base<CmdDesc>, ZoneForEnable)
DESCRIBE_WIRE(CmdControlPointStateChangedDesc, Base<CmdDesc>, SyncData)
DESCRIBE(CmdSetActiveSceneObjectDesc, Base<CmdJsonDesc>, Index, State)
DESCRIBE_WIRE(CmdSyncScenarioVariablesDesc, Base<CmdDesc>, VariableData)

}
