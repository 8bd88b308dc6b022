#include "protocol/battle/CmdCompressionUtils.h"

#include "core/math/Mathf.h"

namespace ZR_MultiplayerCore::Utils {

namespace {

constexpr uint16_t Flag1 = 0x8000, Flag2 = 0x4000;

uint16_t PackId(uint32_t id, bool flag1) { return static_cast<uint16_t>((id & ~Flag1) | (flag1 ? Flag1 : 0)); }

void WriteAxis(float value, float max, base::BinaryWriter& writer) {
    writer.Write(static_cast<uint16_t>(CmdCompressionUtils::InverseLerp(-max, max, value) * 65535));
}
float ReadAxis(float max, base::BinaryReader& reader) {
    return static_cast<float>(reader.Read<uint16_t>()) / 65535 * max * 2 - max;
}

}

void CmdCompressionUtils::WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1,
                                                           base::BinaryWriter& writer) {
    writer.Write(PackId(characterId, item1));
}
void CmdCompressionUtils::WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1, bool item2,
                                                           base::BinaryWriter& writer) {
    writer.Write(static_cast<uint16_t>((PackId(characterId, item1) & ~Flag2) | (item2 ? Flag2 : 0)));
}
void CmdCompressionUtils::ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId,
                                                          bool& item1) {
    const auto word = reader.Read<uint16_t>();
    item1 = word & Flag1;
    characterId = word & ~Flag1;
}
void CmdCompressionUtils::ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId,
                                                          bool& item1, bool& item2) {
    ReadCharacterIdWithReservedBits(reader, characterId, item1);
    item2 = characterId & Flag2;
    characterId &= ~Flag2;
}

void CmdCompressionUtils::WriteMove(float move, base::BinaryWriter& writer) {
    const float size = std::abs(move);
    // Small moves are rounded up, since they could be read as 0.
    if (size > MinMoveNonZero && size < MaxMoveWithinZeroPoint) move = std::copysign(MaxMoveWithinZeroPoint, move);
    writer.Write(static_cast<uint8_t>(Mathf::Clamp01((move + MaxMove) / MaxMoveRange) * 255));
}
float CmdCompressionUtils::ReadMove(base::BinaryReader& reader) {
    const float move = static_cast<float>(reader.Read<uint8_t>()) / 255 * MaxMoveRange - MaxMove;
    return std::abs(move) < MaxMoveZeroPointError ? 0 : move;
}

void CmdCompressionUtils::WritePosition(Vector3f position, base::BinaryWriter& writer) {
    WriteAxis(position.X, MaxPositionX, writer);
    WriteAxis(position.Y, MaxPositionY, writer);
    WriteAxis(position.Z, MaxPositionZ, writer);
}
Vector3f CmdCompressionUtils::ReadPosition(base::BinaryReader& reader) {
    const float x = ReadAxis(MaxPositionX, reader), y = ReadAxis(MaxPositionY, reader);
    return {x, y, ReadAxis(MaxPositionZ, reader)};
}

float CmdCompressionUtils::InverseLerp(float a, float b, float value) { return Mathf::Clamp01((value - a) / (b - a)); }

}
