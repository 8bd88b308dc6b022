/*
 * Small components for hints and for objects that give way to lessons. TextForDevice shows the
 * hint for the last used input device and remembers since when it has been on screen.
 * LockedPressFeedback reacts to refused input and uses that time to decide whether to add a note
 * to the hint. HiddenInLessons objects share one set of turns, through which they agree every
 * frame on which of them is visible.
 */
#include "tutorial/steps/BubbleComponents.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "engine/animation/Animation.h"
#include "engine/input/KeyNames.h"
#include "engine/routine/Time.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/devices/CursorController.h"
#include "ui/locks/InputLocker.h"
#include "ui/texts/ZRText.h"

#include <set>

DESCRIBE(TextForDevice, Base<engine::Component>, m_mouse, m_touch, m_gamepad)
DESCRIBE(TutorialTarget, Base<engine::Component>)
DESCRIBE(LockedPressFeedback, Base<engine::Component>, m_sound)
DESCRIBE(HiddenInLessons, Base<engine::Component>, m_turn, m_isWayToLesson)

void TextForDevice::OnEnabled() {
    if (CursorController::Inited())
        m_subscriptions.Add(CursorController::Instance().EventLastInputChanged, [this](auto) { Show(); });
    m_subscriptions.Add(engine::KeyNames::EventChanged, Method<&TextForDevice::Show>(this));
    // Reading time starts when the text appears. A change of device only calls Show() and doesn't
    // restart it.
    m_shownTime = engine::Time::Game();
    Show();
}

void TextForDevice::SetTexts(std::string mouse, std::string touch, std::string gamepad) {
    m_mouse = std::move(mouse);
    m_touch = std::move(touch);
    m_gamepad = std::move(gamepad);
    // A new hint hasn't been read yet, so the note goes and the time starts again.
    m_isTooEarlyNoteShown = false;
    m_shownTime = engine::Time::Game();
    Show();
}

bool TextForDevice::HasBeenRead() const {
    constexpr double TimeToRead = 3;
    // A hint shown at 10 s doesn't count as read at 13 s, but does at 13.1 s.
    return engine::Time::Game() - m_shownTime > TimeToRead;
}

void TextForDevice::ShowTooEarlyNote() {
    m_isTooEarlyNoteShown = true;
    Show();
}

void TextForDevice::Show() const {
    using enum CursorController::InputType;
    const auto device = CursorController::Inited() ? CursorController::Instance().LastInputType() : MouseKeyboard;
    const std::string& text = device == Gamepad ? m_gamepad : device == Touch ? m_touch : m_mouse;
    // An empty text for touch or gamepad falls back to the mouse text. Keys are inserted after
    // translation, because the translated text is what contains their places.
    const std::string hint = KeyHints::InsertKeys(StringExt::Translate(text.empty() ? m_mouse : text));
    GetObject().Get<ZRText>()->SetText(m_isTooEarlyNoteShown ? StringExt::Translate("tutorial_not_yet") + " " + hint
                                                             : hint);
}

void LockedPressFeedback::OnEnabled() {
    if (Tutorial())
        m_subscriptions.Add(Tutorial()->InputLocker().EventRefused, Method<&LockedPressFeedback::OnInputRefused>(this));
}

void LockedPressFeedback::OnInputRefused() {
    const auto screen = Tutorial()->CurrentScreen();
    if (!screen || screen->SceneType() != TutorialSceneType::Village) return;
    const auto animation = GetObject().Get<engine::Animation>();
    // Lets a press during the animation start it from the beginning.
    animation->Rewind();
    animation->Play();
    m_sound.TryPlay(*this);
    // A player who presses before having had time to read sees just the animation, without the
    // note.
    if (const auto text = GetObject().GetInChildren<TextForDevice>(); text && text->HasBeenRead())
        text->ShowTooEarlyNote();
}

/// The turns of the objects that could be shown now. Only the one with the lowest turn is shown.
static std::multiset<int32_t>& WaitingTurns() {
    // A multiset, because objects may have the same turn; if that turn is the lowest, they are all
    // shown. It is never destroyed, so objects that go away late during exit can still remove
    // their turns.
    [[clang::no_destroy]] static std::multiset<int32_t> turns;
    return turns;
}

void HiddenInLessons::SetWaiting(bool isWaiting) {
    // Keeps at most one entry per object, although OnFrame calls this every frame.
    if (std::exchange(m_isWaiting, isWaiting) == isWaiting) return;
    // Erasing by iterator removes one entry. Erasing by value would also remove those of other
    // objects with the same turn.
    isWaiting ? void(WaitingTurns().insert(m_turn)) : void(WaitingTurns().erase(WaitingTurns().find(m_turn)));
}

void HiddenInLessons::OnFrame() {
    const auto flow = BX::Core::SingletonManual<ZR_Client::ITutorialFlow>::Instance();
    const bool isHidden = flow && (flow->IsPackagePlaying() || (m_isWayToLesson && !flow->CanBeginLesson()));
    // Must come before the next line: a visible object with a positive turn is then in the set
    // itself, so begin() is valid. Turn 0 takes no part and never waits for others.
    SetWaiting(m_turn > 0 && !isHidden);
    // If turns 1 and 3 are waiting, 1 is shown; once it is hidden, 3 follows. The child is
    // switched, not this object, so that OnFrame keeps running.
    GetObject().Child(0).SetActive(!isHidden && (m_turn == 0 || m_turn == *WaitingTurns().begin()));
}
