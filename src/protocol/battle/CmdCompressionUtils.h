#pragma once

#include "base/BinaryReader.h"
#include "core/math/Vector3f.h"

namespace ZR_MultiplayerCore::Utils {

/// The compression of IDs, moves and positions in the most frequent messages of a battle. The calculations use only
/// 32-bit numbers, because both ends must round in the same way.
struct CmdCompressionUtils {
    static constexpr uint16_t MaxCharacterId = 16383; ///< leaves space for two flags
    static constexpr float MaxMove = 1.5f;
    static constexpr float MaxMoveRange = MaxMove * 2;
    // No byte stands for exactly 0, so ReadMove returns 0 for moves smaller than MaxMoveZeroPointError. WriteMove
    // increases moves larger than MinMoveNonZero to at least MaxMoveWithinZeroPoint, so that they aren't read as 0.
    static constexpr float MaxMoveZeroPointError = MaxMove / 127;
    static constexpr float MinMoveNonZero = MaxMoveZeroPointError / 10;
    static constexpr float MaxMoveWithinZeroPoint = MaxMoveZeroPointError * 2;
    static constexpr float MaxPositionX = 500;
    static constexpr float MaxPositionY = 50;
    static constexpr float MaxPositionZ = 500;

    // Writes an ID of 15 bits with one flag (`item1`), or of 14 bits with two flags. Higher bits of the ID are lost and
    // never change the flags.
    static void WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1, base::BinaryWriter& writer);
    static void WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1, bool item2,
                                                 base::BinaryWriter& writer);
    static void ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId, bool& item1);
    static void ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId, bool& item1,
                                                bool& item2);

    /// Writes one axis of a move as one byte.
    static void WriteMove(float move, base::BinaryWriter& writer);
    static float ReadMove(base::BinaryReader& reader);

    /// Writes 6 bytes.
    static void WritePosition(Vector3f position, base::BinaryWriter& writer);
    static Vector3f ReadPosition(base::BinaryReader& reader);

    /// The relative position of the value between a and b, from 0 to 1.
    static float InverseLerp(float a, float b, float value);
};

}
