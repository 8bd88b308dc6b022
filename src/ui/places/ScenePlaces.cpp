/*
 * Places, scales and hides objects in relation to a target or a camera. One part runs a routine
 * that carries an object to its target and raises an event at the end, whether it arrived or was
 * interrupted. The others recompute their state in Tick from the current camera or renderer, and
 * do nothing while the camera they need is null. Cameras come from the battle view or, for scaling
 * only, also from the village.
 */
#include "ui/places/ScenePlaces.h"

#include "arena/bridge/IBattleView.h"
#include "base/Describe.h"
#include "core/math/Mathf.h"
#include "engine/physics/Physics.h"
#include "engine/routine/Time.h"
#include "ui/manager/UIServices.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI {

DESCRIBE(SmoothObjectMover, Base<UIBehaviourBase>, m_target, m_translationCurve)

void SmoothObjectMover::Move(engine::SceneObject& object) {
    // Must come first: it reports the previous object through m_movedObject, which the next line
    // overwrites.
    BreakMovementIfActive();
    m_movedObject = object;
    m_movingRoutine = StartRoutine(RunMovement());
}

engine::Routine<> SmoothObjectMover::RunMovement() {
    // The new parent is set before the start values are read, because the local scale is relative
    // to the parent. The final scale of 1 thus means the scale of the target.
    m_movedObject->SetParent(m_target, engine::Keep::WorldTransform);
    const Vector3f position = m_movedObject->Position(), scale = m_movedObject->LocalScale();
    const Quaternion rotation = m_movedObject->Rotation();
    const float duration = m_translationCurve.Last().Time;
    // The target's position and rotation are read anew in every step, so a moving target is still
    // reached. With a duration of 0 the loop is skipped and the object jumps to its target.
    for (float time = 0; time < duration; time += engine::Time::RealFrameTime()) {
        const float progress = m_translationCurve.At(time);
        m_movedObject->SetPosition(Vector3f::Lerp(position, m_target->Position(), progress));
        m_movedObject->SetRotation(Quaternion::SLerpUnclamped(rotation, m_target->Rotation(), progress));
        m_movedObject->SetLocalScale(Vector3f::Lerp(scale, {1, 1, 1}, progress));
        co_await engine::NextFrame();
    }
    // The last step of the loop lies before the end of the curve, so the exact final state is set
    // here.
    m_movedObject->SetPosition(m_target->Position());
    m_movedObject->SetRotation(m_target->Rotation());
    m_movedObject->SetLocalScale({1, 1, 1});
    Finish();
}

// The member is already null when the subscribers are called; they get the object as the argument.
void SmoothObjectMover::Finish() { EventMovingFinished.SafeInvoke(std::exchange(m_movedObject, nullptr)); }

void SmoothObjectMover::BreakMovementIfActive() {
    if (!m_movingRoutine.IsRunning()) return;
    m_movingRoutine.Stop();
    // A stopped routine doesn't reach its own call of Finish, so the event is raised here. The
    // object stays a child of the target, in the state it had reached.
    Finish();
}

// Without this, subscribers wouldn't hear of a movement that is cut short when the widget goes
// away.
void SmoothObjectMover::OnDeInit() { BreakMovementIfActive(); }

}

