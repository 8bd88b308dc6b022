/*
 * Swaps the opaque geometry of scene objects for transparent geometry while they are in the
 * camera's way. Colliders reach VisibleObjectsController through AddHidenObject, which counts for
 * one frame, or through the camera's trigger events, which count from enter to exit. LateTick
 * merges both lists and calls SwitchGeometry just when an object becomes hidden or visible. A
 * plain object then fades over the next frames in OnFrame, while a house swaps its parts at once.
 */
#include "client/presentation/objects/location/VisibleObjects.h"

#include "arena/bridge/SceneController.h"
#include "base/Describe.h"
#include "base/Unhandled.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/objects/breakables/BreakableRenderer.h"
#include "client/presentation/objects/doors/DoorRenderer.h"
#include "client/presentation/objects/interactives/ObjectiveRenderers.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "engine/render/Renderer.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(VisibleObject, Base<engine::Component>, m_transparentGeometry, m_opaqueGeometry)
DESCRIBE(VisibleObjectBreakable, Base<VisibleObject>, m_breakable)
DESCRIBE(VisibleObjectKeyGate, Base<VisibleObject>, m_keyGate)
DESCRIBE(VisibleOpaqueHousePart, Base<engine::Component>, _opaqueGeometryActive, _opaqueGeometryStand)
DESCRIBE(VisibleObjectHouse, Base<VisibleObject>, m_transparentGeometryStand, m_opaqueGeometryStand,
         m_visibleHouseParts, m_door)

// ---- Opaque and transparent parts

void VisibleObject::OnStarted() { GetObject().SetLayer(engine::Layers::Number("NoCollision")); }

void VisibleObject::SetActive(const VisibleParts& parts, bool isActive) {
    for (const auto& part : parts) part->SetActive(isActive);
}
// The transparent parts switch at once. The opaque ones only get a new target here, and OnFrame
// moves m_transparency towards it.
void VisibleObject::SwitchGeometry(bool visible) {
    SetActive(m_transparentGeometry, !visible);
    m_targetTransparency = visible ? 0 : 1;
}
void VisibleObject::OnFrame() {
    // Comparing floats exactly works here, because the clamp below returns the target itself once
    // it is within one step.
    if (m_transparency == m_targetTransparency) return;
    constexpr float Speed = 4; // per second
    // The renderers are collected only when a fade leaves one of its ends. A fade that turns round
    // halfway keeps the list it has.
    if (m_transparency == 0 || m_transparency == 1) FindFadingRenderers();
    const float step = Speed * engine::Time::FrameTime();
    // Moves by at most one step and can't overshoot. With frames of 0.1 seconds, the step is 0.4,
    // so a fade to 1 goes through 0.4 and 0.8 and then stops at 1.
    m_transparency = std::clamp(m_targetTransparency, m_transparency - step, m_transparency + step);
    // A transparency of 0.25 gives 1.25, but 0 gives 0 and not 1, so a fully visible object ends
    // with no dissolve value at all.
    const float dissolved = m_transparency > 0 ? 1 + m_transparency : 0; // from 1 to 2, the mesh fades out
    for (const auto& renderer : m_fadingRenderers)
        if (renderer) renderer->Block().SetNumber(ShaderUtils::DissolveValueID, dissolved);
}
void VisibleObject::FindFadingRenderers() {
    m_fadingRenderers.Clear();
    for (const auto& part : m_opaqueGeometry) m_fadingRenderers.AddRange(part->GetAllInChildren<engine::Renderer>());
}
void VisibleObject::DisableAll() {
    SetActive(m_transparentGeometry, false);
    SetActive(m_opaqueGeometry, false);
}

static bool IsCamera(const engine::Collider& collider) { return collider.GetObject().Tag() == "Camera"; }

void VisibleObject::OnTriggerEnter(engine::Collider& other) {
    if (!IsCamera(other)) return;
    base::Unhandled::RunVisual([this] {
        BattleRenderer& battle = BattleRenderer::Instance();
        battle.CameraManager().CollidedVisibleObjects.Add({this, this}); // a handle: the listener, and its component
        // Registers this object's own collider, not the camera's, because LateTick looks for the
        // VisibleObject on the collider's object.
        battle.VisibleObjectsController->AddPermanentHidenObject(GetObject().Get<engine::Collider>());
    });
}
// Has to undo both registrations of OnTriggerEnter with the same values. The object doesn't
// reappear at once: its remaining hidden time in the controller has to run out first.
void VisibleObject::OnTriggerExit(engine::Collider& other) {
    if (!IsCamera(other)) return;
    base::Unhandled::RunVisual([this] {
        BattleRenderer& battle = BattleRenderer::Instance();
        battle.CameraManager().CollidedVisibleObjects.Remove({this, this});
        battle.VisibleObjectsController->RemovePermanentHidenObject(GetObject().Get<engine::Collider>());
    });
}

/// Until it is destroyed, the object blocks the way, even while it is hidden.
void VisibleObjectBreakable::SwitchGeometry(bool visible) {
    VisibleObject::SwitchGeometry(visible);
    const auto& breakable = *m_breakable->BreakableBase();
    if (const auto body = ColliderObjectOf(breakable)) body->SetActive(!breakable.IsDestroy());
}
/// Until it is opened, the gate blocks the way, even while it is hidden.
void VisibleObjectKeyGate::SwitchGeometry(bool visible) {
    VisibleObject::SwitchGeometry(visible);
    const auto& gate = *m_keyGate->KeyGate();
    if (const auto body = ColliderObjectOf(gate)) body->SetActive(!gate.IsOpened);
}

// ---- Buildings

