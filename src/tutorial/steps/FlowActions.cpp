#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/locks/IReplacements.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/texts/ZRText.h"

// General steps that control the flow of a screen, such as pauses and waiting for other steps.

/// Only waits for its m_showingTime and m_hidingTime.
class EmptyTutorialAction final : public InstantStep {
    RECORD(EmptyTutorialAction)
};
DESCRIBE(EmptyTutorialAction, Base<InstantStep>)

/// Skips the screen if its template sets _finished.
class CheckScreenFinishedTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return _finished; }
    RECORD(CheckScreenFinishedTutorialAction)

private:
    bool _finished = false;
};
DESCRIBE(CheckScreenFinishedTutorialAction, Base<InstantStep>, _finished)

class WaitTimeTutorialAction final : public WaitUntilStep {
    void OnShown() override { m_time = 0; }
    bool IsDone() override { return (m_time += engine::Time::FrameTime()) >= m_waitTime; }
    RECORD(WaitTimeTutorialAction)

private:
    float m_waitTime = 2; // seconds
    float m_time = 0;     // since the step was shown
};
DESCRIBE(WaitTimeTutorialAction, Base<WaitUntilStep>, m_waitTime)

// ---- Other steps, the screen and the lesson

/// Waits until all of the given steps are hidden, or any of them.
class WaitTutorialActionsHiddenTutorialAction final : public TutorialAction {
    void OnShown() override {
        for (const auto& action : m_tutorialActions)
            m_shownSubscriptions.Add(action->EventStateChange, [this](States state) {
                if (state == States::Hidden) HideWhenDone();
            });
        HideWhenDone();
    }
    void HideWhenDone() {
        const auto isHidden = [](const auto& action) { return action->IsHidden(); };
        if (m_waitForAnyAction ? std::ranges::any_of(m_tutorialActions, isHidden)
                               : std::ranges::all_of(m_tutorialActions, isHidden))
            StartHide();
    }
    RECORD(WaitTutorialActionsHiddenTutorialAction)

private:
    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    bool m_waitForAnyAction = false;
};
DESCRIBE(WaitTutorialActionsHiddenTutorialAction, Base<TutorialAction>, m_tutorialActions, m_waitForAnyAction)

/// Ends the given steps.
class ForceHideActionsTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& action : m_tutorialActions) action->ForceFinishHide();
    }
    RECORD(ForceHideActionsTutorialAction)

private:
    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
};
DESCRIBE(ForceHideActionsTutorialAction, Base<InstantStep>, m_tutorialActions)

/// Ends the whole screen.
class ForceFinishScreenTutorialAction final : public InstantStep {
    void Do() override {
        if (const auto screen = GetObject().GetInParents<TutorialScreenPlayer>(engine::Inactive::Included))
            screen->ForceFinish();
    }
    RECORD(ForceFinishScreenTutorialAction)
};
DESCRIBE(ForceFinishScreenTutorialAction, Base<InstantStep>)

/// The first step of an invitation to a lesson. If the player has already had a lesson since they returned to the
/// village, this one is postponed until their next return.
class BeginLessonTutorialAction final : public InstantStep {
    void Do() override {
        const auto screen = GetObject().GetInParents<TutorialScreenPlayer>();
        if (screen && Tutorial() && !Tutorial()->BeginLesson()) Tutorial()->Postpone(*screen);
    }
    RECORD(BeginLessonTutorialAction)
};
DESCRIBE(BeginLessonTutorialAction, Base<InstantStep>)

/// Skips the screen if the lesson's invitation was skipped, too.
class CheckInvitedTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return Tutorial() && Tutorial()->IsInvitationSkipped; }
    RECORD(CheckInvitedTutorialAction)
};
DESCRIBE(CheckInvitedTutorialAction, Base<InstantStep>)

/// A button that postpones the whole lesson. With m_isForGood, it skips only this screen, but for good: the lesson
/// continues with the next one.
class PostponeTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(m_control->EventClick, [this] {
            const auto screen = GetObject().GetInParents<TutorialScreenPlayer>();
            if (!screen || !Tutorial()) return;
            m_isForGood ? screen->ForceFinish() : Tutorial()->Decline(*screen);
        });
        SetUnlocked(true);
    }
    void Release() override { SetUnlocked(false); }
    RECORD(PostponeTutorialAction)

