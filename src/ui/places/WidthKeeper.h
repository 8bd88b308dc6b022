#pragma once

#include "engine/scene/Component.h"

namespace BX::Core::Engine {

/// On the camera of screens, or of a place: on a display that is narrower than they were made for it shows them
/// smaller, so that nothing in them is pushed together, or lies beside the picture.
class WidthKeeper final : public engine::Component {
public:
    /// How large they are shown; 1 for as large as they were made.
    float Share() const;
    RECORD(WidthKeeper)

private:
    void OnCreated() override;
    void OnFrame() override;

    float _narrowestAspect = 16.0f / 9; // width by height
    float m_orthographicSize = 0;       // where the display is wide enough, as the next one
    float m_fieldOfView = 0;
};

}

using BX::Core::Engine::WidthKeeper;
