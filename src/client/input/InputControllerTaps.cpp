#include "client/input/InputController.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/battle/world/Keys.h"
#include "game/effects/CharacterEffect.h"
#include "logging/Logger.h"
#include "ui/devices/CursorController.h"

using engine::Input;
using engine::LayerMask;
using engine::MouseButton;
using engine::TouchPhase;

namespace {

const LayerMask& InteractLayerMask() {
    static const LayerMask mask = LayerMask::Of({"LockCollider", "InteractiveObjects"});
    return mask;
}

const LayerMask& MoveLayerMask() {
    static const LayerMask mask = LayerMask::Of({"Terrain", "Location", "Controller"});
    return mask;
}

/// True for the collider around a character.
bool IsLockCollider(const engine::RayHit& hit) {
    static const int32_t layer = engine::Layers::Number("LockCollider");
    return hit.Collider->GetObject().Layer() == layer;
}

/// False for the colliders around characters and usable objects, which only react to taps.
bool IsSolid(const engine::RayHit& hit) { return !IsLockCollider(hit) && !hit.Collider->IsTrigger(); }

bool IsIn(const engine::RayHit& hit, LayerMask layers) { return layers.Has(hit.Collider->GetObject().Layer()); }

/// Only logs an error, because a tap that can't be evaluated must not end the character's tick.
void LogMissingObject(const std::string& missing) {
    BX::Core::Logger::LogError(missing + " = null  SessionState " +
                               base::EnumText(GameProgram().Session()->SessionState()) + " CurrentGameState " +
                               base::EnumText(GameProgram().CurrentGameState()) + " CurrBattleTime " +
                               base::ToText(GameProgram().BattleController()->CurrBattleTime()));
}

}

// ---- Taps and clicks

/// Taps are ignored while the player is steering. Players who have chosen to use only the stick can't tap, but they can
/// still click.
bool InputController::AreTapsEnabled() const {
    const bool hasStickOnly = m_currentInputType == InputType::Second && !CursorController::Instance().IsMousePresent();
    return EnableTaps && m_ignoreTouches <= 0 && !IgnoreTouchesByStick && !hasStickOnly;
}

/// Also called while the player uses another input device. Otherwise, the first tap on a touch screen would be lost.
void InputController::RecordTouches() {
    if (!AreTapsEnabled()) return;
    for (const engine::Touch& touch : Input::Current().Touches())
        if (touch.FingerId == 0 && touch.Phase == TouchPhase::Began &&
            !CallIfRegistered(&IBattleView::IsOverDebugMenu, touch.Position))
            m_taps.Press(touch.Position);
}

/// A double tap has the same effect as a tap, but counts even if its second press is too long for a tap. Double clicks
/// work in the same way.
void InputController::UpdateTouchNeutral() {
    if (!AreTapsEnabled()) return;
    std::optional<Vector2f> tap, doubleTap;
    for (const engine::Touch& touch : Input::Current().Touches()) {
        if (touch.Phase != TouchPhase::Ended) continue; // a touch that the system cancels isn't a tap
        if (m_taps.OneTap(touch.Position)) tap = touch.Position;
        if (m_taps.DoubleTap(touch.Position)) doubleTap = touch.Position;
    }
    if (tap) ActivateMove(*tap);
    if (doubleTap) ActivateMove(*doubleTap);
}

bool InputController::OneClick() const {
    const Input& input = Input::Current();
    return input.Mouse().WentUp(MouseButton::Left) && m_taps.OneTap(input.MousePosition());
}
bool InputController::DoubleClick() {
    const Input& input = Input::Current();
    return input.Mouse().WentUp(MouseButton::Left) && m_taps.DoubleTap(input.MousePosition());
}

void InputController::UpdateClicks() {
    const Input& input = Input::Current();
    const Vector2f mouse = input.MousePosition();
    if (input.Mouse().WentDown(MouseButton::Left) && !CallIfRegistered(&IBattleView::IsOverDebugMenu, mouse))
        m_taps.Press(mouse);
    if (OneClick()) ActivateMove(mouse);
    if (DoubleClick()) ActivateMove(mouse);
}

// ---- What was tapped