private:
    void SetUnlocked(bool isUnlocked) const {
        if (m_control && Tutorial()) Tutorial()->InputLocker().SetColliderStateExternal(*m_control, isUnlocked);
    }

    engine::Handle<BX::Core::Engine::UILegacy::Control> m_control;
    bool m_isForGood = false;
};
DESCRIBE(PostponeTutorialAction, Base<TutorialAction>, m_control, m_isForGood)

/// Shows how many of the given steps are done.
class CounterTutorialAction final : public TutorialActionWithHideSettings {
    void OnShown() override {
        m_initialCompleteCount = HiddenCount();
        for (const auto& action : m_tutorialActions)
            m_shownSubscriptions.Add(action->EventStateChange, [this](States state) {
                if (state == States::Hidden) UpdateLabel();
            });
        UpdateLabel();
    }
    int32_t HiddenCount() const {
        return int32_t(std::ranges::count_if(m_tutorialActions, [](const auto& action) { return action->IsHidden(); }));
    }
    void UpdateLabel() const {
        const int32_t ignored = m_ignoreAlreadyCompletedTargets ? m_initialCompleteCount : 0;
        m_text->SetText(StringExt::SetMessageArgs(StringExt::Translate(m_localizationKey), HiddenCount() - ignored,
                                                  m_tutorialActions.Count() - ignored));
    }
    RECORD(CounterTutorialAction)

private:
    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    engine::Handle<ZRText> m_text;
    std::string m_localizationKey;                // "{0} of {1}"
    bool m_ignoreAlreadyCompletedTargets = false; // don't count steps that were done before
    int32_t m_initialCompleteCount = 0;
};
DESCRIBE(CounterTutorialAction, Base<TutorialActionWithHideSettings>, m_tutorialActions, m_text, m_localizationKey,
         m_ignoreAlreadyCompletedTargets)

// ---- Widgets

/// Waits until a widget with this key exists.
class WaitUniqueComponentTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownKeys.Track([this](const std::string& key, const auto&) {
            if (key == m_uniqueKey) StartHide();
        });
    }
    RECORD(WaitUniqueComponentTutorialAction)

private:
    std::string m_uniqueKey;
};
DESCRIBE(WaitUniqueComponentTutorialAction, Base<TutorialAction>, m_uniqueKey)

/// Lets the player drag one object to another, and waits until that is done.
class ReplaceTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownKeys.Track(
            [this](const std::string& key, const auto& component) { SetUnlocked(key, component, true); },
            [this](const std::string& key, const auto& component) { SetUnlocked(key, component, false); });
        if (const auto replacements = BX::Core::SingletonManual<IReplacements>::Instance())
            m_shownSubscriptions.Add(replacements->EventSuccessReplaced,
                                     [this](engine::SceneObject&, engine::SceneObject&, bool) { StartHide(); });
    }
    void SetUnlocked(const std::string& key, const TutorialKeyTracker::Component& component, bool isUnlocked) const {
        if ((key != m_objectKey && key != m_targetKey) || !component || !Tutorial()) return;
        if (const auto target = engine::As<TutorialDragTarget>(component->GetThis(key)))
            Tutorial()->InputLocker().SetColliderStateExternal(*target->Collider(), isUnlocked);
    }
    RECORD(ReplaceTutorialAction)

private:
    std::string m_objectKey, m_targetKey;
};
DESCRIBE(ReplaceTutorialAction, Base<TutorialAction>, m_objectKey, m_targetKey)

/// Unlocks all input while it is shown.
class UnlockInputLockerTutorialAction final : public OverrideStep {
    void Apply() override {
        if (Tutorial()) Tutorial()->InputLocker().UnlockInput();
    }
    void Revert() override {
        if (Tutorial()) Tutorial()->InputLocker().LockInput();
    }
    RECORD(UnlockInputLockerTutorialAction)
};
DESCRIBE(UnlockInputLockerTutorialAction, Base<OverrideStep>)

// ---- Characters

/// Waits until the character starts an action.
class WaitActionStartedTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(m_respawnContainer->CharacterHuman()->Locomotion().EventTaskStartedAction,
                                 [this](CharacterTask&, CharacterAction action) {
                                     if (action == m_action) StartHide();
                                 });
    }
    RECORD(WaitActionStartedTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    CharacterAction m_action = CharacterAction::Attack1;
};
DESCRIBE(WaitActionStartedTutorialAction, Base<TutorialAction>, m_respawnContainer, m_action)
