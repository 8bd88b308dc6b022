#pragma once

#include "core/collections/BXList.h"
#include "game/characters/CharacterConfiguration.h"
#include "tutorial/steps/TutorialAction.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/texts/ZRText.h"

class CharacterHuman;

// What holds the steps of a screen together, whatever it is about: pauses, and waiting for others.

/// A pause as long as its showing and hiding.
class EmptyTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(EmptyTutorialAction)
};

/// The screen is left out while designers say so.
class CheckScreenFinishedTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    bool IsScreenFinished() const override { return _finished; }
    RECORD(CheckScreenFinishedTutorialAction)

private:
    bool _finished = false;
};

class WaitTimeTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    void Tick() override;
    RECORD(WaitTimeTutorialAction)

private:
    float m_waitTime = 2; // seconds
    float m_time = 0;     // since it is shown
};

/// Until all others are hidden, or any of them.
class WaitTutorialActionsHiddenTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(WaitTutorialActionsHiddenTutorialAction)

private:
    void HideWhenDone();

    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    bool m_waitForAnyAction = false;
};

/// Watches the keys by which the tutorial finds widgets, as long as it is shown.
class KeyWatchingTutorialAction : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(KeyWatchingTutorialAction)

protected:
    using Component = TutorialComponentsContainer::Component;
    virtual void OnComponentRegistered(std::string key, Component component) = 0;
    virtual void OnComponentDeregistered(std::string, Component) {}
    void Release() override;

private:
    bool m_isWatching = false;
};

/// Until there is a widget with that key.
class WaitUniqueComponentTutorialAction final : public KeyWatchingTutorialAction {
    RECORD(WaitUniqueComponentTutorialAction)

private:
    void OnComponentRegistered(std::string key, Component component) override;

    std::string m_uniqueKey;
};

/// Until the player has dragged one thing to another, which he can do meanwhile.
class ReplaceTutorialAction final : public KeyWatchingTutorialAction {
public:
    void FinishShow() override;
    RECORD(ReplaceTutorialAction)

private:
    void OnComponentRegistered(std::string key, Component component) override { Open(key, component, true); }
    void OnComponentDeregistered(std::string key, Component component) override { Open(key, component, false); }
    void Open(const std::string& key, const Component& component, bool isOpen) const;

    std::string m_objectKey, m_targetKey;
};

/// A place of the template where a fighter of the tutorial stands.
struct ITutorialCharacterPlace {
    virtual ~ITutorialCharacterPlace() = default;
    virtual engine::Handle<CharacterHuman> Character() const = 0;
};

/// Until that fighter begins a movement.
class WaitActionStartedTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(WaitActionStartedTutorialAction)

private:
    engine::Handle<ITutorialCharacterPlace> m_respawnContainer;
    CharacterAction m_action = CharacterAction::Attack1;
};

/// Ends others.
class ForceHideActionsTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(ForceHideActionsTutorialAction)

private:
    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
};

/// Ends the whole screen.
class ForceFinishScreenTutorialAction final : public TutorialAction {
public:
    void FinishShow() override;
    RECORD(ForceFinishScreenTutorialAction)
};

/// The player can press what he likes as long as it is shown.
class UnlockInputLockerTutorialAction final : public TutorialActionWithHideSettings {
public:
    void FinishShow() override;
    RECORD(UnlockInputLockerTutorialAction)

private:
    void Release() override;

    bool m_isUnlocked = false;
};

/// Tells how many of several steps the player has done.
class CounterTutorialAction final : public TutorialActionWithHideSettings {
public:
    void FinishShow() override;
    RECORD(CounterTutorialAction)

private:
    int32_t HiddenCount() const;
    void UpdateLabel() const;

    BXList<engine::Handle<TutorialAction>> m_tutorialActions;
    engine::Handle<ZRText> m_text;
    std::string m_localizationKey;                // "{0} of {1}"
    bool m_ignoreAlreadyCompletedTargets = false; // those from before count for neither number
    int32_t m_initialCompleteCount = 0;
};
