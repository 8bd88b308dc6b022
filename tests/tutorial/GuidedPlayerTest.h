#pragma once

#include "arena/bridge/IBattleView.h"
#include "client/input/InputController.h"
#include "client/village/VillageUiTest.h"
#include "client/workflow/MainManager.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/DrawingTest.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "tutorial/steps/BubbleComponents.h"
#include "ui/navigation/InputableButton.h"
#include "ui/navigation/SelectableItem.h"

/// A new player who uses the complete program and its servers from the first lesson on. The player only does what the
/// arrows show:
///
///     FollowArrowsUntil([] { return ShownScreen() == "BattleSettingsPanel"; });
///
/// With TESTS_DRAW in the environment, build/pictures/led/ contains the screen before each press and during each walk.
struct GuidedPlayerTest : VillageUiTest {
    using Device = CursorController::InputType;

    explicit GuidedPlayerTest(Device device = Device::Touch,
                              std::filesystem::path servers = GameServers::Store::InMemory)
        : VillageUiTest(/*hour*/ 14, {.Content = "content", .StartsWithTutorial = true, .File = std::move(servers)}),
          m_device(device) {
        IsDrawn = false;
    }

    /// Overrides the input device that the game would detect.
    void Step(double seconds) override {
        if (CursorController::Inited()) CursorController::Instance().ForcedInputType = m_device;
        VillageUiTest::Step(seconds);
    }
    using VillageUiTest::Step;

