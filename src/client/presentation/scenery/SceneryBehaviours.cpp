/*
 * Switches objects by camera distance and animates lights. OptimizeGeometrySwitcher compares
 * positions on each tick, while LightDynamicController records the light's original state in
 * OnStarted and computes new values from it in OnFrame. Both of its animations run on the same
 * clock, m_timePassed.
 */
#include "client/presentation/scenery/SceneryBehaviours.h"

#include "app/effects/EffectManager.h"
#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"

DESCRIBE(OptimizeGeometrySwitcher, Base<engine::Component>, m_distance, m_optimizeGeometry, m_normalGeometry)
DESCRIBE(FogDisabler, Base<engine::Component>)
DESCRIBE(LightDynamicController::KeyFrame, m_length, m_intensityShift, m_color, m_shift)
DESCRIBE(LightDynamicController, Base<engine::Component>, m_sin, m_period, m_intensityAverage, m_intensityRadius,
         m_keys)

void OptimizeGeometrySwitcher::Tick() {
    const auto camera = BX::Core::SingletonManual<IEffectCamera>::Instance();
    const auto eye = camera ? camera->MainCameraPosition() : std::nullopt;
    // Without a camera position, both objects stay as they are.
    if (!eye) return;
    // Comparing squares avoids a square root: with a distance of 25, the limit is 625.
    const bool isNear = (*eye - m_optimizeGeometry->Position()).sqrMagnitude() <= m_distance * m_distance;
    m_normalGeometry->SetActive(isNear);
    m_optimizeGeometry->SetActive(!isNear);
}

void LightDynamicController::OnStarted() {
    m_light = GetObject().Get<engine::Light>();
    m_startOptions.m_intensityShift = m_light->Color.Opacity; // a light's opacity is its intensity
    m_startOptions.m_color = m_light->Color;
    m_startOptions.m_shift = GetObject().Position();
}

void LightDynamicController::OnFrame() {
    m_timePassed += engine::Time::FrameTime();
    // A controller without keys pulses too, even if m_sin is false.
    if (!m_sin && !m_keys.empty()) return AnimateKeys();
    constexpr float FullTurn = 2 * 3.1415927f;
    // With the default values, the intensity is 1.75 after 1 second and 0.35 after 3. The light's
    // original intensity plays no part here.
    m_light->Color.Opacity = m_intensityAverage + m_intensityRadius * std::sin(FullTurn * m_timePassed / m_period);
}

void LightDynamicController::AnimateKeys() {
    // The minimum length prevents an endless loop if all keys have the length 0.
    const auto length = [this] { return std::max(m_keys[m_activeFrame].m_length, 0.001f); };
    // Time left over is carried into the next key, so long frames don't slow the animation. With
    // keys of 0.1 seconds, 0.25 seconds skip two keys and leave 0.05.
    while (m_timePassed > length()) {
        m_timePassed -= length();
        m_activeFrame = (m_activeFrame + 1) % m_keys.Count();
    }
    // The last key blends into the first, which closes the loop. A single key blends with itself
    // and stays constant.
    const KeyFrame &from = m_keys[m_activeFrame], &to = m_keys[(m_activeFrame + 1) % m_keys.Count()];
    const float progress = m_timePassed / length();
    const auto interpolate = [&](float start, float a, float b) { return start + a * (1 - progress) + b * progress; };
    const engine::Color& start = m_startOptions.m_color;
    m_light->Color = {interpolate(start.Red, from.m_color.Red, to.m_color.Red),
                      interpolate(start.Green, from.m_color.Green, to.m_color.Green),
                      interpolate(start.Blue, from.m_color.Blue, to.m_color.Blue),
                      interpolate(m_startOptions.m_intensityShift, from.m_intensityShift, to.m_intensityShift)};
    // Starts from the recorded position, so shifts don't add up over the frames, and moves made by
    // other code are overwritten.
    GetObject().SetPosition(m_startOptions.m_shift + from.m_shift * (1 - progress) + to.m_shift * progress);
}
