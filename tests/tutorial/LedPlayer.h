#pragma once

#include "arena/bridge/IBattleView.h"
#include "client/input/InputController.h"
#include "client/village/AtHome.h"
#include "client/workflow/MainManager.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Drawn.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "tutorial/steps/Looks.h"
#include "ui/navigation/InputableButton.h"
#include "ui/navigation/SelectableItem.h"

/// A new player who uses the complete program and its servers from the first lesson on. The player only does what the
/// arrows show:
///
///     Begin();
///     FollowUntil([] { return Seen() == "BattleSettingsPanel"; });
///
/// With TESTS_DRAW in the environment, build/pictures/led/ contains the screen before each press and during each walk.
struct LedPlayer : AtHome {
    using Device = CursorController::InputType;

    explicit LedPlayer(Device device = Device::Touch, std::filesystem::path servers = StandIn::Store::InMemory)
        : AtHome(14, {.Content = "content", .TeachesNewcomers = true, .File = std::move(servers)}), m_device(device) {
        IsDrawn = false;
    }

    /// Keeps the device from becoming idle.
    void Step(double seconds) override {
        if (CursorController::Inited()) CursorController::Instance().ForcedInputType = m_device;
        AtHome::Step(seconds);
    }
    using AtHome::Step;

    /// Returns the topmost visible arrow, or the marked position in the arena, or null.
    static engine::Handle<PointsHere> Arrow() {
        engine::Handle<PointsHere> mark;
        for (const auto& arrow : engine::Scene::FindAll<PointsHere>()) {
            if (IsOnGround(*arrow))
                mark = arrow;
            else if (PlaceOf(*arrow))
                return arrow;
        }
        return mark;
    }
    /// Does what the arrow shows, with the current input device.
    void Follow(const PointsHere& arrow) {
        if (IsOnGround(arrow)) {
            if (std::exchange(m_goal, &arrow) != &arrow) TakePicture();
            return WalkTo(arrow.GetObject().Position());
        }
        Steer({});
        const Vector2f at = *PlaceOf(arrow);
        TakePicture(); // drawn in the same frame, since the arrow may disappear afterwards
        if (m_device != Device::Touch)
            if (const auto button = BattleButtonAt(at)) return PressKeyOf(*button);
        if (m_device == Device::Gamepad) return PressWithGamepad(at);
        if (m_device == Device::Touch) {
            Report(engine::FingerDown{1, at});
            Play(0.1);
            Report(engine::FingerUp{1});
        } else {
            Report(engine::MouseMove{at, {}});
            Play(0.1);
            Report(engine::MouseClick{engine::MouseButton::Left, true});
            Play(0.1);
            Report(engine::MouseClick{engine::MouseButton::Left, false});
        }
        Play(0.1);
    }
    /// The test fails after too many steps, and only much later if no arrow is shown: a busy machine reacts slowly.
    template <class F> void FollowUntil(F isDone, int patience = 1000) {
        for (int longPatience = patience + 5000; !isDone(); Step()) {
            const auto arrow = UIManager::IsUIBlock() ? engine::Handle<PointsHere>() : Arrow();
            arrow ? Follow(*arrow) : Steer({});
            if (!arrow) base::Thread::Sleep(std::chrono::milliseconds(1));
            if (--(arrow ? patience : longPatience) < 0)
                throw base::Exception("The arrows don't lead there. He sees " + Seen());
        }
        Steer({});
    }

private:
    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }
    static bool IsOnGround(const PointsHere& arrow) {
        return arrow.GetObject().Layer() != engine::Layers::Number("UI");
    }

    /// Only draws this frame, since drawing all of them would take hours.
    void TakePicture() {
        if (!std::getenv("TESTS_DRAW")) return;
        IsDrawn = true;
        Step();
        IsDrawn = false;
        engine::Drawn::Write(engine::Drawing::Current().ReadScreen(),
                             base::Format("build/pictures/led/{0}.png", 1000 + m_pictures++));
    }

    // ---- Walking through an arena

    /// Walks towards a position, as far as the player gets in a moment.
    void WalkTo(Vector3f place) {
        const auto hero = MainManager::Instance()->InputController()->Player();
        if (!hero) return;
        const engine::SceneObject& eye = Ask(&IBattleView::MainCamera)->GetObject();
        const Vector3f way = NextCorner(hero->Position(), place) - hero->Position();
        const Vector3f ahead = eye.Rotation() * Vector3f::forward;
        const float far = std::hypot(way.X, way.Z), length = std::hypot(ahead.X, ahead.Z);
        if (far < 0.3f) return Steer({});
        Steer({(way.X * ahead.Z - way.Z * ahead.X) / far / length, (way.X * ahead.X + way.Z * ahead.Z) / far / length});
    }
    /// Arrows on the ground lead around obstacles.
    static Vector3f NextCorner(Vector3f from, Vector3f to) {
        engine::NavigationPath path;
        engine::Navigation::FindPath(from, to, {}, path);
        for (const Vector3f& corner : path.Corners)
            if (std::hypot(corner.X - from.X, corner.Z - from.Z) > 0.5f) return corner;
        return to;
    }
    /// Holds the stick: X is to the hero's right, Y ahead, and the length 1, or 0 to release it.
    void Steer(Vector2f way) {
        const bool wasSteering = std::exchange(m_isSteering, way.X != 0 || way.Y != 0);
        if (!m_isSteering && !wasSteering) return;
        if (m_device == Device::Gamepad) {
            Report(engine::PadChange{engine::PadPart::LeftStickX, way.X});
            Report(engine::PadChange{engine::PadPart::LeftStickY, way.Y});
        } else if (m_device == Device::MouseKeyboard) {
            Report(engine::KeyChange{engine::Key::W, way.Y > 0.4f});
            Report(engine::KeyChange{engine::Key::S, way.Y < -0.4f});
            Report(engine::KeyChange{engine::Key::D, way.X > 0.4f});
            Report(engine::KeyChange{engine::Key::A, way.X < -0.4f});
        } else {
            const Vector2f rest{float(Window.X) * 0.2f, float(Window.Y) * 0.3f};
            const float reach = float(Window.Y) * 0.15f;
            if (!wasSteering) {
                Report(engine::FingerDown{2, rest});
                Step(); // the stick appears where the finger is
            }
            if (m_isSteering) Report(engine::FingerMove{2, {rest.X + way.X * reach, rest.Y + way.Y * reach}});
            if (!m_isSteering) Report(engine::FingerUp{2});
        }
    }

    // ---- Battle buttons, which know their keys

    static engine::Handle<InputableButton> BattleButtonAt(Vector2f at) {
        for (const auto& button : engine::Scene::FindAll<InputableButton>())
            if (const auto place = PlaceOf(*button); place && button->ButtonName().starts_with("Battle"))
                if (std::hypot(place->X - at.X, place->Y - at.Y) < 2) return button;
        return {};
    }
    void PressKeyOf(const InputableButton& button) {
        struct Keys {
            std::function<engine::InputEvent(bool isDown)> Mouse;
            engine::PadPart Pad;
        };
        static const std::map<std::string, Keys> all{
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
        const Keys& keys = all.at(button.ButtonName());
        for (const bool isDown : {true, false}) {
            if (m_device == Device::Gamepad)
                Report(engine::PadChange{keys.Pad, isDown ? 1.0f : 0.0f});
            else
                Report(keys.Mouse(isDown));
            Play(0.1);
        }
    }

    // ---- Screens

    /// Returns the position of an object on the screen in pixels, according to its camera, or nullopt outside of the
    /// picture.
    static std::optional<Vector2f> PlaceOf(const engine::Component& thing) {
        const Vector3f place = thing.GetObject().Position();
        const auto isSeen = [&](const engine::Handle<engine::Camera>& camera) -> std::optional<Vector2f> {
            if (!camera || !camera->IsActiveAndEnabled()) return {};
            const Vector3f at = camera->WorldToScreen(place);
            const bool isInside = at.Z > 0 && at.X > 0 && at.Y > 0 && at.X < float(Window.X) && at.Y < float(Window.Y);
            return isInside ? std::optional(Vector2f(at.X, at.Y)) : std::nullopt;
        };
        for (const char* name :
             {"MessageBoardCamera", "ComicsCamera", "VillageIntroCamera", "HeaderCamera", "UICamera"})
            if (const auto at = isSeen(UIManager::Instance().GetObject().FindBelow(name)->Get<engine::Camera>()))
                return at;
        if (PlayedProgram::IsHome()) return {};
        return isSeen(Ask(&IBattleView::MainCamera));
    }

    static bool IsChosen(Vector2f at) {
        for (const auto& item : engine::Scene::FindAll<SelectableItem>())
            if (const auto place = PlaceOf(*item); place && item->State() != SelectionState::Idle)
                if (std::hypot(place->X - at.X, place->Y - at.Y) < 2) return true;
        return false;
    }
    /// Moves the selection to the widget with the stick, if necessary, and presses it.
    void PressWithGamepad(Vector2f at) {
        for (int tries = 0; tries < 20 && !IsChosen(at); ++tries) {
            const Selectable chosen = UIManager::Instance().Processors()->Joystick->CurrentItem();
            if (!chosen) break;
            const Vector3f place = chosen->GetPosition();
            const Vector2f way{at.X - place.X, at.Y - place.Y};
            if (std::abs(way.X) < 20 && std::abs(way.Y) < 12) break;
            const bool isWide = std::abs(way.X) > std::abs(way.Y);
            const auto stick = isWide ? engine::PadPart::LeftStickX : engine::PadPart::LeftStickY;
            Report(engine::PadChange{stick, (isWide ? way.X : way.Y) > 0 ? 1.0f : -1.0f});
            Play(0.1);
            Report(engine::PadChange{stick, 0});
            Play(0.1);
        }
        Report(engine::PadChange{engine::PadPart::A, 1});
        Play(0.1);
        Report(engine::PadChange{engine::PadPart::A, 0});
        Play(0.1);
    }

    const Device m_device;
    bool m_isSteering = false;
    const PointsHere* m_goal = nullptr; // only compared, never accessed
    int32_t m_pictures = 0;
};