void InputController::ActivateMove(Vector2f screenPoint) {
    if (!m_player) return LogMissingObject("Player");
    // During a throw, a tap can choose another target. During other interactions, it does nothing.
    ICharacterEffectTargetRedirection* redirection = nullptr;
    if (m_player->Locomotion().IsIntercatWithSomeThing()) {
        for (const auto& effect : m_player->CharacterEffects)
            if (!redirection) redirection = dynamic_cast<ICharacterEffectTargetRedirection*>(effect.Get());
        if (!redirection || !redirection->IsRedirectionAllowed()) return;
    }
    const auto camera = CallIfRegistered(&IBattleView::MainCamera);
    if (!camera) return LogMissingObject("BattleRenderer.Instance.CameraManager.GetMainCamera()");

    const engine::Ray ray = camera->RayThrough(screenPoint);
    const LayerMask layers{(LockInteract ? 0 : InteractLayerMask().Bits) | (LockMove ? 0 : MoveLayerMask().Bits)};
    auto hits = engine::Physics::CastRayAll({ray.Origin, ray.Direction, 1000, layers});
    // Between the camera and the character, walls and houses are hidden, and the edge of the arena is invisible. Taps
    // go through them.
    const Vector3f from = m_player->Position();
    const auto isBetween = [&](const engine::RayHit& hit) {
        return hit.Distance < Vector3f::Distance(ray.Origin, from);
    };
    hits.RemoveAll([&](const engine::RayHit& hit) {
        return isBetween(hit) && IsIn(hit, LayerMask::Of({"Location", "Controller"}));
    });
    // Objects behind the first solid one don't count.
    const auto solid = std::ranges::find_if(hits, IsSolid);
    if (solid != hits.end()) hits.RemoveRange(int32_t(solid - hits.begin()) + 1, int32_t(hits.end() - solid) - 1);
    if (hits.empty()) return;
    const engine::RayHit farthest = hits[hits.Count() - 1];
    // There, the wide spheres around doors, fires and other objects only count if the tapped point is inside.
    hits.RemoveAll([&](const engine::RayHit& hit) {
        return isBetween(hit) && dynamic_cast<const engine::SphereCollider*>(hit.Collider.Get()) &&
               !hit.Collider->Box().Contains(farthest.Point);
    });
    // Characters come before objects, and those near the player's character come first.
    std::ranges::stable_sort(hits, {}, [&](const engine::RayHit& hit) {
        return IsLockCollider(hit) ? (hit.Point - from).sqrMagnitude() : std::numeric_limits<float>::max();
    });

    for (const engine::RayHit& hit : hits)
        if (redirection ? ProcessTargetRedirect(hit, *redirection) : ProcessLockInput(hit)) return;
    if (!redirection) ProcessMoveInput(farthest);
}

/// Returns true if the tap has been handled.
bool InputController::ProcessLockInput(const engine::RayHit& hit) {
    if (!IsIn(hit, InteractLayerMask())) return false;
    const auto parent = hit.Collider->GetObject().Parent();
    if (!parent) return true;

    const auto renderer = parent->Get<IRendererTarget>();
    if (!renderer) {
        const auto door = parent->Get<IDoorRenderer>();
        if (!door || !m_battleController->RobBuildingController->IsCanRobBuilding(*m_player, door->Building()))
            return false;
        SetRobbing(*door);
        const auto target = door->SceneObject();
        if (target && (!m_player->Target() || !m_player->Target()->Equals(*target)))
            EventChangeTarget.SafeInvoke(*m_player, m_player->Target().Get(), *target);
        return true;
    }

    const auto target = renderer->Target();
    if (!target) return false; // it was removed just now
    if (CheckCanLockOnTarget(*target)) {
        // The character walks to the point where a gate was tapped. If only the area around the gate was tapped, the
        // character walks to the middle of the gate.
        const bool isGate = dynamic_cast<const ZR_Core::World::BreakableGate*>(target.Get()) ||
                            dynamic_cast<const ZR_Core::Interactive::KeyGate*>(target.Get());
        LockOnTargetRenderer(*renderer, isGate && IsSolid(hit) ? hit.Point : Vector3f());
        return true;
    }
    // A tap on the player's own character does nothing. Other objects let the tap through to the ground behind them.
    return &*target == m_player.Get();
}

bool InputController::ProcessTargetRedirect(const engine::RayHit& hit, ICharacterEffectTargetRedirection& effect) {
    if (!IsIn(hit, InteractLayerMask())) return false;
    const auto parent = hit.Collider->GetObject().Parent();
    if (!parent) return true;
    const auto renderer = parent->Get<IRendererTarget>();
    const auto target = renderer ? renderer->Target() : nullptr;
    if (!target || !effect.CanRedirectTargetTo(*target)) return false;
    EventChangeTarget.SafeInvoke(*m_player, m_player->Target().Get(), *target);
    m_listener->OnRedirectTarget(*m_player, *target, effect);
    return true;
}

void InputController::ProcessMoveInput(const engine::RayHit& hit) {
    using engine::Navigation;
    if (LockMove || !IsSolid(hit)) return;
    const Vector3f from = m_player->Position();
    Vector3f destination = hit.Point;
    if (Navigation::FindBlock(from, hit.Point)) {
        constexpr float EdgeMargin = 0.5f, MaxWallHeight = 8; // metres; a tap on a wall leads to its foot
        const auto edge = Navigation::ClosestEdge(hit.Point);
        const auto nearest = Navigation::NearestPoint(hit.Point, EdgeMargin);
        destination = nearest ? *nearest
                      : edge  ? edge->Point
                              : Navigation::NearestPoint(hit.Point, MaxWallHeight).value_or(from);
    }
    if ((destination - from).sqrMagnitude() >= 1e-6f) SetPointTarget(destination, /*spawnTerrainFlag*/ true);
}
