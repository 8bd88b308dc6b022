/*
 * Flies copies of screen objects in a straight line to a target, and lets a number rise and fade.
 * The controller's Create clones the object and starts the flight, and its Tick has to run every
 * frame to move the copies, report arrivals and destroy them. The rising number needs no
 * controller, since its own routine drives it.
 */
#include "app/effects/FlyTextEffects.h"

#include "app/effects/EffectManager.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/routine/VisualRoutine.h"
#include "engine/scene/Layers.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Widget.h"

DESCRIBE(FlyTextEffects, Base<engine::Component>)
DESCRIBE(FlyTextReward, Base<engine::Component>, _text, _delay, _time, _speed)

namespace {
/// Uses the UI layer, since the cameras of the screens draw only that.
base::Ref<EffectInfo::Reference> PlayOnScreen(const std::string& name, const EffectPlacement& placement) {
    if (name.empty() || !EffectManager::Inited()) return nullptr;
    EffectManager& effects = EffectManager::Instance();
    // An unknown name gives the ID -1, for which PlayEffect returns the null reference it was
    // passed.
    auto played = effects.PlayEffect(effects.GetEffectId(name), placement, 0, nullptr);
    if (played && played->IsValid()) played->Source()->GetObject().SetLayerWithChildren(engine::Layers::Number("UI"));
    return played;
}
}

void FlyTextEffects::Init(Flight flight) {
    m_flight = std::move(flight);
    // The flight ends by this countdown, so Speed must be positive: 6 units at 3 per second take 2
    // seconds.
    _durationLeft = Vector3f::Distance(GetObject().Position(), m_flight.Target) / m_flight.Speed;
    _trailEffect = PlayOnScreen(m_flight.TrailEffect, {.Parent = GetObject()});
}

bool FlyTextEffects::Tick() {
    const Vector3f offset = m_flight.Target - GetObject().Position();
    const float time = engine::Time::FrameTime(), step = m_flight.Speed * time, distance = offset.magnitude();
    // A step that would reach or pass the target lands on it. This also avoids a division by zero
    // when the distance is 0.
    GetObject().SetPosition(step < distance ? GetObject().Position() + offset * (step / distance) : m_flight.Target);
    return (_durationLeft -= time) <= 0;
}

void FlyTextEffects::DeInit() {
    // Stopped before the object is destroyed, so that the trail's copy can be reused.
    if (_trailEffect) _trailEffect->Unlink();
    PlayOnScreen(m_flight.EffectOnEnd, {.Pos = m_flight.Target, .PosGlobal = true, .RotGlobal = true});
    engine::Destroy(GetObject());
}

void FlyTextEffectsController::Create(engine::SceneObject& startObj, engine::Handle<engine::SceneObject> hiddenObject,
                                      FlyTextEffects::Flight flight) {
    if (hiddenObject) SetActiveAllRenderer(*hiddenObject, false);
    const auto* rectangle = startObj.Get<engine::Rectangle>().Get();
    engine::SceneObject& copy = engine::Instantiate(
        startObj, {.Parent = rectangle ? rectangle->Top().GetObject() : engine::Handle<engine::SceneObject>(),
                   .Position = startObj.Position(),
                   .Rotation = Quaternion::identity});
    if (hiddenObject) SetActiveAllRenderer(*hiddenObject, true); // only stays hidden in the copy
    copy.SetName("FlyEffect");
    copy.SetActive(true);
    auto& flying = copy.Add<FlyTextEffects>();
    flying.Init(std::move(flight));
    _flyTextEffects.Add(flying);
}

void FlyTextEffectsController::Tick() {
    // The index advances only past flights that go on, since RemoveAt moves the next one into the
    // same place.
    for (int32_t i = 0; i < _flyTextEffects.Count();) {
        const engine::Handle<FlyTextEffects> flying = _flyTextEffects[i];
        if (flying && !flying->Tick()) {
            i++;
            continue;
        }
        // Removed before Arrive, so that a handler that calls Dispose doesn't end this flight a
        // second time.
        _flyTextEffects.RemoveAt(i);
        if (!flying) continue; // destroyed with its screen
        flying->Arrive();
        flying->DeInit();
    }
}

void FlyTextEffectsController::Dispose() {
    for (const auto& flying : std::exchange(_flyTextEffects, {}))
        if (flying) flying->DeInit();
}

void FlyTextEffectsController::SetActiveAllRenderer(engine::SceneObject& object, bool isActive) {
    for (const auto& widget : object.GetAllInChildren<engine::Widget>(engine::Inactive::Included))
        widget->SetOn(isActive);
}

void FlyTextReward::SetValue(int32_t value) {
    _text->SetText(ZR_Client::Utils::StringUtils::ToSignedString(value));
    StartRoutine(engine::VisualRoutine(Rise()));
}

engine::Routine<> FlyTextReward::Rise() {
    co_await engine::Seconds(_delay);
    // If _time is 0, the loop is skipped and the object disappears right after the delay.
    for (float time = 0; time < _time; time += engine::Time::FrameTime()) {
        const Vector3f step(0, _speed * engine::Time::FrameTime(), 0);
        // Rotating the step makes the number rise along the object's own up axis.
        GetObject().SetPosition(GetObject().Position() + GetObject().Rotation() * step);
        engine::TextStyle style = _text->Style();
        // With a _time of 1 second, the opacity after 0.25 seconds is 0.75.
        style.Color.Opacity = 1 - time / _time;
        _text->SetStyle(std::move(style));
        co_await engine::NextFrame();
    }
    engine::Destroy(GetObject());
}
