#pragma once

#include "core/collections/BXList.h"
#include "game/characters/CharacterConfiguration.h"
#include "tutorial/steps/Bases.h"
#include "ui/texts/ZRText.h"

class TutorialCharacterRespawnContainer;

// What holds the steps of a screen together, whatever it is about: pauses, and waiting for others.

/// A pause as long as its showing and hiding.
class EmptyTutorialAction final : public InstantStep {
    void Do() override {}
    RECORD(EmptyTutorialAction)
};

/// The screen is left out while designers say so.
class CheckScreenFinishedTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return _finished; }
    RECORD(CheckScreenFinishedTutorialAction)

private:
    void Do() override {}

    bool _finished = false;
};

class WaitTimeTutorialAction final : public UntilStep {
    RECORD(WaitTimeTutorialAction)

private:
    void OnShown() override { m_time = 0; }
    bool IsDone() override;

    float m_waitTime = 2; // seconds
    float m_time = 0;     // since it is shown
};

/// Until all others are hidden, or any of them.
class WaitTutorialActionsHiddenTutorialAction final : public TutorialAction {
    RECORD(WaitTutorialActionsHiddenTutorialAction)

private:
    void OnShown() override;
    void HideWhenDone();

    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    bool m_waitForAnyAction = false;
};

/// Until there is a widget with that key.
class WaitUniqueComponentTutorialAction final : public TutorialAction {
    RECORD(WaitUniqueComponentTutorialAction)

private:
    void OnShown() override;

    std::string m_uniqueKey;
};

/// Until the player has dragged one thing to another, which he can do meanwhile.
class ReplaceTutorialAction final : public TutorialAction {
    RECORD(ReplaceTutorialAction)

private:
    void OnShown() override;
    void Open(const std::string& key, const KeyWatch::Component& component, bool isOpen) const;

    std::string m_objectKey, m_targetKey;
};

/// Until a fighter begins a movement.
class WaitActionStartedTutorialAction final : public TutorialAction {
    RECORD(WaitActionStartedTutorialAction)

private:
    void OnShown() override;

    engine::Handle<TutorialCharacterRespawnContainer> m_respawnContainer;
    CharacterAction m_action = CharacterAction::Attack1;
};

/// Ends others.
class ForceHideActionsTutorialAction final : public InstantStep {
    RECORD(ForceHideActionsTutorialAction)

private:
    void Do() override;

    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
};

/// Ends the whole screen.
class ForceFinishScreenTutorialAction final : public InstantStep {
    void Do() override;
    RECORD(ForceFinishScreenTutorialAction)
};

/// The player can press what he likes as long as it is shown.
class UnlockInputLockerTutorialAction final : public HoldStep {
    void Hold() override;
    void LetGo() override;
    RECORD(UnlockInputLockerTutorialAction)
};

/// Tells how many of several steps the player has done.
class CounterTutorialAction final : public TutorialActionWithHideSettings {
    RECORD(CounterTutorialAction)

private:
    void OnShown() override;
    int32_t HiddenCount() const;
    void UpdateLabel() const;

    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    engine::Handle<ZRText> m_text;
    std::string m_localizationKey;                // "{0} of {1}"
    bool m_ignoreAlreadyCompletedTargets = false; // those from before count for neither number
    int32_t m_initialCompleteCount = 0;
};
