/*
 * Computes a triangular pulse of emission from game time: SetActive restarts it, Tick updates the
 * stored colour and Apply writes that colour to renderers.
 */
#include "client/presentation/objects/EmissionPulse.h"

#include "client/presentation/battle/RendererObject.h"
#include "engine/routine/Time.h"

bool EmissionPulse::SetActive(bool isActive) {
    if (std::exchange(m_isActive, isActive) == isActive) return false;
    m_startTime = engine::Time::Game();
    m_color = StartColor;
    return true;
}

void EmissionPulse::Tick(engine::Color color, float period) {
    if (!m_isActive) return;
    const auto phase = float(std::fmod(engine::Time::Game() - m_startTime, period) / period);
    // With a period of 2, time 0.5 gives phase 0.25 and weight 0.5, and time 1 gives the full
    // colour.
    m_color = RendererUtils::Mix(StartColor, color, 1 - std::abs(1 - 2 * phase));
}

void EmissionPulse::Apply(const BXList<engine::Handle<engine::Renderer>>& renderers) const {
    for (const auto& renderer : renderers) RendererUtils::SetColor(*renderer, "_EmissionColor", m_color);
}
