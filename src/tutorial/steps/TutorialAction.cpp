#include "tutorial/steps/TutorialAction.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(TutorialAction::ShowSettings, m_action, m_state)
DESCRIBE(TutorialAction, Base<engine::Component>, m_showingTime, m_hidingTime, m_showAfterTutorialSettings)
DESCRIBE(TutorialActionWithHideSettings, Base<TutorialAction>, m_hideAfterTutorialSettings)
DESCRIBE(TutorialCondition, Base<engine::Component>)
DESCRIBE(IfTutorialAction, Base<TutorialAction>, _tutorialCondition, _trueTutorialAction, _falseTutorialAction)
DESCRIBE(WhileTutorialAction, Base<TutorialAction>, m_earlierTutorialAction, m_laterTutorialAction,
         m_tutorialActionForStart, m_waitLaterTutorialActionFinished)

// ---- Life

void TutorialAction::Init() {
    InitUtils::ValidateInit(*this);
    GetObject().SetActive(false);
    SetState(States::Default);
    if (!ShowAfterAction()) return StartShow();
    m_watching.Add(ShowAfterAction()->EventStateChange, Method<&TutorialAction::OnShowStateChanged>(this));
}

void TutorialAction::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_watching.Clear();
    ForceFinishHide();
}

void TutorialAction::OnShowStateChanged(States state) {
    if (state == m_showAfterTutorialSettings.State()) StartShow();
}

void TutorialAction::Tick() {
    if (!IsShowing() && !IsHiding()) return;
    m_currentTime -= engine::Time::FrameTime();
    if (m_currentTime <= 0) IsShowing() ? FinishShow() : FinishHide();
}

// ---- States

/// Whoever hears of it may change the state again, or end the screen.
void TutorialAction::SetState(States state) {
    const base::Ref<TutorialAction> self(this);
    m_state = state;
    EventStateChange.SafeInvoke(state);
    if (!IsHidden()) return;
    if (GetObject().IsActive()) GetObject().SetActive(false);
    EventFinished.SafeInvoke(*this);
}

void TutorialAction::StartShow() {
    GetObject().SetActive(true);
    m_isHolding = true;
    m_currentTime = m_showingTime;
    SetState(States::Showing);
}

void TutorialAction::FinishShow() { SetState(States::Shown); }

void TutorialAction::StartHide() {
    if (IsHidden()) return;
    LetGo();
    m_currentTime = m_hidingTime;
    SetState(States::Hiding);
}

void TutorialAction::FinishHide() {
    LetGo();
    GetObject().SetActive(false);
    SetState(States::Hidden);
}

void TutorialAction::LetGo() {
    m_shownSubscriptions.Clear();
    if (std::exchange(m_isHolding, false)) Release();
}

void TutorialAction::ForceFinishHide() {
    switch (m_state) {
    case States::Default:
        GetObject().SetActive(false);
        m_state = States::Hidden;
        return;
    case States::Shown:
        StartHide();
        if (IsShowing() || IsHiding()) FinishHide();
        return;
    case States::Showing:
    case States::Hiding: return FinishHide();
    case States::Hidden: return;
    }
}

// ---- One that also hides after another

void TutorialActionWithHideSettings::Init() {
    TutorialAction::Init();
    m_watchingEnd.Add(m_hideAfterTutorialSettings.Action()->EventStateChange, [this](States state) {
        if (state == m_hideAfterTutorialSettings.State()) StartHide();
    });
}

void TutorialActionWithHideSettings::DeInit() {
    m_watchingEnd.Clear();
    TutorialAction::DeInit();
}

bool TutorialActionWithHideSettings::IsAlreadyCompleted() const {
    const States awaited = m_showAfterTutorialSettings.State();
    return awaited != States::Default && ShowAfterAction()->State() >= awaited;
}

// ---- Branches and loops

void IfTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    (_tutorialCondition->ConditionValue() ? _trueTutorialAction : _falseTutorialAction)->ForceStartShow();
    StartHide();
}

void WhileTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    m_shownSubscriptions.Add(m_laterTutorialAction->EventFinished,
                             Method<&WhileTutorialAction::OnLaterTutorialActionFinished>(this));
    m_shownSubscriptions.Add(m_earlierTutorialAction->EventFinished,
                             Method<&WhileTutorialAction::OnEarlierTutorialActionFinished>(this));
}

void WhileTutorialAction::OnEarlierTutorialActionFinished(TutorialAction&) {
    if (m_laterTutorialAction->IsHidden())
        m_tutorialActionForStart->ForceStartShow();
    else if (!m_waitLaterTutorialActionFinished)
        StartHide();
}

void WhileTutorialAction::OnLaterTutorialActionFinished(TutorialAction&) {
    if (m_earlierTutorialAction->IsHidden() && m_waitLaterTutorialActionFinished) StartHide();
}