namespace ZR_Client::UI::Common {

DESCRIBE(ScaleToCameraBehaviour, Base<UIBehaviourBase>, MinScale, MaxScale, MinDistance, MaxDistance, HideAfterDistance)
DESCRIBE(BindToTargetBoundBehaviour, Base<UIBehaviourBase>, m_targetRenderer, m_bindingSide, m_offset,
         m_adjustDynamically)
DESCRIBE(DistanceBehaviour, Base<UIBehaviourBase>, m_enabledByDefault, m_disableDistance)
DESCRIBE(VisibilityByPhysicBehaviour, Base<DistanceBehaviour>, m_ignoreLayers)
DESCRIBE(RaycastIgnoreBehaviour, Base<engine::Component>)

static engine::Handle<engine::Camera> BattleCamera() { return CallIfRegistered(&IBattleView::MainCamera); }

/// Outside of battles, this is the camera of the village.
static engine::Handle<engine::Camera> SceneCamera() {
    // During a battle there is no fallback to the village, even if the battle has no camera.
    if (BX::Core::SingletonManual<IBattleView>::Instance()) return BattleCamera();
    const auto village = BX::Core::SingletonManual<IVillageCamera>::Instance();
    return village ? village->GetMainCamera() : nullptr;
}

static float DistanceTo(const engine::Camera& camera, const engine::SceneObject& object) {
    return Vector3f::Distance(camera.GetObject().Position(), object.Position());
}

// ---- ScaleToCameraBehaviour

void ScaleToCameraBehaviour::OnInit() { Tick(); }

void ScaleToCameraBehaviour::Tick() {
    const auto camera = SceneCamera();
    if (!camera) return;
    const float distance = DistanceTo(*camera, GetObject());
    // With the default values, a distance of 5.25 gives 4.75 / 9.5 = 0.5, and so a scale of 2.
    // MinDistance and MaxDistance must differ, or this divides by zero.
    const float fraction = (distance - MinDistance) / (MaxDistance - MinDistance);
    // A scale of zero hides the object but leaves it active.
    GetObject().SetLocalScale(distance > HideAfterDistance ? Vector3f() : Vector3f::Lerp(MinScale, MaxScale, fraction));
}

// ---- BindToTargetBoundBehaviour

void BindToTargetBoundBehaviour::OnInit() {
    // Positions the object once when the panel has finished appearing; later updates need
    // m_adjustDynamically.
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&BindToTargetBoundBehaviour::UpdatePosition>(this));
}

void BindToTargetBoundBehaviour::Tick() {
    if (m_adjustDynamically) UpdatePosition();
}

void BindToTargetBoundBehaviour::UpdatePosition() {
    // In the order of BindingSide, whose value is the index. A new side needs an entry at the same
    // place.
    static constexpr Vector3f sides[] = {{-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    const engine::SceneObject& target = m_targetRenderer->GetObject();
    const engine::Bounds box = m_targetRenderer->Box();
    const Vector3f side = sides[int32_t(m_bindingSide)];
    // Keeps only the extent along the chosen side: Top with extents {1, 2, 3} gives {0, 2, 0}.
    const Vector3f toSide{side.X * box.Extents.X, side.Y * box.Extents.Y, side.Z * box.Extents.Z};
    // Subtracting the position turns the converted point into a mere displacement, which can be
    // added to the box's center.
    const Vector3f offset = target.PointToWorld(m_offset) - target.Position();
    GetObject().SetPosition(box.Center + target.DirectionToWorld(toSide) + offset);
}

// ---- Visibility near the camera

void DistanceBehaviour::OnInit() { Active = m_enabledByDefault; }

engine::Handle<engine::Camera> DistanceBehaviour::GetCamera() const { return Active ? BattleCamera() : nullptr; }

void DistanceBehaviour::Tick() {
    if (const auto camera = GetCamera()) GetObject().SetActive(DistanceTo(*camera, GetObject()) <= m_disableDistance);
}

// The distance decides first. The ray is cast only for an object that is still active, and can
// only hide it.
void VisibilityByPhysicBehaviour::Tick() {
    DistanceBehaviour::Tick();
    const auto camera = GetCamera();
    if (!camera || !GetObject().IsActive()) return;
    // The mask is inverted, so the ray tests all layers except the ignored ones.
    const auto sight =
        engine::Physics::Cast::Between(GetObject().Position(), camera->GetObject().Position(), {~m_ignoreLayers.Bits});
    if (engine::Physics::CastRay(sight)) GetObject().SetActive(false);
}

}
