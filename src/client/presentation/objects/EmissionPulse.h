#pragma once

#include "engine/render/Renderer.h"

/// Lets a thing glow and fade again and again, so that the player sees what he can use.
class EmissionPulse {
public:
    engine::Color StartColor{0, 0, 0, 0}; ///< without the glow

    bool IsActive() const noexcept { return m_isActive; }
    /// True when that is a change. The glow begins with the start colour.
    bool SetActive(bool isActive);
    /// The light goes to the colour and back in so many seconds.
    void Tick(engine::Color color, float time);
    void Apply(const BXList<engine::Handle<engine::Renderer>>& renderers) const;

private:
    bool m_isActive = false;
    double m_startTime = 0;
    engine::Color m_color{0, 0, 0, 0};
};
