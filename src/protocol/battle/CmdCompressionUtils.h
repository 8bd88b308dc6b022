#pragma once

#include "base/BinaryReader.h"
#include "core/math/Vector3f.h"

namespace ZR_MultiplayerCore::Utils {

/// How the most frequent messages of a battle press ids, moves and places into a few bytes. Each step is worked in 32
/// bits as it stands here, since both ends must round alike.
struct CmdCompressionUtils {
    static constexpr uint16_t MaxCharacterId = 16383; ///< that has room beside two flags
    static constexpr float MaxMove = 1.5f;
    static constexpr float MaxMoveRange = MaxMove * 2;
    static constexpr float MaxMoveZeroPointError = MaxMove / 127; ///< what is nearer to 0 is read as 0
    static constexpr float MinMoveNonZero = MaxMoveZeroPointError / 10;
    static constexpr float MaxMoveWithinZeroPoint = MaxMoveZeroPointError * 2; ///< what the smallest moves become
    static constexpr float MaxPositionX = 500;
    static constexpr float MaxPositionY = 50;
    static constexpr float MaxPositionZ = 500;

    // An id of 15 bits with a flag, or of 14 bits with two. Higher bits of it are lost, never mixed with the flags.
    static void WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1, base::BinaryWriter& writer);
    static void WriteCharacterIdWithReservedBits(uint32_t characterId, bool item1, bool item2,
                                                 base::BinaryWriter& writer);
    static void ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId, bool& item1);
    static void ReadCharacterIdWithReservedBits(base::BinaryReader& reader, uint32_t& characterId, bool& item1,
                                                bool& item2);

    /// One axis of a move, in a byte.
    static void WriteMove(float move, base::BinaryWriter& writer);
    static float ReadMove(base::BinaryReader& reader);

    /// In 6 bytes.
    static void WritePosition(Vector3f position, base::BinaryWriter& writer);
    static Vector3f ReadPosition(base::BinaryReader& reader);

    /// Where the value lies between a and b, from 0 to 1.
    static float InverseLerp(float a, float b, float value);
};

}
