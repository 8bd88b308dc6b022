#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/math/Vector3f.h"
#include "ui/devices/CursorController.h"

/// What the player does to the cameras of the village, whether with fingers or a mouse: touches, each with its number,
/// and turns of the wheel. Places and ways are shares of the screen's longer side.
class CameraInput {
public:
    // Numbers of the mouse's buttons. Fingers have the numbers of the engine.
    static constexpr int32_t LeftMouseButtonId = 0, RightMouseButtonId = 1;

    ActionNative<int32_t, Vector3f> EventTouchStart;  ///< where
    ActionNative<int32_t, Vector3f> EventTouchUpdate; ///< how far it has moved since
    ActionNative<int32_t, Vector3f> EventTouchFinish; ///< where it was last
    ActionNative<float, Vector3f> EventWheelMoved;    ///< how far, and where the pointer is

    void Tick();
    /// Ends all touches.
    void ResetInput();
    /// Takes up the fingers that are on the screen already.
    void CheckTouch();
    void CheckStartTouches() { CheckTouch(); }
    /// The same for the buttons of the mouse.
    void CheckPC();

private:
    static constexpr int32_t KeyboardId = 3;

    void TickTouch();
    void TickPC();
    void TickD();
    void TickWheel();

    // Places in pixels.
    void StartTouch(int32_t id, Vector2f pos);
    void StartAnew(int32_t id, Vector2f pos);
    void TakeUp(int32_t id, Vector2f pos);
    void UpdateTouch(int32_t id, Vector2f pos);
    void FinishTouch(int32_t id);
    bool IsTracked(int32_t id) const { return _currentTouches.ContainsKey(id); }

    BXDictionary<int32_t, Vector3f> _currentTouches; // where they were last
    CursorController::InputType m_source{};
};
