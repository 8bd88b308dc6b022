#pragma once

#include "engine/scene/Component.h"

namespace BX::Core::Engine {

/// For the camera of a screen or a scene. On displays that are narrower than the layout was designed for, it shows
/// everything smaller, so that objects neither overlap nor end up outside of the display.
class FitWidthCamera final : public engine::Component {
public:
    /// The scale; 1 is the original size.
    float ViewScale() const;
    RECORD(FitWidthCamera)

private:
    void OnCreated() override;
    void OnFrame() override;

    float _narrowestAspect = 16.0f / 9; // width / height
    float m_orthographicSize = 0;       // the camera's original values, for displays that are wide enough
    float m_fieldOfView = 0;
};

}

using BX::Core::Engine::FitWidthCamera;
