/*
 * Puts a control point's state on the wire and restores it on the other side, with enumerations
 * narrowed to one byte.
 */
#include "game/battle/world/ControlPoints.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE(ControlPointSyncData, Id, CaptureProgress) // the private members are sent, but not logged
void ControlPointSyncData::WriteTo(base::BinaryWriter& writer) const {
    using base::wire::As;
    base::wire::WriteFields(writer, this, Id, m_isDisabled, m_isContested, CaptureProgress, As<uint8_t>(m_currentState),
                            As<uint8_t>(m_controllingTeam), As<uint8_t>(m_capturingTeam), As<uint8_t>(m_effectiveTeam));
}
// The reads must keep the order and widths of WriteTo. Flags and enumerations go through their
// setters, so a received value that differs from the held one raises HasStateChanges, while a new
// Id or CaptureProgress alone doesn't.
void ControlPointSyncData::ReadFrom(base::BinaryReader& reader) {
    Id = reader.Read<uint8_t>();
    SetIsDisabled(reader.Read<bool>());
    SetIsContested(reader.Read<bool>());
    CaptureProgress = reader.Read<float>();
    SetCurrentState(static_cast<ControlPointState>(reader.Read<uint8_t>()));
    SetControllingTeam(static_cast<TeamType>(reader.Read<uint8_t>()));
    SetCapturingTeam(static_cast<TeamType>(reader.Read<uint8_t>()));
    SetEffectiveTeam(static_cast<TeamType>(reader.Read<uint8_t>()));
}

}
