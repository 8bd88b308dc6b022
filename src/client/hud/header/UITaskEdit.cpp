/*
 * Shows the objective's icon and text with a small state machine. A task change from the minimap
 * controller starts a clip through ShowTaskMessage or HideTaskPanel, and OnLate waits until that
 * clip has ended before it moves on to Shown or Hidden. Tick refreshes the countdown only in
 * Shown, so the text stays untouched while a clip runs.
 */
#include "client/hud/header/UITaskEdit.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(UITaskEdit, Base<UIBehaviourBase>, m_icon, m_messageText, m_taskPanel, m_animation, m_showAnimName,
         m_hideAnimName)

void UITaskEdit::OnInit() {
    m_taskPanel->SetActive(false);
    BattleRenderer* const battle = BattleRenderer::TryInstance();
    if (!battle) return;
    auto& tasks = battle->MinimapTaskController();
    const auto show = [this](const std::string& textKey, base::Ref<engine::Sprite> icon,
                             base::Ptr<const ITimer> timer) {
        if (LocalHeroTracker::AreAllDead(LocalPlayerInfo().AccountID))
            return HideTaskPanel(); // the player only watches
        ShowTaskMessage(textKey, std::move(icon), timer);
    };
    ViewSubscriptions::Add(m_subscriptions, tasks.EventTaskMessageChanged, show);
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventSessionStateChanged,
                           [this](BattleSessionState state) {
                               if (state == BattleSessionState::BattleFinishing)
                                   HideTaskPanel(); // nothing is left to do
                           });
    // The event reports only changes, so a task that was set before this subscription has to be
    // shown by hand.
    if (const auto* const task = tasks.CurrentMinimapTask().Get()) show(tasks.Text(), tasks.Sprite(), task->Timer());
}

void UITaskEdit::ShowTaskMessage(const std::string& textKey, base::Ref<engine::Sprite> icon,
                                 base::Ptr<const ITimer> timer) {
    if (textKey.empty()) return HideTaskPanel();
    _timer = timer;
    _text = StringExt::Translate(textKey);
    m_icon->Sprite = std::move(icon);
    // Hides the previous icon and text for the length of the clip; OnLate brings them back.
    SetContentActive(false);
    CurrentState = State::Showing;
    m_taskPanel->SetActive(true);
    m_animation->Rewind();
    m_animation->Play(m_showAnimName);
}

void UITaskEdit::HideTaskPanel() {
    // The panel disappears at once. Hiding only makes OnLate wait for the clip, so that it can
    // restore the pose for the next message.
    m_taskPanel->SetActive(false);
    _text.clear();
    _timer = nullptr;
    CurrentState = State::Hiding;
    m_animation->Play(m_hideAnimName);
}

void UITaskEdit::SetContentActive(bool isActive) {
    // A task without a sprite shows its text alone.
    m_icon->GetObject().SetActive(isActive && m_icon->Sprite);
    m_messageText->GetObject().SetActive(isActive);
}

void UITaskEdit::Tick() {
    if (CurrentState == State::Shown && _timer) UpdateText();
}
/// The show clip makes the panel visible only at its end. OnLate is called after the animations, so the text appears in
/// the same frame.
void UITaskEdit::OnLate() {
    if (m_animation->IsPlaying()) return;
    if (CurrentState == State::Showing) {
        SetContentActive(true);
        UpdateText();
        CurrentState = State::Shown;
    } else if (CurrentState == State::Hiding) {
        m_animation->Play(m_showAnimName); // restores the visible pose; m_taskPanel stays inactive
        CurrentState = State::Hidden;
    }
}

void UITaskEdit::UpdateText() {
    // The cast drops the fraction: with 9.8 seconds left, {0} becomes 9.
    m_messageText->SetText(_timer ? StringExt::SetMessageArgs(_text, int32_t(_timer->TimeLeft())) : _text);
}
