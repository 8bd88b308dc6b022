/*
 * Flies the main camera of the battle or the village from two on-screen sticks and the keyboard.
 * Stick events and held keys end in the same two handlers, which look the camera up anew on each
 * call and do nothing while there is none. The panel drives itself: OnStarted initializes it and
 * its input, OnFrame ticks both, and OnDestroyed takes them down in reverse order.
 */
#include "screens/replays/FreeCameraPanel.h"

#include "arena/bridge/IBattleView.h"
#include "base/Describe.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "ui/manager/UIServices.h"

DESCRIBE(FreeCameraPanel, Base<Panel>, m_camera2D, m_input, m_clickerDesc, m_leftStick, m_rightStick,
         m_cameraMoveSencitivity, m_cameraRotateSencitivity)

/// Returns null if neither a battle nor the village is shown.
static engine::Handle<engine::Camera> MainCamera() {
    // The village's camera is asked for only when the battle gives none.
    const auto camera = CallIfRegistered(&IBattleView::MainCamera);
    return camera ? camera : CallIfRegistered(&ZR_Client::UI::IVillageCamera::GetMainCamera);
}

// ---- Life cycle

void FreeCameraPanel::OnInit() {
    m_subscriptions.Add(m_leftStick->EventJoystickMoved, Method<&FreeCameraPanel::OnLeftStickMoved>(this));
    m_subscriptions.Add(m_rightStick->EventJoystickMoved, Method<&FreeCameraPanel::OnRightStickMoved>(this));
}

void FreeCameraPanel::OnStarted() {
    Init(m_camera2D);
    m_input->Init();
    m_clickers.Add(base::Make<BX::Core::Engine::UILegacy::Raycast2DClicker>(m_clickerDesc, m_camera2D));
    for (const auto& clicker : m_clickers) m_input->AddClicker(clicker);
    Show();
}

void FreeCameraPanel::OnFrame() {
    m_input->Tick();
    Tick();
}

void FreeCameraPanel::OnDestroyed() {
    if (engine::Application::IsQuitting() || !IsInited()) return;
    // The list is emptied before the loop starts, and the temporary that std::exchange returns
    // lives until the loop ends.
    for (const auto& clicker : std::exchange(m_clickers, {})) m_input->RemoveClicker(clicker);
    m_input->DeInit();
    DeInit();
}

// ---- Movement

void FreeCameraPanel::TickKeys() {
    using engine::Key;
    using Move = void (FreeCameraPanel::*)(float, float);
    constexpr Move Left = &FreeCameraPanel::OnLeftStickMoved, Right = &FreeCameraPanel::OnRightStickMoved;
    static constexpr struct {
        engine::Key Key;
        Move Stick;
        float X, Y;
    } Keys[] = {{Key::A, Left, -1, 0},  {Key::D, Left, 1, 0},      {Key::W, Left, 0, 1},
                {Key::S, Left, 0, -1},  {Key::Left, Right, -1, 0}, {Key::Right, Right, 1, 0},
                {Key::Up, Right, 0, 1}, {Key::Down, Right, 0, -1}};
    const auto& keyboard = engine::Input::Current().Keys();
    const float pace = keyboard.IsHeld(Key::LeftShift) ? 2 : 1;
    // Each held key makes its own call, so A and D together cancel out, and W with Shift calls
    // OnLeftStickMoved(0, 2).
    for (const auto& [key, stick, x, y] : Keys) {
        const float factor = stick == Left ? pace : 1;
        if (keyboard.IsHeld(key)) (this->*stick)(x * factor, y * factor);
    }
}

void FreeCameraPanel::OnLeftStickMoved(float x, float y) {
    if (const auto camera = MainCamera())
        camera->GetObject().Move({x * m_cameraMoveSencitivity.X, 0, y * m_cameraMoveSencitivity.Y});
}

void FreeCameraPanel::OnRightStickMoved(float x, float y) {
    const auto camera = MainCamera();
    if (!camera) return;
    engine::SceneObject& cameraObject = camera->GetObject();
    // Yaw uses the world's axis so that the horizon stays level however far the camera is pitched.
    // Yaw about the camera's own tilted axis would add roll.
    cameraObject.Turn({0, x * m_cameraRotateSencitivity.X, 0}, engine::Axes::World);
    cameraObject.Turn({y * m_cameraRotateSencitivity.Y, 0, 0});
}
