#include "client/hud/lineup/SlotPopUp.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "game/battle/session/TimeManager.h"

DESCRIBE(SlotPopUp, Base<GamepadBase>, _hideTime)

void SlotPopUp::OnInit() {
    GamepadBase::OnInit();
    m_state = State::Hidden;
    GetObject().SetActive(false);
}

void SlotPopUp::OnDeInit() {
    Hide(/*isImmediate*/ true);
    GamepadBase::OnDeInit();
}

void SlotPopUp::Tick() {
    GamepadBase::Tick();
    if (m_state != State::Hiding) return;
    m_hidingTimeLeft -= ZR_Core::Managers::TimeManager::DeltaTime;
    if (m_hidingTimeLeft <= 0) FinishHide();
}

void SlotPopUp::Show(engine::Animation* animation, const base::Ref<engine::AnimationClip>& opening, SoundItem& sound) {
    if (m_state == State::Shown) return;
    Hide(/*isImmediate*/ true); // if it is still closing: each EventShow needs its EventHide
    m_state = State::Shown;
    GetObject().SetActive(true);
    if (animation && opening) {
        animation->Rewind(opening->Name());
        animation->Play(opening->Name());
    }
    sound.TryPlay(GetObject());
    OnShowBegin();
    EventShow.SafeInvoke(*this);
    m_lastShown = this;
    PlayerInput().SetAISelection(BlocksSteering());
}

void SlotPopUp::Hide(bool isImmediate) {
    if (m_state == State::Hidden) return;
    if (isImmediate || _hideTime <= 0) return FinishHide();
    if (m_state == State::Shown) m_hidingTimeLeft = _hideTime;
    m_state = State::Hiding;
}

void SlotPopUp::FinishHide() {
    m_state = State::Hidden;
    const auto input = MainManager::Instance()->InputController();
    if (m_lastShown == this && input) input->SetAISelection(false);
    OnHiding();
    EventHide.SafeInvoke(*this);
    GetObject().SetActive(false);
    OnHideEnded();
}
