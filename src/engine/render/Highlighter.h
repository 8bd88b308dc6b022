#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// Draws an outline around the meshes and sprites of its object, regardless of their materials.
class Highlighter final : public Component {
public:
    Color ConstantColor;
    bool SeeThrough = false; // outlines of meshes are visible through objects in front

    /// Shows the outline until ConstantOff.
    void ConstantOn(Color color);
    void ConstantOff();
    RECORD(Highlighter)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void Show(bool isShown) const;

    bool m_isOn = false;
};

}
