/*
 * Keeps the fixed table of built-in shaders and a global set of the switches that are on. Find
 * looks a shader up by name and returns a pointer into the static table, so the result stays valid
 * and nobody has to free it. The switches are independent of the table: SetSwitch accepts any
 * name, and a name that was never set counts as off.
 */
#include "engine/render/Shader.h"

namespace engine {

// The set is allocated on first use and never destroyed, so other static objects can still ask for
// switches while the program exits. `std::less<>` allows lookups by string_view without building a
// string.
static std::set<std::string, std::less<>>& Switches() {
    static auto& switchedOn = *new std::set<std::string, std::less<>>;
    return switchedOn;
}
// Both directions can be repeated: adding a name twice keeps one entry, and switching off a name
// that isn't there does nothing.
void Shader::SetSwitch(std::string_view name, bool isOn) {
    if (isOn)
        Switches().emplace(name);
    else if (const auto found = Switches().find(name); found != Switches().end())
        Switches().erase(found);
}
bool Shader::IsSwitchedOn(std::string_view name) { return Switches().contains(name); }

const Shader* Shader::Find(std::string_view name) {
    // These lists must be static, because a Shader only refers to them with a span.
    static const Property flat[] = {
        {"_MainTex", nullptr}, {"_Color", Color{}},     {"_TintColor", Color{}},
        {"_Alpha", 1.0f},      {"_Desaturation", 0.0f}, {"_Cutoff", 0.0f},
    };
    static const Property text[] = {
        {"_Color", Color{}},
        {"_Alpha", 1.0f},
        {"_Outline", 0.0f},
        {"_OutlineColor", Color{0, 0, 0, 1}},
    };
    static const Property lit[] = {
        {"_MainTex", nullptr},
        {"_Color", Color{}},
        {"_TintColor", Color{}},
        {"_TeamColor", Color{0.48f, 0.48f, 0.48f, 1}},
        {"_EmissionColor", Color{0, 0, 0, 0}},
        {"_RimColor", Color{0, 0, 0, 0}},
        {"_RimPow", 3.0f},
        {"_Alpha", 1.0f},
        {"_Brightness", 1.0f},
        {"_Desaturation", 0.0f},
        {"_DissolveValue", 0.0f},
        {"_Outline", 0.0f},
        {"_OutlineColor", Color{0, 0, 0, 0}},
    };
    static const Property screen[] = {
        {"_MainTex", nullptr},   {"_Color", Color{}}, {"_Vignette", 0.0f}, {"_VignetteColor", Color{0, 0, 0, 1}},
        {"_Desaturation", 0.0f},
    };
    static const Shader shaders[] = {
        // The last value is IsTransparent, true by default. It is also true for opaque sprites, because all sprites are
        // drawn from back to front.
        {"Sprites/Default", ShaderKind::Picture, flat},
        {"Sprites/Opaque", ShaderKind::Picture, flat},
        {"ZR/Sprites/ProgressBar", ShaderKind::Picture, flat},
        {"ZR/Text/Default", ShaderKind::Text, text},
        {"Mobile/Diffuse", ShaderKind::Lit, lit, false},
        {"ZR/MobileDiffuseEmission", ShaderKind::Lit, lit, false},
        {"Water", ShaderKind::Water, {}, false},
        {"Screen", ShaderKind::Screen, screen},
    };
    // The name must match exactly, including its path and case.
    const auto found = std::ranges::find(shaders, name, &Shader::Name);
    return found == std::end(shaders) ? nullptr : found;
}

}
