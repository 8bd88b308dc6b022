#include "tutorial/steps/FlowActions.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/locks/IReplacements.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"

using BX::Core::SingletonManual;

DESCRIBE(EmptyTutorialAction, Base<InstantStep>)
DESCRIBE(CheckScreenFinishedTutorialAction, Base<InstantStep>, _finished)
DESCRIBE(WaitTimeTutorialAction, Base<UntilStep>, m_waitTime)
DESCRIBE(WaitTutorialActionsHiddenTutorialAction, Base<TutorialAction>, m_tutorialActions, m_waitForAnyAction)
DESCRIBE(WaitUniqueComponentTutorialAction, Base<TutorialAction>, m_uniqueKey)
DESCRIBE(ReplaceTutorialAction, Base<TutorialAction>, m_objectKey, m_targetKey)
DESCRIBE(WaitActionStartedTutorialAction, Base<TutorialAction>, m_respawnContainer, m_action)
DESCRIBE(ForceHideActionsTutorialAction, Base<InstantStep>, m_tutorialActions)
DESCRIBE(ForceFinishScreenTutorialAction, Base<InstantStep>)
DESCRIBE(UnlockInputLockerTutorialAction, Base<HoldStep>)
DESCRIBE(CounterTutorialAction, Base<TutorialActionWithHideSettings>, m_tutorialActions, m_text, m_localizationKey,
         m_ignoreAlreadyCompletedTargets)

// ---- Others

bool WaitTimeTutorialAction::IsDone() { return (m_time += engine::Time::FrameTime()) >= m_waitTime; }

void WaitTutorialActionsHiddenTutorialAction::OnShown() {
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

void ForceHideActionsTutorialAction::Do() {
    for (const auto& action : m_tutorialActions) action->ForceFinishHide();
}

void ForceFinishScreenTutorialAction::Do() {
    if (const auto screen = GetObject().GetAbove<TutorialScreenPlayer>(engine::Inactive::Included))
        screen->ForceFinish();
}

void CounterTutorialAction::OnShown() {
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

void WaitUniqueComponentTutorialAction::OnShown() {
    m_shownKeys.Follow([this](const std::string& key, const auto&) {
        if (key == m_uniqueKey) StartHide();
    });
}

void ReplaceTutorialAction::OnShown() {
    m_shownKeys.Follow([this](const std::string& key, const auto& component) { Open(key, component, true); },
                       [this](const std::string& key, const auto& component) { Open(key, component, false); });
    if (const auto replacements = SingletonManual<IReplacements>::Instance())
        m_shownSubscriptions.Add(replacements->EventSuccessReplaced,
                                 [this](engine::SceneObject&, engine::SceneObject&, bool) { StartHide(); });
}

void ReplaceTutorialAction::Open(const std::string& key, const KeyWatch::Component& component, bool isOpen) const {
    if ((key != m_objectKey && key != m_targetKey) || !component || !Tutorial()) return;
    if (const auto target = engine::As<TutorialDragTarget>(component->GetThis(key)))
        Tutorial()->InputLocker().SetColliderStateExternal(*target->Collider(), isOpen);
}

void UnlockInputLockerTutorialAction::Hold() {
    if (Tutorial()) Tutorial()->InputLocker().UnlockInput();
}
void UnlockInputLockerTutorialAction::LetGo() {
    if (Tutorial()) Tutorial()->InputLocker().LockInput();
}

// ---- Fighters

void WaitActionStartedTutorialAction::OnShown() {
    m_shownSubscriptions.Add(m_respawnContainer->CharacterHuman()->Locomotion().EventTaskStartedAction,
                             [this](CharacterTask&, CharacterAction action) {
                                 if (action == m_action) StartHide();
                             });
}
