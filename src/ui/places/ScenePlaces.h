#pragma once

#include "engine/animation/Curve.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/routine/Routine.h"
#include "ui/panels/UIBehaviour.h"

// Widgets that depend on the distance to the camera look up the camera every frame, and don't change while there is
// none.

namespace ZR_Client::UI {

/// Moves an object smoothly to a target.
class SmoothObjectMover final : public UIBehaviourBase {
public:
    ActionNative<engine::Handle<engine::SceneObject>> EventMovingFinished; ///< also raised after an interruption

    /// Makes the object a child of the target. If another object is still moving, its movement ends.
    void Move(engine::SceneObject& object);
    void BreakMovementIfActive();
    void OnDeInit() override;
    RECORD(SmoothObjectMover)

private:
    engine::Routine<> RunMovement();
    void Finish();

    engine::Handle<engine::SceneObject> m_target;
    engine::Curve m_translationCurve; // from 0 to 1; the last key determines the duration
    engine::Handle<engine::SceneObject> m_movedObject;
    engine::RoutineHandle m_movingRoutine;
};

}

namespace ZR_Client::UI::Common {

/// Gets larger with the distance to the camera, so that it stays visible from far away.
class ScaleToCameraBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;

    Vector3f MinScale{1, 1, 1}, MaxScale{3, 3, 3};
    float MinDistance = 0.5f, MaxDistance = 10; ///< the distances for MinScale and MaxScale
    float HideAfterDistance = 2147483648.0f;
    RECORD(ScaleToCameraBehaviour)
};

/// Stays at one side of an object in the scene. Not used by any template yet.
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
    Vector3f m_offset; // along the axes of the target
    bool m_adjustDynamically = false;
};

/// Visible only near the camera. Not used by any template yet.
class DistanceBehaviour : public UIBehaviourBase {
public:
    bool Active = true; ///< if false, the visibility doesn't change

    void OnInit() override;
    void Tick() override;
    RECORD(DistanceBehaviour)

protected:
    /// The battle's camera; null if there is none, or while `Active` is false.
    engine::Handle<engine::Camera> GetCamera() const;

private:
    bool m_enabledByDefault = true; // the initial value of `Active`
    float m_disableDistance = 15;
};

/// Visible only while it is near the camera and nothing is between them. Not used by any template yet.
class VisibilityByPhysicBehaviour final : public DistanceBehaviour {
public:
    void Tick() override;
    RECORD(VisibilityByPhysicBehaviour)

private:
    engine::LayerMask m_ignoreLayers;
};

/// Marks a part of a screen that doesn't block touches on the battlefield.
class RaycastIgnoreBehaviour final : public engine::Component {
    RECORD(RaycastIgnoreBehaviour)
};

}
