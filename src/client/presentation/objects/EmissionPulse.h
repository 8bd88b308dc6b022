#pragma once

#include "engine/render/Renderer.h"

/// Makes an object glow and fade repeatedly, so that the player sees that it can be used.
class EmissionPulse {
public:
    engine::Color StartColor{0, 0, 0, 0}; ///< without the glow

    bool IsActive() const noexcept { return m_isActive; }
    /// Returns true if this is a change. The glow starts with the start colour.
    bool SetActive(bool isActive);
    /// Moves the emission to the colour and back in `period` seconds.
    void Tick(engine::Color color, float period);
    void Apply(const BXList<engine::Handle<engine::Renderer>>& renderers) const;

private:
    bool m_isActive = false;
    double m_startTime = 0;
    engine::Color m_color{0, 0, 0, 0};
};
