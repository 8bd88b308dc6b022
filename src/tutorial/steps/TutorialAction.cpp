/*
 * Runs each step as a state machine. Init starts it at once or subscribes it to another step's
 * EventStateChange; Tick counts m_currentTime down and moves the step from Showing to Shown and
 * from Hiding to Hidden. SetState runs handlers that can start, end or restart steps within the
 * same call, so functions that go on afterwards check the state again. m_needsRelease pairs
 * Release with OnShowing and OnShown.
 */
#include "tutorial/steps/TutorialAction.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "tutorial/steps/TutorialScreenPlayer.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(TutorialAction::ShowSettings, m_action, m_state)
DESCRIBE(TutorialAction, Base<engine::Component>, m_showingTime, m_hidingTime, m_showAfterTutorialSettings)
DESCRIBE(TutorialActionWithHideSettings, Base<TutorialAction>, m_hideAfterTutorialSettings)
DESCRIBE(TutorialCondition, Base<engine::Component>)
DESCRIBE(IfTutorialAction, Base<TutorialAction>, _tutorialCondition, _trueTutorialAction, _falseTutorialAction)
DESCRIBE(WhileTutorialAction, Base<TutorialAction>, m_earlierTutorialAction, m_laterTutorialAction,
         m_tutorialActionForStart, m_waitLaterTutorialActionFinished)

// ---- Lifecycle

void TutorialAction::Init() {
    InitUtils::ValidateInit(*this);
    GetObject().SetActive(false);
    SetState(States::Default);
    if (!ShowAfterAction()) return StartShow();
    m_showAfterSubscriptions.Add(ShowAfterAction()->EventStateChange,
                                 Method<&TutorialAction::OnShowAfterStateChanged>(this));
}

void TutorialAction::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // Comes first, so that a state change of the other step during the shutdown can't start this
    // one again.
    m_showAfterSubscriptions.Clear();
    ForceFinishHide();
}

void TutorialAction::OnShowAfterStateChanged(States state) {
    // Needs the exact state: if Hiding is awaited and ForceFinishHide takes the other step from
    // Showing straight to Hidden, this step doesn't start.
    if (state == m_showAfterTutorialSettings.State()) StartShow();
}

void TutorialAction::Tick() {
    const base::Ref<TutorialAction> self(this);
    // Cleared before it is thrown, so each error is reported once.
    if (m_error) std::rethrow_exception(std::exchange(m_error, nullptr));
    if (IsShowing() || IsHiding()) {
        m_currentTime -= engine::Time::FrameTime();
        // Even with a time of 0, a step stays in Showing or Hiding until the next Tick.
        if (m_currentTime <= 0) IsShowing() ? FinishShow() : FinishHide();
    }
    // Not an else: a step that has just become Shown gets its first TickShown in the same frame.
    if (IsShown()) TickShown();
}

// ---- States

/// Event handlers can change the state again or end the screen.
void TutorialAction::SetState(States state) {
    const base::Ref<TutorialAction> self(this);
    m_state = state;
    EventStateChange.SafeInvoke(state);
    // Tests the current state, not the parameter, so a step that a handler has restarted doesn't
    // raise EventFinished.
    if (!IsHidden()) return;
    if (GetObject().IsActive()) GetObject().SetActive(false); // a handler may have activated it again
    EventFinished.SafeInvoke(*this);
}

/// Errors are thrown in the screen's next frame, because the caller, such as a hit in a battle, has nothing to do with
/// them.
void TutorialAction::StartShow() {
    const base::Ref<TutorialAction> self(this);
    ReleaseIfNeeded();
    GetObject().SetActive(true);
    m_currentTime = m_showingTime;
    SetState(States::Showing);
    // An event handler may have ended the step, or restarted it, so that OnShowing was already called.
    if (!IsShowing() || std::exchange(m_needsRelease, true)) return;
    // m_needsRelease is already set, so Release also reverts what OnShowing did before it threw.
    try {
        OnShowing();
    } catch (...) {
        m_error = std::current_exception();
    }
}

void TutorialAction::FinishShow() {
    const base::Ref<TutorialAction> self(this);
    SetState(States::Shown);
    if (!IsShown()) return;
    m_needsRelease = true; // not set yet if a handler of States::Showing has called FinishShow
    OnShown();
}

void TutorialAction::StartHide() {
    // A step in Default isn't excluded: it passes through Hiding and Hidden with their events,
    // unlike in ForceFinishHide.
    if (IsHidden()) return;
    ReleaseIfNeeded();
    m_currentTime = m_hidingTime;
    SetState(States::Hiding);
}

void TutorialAction::FinishHide() {
    ReleaseIfNeeded();
    GetObject().SetActive(false);
    SetState(States::Hidden);
}

void TutorialAction::ReleaseIfNeeded() {
    m_shownSubscriptions.Clear();
    // Can still call onRemoved for existing keys, so it has to precede Release.
    m_shownKeys.Stop();
    // The flag is reset before the call, so a nested end of the step can't release twice.
    if (std::exchange(m_needsRelease, false)) Release();
}

void TutorialAction::ForceFinishHide() {
    switch (m_state) {
    case States::Default:
        GetObject().SetActive(false);
        m_state = States::Hidden;
        return;
    case States::Shown:
        // Raises Hiding first for the steps that wait for it, then FinishHide skips the hiding
        // time.
        StartHide();
        if (IsShowing() || IsHiding()) FinishHide(); // an event handler may have hidden or restarted the step
        return;
    case States::Showing:
    case States::Hiding: return FinishHide();
    case States::Hidden: return;
    }
}

void TutorialAction::RestoreAtEnd(std::function<void()> restore) const {
    // Without a screen above this object, the function is dropped and the change stays.
    if (const auto screen = GetObject().GetInParents<TutorialScreenPlayer>(engine::Inactive::Included))
        screen->RestoreAtEnd(std::move(restore));
}

// ---- Steps that are ended by another step

void TutorialActionWithHideSettings::Init() {
    TutorialAction::Init();
    m_hideAfterSubscriptions.Add(m_hideAfterTutorialSettings.Action()->EventStateChange, [this](States state) {
        if (state == m_hideAfterTutorialSettings.State()) StartHide();
    });
}

void TutorialActionWithHideSettings::DeInit() {
    m_hideAfterSubscriptions.Clear();
    TutorialAction::DeInit();
}

bool TutorialActionWithHideSettings::IsAlreadyCompleted() const {
    const States awaitedState = m_showAfterTutorialSettings.State();
    // Relies on the order of States: if Shown is awaited, Hiding counts as completed but Showing
    // doesn't. Default is excluded because every state would satisfy it.
    return awaitedState != States::Default && ShowAfterAction()->State() >= awaitedState;
}

// ---- Branches and loops

void IfTutorialAction::OnShown() {
    (_tutorialCondition->ConditionValue() ? _trueTutorialAction : _falseTutorialAction)->ForceStartShow();
    // The branch may already have ended this step through its events.
    if (IsShown()) StartHide();
}

// If the later step is hidden when the earlier one finishes, m_tutorialActionForStart runs again.
// Otherwise the loop ends, either at once or, with m_waitLaterTutorialActionFinished, when the
// later step finishes too.
void WhileTutorialAction::OnShown() {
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
