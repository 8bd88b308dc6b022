#pragma once

#include "engine/animation/Curve.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/routine/Routine.h"
#include "ui/panels/UIBehaviour.h"

// Widgets that stand among the things of a battle or of the village. The camera that shows these is asked for in each
// frame; while there is none, they stay as they are.

namespace ZR_Client::UI {

/// Flies an object to a place.
class SmoothObjectMover final : public UIBehaviourBase {
public:
    ActionNative<engine::Handle<engine::SceneObject>> EventMovingFinished; ///< also when the flight was broken off

    /// Hangs the object on the target. One that still flies is let go.
    void Move(engine::SceneObject& object);
    void BreakMovementIfActive();
    void OnDeInit() override;
    RECORD(SmoothObjectMover)

private:
    engine::Routine<> Fly();
    void Finish();

    engine::Handle<engine::SceneObject> m_target;
    engine::Curve m_translationCurve; // from 0 to 1; it ends with the last key
    engine::Handle<engine::SceneObject> m_movedObject;
    engine::RoutineHandle m_movingRoutine;
};

}

namespace ZR_Client::UI::Common {

/// Grows with the distance to the camera, so that it can be seen from afar.
class ScaleToCameraBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;

    Vector3f MinScale{1, 1, 1}, MaxScale{3, 3, 3};
    float MinDistance = 0.5f, MaxDistance = 10; ///< where it has these scales
    float HideAfterDistance = 2147483648.0f;
    RECORD(ScaleToCameraBehaviour)
};

/// Lies at a side of a thing. No template has one yet.
class BindToTargetBoundBehaviour final : public UIBehaviourBase {
public:
    INNER_ENUM(BindingSide, int32_t, Left, Right, Top, Bottom, Front, Back)

    void OnInit() override;
    void Tick() override;
    RECORD(BindToTargetBoundBehaviour)

private:
    void UpdatePosition();

    engine::Handle<engine::Renderer> m_targetRenderer;
    BindingSide m_bindingSide{};
    Vector3f m_offset; // along the target's axes
    bool m_adjustDynamically = false;
};

/// Is shown only near the camera.
class DistanceBehaviour : public UIBehaviourBase {
public:
    bool Active = true; ///< otherwise it stays as it is

    void OnInit() override;
    void Tick() override;
    RECORD(DistanceBehaviour)

protected:
    /// The camera of the battle; none when it isn't asked for, or not there.
    engine::Handle<engine::Camera> GetCamera() const;

private:
    bool m_enabledByDefault = true;
    float m_disableDistance = 15;
};

/// Shows something only while it is near and nothing stands between it and the camera.
class VisibilityByPhysicBehaviour final : public DistanceBehaviour {
public:
    void Tick() override;
    RECORD(VisibilityByPhysicBehaviour)

private:
    engine::LayerMask m_ignoreLayers;
};

/// Marks something of a screen that leaves touches to the battlefield.
class RaycastIgnoreBehaviour final : public engine::Component {
    RECORD(RaycastIgnoreBehaviour)
};

}
