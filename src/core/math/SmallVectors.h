/*
 * Defines plain two- and three-component values whose members default to 0. The integer types
 * compare with ==, and their Equals forwards to it, while Vector2f offers only the exact Equals.
 */
#pragma once

#include "base/Record.h"

#include <cstdint>
#include <string>

namespace BX::Core {

struct Vector2f {
    float X = 0, Y = 0;

    /* Defined after the struct, because a type is incomplete inside its own body and can't have a
       constexpr member of itself there. */
    static const Vector2f Zero;

    void Set(float x, float y) { *this = {x, y}; }
    bool Equals(Vector2f other) const;
    int32_t GetHashCode() const;
    std::string ToString() const;
    WIRE_RECORD(Vector2f)
};
inline constexpr Vector2f Vector2f::Zero{};

struct Vector2i {
    int32_t X = 0, Y = 0;

    bool operator==(const Vector2i&) const = default;
    bool Equals(Vector2i other) const { return *this == other; }
    int32_t GetHashCode() const;
    std::string ToString() const;
    WIRE_RECORD(Vector2i)
};

struct Vector3i {
    int32_t X = 0, Y = 0, Z = 0;

    void Set(int32_t x, int32_t y, int32_t z) { *this = {x, y, z}; }
    bool operator==(const Vector3i&) const = default;
    bool Equals(Vector3i other) const { return *this == other; }
    int32_t GetHashCode() const;
    std::string ToString() const;
    WIRE_RECORD(Vector3i)
};

}

using BX::Core::Vector2f;
using BX::Core::Vector2i;
using BX::Core::Vector3i;