    /// Returns the first visible arrow, or the marked position in the arena, or null.
    static engine::Handle<TutorialTarget> FindArrow() {
        engine::Handle<TutorialTarget> mark;
        for (const auto& arrow : engine::Scene::FindAll<TutorialTarget>()) {
            if (IsOnGround(*arrow))
                mark = arrow;
            else if (ScreenPositionOf(*arrow))
                return arrow;
        }
        return mark;
    }
    /// Does what the arrow shows, with the current input device.
    void FollowArrow(const TutorialTarget& arrow) {
        if (IsOnGround(arrow)) {
            if (std::exchange(m_lastGroundArrow, &arrow) != &arrow) SavePicture();
            return WalkTo(arrow.GetObject().Position());
        }
        HoldStick({});
        const Vector2f at = *ScreenPositionOf(arrow);
        SavePicture(); // before the press, which may remove the arrow
        if (m_device != Device::Touch)
            if (const auto button = FindBattleButton(at)) return PressKeyOf(*button);
        if (m_device == Device::Gamepad) return PressWithGamepad(at);
        if (m_device == Device::Touch) {
            Report(engine::FingerDown{1, at});
            RunFor(0.1);
            Report(engine::FingerUp{1});
        } else {
            Report(engine::MouseMove{at, {}});
            RunFor(0.1);
            Report(engine::MouseClick{engine::MouseButton::Left, true});
            RunFor(0.1);
            Report(engine::MouseClick{engine::MouseButton::Left, false});
        }
        RunFor(0.1);
    }
    /// The test fails after `timeout` steps with an arrow, or after many more without one: on a busy machine, it can
    /// take long until the next arrow appears.
    template <class F> void FollowArrowsUntil(F isDone, int timeout = 1000) {
        for (int timeoutWithoutArrow = timeout + 5000; !isDone(); Step()) {
            const auto arrow = UIManager::IsUIBlock() ? engine::Handle<TutorialTarget>() : FindArrow();
            arrow ? FollowArrow(*arrow) : HoldStick({});
            if (!arrow) base::Thread::Sleep(std::chrono::milliseconds(1));
            if (--(arrow ? timeout : timeoutWithoutArrow) < 0)
                throw base::Exception("The arrows don't lead there. The screen is " + ShownScreen());
        }
        HoldStick({});
    }

private:
    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }
    static bool IsOnGround(const TutorialTarget& arrow) {
        return arrow.GetObject().Layer() != engine::Layers::Number("UI");
    }

    /// Only draws this frame, since drawing all of them would take hours.
    void SavePicture() {
        if (!std::getenv("TESTS_DRAW")) return;
        IsDrawn = true;
        Step();
        IsDrawn = false;
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(),
                                         base::Format("build/pictures/led/{0}.png", 1000 + m_pictureCount++));
    }

    // ---- Walking through an arena

    /// Steers the hero towards a position until the next call.
    void WalkTo(Vector3f position) {
        const auto hero = MainManager::Instance()->InputController()->Player();
        if (!hero) return;
        const engine::SceneObject& camera = CallIfRegistered(&IBattleView::MainCamera)->GetObject();
        const Vector3f offset = NextCorner(hero->Position(), position) - hero->Position();
        const Vector3f ahead = camera.Rotation() * Vector3f::forward;
        const float distance = std::hypot(offset.X, offset.Z), length = std::hypot(ahead.X, ahead.Z);
        if (distance < 0.3f) return HoldStick({});
        HoldStick({(offset.X * ahead.Z - offset.Z * ahead.X) / distance / length,
                   (offset.X * ahead.X + offset.Z * ahead.Z) / distance / length});
    }
    /// Returns the next corner of the path around obstacles. The game shows the same path with arrows on the ground.
    static Vector3f NextCorner(Vector3f from, Vector3f to) {
        engine::NavigationPath path;
        engine::Navigation::FindPath(from, to, {}, path);
        for (const Vector3f& corner : path.Corners)
            if (std::hypot(corner.X - from.X, corner.Z - from.Z) > 0.5f) return corner;
        return to;
    }
    /// Holds the stick: X is to the camera's right, Y ahead, and the length 1, or 0 to release it.
    void HoldStick(Vector2f offset) {
        const bool wasSteering = std::exchange(m_isSteering, offset.X != 0 || offset.Y != 0);
        if (!m_isSteering && !wasSteering) return;
        if (m_device == Device::Gamepad) {
            Report(engine::PadChange{engine::PadPart::LeftStickX, offset.X});
            Report(engine::PadChange{engine::PadPart::LeftStickY, offset.Y});
        } else if (m_device == Device::MouseKeyboard) {
            Report(engine::KeyChange{engine::Key::W, offset.Y > 0.4f});
            Report(engine::KeyChange{engine::Key::S, offset.Y < -0.4f});
            Report(engine::KeyChange{engine::Key::D, offset.X > 0.4f});
            Report(engine::KeyChange{engine::Key::A, offset.X < -0.4f});
        } else {
            const Vector2f stickCenter{float(WindowSize.X) * 0.2f, float(WindowSize.Y) * 0.3f};
            const float reach = float(WindowSize.Y) * 0.15f;
            if (!wasSteering) {
                Report(engine::FingerDown{2, stickCenter});
                Step(); // the stick appears where the finger is
            }
            if (m_isSteering)
                Report(engine::FingerMove{2, {stickCenter.X + offset.X * reach, stickCenter.Y + offset.Y * reach}});
            if (!m_isSteering) Report(engine::FingerUp{2});
        }
    }

    // ---- Battle buttons, which are pressed with their keys

    static engine::Handle<InputableButton> FindBattleButton(Vector2f at) {
        for (const auto& button : engine::Scene::FindAll<InputableButton>())
            if (const auto position = ScreenPositionOf(*button); position && button->ButtonName().starts_with("Battle"))
                if (std::hypot(position->X - at.X, position->Y - at.Y) < 2) return button;
        return {};
    }
    void PressKeyOf(const InputableButton& button) {
        struct Keys {
            std::function<engine::InputEvent(bool isDown)> MouseKeyboard;
            engine::PadPart Pad;
        };
        static const std::map<std::string, Keys> keysByButton{
            {"BattleAttack",
             {[](bool isDown) {
                  return engine::MouseClick{engine::MouseButton::Left, isDown};
              },
              engine::PadPart::RightShoulder}},
            {"BattleStrongAttack",
             {[](bool isDown) {
                  return engine::KeyChange{engine::Key::E, isDown};
              },
              engine::PadPart::RightTrigger}},
            {"BattleBlock",
             {[](bool isDown) {
                  return engine::MouseClick{engine::MouseButton::Right, isDown};
              },
              engine::PadPart::LeftTrigger}},
            {"BattleAbility1",
             {[](bool isDown) {
                  return engine::KeyChange{engine::Key::Q, isDown};
              },
              engine::PadPart::X}}};
        const Keys& keys = keysByButton.at(button.ButtonName());
        for (const bool isDown : {true, false}) {
            if (m_device == Device::Gamepad)
                Report(engine::PadChange{keys.Pad, isDown ? 1.0f : 0.0f});
            else
                Report(keys.MouseKeyboard(isDown));
            RunFor(0.1);
        }
    }

    // ---- Screens

    /// Returns the position of an object on the screen in pixels, or nullopt if it is outside of the picture. Each
    /// camera looks at a different place, so only one of them can see the object.
    static std::optional<Vector2f> ScreenPositionOf(const engine::Component& component) {
        const Vector3f position = component.GetObject().Position();
        const auto findPosition = [&](const engine::Handle<engine::Camera>& camera) -> std::optional<Vector2f> {
            if (!camera || !camera->IsActiveAndEnabled()) return {};
            const Vector3f at = camera->WorldToScreen(position);
            const bool isInside =
                at.Z > 0 && at.X > 0 && at.Y > 0 && at.X < float(WindowSize.X) && at.Y < float(WindowSize.Y);
            return isInside ? std::optional(Vector2f(at.X, at.Y)) : std::nullopt;
        };
        for (const char* name :
             {"MessageBoardCamera", "ComicsCamera", "VillageIntroCamera", "HeaderCamera", "UICamera"})
            if (const auto at =
                    findPosition(UIManager::Instance().GetObject().FindInChildren(name)->Get<engine::Camera>()))
                return at;
        if (ClientProgram::IsVillageShown()) return {};
        return findPosition(CallIfRegistered(&IBattleView::MainCamera));
    }

    static bool IsSelected(Vector2f at) {
        for (const auto& item : engine::Scene::FindAll<SelectableItem>())
            if (const auto position = ScreenPositionOf(*item); position && item->State() != SelectionState::Idle)
                if (std::hypot(position->X - at.X, position->Y - at.Y) < 2) return true;
        return false;
    }
    /// Moves the selection to the widget with the stick, if necessary, and presses it.
    void PressWithGamepad(Vector2f at) {
        for (int tries = 0; tries < 20 && !IsSelected(at); ++tries) {
            const Selectable selectedItem = UIManager::Instance().Processors()->Joystick->CurrentItem();
            if (!selectedItem) break;
            const Vector3f position = selectedItem->GetPosition();
            const Vector2f offset{at.X - position.X, at.Y - position.Y};
            if (std::abs(offset.X) < 20 && std::abs(offset.Y) < 12) break; // the arrow points at this widget
            const bool isWide = std::abs(offset.X) > std::abs(offset.Y);
            const auto stick = isWide ? engine::PadPart::LeftStickX : engine::PadPart::LeftStickY;
            Report(engine::PadChange{stick, (isWide ? offset.X : offset.Y) > 0 ? 1.0f : -1.0f});
            RunFor(0.1);
            Report(engine::PadChange{stick, 0});
            RunFor(0.1);
        }
        Report(engine::PadChange{engine::PadPart::A, 1});
        RunFor(0.1);
        Report(engine::PadChange{engine::PadPart::A, 0});
        RunFor(0.1);
    }

    const Device m_device;
    bool m_isSteering = false;
    const TutorialTarget* m_lastGroundArrow = nullptr; // only compared, never accessed
    int32_t m_pictureCount = 0;
};
