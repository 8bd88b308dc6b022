#pragma once

#include "engine/render/Renderer.h"

namespace engine {

/// Draws a line around the mesh of its object, whatever its material says.
class Highlighter final : public Component {
public:
    Color ConstantColor;
    bool SeeThrough = false; // the line shows through what stands before it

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
