/*
 * Defines how the messages that steer characters are written and read: targets, moves, and input
 * and control. Most of them need only their member list. Four have their own WriteTo and ReadFrom,
 * which pack flags together with the character ID and leave out or compress values. The two
 * functions of such a pair must handle the same fields in the same order, because nothing in these
 * bytes tells the reader which field comes next. Populate fills a movement message from a
 * character and stamps it with the battle host's time.
 */
#include "protocol/battle/SteeringCommands.h"

#include "base/DescribeWire.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterHuman.h"
#include "protocol/battle/CmdCompressionUtils.h"

namespace ZR_MultiplayerCore {

using Compression = Utils::CmdCompressionUtils;

// ---- Targets

DESCRIBE(CmdSetTargetDesc, Base<CmdDesc>, CharacterUID, TargetUID, TargetPoint, RunToTarget)
void CmdSetTargetDesc::WriteTo(base::BinaryWriter& writer) const {
    const bool isPointZero = TargetPoint == Vector3f::zero;
    // The flag travels with the first ID, so the reader already knows whether a point follows when
    // it gets to the end of the message.
    Compression::WriteCharacterIdWithReservedBits(CharacterUID, isPointZero, writer);
    Compression::WriteCharacterIdWithReservedBits(TargetUID, RunToTarget, writer);
    if (!isPointZero) writer.Write(TargetPoint);
}
void CmdSetTargetDesc::ReadFrom(base::BinaryReader& reader) {
    bool isPointZero = false;
    // Both IDs have to be read before the point. If isPointZero were ignored, the reader would
    // take the 12 bytes of a vector that was never written.
    Compression::ReadCharacterIdWithReservedBits(reader, CharacterUID, isPointZero);
    Compression::ReadCharacterIdWithReservedBits(reader, TargetUID, RunToTarget);
    // The zero is assigned explicitly, so that an object that is filled twice doesn't keep its
    // earlier point.
    TargetPoint = isPointZero ? Vector3f::zero : reader.Read<Vector3f>();
}

// Here a zero point has no special meaning, since there is no target whose own position could
// replace it.
DESCRIBE_WIRE(CmdSetPointTargetDesc, Base<CmdDesc>, CharacterUID, TargetPoint, RunToTarget)
DESCRIBE_WIRE(CmdSetIsRunToTargetDesc, Base<CmdDesc>, CharacterUID, IsRunToTarget, Time)
DESCRIBE_WIRE(CmdAutoRunToTargetDesc, Base<CmdDesc>, CharacterUID)
DESCRIBE_WIRE(CmdAutoUnLockDesc, Base<CmdDesc>, CharacterUID)
DESCRIBE_WIRE(CmdGamepadLockModeDesc, Base<CmdDesc>, CharacterUid, LockModeActive)

// ---- Moves

DESCRIBE_WIRE(CmdWantMoveDesc, Base<CmdDesc>, MoveX, MoveY)

DESCRIBE(CmdSignificantChangeMoveDesc, Base<CmdDesc>, CharacterUID, MoveX, MoveY, MoveByStick, NeedResetRunToTarget,
         Time)
void CmdSignificantChangeMoveDesc::WriteTo(base::BinaryWriter& writer) const {
    // The two flags must have the same order as in ReadFrom. If they were swapped on one side, the
    // message would still be readable, but a stick move would arrive as the end of a run to the
    // target.
    Compression::WriteCharacterIdWithReservedBits(CharacterUID, MoveByStick, NeedResetRunToTarget, writer);
    Compression::WriteMove(MoveX, writer);
    Compression::WriteMove(MoveY, writer);
    writer.Write(Time);
}
void CmdSignificantChangeMoveDesc::ReadFrom(base::BinaryReader& reader) {
    Compression::ReadCharacterIdWithReservedBits(reader, CharacterUID, MoveByStick, NeedResetRunToTarget);
    MoveX = Compression::ReadMove(reader);
    MoveY = Compression::ReadMove(reader);
    reader.Read(Time);
}
void CmdSignificantChangeMoveDesc::Populate(const CharacterHuman& character, Vector2f move, bool moveByStick,
                                            bool needResetRunToTarget) {
    CharacterUID = character.UID();
    MoveX = move.X;
    MoveY = move.Y;
    MoveByStick = moveByStick;
    NeedResetRunToTarget = needResetRunToTarget;
    // Receivers pass this time on to SetNextMove as the host time of the move, so Populate should
    // be called at the moment when the move takes effect.
    Time = TimeManager::BattleHostTime();
}

// An entry has no time of its own: the enclosing message carries one Time for all entries. The
// list names Position before the moves, but on the wire it comes last, as in WriteTo.
DESCRIBE(CmdCharacterSynchDesc::SyncData, CharacterUID, Position, MoveX, MoveY, MoveByStick)
void CmdCharacterSynchDesc::SyncData::WriteTo(base::BinaryWriter& writer) const {
    Compression::WriteCharacterIdWithReservedBits(CharacterUID, MoveByStick, writer);
    Compression::WriteMove(MoveX, writer);
    Compression::WriteMove(MoveY, writer);
    Compression::WritePosition(Position, writer);
}
void CmdCharacterSynchDesc::SyncData::ReadFrom(base::BinaryReader& reader) {
    Compression::ReadCharacterIdWithReservedBits(reader, CharacterUID, MoveByStick);
    MoveX = Compression::ReadMove(reader);
    MoveY = Compression::ReadMove(reader);
    Position = Compression::ReadPosition(reader);
}
DESCRIBE_WIRE(CmdCharacterSynchDesc, Base<CmdDesc>, Data, Time, AllyCharactersWithTorchCount, AllyZone,
              EnemyCharactersWithTorchCount, EnemyZone)

DESCRIBE_WIRE(CmdReachMovePointDesc, Base<CmdDesc>, CharacterUid)
DESCRIBE_WIRE(CmdSpringboardJumpDesc, Base<CmdDesc>, CharacterId, End, StartTime, EndTime, MinTime, Height, IsSliding)
DESCRIBE_WIRE(CmdTeleportPlayersDesc::TeleportEntry, CharacterUID, Position, Rotation)
DESCRIBE_WIRE(CmdTeleportPlayersDesc, Base<CmdDesc>, TeleportEntries)
DESCRIBE_WIRE(CmdSetCharacterMovementSpeedCoefDesc, Base<CmdDesc>, CharacterUID, TargetMovementSpeedCoef)
DESCRIBE_WIRE(CmdAiNeedRotateToTargetDesc::SyncInfo, CharacterUID, NeedRotateToTarget)
DESCRIBE_WIRE(CmdAiNeedRotateToTargetDesc, Base<CmdDesc>, Flags)

// ---- Input and control

DESCRIBE(CmdSetStateDesc, Base<CmdDesc>, CharacterUID, Action, Value)
void CmdSetStateDesc::WriteTo(base::BinaryWriter& writer) const {
    // The usual values of a button cost no extra bytes. A value near 1 sets isOne and arrives as
    // exactly 1, while 0.5 sets neither flag and follows the action as a float.
    const bool isZero = Mathf::IsNearZero(Value), isOne = Mathf::IsNearOne(Value);
    Compression::WriteCharacterIdWithReservedBits(CharacterUID, isZero, isOne, writer);
    // One byte is enough only while the actions' numbers stay within 0 to 255. A larger one would
    // be cut off and arrive as a different action.
    writer.Write(static_cast<uint8_t>(Action));
    if (!isZero && !isOne) writer.Write(Value);
}
void CmdSetStateDesc::ReadFrom(base::BinaryReader& reader) {
    bool isZero = false, isOne = false;
    Compression::ReadCharacterIdWithReservedBits(reader, CharacterUID, isZero, isOne);
    // The cast accepts any byte, so Action may hold a number that the enumeration doesn't have.
    // CmdSetState compares it with a fixed list before using it.
    Action = static_cast<CharacterAction>(reader.Read<uint8_t>());
    // The float may only be read if both flags are false, exactly when WriteTo has written it.
    Value = isZero ? 0 : isOne ? 1 : reader.Read<float>();
}

DESCRIBE_WIRE(CmdBreakAutoAttackDesc, Base<CmdDesc>, CharacterUID)
DESCRIBE_WIRE(CmdChangeControlTypeDesc, Base<CmdDesc>, AccountID, SessionInfoIndex, CharacterUID)
DESCRIBE_WIRE(CmdSetCharacterEnabledDesc, Base<CmdDesc>, CharacterUID, Enabled)

}
