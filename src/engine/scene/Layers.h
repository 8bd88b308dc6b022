#pragma once

#include "core/collections/BXList.h"

#include <cstdint>
#include <string>

// The names that designers assign to scene objects. They are defined in the project file, "project.json" in the
// content.

namespace engine {

/// Layers let cameras, lights, rays and touches select objects.
struct Layers {
    static constexpr int32_t Count = 32;
    /// Returns -1 if the name is unknown.
    static int32_t Number(std::string_view name);
    /// Empty if the number has no name.
    static std::string Name(int32_t number);
    /// True if objects on these layers collide.
    static bool Collide(int32_t one, int32_t other);
};

/// A set of layers. As text: "UI, Terrain".
struct LayerMask {
    uint32_t Bits = 0;

    /// Throws ArgumentException if a name is unknown.
    static LayerMask Of(std::initializer_list<std::string_view> names);
    static LayerMask Parse(std::string_view text);
    std::string ToString() const;
    bool Has(int32_t layer) const noexcept { return Bits >> layer & 1; }
    bool operator==(const LayerMask&) const = default;
};

struct Tags {
    /// The first tag is empty.
    static const BXList<std::string>& All();
};

/// Layers with a higher number are drawn on top.
struct SortingLayers {
    static const BXList<std::string>& All();
    /// Returns -1 if the name is unknown.
    static int32_t Number(std::string_view name);
};

}
