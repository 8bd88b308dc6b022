/*
 * Shows copies of 3D objects in front of a separate camera and makes them clickable while the
 * screen is visible. Appearing creates a clicker and restores the initial depth; hiding drops the
 * clicker before the objects go. AddCopy puts an object in m_objects and Remove takes it out
 * again, so Clear can destroy whatever is left. GlideTo stands apart from the class and works as a
 * routine on a single object.
 */
#include "screens/shared/stage/Stage.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/Panel.h"

using BX::Core::Engine::UILegacy::Raycast3DClicker;

DESCRIBE(Stage, Base<UIBehaviourBase>, m_camera, m_clickerDesc)

/// Returns a new position for each stage, because several can be active and their cameras must not see the others'
/// objects.
static Vector3f GetNextPosition() {
    constexpr int32_t PositionCount = 64;
    constexpr float Distance = 10'000;
    static int32_t last = 0;
    // Advances before use, so the first stage gets x = 10,000 and the 64th wraps round to 0. Up to
    // 64 stages in a row therefore get different positions.
    last = (last + 1) % PositionCount;
    return {float(last) * Distance, 0, 0};
}

void Stage::OnInit() {
    m_depth = m_camera->Depth;
    GetObject().SetLocalPosition(GetObject().LocalPosition() + GetNextPosition());
    SubscribeToPanel();
}

void Stage::OnAppearStart() {
    m_clicker = base::Make<Raycast3DClicker>(m_clickerDesc, m_camera);
    SetDepth(m_depth);
}

void Stage::OnHideStart() {
    RemoveClicker();
    Clear();
}

void Stage::RemoveClicker() {
    if (m_clicker) UIManager::Instance().ControlInput().RemoveClicker(m_clicker);
    m_clicker = nullptr;
}

/// Registers the clicker again, because input uses the order of the cameras at the time of registration.
void Stage::SetDepth(float depth) {
    m_camera->Depth = depth;
    if (!m_clicker) return;
    auto& input = UIManager::Instance().ControlInput();
    input.RemoveClicker(m_clicker);
    input.AddClicker(m_clicker);
}

// ---- Objects

engine::SceneObject& Stage::AddCopy(const engine::SceneObject& source, engine::SceneObject& parent) {
    engine::SceneObject& object = engine::Instantiate(source, {.Parent = parent});
    object.SetLayerWithChildren(GetObject().Layer());
    object.SetActive(true);
    m_objects.Add(object);
    Panel()->AddBehaviours(object);
    return object;
}

void Stage::Remove(engine::SceneObject& object) {
    m_objects.Remove(object);
    // The behaviours leave the panel while the object still exists.
    Panel()->TryRemoveBehavioursImmediate(object);
    engine::DestroyNow(object);
}

void Stage::Clear() {
    StopAllRoutines();
    // Remove changes m_objects, so the loop runs over a list that was moved out first. Handles
    // that have become null are skipped.
    for (const auto& object : std::exchange(m_objects, {}))
        if (object) Remove(*object);
}

engine::Routine<> GlideTo(engine::Handle<engine::SceneObject> object, StageTransform transform, engine::Curve curve) {
    const Vector3f position = object->Position(), scale = object->LocalScale();
    const Vector3f wantedScale(transform.Scale, transform.Scale, transform.Scale);
    const Quaternion rotation = object->Rotation();
    const double start = engine::Time::SinceStart();
    const float duration = curve.Last().Time;
    // With a last key at 0.5 seconds and frames at 0.48 and 0.51, the loop's last step uses 0.48,
    // and the lines after it set the exact target. A duration of 0 skips straight to them.
    for (float passed = 0; passed < duration; passed = float(engine::Time::SinceStart() - start)) {
        const float fraction = curve.At(passed);
        object->SetPosition(Vector3f::Lerp(position, transform.Position, fraction));
        object->SetRotation(Quaternion::SLerpUnclamped(rotation, transform.Rotation, fraction));
        object->SetLocalScale(Vector3f::Lerp(scale, wantedScale, fraction));
        co_await engine::NextFrame();
    }
    object->SetPosition(transform.Position);
    object->SetRotation(transform.Rotation);
    object->SetLocalScale(wantedScale);
}
