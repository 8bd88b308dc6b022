/*
 * Shows a text for the input device used last, replays a clip when a locked control refuses the
 * player, and lets objects take turns at being visible. A refusal goes from the input locker's
 * event to Call, which also puts a "not yet" before the text below it once that has been up long
 * enough. Objects with a turn share one multiset, where each has an entry while it waits, and the
 * lowest entry decides who is shown.
 */
#include "tutorial/steps/Looks.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Time.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/InputLocker.h"
#include "ui/texts/ZRText.h"

#include <set>

DESCRIBE(TextForDevice, Base<engine::Component>, m_mouse, m_touch, m_gamepad)
DESCRIBE(PointsHere, Base<engine::Component>)
DESCRIBE(CallsBack, Base<engine::Component>, m_sound)
DESCRIBE(RestsInLessons, Base<engine::Component>, m_turn, m_isWayToLesson)

void TextForDevice::OnEnabled() {
    if (CursorController::Inited())
        m_subscriptions.Add(CursorController::Instance().EventLastInputChanged, [this](auto) { Show(); });
    m_saidAt = engine::Time::Game();
    Show();
}

void TextForDevice::Say(std::string mouse, std::string touch, std::string gamepad) {
    m_mouse = std::move(mouse);
    m_touch = std::move(touch);
    m_gamepad = std::move(gamepad);
    m_saysNotYet = false;
    m_saidAt = engine::Time::Game();
    Show();
}

bool TextForDevice::IsRead() const {
    constexpr double TimeToRead = 3;
    return engine::Time::Game() - m_saidAt > TimeToRead;
}

// Leaves m_saidAt alone, so the text still counts as read and further refusals show the same
// words.
void TextForDevice::SayNotYet() {
    m_saysNotYet = true;
    Show();
}

void TextForDevice::Show() const {
    using enum CursorController::InputType;
    const auto device = CursorController::Inited() ? CursorController::Instance().LastInputType() : MouseKeyboard;
    // The fallback works on ids: with a gamepad and an empty m_gamepad, the text of m_mouse is
    // translated.
    const std::string& own = device == Gamepad ? m_gamepad : device == Touch ? m_touch : m_mouse;
    const std::string words = KeyHints::Fill(StringExt::Translate(own.empty() ? m_mouse : own));
    GetObject().Get<ZRText>()->SetText(m_saysNotYet ? StringExt::Translate("tutorial_not_yet") + " " + words : words);
}

void CallsBack::OnEnabled() {
    if (Tutorial()) m_subscriptions.Add(Tutorial()->InputLocker().EventRefused, Method<&CallsBack::Call>(this));
}

void CallsBack::Call() {
    const auto screen = Tutorial()->CurrentScreen();
    if (!screen || screen->SceneType() != TutorialSceneType::Village) return;
    const auto animation = GetObject().Get<engine::Animation>();
    animation->Rewind();
    animation->Play();
    m_sound.TryPlay(*this);
    if (const auto words = GetObject().GetBelow<TextForDevice>(); words && words->IsRead()) words->SayNotYet();
}

/// The turns of all objects that have something to show.
static std::multiset<int32_t>& Turns() {
    // A multiset, since several objects may have the same turn; they are then shown together.
    [[clang::no_destroy]] static std::multiset<int32_t> turns;
    return turns;
}

void RestsInLessons::SetWaiting(bool isWaiting) {
    // Lets only changes through, so an object has at most one entry. m_turn must stay the same
    // while it waits, or find would miss that entry.
    if (std::exchange(m_isWaiting, isWaiting) == isWaiting) return;
    // Erasing by iterator removes one entry; erasing by value would also remove those of other
    // objects with this turn.
    isWaiting ? void(Turns().insert(m_turn)) : void(Turns().erase(Turns().find(m_turn)));
}

void RestsInLessons::OnFrame() {
    const auto flow = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance();
    const bool isResting = flow && (flow->IsPackagePlaying() || (m_isWayToLesson && !flow->MayBeginLesson()));
    SetWaiting(m_turn > 0 && !isResting);
    // begin() is read only when this object's own turn is in the set. With turns 1 and 3 waiting,
    // 3 is hidden; once 1 rests, 3 is shown from its next frame on.
    GetObject().Child(0).SetActive(!isResting && (m_turn == 0 || m_turn == *Turns().begin()));
}