void VisibleOpaqueHousePart::Show(bool isRobbing) {
    for (const auto& part : _opaqueGeometryActive) part->SetActive(isRobbing);
    for (const auto& part : _opaqueGeometryStand) part->SetActive(!isRobbing);
}

void VisibleObjectHouse::DisableAll() {
    VisibleObject::DisableAll();
    SetActive(m_transparentGeometryStand, false);
    SetActive(m_opaqueGeometryStand, false);
}
// Doesn't call the base version, so the target transparency stays 0 and OnFrame has nothing to
// fade. The argument is stored for RecalcGeometry, which repeats the call when the robbery state
// has changed.
void VisibleObjectHouse::SwitchGeometry(bool visible) {
    m_visible = visible;
    RobBuilding& building = m_door->Building();
    const bool isRobbing = building.CurrentState == ZR_Core::Rob::RobbingState::Robbing;
    for (const auto& part : m_visibleHouseParts) part->Show(isRobbing);
    // Turns off all four sets first, since only the two sets of the current state are set below.
    // Without this, the geometry of the previous state would stay visible after a robbery starts
    // or ends.
    DisableAll();
    SetActive(isRobbing ? m_opaqueGeometry : m_opaqueGeometryStand, visible);
    // For example, a house that is hidden during a robbery shows m_transparentGeometry alone, and
    // both Stand sets stay off.
    SetActive(isRobbing ? m_transparentGeometry : m_transparentGeometryStand, !visible);
    const auto& scene = static_cast<Vevozu::Engine::SceneController&>(*GameProgram().SceneController());
    // The doorway is an object of another controller, so DisableAll doesn't reach it. A building
    // without one is skipped.
    if (const auto doorway = scene.Buildings().TryGetControllerItem(building)) doorway->GetObject().SetActive(visible);
}

// ---- Hiding objects

/// Matches all colliders of the same object.
static auto HasSameObject(const engine::Handle<engine::Collider>& collider) {
    // Compares addresses of objects, so two different colliders of one object match. An empty
    // handle matches nothing, not even another empty one.
    return [object = collider ? &collider->GetObject() : nullptr](const engine::Handle<engine::Collider>& other) {
        return object && other && object == &other->GetObject();
    };
}

// Drops empty handles and objects that were already reported in this frame, so LateTick handles
// each object once.
void VisibleObjectsController::AddHidenObject(const engine::Handle<engine::Collider>& collider) {
    if (collider && !m_currentFrameHidenObjects.Exists(HasSameObject(collider)))
        m_currentFrameHidenObjects.Add(collider);
}

// Has to run after the frame's calls of AddHidenObject, or their objects are handled one frame
// later.
void VisibleObjectsController::LateTick() {
    // After the battle, the camera stands still and no longer reports the objects in its way, which stay hidden.
    if (GameProgram().Session()->SessionState() == BattleSessionState::BattleFinished) return;
    // Reported colliders needn't belong to a VisibleObject. Those that don't are still timed, but
    // nothing is switched for them.
    const auto switchGeometry = [](const engine::Handle<engine::Collider>& collider, bool visible) {
        if (!collider) return;
        if (const auto object = collider->GetObject().Get<VisibleObject>()) object->SwitchGeometry(visible);
    };
    // Adds the permanent objects again in each frame, which keeps restarting their hidden time
    // until OnTriggerExit removes them.
    for (const auto& collider : m_permanentHidenObject) AddHidenObject(collider);
    constexpr float MinHiddenTime = 0.5f; // seconds; otherwise objects that are barely in the way would flicker
    for (const auto& collider : m_currentFrameHidenObjects) {
        const auto hidden = std::ranges::find_if(m_hidenObjects, HasSameObject(collider), &Hidden::Collider);
        if (hidden != m_hidenObjects.end()) {
            // An object that is already hidden only gets its time restarted. Its geometry isn't
            // switched again.
            hidden->TimeLeft = MinHiddenTime;
            continue;
        }
        m_hidenObjects.push_back({collider, MinHiddenTime});
        switchGeometry(collider, false);
    }
    // Also counts down the objects reported in this frame, after their restart. With frames of
    // 0.125 seconds, an object is left with 0.375 after its last report, then 0.25 and 0.125, and
    // reappears in the third frame after it.
    std::erase_if(m_hidenObjects, [&](Hidden& hidden) {
        hidden.TimeLeft -= engine::Time::FrameTime();
        if (hidden.TimeLeft > 0) return false;
        switchGeometry(hidden.Collider, true);
        return true;
    });
    // Reports are valid for one frame, so whoever wants an object to stay hidden has to report it
    // again.
    m_currentFrameHidenObjects.Clear();
    if (const auto& camera = CameraManager::Instance()->MainCamera)
        camera->UsesOcclusionCulling = m_hidenObjects.empty(); // what is behind a hidden object can be seen
}

// Looks at no more than 16 hits, the size of the buffer. Hits without a VisibleObject don't count
// as blocking, and an object reported in this frame still blocks until LateTick has hidden it.
bool VisibleObjectsController::IsAnyBetween(Vector3f position, Vector3f eye, engine::LayerMask layers) const {
    std::array<engine::RayHit, 16> hits;
    const int32_t count = engine::Physics::CastRayInto(engine::Physics::Cast::Between(position, eye, layers), hits);
    return std::ranges::any_of(std::span(hits).first(size_t(count)), [this](const engine::RayHit& hit) {
        return hit.Collider->GetObject().Get<VisibleObject>() &&
               std::ranges::none_of(m_hidenObjects, HasSameObject(hit.Collider), &Hidden::Collider);
    });
}
