#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/math/Vector3f.h"
#include "ui/devices/CursorController.h"

/// The player's input for the cameras of the village, from fingers or a mouse: touches, each with its ID, and turns of
/// the wheel. Positions and distances are fractions of the screen's longer side.
class CameraInput {
public:
    // IDs of the mouse buttons. Fingers have the IDs of the engine.
    static constexpr int32_t LeftMouseButtonId = 0, RightMouseButtonId = 1;

    ActionNative<int32_t, Vector3f> EventTouchStart;  ///< the position
    ActionNative<int32_t, Vector3f> EventTouchUpdate; ///< the distance moved since the last update
    ActionNative<int32_t, Vector3f> EventTouchFinish; ///< the last position
    ActionNative<float, Vector3f> EventWheelMoved;    ///< how far, and the position of the pointer

    void Tick();
    /// Ends all touches.
    void ResetInput();
    // Both start touches for fingers that are already on the screen.
    void CheckTouch();
    void CheckStartTouches() { CheckTouch(); }
    /// Starts touches for mouse buttons that are already pressed.
    void CheckPC();

private:
    static constexpr int32_t TestFingerId = 3; // simulated with keys

    void TickTouch();
    void TickPC();
    void TickTestFinger();
    void TickWheel();

    // Positions in pixels.
    void StartTouch(int32_t id, Vector2f pos);
    void RestartTouch(int32_t id, Vector2f pos);
    void AddTouch(int32_t id, Vector2f pos);
    void UpdateTouch(int32_t id, Vector2f pos);
    void FinishTouch(int32_t id);
    bool IsTracked(int32_t id) const { return _currentTouches.ContainsKey(id); }

    BXDictionary<int32_t, Vector3f> _currentTouches; // their last positions
    CursorController::InputType m_source{};
};
