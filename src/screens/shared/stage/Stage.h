#pragma once

#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "engine/template/Instantiate.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Clickers.h"

/// An object's position, rotation and size.
struct StageTransform {
    Vector3f Position;
    Quaternion Rotation = Quaternion::identity;
    float Scale = 1;
};
/// Moves the object smoothly, even while the game is paused. The curve maps seconds to the progress, from 0 to 1. The
/// movement ends at the curve's last key.
engine::Routine<> GlideTo(engine::Handle<engine::SceneObject> object, StageTransform transform, engine::Curve curve);

/// Shows 3D objects on a screen with a separate camera: sacks, cards, chests or characters. The template is
/// `templates/ui/village/stage`. Players can click the objects while the screen is shown:
///
///     auto& chest = m_stage->AddCopy(*m_chest, *m_place); // a copy of m_chest, initialised with its children
///     m_stage->Play(Open(chest));
///     m_stage->Clear();                                   // removes all objects and stops all routines
///
/// The stage clears itself when the screen is hidden.
class Stage final : public UIBehaviourBase {
public:
    void OnInit() override;

    const engine::Handle<engine::Camera>& Camera() const noexcept { return m_camera; }
    /// Sets the drawing order among screens and stages. Input goes to the highest one first. The header has 30, message
    /// boards have 80.
    void SetDepth(float depth);
    void ResetDepth() { SetDepth(m_depth); }

    engine::SceneObject& AddCopy(const engine::SceneObject& source, engine::SceneObject& parent);
    template <std::derived_from<engine::Component> T> T& AddCopy(const T& source, engine::SceneObject& parent) {
        return *AddCopy(source.GetObject(), parent).template Get<T>();
    }
    void Remove(engine::SceneObject& object);
    engine::RoutineHandle Play(engine::AnyRoutine routine) { return StartRoutine(std::move(routine)); }
    void Clear();
    RECORD(Stage)

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void RemoveClicker();

    engine::Handle<engine::Camera> m_camera;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_clickerDesc;

    float m_depth = 0; // the designers' value
    base::Ref<BX::Core::Engine::UILegacy::IClicker> m_clicker;
    BXList<engine::Handle<engine::SceneObject>> m_objects;
};
