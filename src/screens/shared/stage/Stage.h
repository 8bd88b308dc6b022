#pragma once

#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "engine/template/Instantiate.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/touch/Clickers.h"

/// Where something stands, and how large it is.
struct StagePlace {
    Vector3f Position;
    Quaternion Rotation = Quaternion::identity;
    float Scale = 1;
};
/// Takes it there, also while the game stands still. The curve says how far it is, from 0 to 1, and ends with its last
/// key.
engine::Routine<> GlideTo(engine::Handle<engine::SceneObject> thing, StagePlace place, engine::Curve way);

/// Things that stand on a screen before a camera of their own: sacks, cards, chests, heroes. Its template is
/// `templates/ui/village/stage`. While the screen is shown, fingers reach what stands there:
///
///     auto& chest = m_stage->Put(*m_chest, *m_place); // a copy of the component's template, started with all below it
///     m_stage->Play(Open(chest));
///     m_stage->Clear();                               // all that was put there, and what still goes on
///
/// It clears itself when the screen hides.
class Stage final : public UIBehaviourBase {
public:
    void OnInit() override;

    const engine::Handle<engine::Camera>& Camera() const noexcept { return m_camera; }
    /// What is drawn over what, for screens and stages alike: fingers reach the highest first. The header has 30,
    /// message boards 80.
    void SetDepth(float depth);
    void ResetDepth() { SetDepth(m_depth); }

    engine::SceneObject& Put(const engine::SceneObject& source, engine::SceneObject& place);
    template <std::derived_from<engine::Component> T> T& Put(const T& source, engine::SceneObject& place) {
        return *Put(source.GetObject(), place).template Get<T>();
    }
    void Remove(engine::SceneObject& thing);
    engine::RoutineHandle Play(engine::AnyRoutine routine) { return StartRoutine(std::move(routine)); }
    void Clear();
    RECORD(Stage)

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void RemoveClicker();

    engine::Handle<engine::Camera> m_camera;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_clickerDesc;

    float m_depth = 0; // as designers set it
    base::Ref<BX::Core::Engine::UILegacy::IClicker> m_clicker;
    BXList<engine::Handle<engine::SceneObject>> m_things;
};
