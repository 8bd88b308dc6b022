#pragma once

#include <cmath>
#include <cstdint>
#include <type_traits>

namespace BX::Core {

/// Scalar functions of the game logic. Results must be identical on all devices, so each step is computed in exactly
/// the type given here.
struct Mathf {
    static constexpr float Rad2Deg = 57.29578f;

    template <class A, class B> static constexpr std::common_type_t<A, B> Min(A a, B b) { return a < b ? a : b; }
    template <class A, class B> static constexpr std::common_type_t<A, B> Max(A a, B b) { return a > b ? a : b; }
    template <class T, class A, class B> static constexpr std::common_type_t<T, A, B> Clamp(T value, A min, B max) {
        if (value < min) return min;
        if (value > max) return max;
        return value;
    }
    static constexpr float Clamp01(float value) { return value < 0 ? 0 : Min(value, 1.0f); }

    /// True if the difference is less than a millionth of the larger number, or of 1 if that is larger.
    static bool IsNear(float f1, float f2) {
        return std::abs(f1 - f2) < Max(Max(std::abs(f1), std::abs(f2)) * 0.000001f, 0.000001f);
    }
    static bool IsNearZero(float f) { return std::abs(f) < 0.000001f; }
    static bool IsNearOne(float f) { return std::abs(f - 1) < 0.000001f; }

    // Computed in double precision, then rounded.
    static float Sin(float radians) { return static_cast<float>(std::sin(static_cast<double>(radians))); }
    static float Cos(float radians) { return static_cast<float>(std::cos(static_cast<double>(radians))); }
    static float Acos(float cosine) { return static_cast<float>(std::acos(static_cast<double>(cosine))); }

    // Bits are numbered from 1, the lowest, to 16. The numbers 17 to 32 stand for no bit, and 33 is bit 1 again.
    static constexpr uint16_t SetBit(uint16_t number, int32_t bitNumber) { return number | Bit(bitNumber); }
    static constexpr uint16_t ResetBit(uint16_t number, int32_t bitNumber) { return number & ~Bit(bitNumber); }
    static constexpr uint16_t ChangeBit(uint16_t number, int32_t bitNumber, bool set) {
        return set ? SetBit(number, bitNumber) : ResetBit(number, bitNumber);
    }
    static constexpr bool HasBit(uint16_t number, int32_t bitNumber) { return number & Bit(bitNumber); }

private:
    static constexpr uint16_t Bit(int32_t bitNumber) {
        return static_cast<uint16_t>(1u << ((static_cast<uint32_t>(bitNumber) - 1) & 31));
    }
};

}

using BX::Core::Mathf;
