#include "tutorial/steps/FlowActions.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "game/characters/CharacterHuman.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/locks/IReplacements.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"

using BX::Core::SingletonManual;

DESCRIBE(EmptyTutorialAction, Base<TutorialAction>)
DESCRIBE(CheckScreenFinishedTutorialAction, Base<TutorialAction>, _finished)
DESCRIBE(WaitTimeTutorialAction, Base<TutorialAction>, m_waitTime)
DESCRIBE(WaitTutorialActionsHiddenTutorialAction, Base<TutorialAction>, m_tutorialActions, m_waitForAnyAction)
DESCRIBE(KeyWatchingTutorialAction, Base<TutorialAction>)
DESCRIBE(WaitUniqueComponentTutorialAction, Base<KeyWatchingTutorialAction>, m_uniqueKey)
DESCRIBE(ReplaceTutorialAction, Base<KeyWatchingTutorialAction>, m_objectKey, m_targetKey)
DESCRIBE(WaitActionStartedTutorialAction, Base<TutorialAction>, m_respawnContainer, m_action)
DESCRIBE(ForceHideActionsTutorialAction, Base<TutorialAction>, m_tutorialActions)
DESCRIBE(ForceFinishScreenTutorialAction, Base<TutorialAction>)
DESCRIBE(UnlockInputLockerTutorialAction, Base<TutorialActionWithHideSettings>)
DESCRIBE(CounterTutorialAction, Base<TutorialActionWithHideSettings>, m_tutorialActions, m_text, m_localizationKey,
         m_ignoreAlreadyCompletedTargets)

static base::Ptr<ITutorialManager> Tutorial() { return SingletonManual<ITutorialManager>::Instance(); }

// ---- Pauses

void EmptyTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    StartHide();
}

void CheckScreenFinishedTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    StartHide();
}

void WaitTimeTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    m_time = 0;
}
void WaitTimeTutorialAction::Tick() {
    TutorialAction::Tick();
    if (IsShown() && (m_time += engine::Time::FrameTime()) >= m_waitTime) StartHide();
}

// ---- Others

void WaitTutorialActionsHiddenTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    for (const auto& action : m_tutorialActions)
        m_shownSubscriptions.Add(action->EventStateChange, [this](States state) {
            if (state == States::Hidden) HideWhenDone();
        });
    HideWhenDone();
}

void WaitTutorialActionsHiddenTutorialAction::HideWhenDone() {
    const auto isHidden = [](const auto& action) { return action->IsHidden(); };
    if (m_waitForAnyAction ? std::ranges::any_of(m_tutorialActions, isHidden)
                           : std::ranges::all_of(m_tutorialActions, isHidden))
        StartHide();
}

void ForceHideActionsTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    for (const auto& action : m_tutorialActions) action->ForceFinishHide();
    StartHide();
}

void ForceFinishScreenTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    if (const auto screen = GetObject().GetAbove<TutorialScreenPlayer>(engine::Inactive::Included))
        screen->ForceFinish();
}

void CounterTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    m_initialCompleteCount = HiddenCount();
    for (const auto& action : m_tutorialActions)
        m_shownSubscriptions.Add(action->EventStateChange, [this](States state) {
            if (state == States::Hidden) UpdateLabel();
        });
    UpdateLabel();
}

int32_t CounterTutorialAction::HiddenCount() const {
    return int32_t(std::ranges::count_if(m_tutorialActions, [](const auto& action) { return action->IsHidden(); }));
}

void CounterTutorialAction::UpdateLabel() const {
    const int32_t ignored = m_ignoreAlreadyCompletedTargets ? m_initialCompleteCount : 0;
    m_text->SetText(StringExt::SetMessageArgs(StringExt::Translate(m_localizationKey), HiddenCount() - ignored,
                                              m_tutorialActions.Count() - ignored));
}

// ---- Widgets

/// It may be there already, and end the step at once.
void KeyWatchingTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    const auto keys = SingletonManual<TutorialComponentsContainer>::Instance();
    if (!keys) return;
    m_isWatching = true;
    keys->StartCollection(Method<&KeyWatchingTutorialAction::OnComponentRegistered>(this),
                          Method<&KeyWatchingTutorialAction::OnComponentDeregistered>(this));
}

void KeyWatchingTutorialAction::Release() {
    if (!std::exchange(m_isWatching, false)) return;
    if (const auto keys = SingletonManual<TutorialComponentsContainer>::Instance())
        keys->StopCollection(Method<&KeyWatchingTutorialAction::OnComponentRegistered>(this),
                             Method<&KeyWatchingTutorialAction::OnComponentDeregistered>(this));
}

void WaitUniqueComponentTutorialAction::OnComponentRegistered(std::string key, Component) {
    if (key == m_uniqueKey) StartHide();
}

void ReplaceTutorialAction::FinishShow() {
    KeyWatchingTutorialAction::FinishShow();
    if (const auto replacements = SingletonManual<IReplacements>::Instance())
        m_shownSubscriptions.Add(replacements->EventSuccessReplaced,
                                 [this](engine::SceneObject&, engine::SceneObject&, bool) { StartHide(); });
}

void ReplaceTutorialAction::Open(const std::string& key, const Component& component, bool isOpen) const {
    if ((key != m_objectKey && key != m_targetKey) || !component || !Tutorial()) return;
    if (const auto target = engine::As<TutorialDragTarget>(component->GetThis(key)))
        Tutorial()->InputLocker().SetColliderStateExternal(*target->Collider(), isOpen);
}

void UnlockInputLockerTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    m_isUnlocked = bool(Tutorial());
    if (m_isUnlocked) Tutorial()->InputLocker().UnlockInput();
}
void UnlockInputLockerTutorialAction::Release() {
    if (std::exchange(m_isUnlocked, false) && Tutorial()) Tutorial()->InputLocker().LockInput();
}

// ---- Fighters

void WaitActionStartedTutorialAction::FinishShow() {
    TutorialAction::FinishShow();
    m_shownSubscriptions.Add(m_respawnContainer->Character()->Locomotion().EventTaskStartedAction,
                             [this](CharacterTask&, CharacterAction action) {
                                 if (action == m_action) StartHide();
                             });
}
