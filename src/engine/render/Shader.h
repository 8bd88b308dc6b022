#pragma once

#include "engine/render/PropertyBlock.h"

#include <span>

namespace engine {

enum class ShaderKind : uint8_t {
    Picture, // flat, as it is
    Text,    // the letters of the engine's fonts
    Lit,     // in the light of the scene
    Glow,    // as it is, and adds up: fire, sparks, marks on the ground
    Sky,
    Water,
    Screen, // changes a whole picture, see FinishedPicture
};

/// A way to draw that materials name. The engine knows them all.
struct Shader {
    struct Property {
        PropertyBlock::Key Key;
        PropertyBlock::Value Default;
    };

    std::string_view Name;
    ShaderKind Kind;
    std::span<const Property> Properties;
    bool IsClear = true; // what lies behind shows through, so it is drawn later and in order

    /// Null for a name that the engine doesn't know.
    static const Shader* Find(std::string_view name);

    /// Switches of the whole scene, by name, that shaders go by. Water has "WATER_SIMPLE", without pictures of what it
    /// mirrors and what lies under it, and "WATER_REFLECTIVE", with the first alone.
    static void SetSwitch(std::string_view name, bool isOn);
    static bool IsSwitchedOn(std::string_view name);
};

}
