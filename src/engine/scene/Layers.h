#pragma once

#include "core/collections/BXList.h"

#include <cstdint>
#include <string>

// The names that designers give to scene objects. They are listed in the project file, "project.json" in the content.

namespace engine {

/// What cameras, lights, rays and touches tell objects apart by.
struct Layers {
    static constexpr int32_t Count = 32;
    /// -1 for an unknown name.
    static int32_t Number(std::string_view name);
    /// Empty for a number without a name.
    static std::string Name(int32_t number);
    /// Whether things of the two can't go through each other.
    static bool Collide(int32_t one, int32_t other);
};

/// A set of layers. Its text is "UI, Terrain".
struct LayerMask {
    uint32_t Bits = 0;

    /// Throws ArgumentException for an unknown name.
    static LayerMask Of(std::initializer_list<std::string_view> names);
    static LayerMask Parse(std::string_view text);
    std::string ToString() const;
    bool Has(int32_t layer) const noexcept { return Bits >> layer & 1; }
    bool operator==(const LayerMask&) const = default;
};

struct Tags {
    /// The first is the empty one.
    static const BXList<std::string>& All();
};

/// What is drawn later lies above.
struct SortingLayers {
    static const BXList<std::string>& All();
    /// -1 for an unknown name.
    static int32_t Number(std::string_view name);
};

}
