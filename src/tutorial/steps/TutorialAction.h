#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"
#include "tutorial/steps/TutorialKeyTracker.h"

/// A step of a tutorial screen: it shows itself, waits for something and hides itself. Its object is active in the
/// meantime, including all children. Each step starts when another one reaches a certain state, or with the screen if
/// no other step is set. So a screen is a graph of steps, which designers write as a template:
///
///     { "name": "wait", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 20,
///           "m_showAfterTutorialSettings": { "m_action": "@hello", "m_state": "Hidden" } }] }
///
/// A TutorialScreenPlayer plays it. Each change of state can trigger others within the same call, and even end the
/// screen. Derive new types of steps from one of the classes in Bases.h.
class TutorialAction : public engine::Component {
public:
    INNER_ENUM(States, int32_t, Default, Showing, Shown, Hiding, Hidden)

    /// A state of another step.
    struct ShowSettings {
        const engine::Handle<TutorialAction>& Action() const noexcept { return m_action; }
        States State() const noexcept { return m_state; }
        RECORD(ShowSettings)

    private:
        friend class TutorialAction;
        friend class TutorialActionWithHideSettings;
        engine::Handle<TutorialAction> m_action;
        States m_state{};
    };

    ActionNative<States> EventStateChange;
    ActionNative<TutorialAction&> EventFinished; ///< the step is hidden

    // ---- Called by the TutorialScreenPlayer

    /// Throws ArgumentException if the step is already playing.
    virtual void Init();
    virtual void DeInit();
    virtual void Tick();
    /// If true, the screen is skipped, for example because the player has already reached its goal.
    virtual bool IsScreenFinished() const { return false; }
    /// Called instead of Init, Tick and DeInit if the screen is skipped.
    virtual void OnForceScreenFinished() {}

    // ---- States, in this order. Each call can end this step or the whole screen before it returns.

    /// Can also be called after the step was hidden, and again while it is shown.
    void StartShow();
    /// If an override doesn't call the base class, the step is never Shown. Then the override must call StartHide.
    virtual void FinishShow();
    void StartHide();
    /// Overrides must call the base class last.
    virtual void FinishHide();
    void ForceStartShow() { StartShow(); }
    /// A step that never started is hidden without raising events.
    void ForceFinishHide();

    States State() const noexcept { return m_state; }
    bool IsDefault() const noexcept { return m_state == States::Default; }
    bool IsShowing() const noexcept { return m_state == States::Showing; }
    bool IsShown() const noexcept { return m_state == States::Shown; }
    bool IsHiding() const noexcept { return m_state == States::Hiding; }
    bool IsHidden() const noexcept { return m_state == States::Hidden; }
    const engine::Handle<TutorialAction>& ShowAfterAction() const noexcept {
        return m_showAfterTutorialSettings.Action();
    }
    RECORD(TutorialAction)

protected:
    // The behaviour of the step. EventStateChange is raised before OnShowing and OnShown, which aren't called if a
    // handler of the event ends the step.

    virtual void OnShowing() {}
    virtual void OnShown() {}
    virtual void TickShown() {} ///< called every frame while the step is shown
    /// Reverts everything that the functions above have done. If any of them was called, this is called exactly once,
    /// however the step ends, and before the events of its end.
    virtual void Release() {}

    // In seconds.
    float ShowingTime() const noexcept { return m_showingTime; }
    float HidingTime() const noexcept { return m_hidingTime; }

    /// For permanent changes of this step: registers a function that undoes them at the end of the screen. The
    /// functions are always called, in reverse order.
    void RestoreAtEnd(std::function<void()> restore) const;
    /// Changes a value until the end of the screen. The object may be destroyed before that.
    template <class T, class V, class F>
    void SetUntilEnd(T& object, V oldValue, std::type_identity_t<V> newValue, F set) const {
        std::invoke(set, object, newValue);
        if (oldValue == newValue) return;
        RestoreAtEnd([object = engine::Handle<T>(object), oldValue, set] {
            if (object) std::invoke(set, *object, oldValue);
        });
    }
    void SetOnUntilEnd(engine::Component& part, bool isOn) const {
        SetUntilEnd(part, part.IsOn(), isOn, &engine::Component::SetOn);
    }
    void SetActiveUntilEnd(engine::SceneObject& object, bool isActive) const {
        SetUntilEnd(object, object.IsActive(), isActive, &engine::SceneObject::SetActive);
    }

    // These end before Release is called.
    Subscriptions m_shownSubscriptions;
    TutorialKeyTracker m_shownKeys;

    ShowSettings m_showAfterTutorialSettings;

private:
    void SetState(States state);
    void OnShowAfterStateChanged(States state);
    void ReleaseIfNeeded();

    float m_showingTime = 0, m_hidingTime = 0;

    States m_state{};
    float m_currentTime = 0; // the time left for showing or hiding
    bool m_needsRelease = false;
    std::exception_ptr m_error;
    Subscriptions m_showAfterSubscriptions;
};

/// Hides itself when another step reaches a state.
class TutorialActionWithHideSettings : public TutorialAction {
public:
    void Init() override;
    void DeInit() override;
    /// True if ShowAfterAction() has already reached the state that starts this step, or a later one.
    bool IsAlreadyCompleted() const;
    RECORD(TutorialActionWithHideSettings)

private:
    ShowSettings m_hideAfterTutorialSettings;
    Subscriptions m_hideAfterSubscriptions;
};

/// A condition that decides how a screen continues.
class TutorialCondition : public engine::Component {
public:
    virtual bool ConditionValue() const = 0;
    RECORD(TutorialCondition)
};

/// Starts one of two steps, depending on a condition.
class IfTutorialAction final : public TutorialAction {
    RECORD(IfTutorialAction)

private:
    void OnShown() override;

    engine::Handle<TutorialCondition> _tutorialCondition;
    engine::Handle<TutorialAction> _trueTutorialAction, _falseTutorialAction;
};

/// Starts a step again if two others have ended in the wrong order.
class WhileTutorialAction final : public TutorialAction {
    RECORD(WhileTutorialAction)

private:
    void OnShown() override;
    void OnEarlierTutorialActionFinished(TutorialAction& action);
    void OnLaterTutorialActionFinished(TutorialAction& action);

    engine::Handle<TutorialAction> m_earlierTutorialAction, m_laterTutorialAction, m_tutorialActionForStart;
    bool m_waitLaterTutorialActionFinished = false;
};
