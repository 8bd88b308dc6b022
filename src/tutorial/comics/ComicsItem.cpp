/*
 * Runs the state machine and the clock that pages and frames share. Callers begin a transition
 * with Show or Hide, and in autoplay mode OnFixed completes it once ItemIsShowed or ItemIsHidden
 * is true. The force variants go straight to the final state.
 */
#include "tutorial/comics/ComicsItem.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "tutorial/comics/ComicsBehaviour.h"

DESCRIBE(ComicsItem, Base<UIBehaviourBase>, m_additionalBehaviours)
DESCRIBE(ComicsFrame, Base<ComicsItem>, m_showingTime)

void ComicsItem::OnInit() {
    m_behaviours = GetObject().GetAll<ComicsBehaviour>();
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&ComicsItem::InitBehaviours>(this));
    ForceHide();
}

void ComicsItem::InitBehaviours() {
    for (const auto& behaviour : m_behaviours) behaviour->Init(*this);
}

// ---- States

void ComicsItem::Show() {
    // SetState resets the clock only on a change, so this is what restarts an item that is already
    // Showing.
    SetTimeInState(0);
    GetObject().SetActive(true);
    SetState(ComicsItemState::Showing);
}

void ComicsItem::ForceShow() {
    SetTimeInState(0);
    GetObject().SetActive(true);
    SetState(ComicsItemState::Showed);
}

void ComicsItem::SetTimeInState(float seconds) {
    m_timeInState = seconds;
    EventTimeInStateChanged.SafeInvoke(*this, seconds);
}

void ComicsItem::SetState(ComicsItemState state) {
    if (m_state != state) {
        // Listeners to the time event still see the old state here.
        SetTimeInState(0);
        m_state = state;
        EventItemStateChanged.SafeInvoke(*this, state);
    }
    // Outside the test above because m_state starts as Hidden: the ForceHide in OnInit changes no
    // state but still has to deactivate the object.
    if (state == ComicsItemState::Hidden) GetObject().SetActive(false);
}

void ComicsItem::OnFixed() {
    if (m_state == ComicsItemState::Hidden || !ComicsPlayStateController::Instance().IsAutoplayMode()) return;
    UpdateState();
    SetTimeInState(m_timeInState + engine::Time::FixedStep);
}

void ComicsItem::UpdateState() {
    if (m_state == ComicsItemState::Hiding && ItemIsHidden()) SetState(ComicsItemState::Hidden);
    if (m_state == ComicsItemState::Showing && ItemIsShowed()) SetState(ComicsItemState::Showed);
}

bool ComicsItem::ItemIsHidden() const {
    const auto isFinished = [](const auto& behaviour) { return behaviour->IsFinished(); };
    return std::ranges::all_of(m_behaviours, isFinished) && std::ranges::all_of(m_additionalBehaviours, isFinished);
}
