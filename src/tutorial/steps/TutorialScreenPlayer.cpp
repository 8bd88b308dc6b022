/*
 * Runs the steps of one tutorial screen from start to end. Play either skips the screen or starts
 * its steps, Tick drives them while m_isPlaying is set, and Stop undoes what Play has set up. Each
 * step's EventFinished leads to a check whether all steps are hidden, and then FinishAsync reports
 * the end to the tutorial. Reporting doesn't clear m_isPlaying itself; only Stop does, so
 * m_hasFinished prevents a second report in the meantime.
 */
#include "tutorial/steps/TutorialScreenPlayer.h"

#include "app/singletons/EndSafely.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "core/utils/CallIfRegistered.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/players/PlayerInfoBehaviour.h"
#include "tutorial/steps/ITutorialManager.h"
#include "ui/manager/UIManager.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(TutorialScreenPlayer, Base<engine::Component>, m_sceneType, _battleMode, m_arenaType, m_enablePlayerName,
         m_neverLoadSceneDelayed, m_tutorialSpawnModeEnabled, m_blockBuildingAccessBeforePlaying)

// ---- Lifecycle

engine::Camera& TutorialScreenPlayer::ComicsCamera() {
    return *UIManager::Instance().GetObject().FindInChildren("ComicsCamera")->Get<engine::Camera>();
}

void TutorialScreenPlayer::Play() {
    if (m_isPlaying) return;
    if (CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess))
        CallIfRegistered(&IBattleSearch::LeaveAnyBattleQueue);
    m_tutorialActions = GetObject().GetAllInChildren<TutorialAction>(engine::Inactive::Included);
    // A single step that reports this skips the whole screen. Nothing has been subscribed or shown
    // yet and m_isPlaying is still false, so a later Stop returns at once.
    if (std::ranges::any_of(m_tutorialActions, [](const auto& action) { return action->IsScreenFinished(); })) {
        OnForceScreenFinished(nullptr); // notifies all steps
        return Finish(/*force*/ true);
    }
    GetObject().SetActive(true);
    UIManager::Instance().EnableMessageBoardCamera();
    // Must be read before the camera is turned on, because Stop returns the camera to this state.
    m_wasCameraEnabled = ComicsCamera().IsOn();
    ComicsCamera().SetOn(true);
    m_isPlaying = true; // before the steps start, because any of them can end the screen
    m_hasFinished = false;
    // Iterates over a copy, because Stop empties the list. Subscribing before Init ensures that a
    // step that finishes within Init is noticed.
    for (const auto& action : BXList(m_tutorialActions)) {
        action->EventFinished += Method<&TutorialScreenPlayer::OnFinishedTutorialAction>(this);
        action->Init();
        // Stop has already run, so steps initialized after this point would never be
        // deinitialized.
        if (!m_isPlaying) return;
    }
    // Collected after the steps' Init, so that widgets they add below this object are included.
    m_behaviours = GetObject().GetAllInChildren<UIBehaviour>(engine::Inactive::Included);
    for (const auto& behaviour : m_behaviours) behaviour->Init();
}

/// Iterates over copies of the lists, because any step can end the screen.
void TutorialScreenPlayer::Tick() {
    if (!m_isPlaying) return;
    for (const auto& behaviour : BXList(m_behaviours))
        if (const auto widget = engine::As<UIBehaviourBase>(behaviour)) widget->Tick();
    for (const auto& action : BXList(m_tutorialActions))
        if (m_isPlaying && action) action->Tick();
}

/// If a step fails, the others are still ended.
void TutorialScreenPlayer::Stop() {
    // Clearing the flag first makes a nested call return here and stops the loops in Play and
    // Tick.
    if (!std::exchange(m_isPlaying, false)) return;
    for (const auto& behaviour : std::exchange(m_behaviours, {}))
        if (behaviour && behaviour->IsInited()) ZR_Client::EndSafely([&] { behaviour->DeInit(); });
    for (const auto& action : std::exchange(m_tutorialActions, {})) {
        action->EventFinished -= Method<&TutorialScreenPlayer::OnFinishedTutorialAction>(this);
        // Steps after the one that ended the screen during Play were never initialized.
        if (InitUtils::IsInited(action)) ZR_Client::EndSafely([&] { action->DeInit(); });
    }
    // Runs the newest function first: if A and then B changed the same value, B's is undone before
    // A's, which leaves the original value.
    for (const auto& restore : std::exchange(m_restoreActions, {}) | std::views::reverse) ZR_Client::EndSafely(restore);
    GetObject().SetActive(false);
    UIManager::Instance().DisableMessageBoardCamera();
    ComicsCamera().SetOn(m_wasCameraEnabled);
    if (m_enablePlayerName) return; // otherwise, a step has hidden the name
    if (const HeaderPanel* header = HeaderPanel::Current())
        header->PlayerInfoBlock()->NameLabel()->GetObject().SetActive(true);
}

// ---- The end

bool TutorialScreenPlayer::HasEnded() const {
    return std::ranges::all_of(m_tutorialActions, [](const auto& action) { return action->IsHidden(); });
}

void TutorialScreenPlayer::OnFinishedTutorialAction(TutorialAction&) {
    if (ITutorialManager::DebugLockFinishScreen) return;
    // The exchange comes last, so the flag is set only when all steps are hidden. If three steps
    // hide one after another, only the third event reports the end.
    if (m_isPlaying && HasEnded() && !std::exchange(m_hasFinished, true)) Finish(/*force*/ false);
}

Duskel::Async::FireAndForget TutorialScreenPlayer::FinishAsync(bool force) {
    if (const auto tutorial = Tutorial()) co_await tutorial->FinishTutorialScreenAsync(*this, force);
}

/// Steps that never started don't raise EventFinished when they are hidden. So the last line checks whether the screen
/// has ended.
void TutorialScreenPlayer::ForceFinish() {
    // Keeps this object alive if hiding a step releases the last other reference to it.
    const base::Ref<TutorialScreenPlayer> self(this);
    for (const auto& action : BXList(m_tutorialActions))
        if (m_isPlaying && action) action->ForceFinishHide();
    if (m_isPlaying) OnFinishedTutorialAction(*m_tutorialActions.Last());
}

// Follows the ShowAfterAction links depth first. If B follows A and C follows B, null notifies A,
// B and C, while A notifies only B and C.
void TutorialScreenPlayer::OnForceScreenFinished(const engine::Handle<TutorialAction>& action) {
    for (const auto& next : m_tutorialActions) {
        if (next->ShowAfterAction() != action) continue;
        next->OnForceScreenFinished();
        OnForceScreenFinished(next);
    }
}
