#include "app/utils/Utils.h"

#include "base/Clock.h"
#include "engine/device/Screen.h"

using engine::Handle;
using engine::SceneObject;

Handle<SceneObject> Utils::GetBestEffectPoint(const SceneObject& weaponPoint,
                                              const BXList<Handle<SceneObject>>& points) {
    const Vector3f weapon = weaponPoint.Position();
    const auto distance = [&](const Handle<SceneObject>& point) { return (point->Position() - weapon).sqrMagnitude(); };
    const auto nearest = std::ranges::min_element(points, {}, distance);
    return nearest == points.end() ? nullptr : *nearest;
}

engine::Color Utils::PingPong(const engine::Color& from, const engine::Color& to, float time) {
    const float phase = time - std::floor(time), way = phase < 0.5f ? 2 * phase : 2 - 2 * phase;
    const auto mix = [way](float a, float b) { return a + (b - a) * way; };
    return {mix(from.Red, to.Red), mix(from.Green, to.Green), mix(from.Blue, to.Blue), mix(from.Opacity, to.Opacity)};
}

bool Utils::IsChristmas() {
    const base::DateTime now = base::Clock::Device().Now();
    const int32_t day = now.Month() * 100 + now.Day();
    return day >= 12'10 || day <= 1'15;
}

static float LongerSide() {
    const Vector2i screen = engine::Screen::Current().Size();
    return static_cast<float>(std::max(screen.X, screen.Y));
}

Vector3f Vector3Extensions::ToCorrectedPercent(const Vector3f& pixels) {
    return {pixels.X / LongerSide(), pixels.Y / LongerSide(), 0};
}
Vector3f Vector3Extensions::FromCorrectedPercent(const Vector3f& percent) {
    return {percent.X * LongerSide(), percent.Y * LongerSide(), 0};
}
