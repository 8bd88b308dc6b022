/*
 * Small calculations for effects, angles, colours, splash screens and screen coordinates. The
 * functions keep no state of their own. Those that depend on the screen ask for its current size
 * on each call, so results follow a change of resolution.
 */
#include "app/utils/Utils.h"

#include "app/utils/DateTimeExtensions.h"
#include "app/utils/SplashScreenUtils.h"
#include "base/Clock.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"

using engine::Handle;
using engine::SceneObject;

Handle<SceneObject> Utils::GetBestEffectPoint(const SceneObject& weaponPoint,
                                              const BXList<Handle<SceneObject>>& points) {
    const Vector3f weapon = weaponPoint.Position();
    // Squared distances give the same order as real ones and need no square root.
    const auto distance = [&](const Handle<SceneObject>& point) { return (point->Position() - weapon).sqrMagnitude(); };
    const auto nearest = std::ranges::min_element(points, {}, distance);
    return nearest == points.end() ? nullptr : *nearest;
}

static void AddDescendantsNamed(const SceneObject& parent, std::string_view name, BXList<Handle<SceneObject>>& found) {
    for (int32_t i = 0; i < parent.ChildCount(); ++i) {
        SceneObject& child = parent.Child(i);
        // A match is added before its own children are searched, and the search goes on below it,
        // so matches can be nested.
        if (child.Name() == name) found.Add(child);
        AddDescendantsNamed(child, name, found);
    }
}
BXList<Handle<SceneObject>> Utils::FindChildsRecursive(const SceneObject& parent, std::string_view childName) {
    BXList<Handle<SceneObject>> found;
    AddDescendantsNamed(parent, childName, found);
    return found;
}

float Utils::Angle360(BX::Core::Vector2f from, BX::Core::Vector2f to) {
    const auto dot = [](BX::Core::Vector2f a, BX::Core::Vector2f b) { return a.X * b.X + a.Y * b.Y; };
    const float lengths = std::sqrt(dot(from, from) * dot(to, to));
    // A zero vector has no direction. This also prevents a division by zero below.
    if (lengths < 1e-15f) return 0;
    // Rounding can push the cosine slightly past 1, for which acos would return NaN.
    const float angle = std::acos(std::clamp(dot(from, to) / lengths, -1.0f, 1.0f)) * 57.29578f;
    // The cross product gives the side: from (1, 0) to (0, 1) it is 1, a counterclockwise turn, so
    // the result is -90.
    return from.X * to.Y - from.Y * to.X > 0 ? -angle : angle;
}

engine::Color Utils::PingPong(const engine::Color& from, const engine::Color& to, float time) {
    // Times 0.25 and 0.75 both give position 0.5, and time 0.5 gives 1, the pure target colour.
    // Because of floor, negative times work as well: -0.25 has phase 0.75.
    const float phase = time - std::floor(time), position = phase < 0.5f ? 2 * phase : 2 - 2 * phase;
    const auto mix = [position](float a, float b) { return a + (b - a) * position; };
    return {mix(from.Red, to.Red), mix(from.Green, to.Green), mix(from.Blue, to.Blue), mix(from.Opacity, to.Opacity)};
}

void Utils::AdjustToScreenSize(engine::SpriteRenderer& splashScreen, const engine::Camera& camera) {
    const engine::Sprite& sprite = *splashScreen.Sprite;
    // The height of the camera's view in sprite pixels: with OrthographicSize 5 and 100 pixels per
    // unit, it is 1000. A sprite 500 pixels high is then scaled by 2.
    const float scale = 2 * camera.OrthographicSize * sprite.PixelsPerUnit;
    const Vector3f fitting{scale * SplashScreenUtils::TargetRatio / float(sprite.Size.X), scale / float(sprite.Size.Y),
                           1};
    // On a 2000 x 900 screen the factor is 1.25. It applies to both directions, so the picture
    // stays 16:9 and its top and bottom are cut off.
    splashScreen.GetObject().SetLocalScale(fitting * SplashScreenUtils::SplashScreenCoef());
}

bool Utils::IsChristmas() {
    constexpr auto LastSecond = base::TimeSpan::TicksPerDay - base::TimeSpan::TicksPerSecond;
    constexpr bool IgnoreYear = true;
    // The start in December lies after the end in January of the same year 1, so the range has to
    // wrap around New Year. The added ticks extend it to 23:59:59 on the last day.
    return DateTimeExtensions::InRange(base::Clock::Device().Now(), base::DateTime(1, 12, 10),
                                       base::DateTime(1, 1, 15) + base::TimeSpan(LastSecond), IgnoreYear);
}

Vector3f Vector3Extensions::ToScreenPercent(const Vector3f& pixels) {
    const Vector2i screen = engine::Screen::Current().Size();
    return {pixels.X / static_cast<float>(screen.X), pixels.Y / static_cast<float>(screen.Y), 0};
}
Vector3f Vector3Extensions::FromScreenPercent(const Vector3f& percent) {
    const Vector2i screen = engine::Screen::Current().Size();
    return {percent.X * static_cast<float>(screen.X), percent.Y * static_cast<float>(screen.Y), 0};
}

static float LongerSide() {
    const Vector2i screen = engine::Screen::Current().Size();
    return static_cast<float>(std::max(screen.X, screen.Y));
}

// On a 1920 x 1080 screen, (960, 540) becomes (0.5, 0.28125), whereas ToScreenPercent gives (0.5,
// 0.5).
Vector3f Vector3Extensions::ToCorrectedPercent(const Vector3f& pixels) {
    return {pixels.X / LongerSide(), pixels.Y / LongerSide(), 0};
}
Vector3f Vector3Extensions::FromCorrectedPercent(const Vector3f& percent) {
    return {percent.X * LongerSide(), percent.Y * LongerSide(), 0};
}
