#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// Draws a line around the meshes and sprites of its object, whatever their materials say.
class Highlighter final : public Component {
public:
    Color ConstantColor;
    bool SeeThrough = false; // the line of a mesh shows through what stands before it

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
