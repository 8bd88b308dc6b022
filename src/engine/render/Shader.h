#pragma once

#include "engine/render/PropertyBlock.h"

#include <span>

namespace engine {

enum class ShaderKind : uint8_t {
    Picture, // 2D, unlit
    Text,    // glyphs of the engine's fonts
    Lit,     // lit by the scene
    Water,
    Screen, // changes a whole picture, see PostEffectTarget
};

/// A shader. Materials refer to it by name. All shaders are built into the engine.
struct Shader {
    struct Property {
        PropertyBlock::Key Key;
        PropertyBlock::Value Default;
    };

    std::string_view Name;
    ShaderKind Kind;
    std::span<const Property> Properties;
    bool IsTransparent = true; // drawn after opaque objects, from back to front

    /// Returns null for an unknown name.
    static const Shader* Find(std::string_view name);

    /// Sets a global switch that shaders use. Water has "WATER_SIMPLE", without reflection and refraction, and
    /// "WATER_REFLECTIVE", with reflection only.
    static void SetSwitch(std::string_view name, bool isOn);
    static bool IsSwitchedOn(std::string_view name);
};

}
