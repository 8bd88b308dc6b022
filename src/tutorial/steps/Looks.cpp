#include "tutorial/steps/Looks.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/animation/Animation.h"
#include "engine/input/Input.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/devices/CursorController.h"
#include "ui/texts/ZRText.h"

DESCRIBE(TextForDevice, Base<engine::Component>, m_mouse, m_touch, m_gamepad)
DESCRIBE(PointsHere, Base<engine::Component>)
DESCRIBE(CallsBack, Base<engine::Component>)
DESCRIBE(RestsInLessons, Base<engine::Component>)

void TextForDevice::OnEnabled() {
    if (CursorController::Inited())
        m_subscriptions.Add(CursorController::Instance().EventLastInputChanged, [this](auto) { Show(); });
    Show();
}

void TextForDevice::Say(std::string mouse, std::string touch, std::string gamepad) {
    m_mouse = std::move(mouse);
    m_touch = std::move(touch);
    m_gamepad = std::move(gamepad);
    Show();
}

void TextForDevice::Show() const {
    using enum CursorController::InputType;
    const auto device = CursorController::Inited() ? CursorController::Instance().LastInputType() : MouseKeyboard;
    const std::string& own = device == Gamepad ? m_gamepad : device == Touch ? m_touch : m_mouse;
    GetObject().Get<ZRText>()->SetText(StringExt::Translate(own.empty() ? m_mouse : own));
}

void CallsBack::OnFrame() {
    const auto screen = Tutorial() ? Tutorial()->CurrentScreen() : nullptr;
    if (!screen || screen->SceneType() != TutorialSceneType::Village) return;
    const engine::Input& input = engine::Input::Current();
    const bool isTouched =
        input.Touches().Exists([](const auto& touch) { return touch.Phase == engine::TouchPhase::Began; });
    if (!isTouched && !input.Mouse().WentDown(engine::MouseButton::Left)) return;
    const auto animation = GetObject().Get<engine::Animation>();
    animation->Rewind();
    animation->Play();
}

void RestsInLessons::OnFrame() { GetObject().Child(0).SetActive(!Tutorial() || !Tutorial()->CurrentScreen()); }
