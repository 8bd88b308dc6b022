#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "engine/scene/SceneObject.h"
#include "tutorial/steps/KeyWatch.h"

/// A step of a screen that leads the player: it shows itself, waits for something, hides and is hidden. Its object,
/// with all that lies below it, can be seen meanwhile. Steps begin when others reach a state, so that a screen is a net
/// of them. Designers write it as a template:
///
///     { "name": "wait", "components": [{ "type": "WaitTimeTutorialAction", "m_waitTime": 20,
///           "m_showAfterTutorialSettings": { "m_action": "@hello", "m_state": "Hidden" } }] }
///
/// A TutorialScreenPlayer plays it. Each change can lead to others at once, in the same call, and even end the screen.
/// New kinds begin with one of the bases in Bases.h.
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
    ActionNative<TutorialAction&> EventFinished; ///< it is hidden

    // ---- For who plays the screen

    /// Throws ArgumentException for one that is playing.
    virtual void Init();
    virtual void DeInit();
    virtual void Tick();
    /// The player needn't see the screen: he has done already what it leads to.
    virtual bool IsScreenFinished() const { return false; }
    /// Instead of all others, when a screen is left out.
    virtual void OnForceScreenFinished() {}

    // ---- One after the other. Each may end this step, or the whole screen, before it returns.

    /// May be called after it was hidden, and anew while it is shown.
    void StartShow();
    /// Without the base, it is never Shown: then it starts to hide at once.
    virtual void FinishShow();
    void StartHide();
    /// An override calls the base last.
    virtual void FinishHide();
    void ForceStartShow() { StartShow(); }
    /// One that never came goes without a word.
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
    // What a kind of step does. None of it comes when somebody who heard of the new state has ended the step already.

    virtual void OnShowing() {}
    virtual void OnShown() {}
    virtual void TickShown() {} ///< in each frame from then on
    /// Lets go of what it has taken hold of since OnShowing. Comes once, however it ends, before anybody hears of it.
    virtual void Release() {}

    // In seconds.
    float ShowingTime() const noexcept { return m_showingTime; }
    float HidingTime() const noexcept { return m_hidingTime; }

    /// Puts back, at the end of the screen, what stays as this step has made it. It is called however the screen ends,
    /// the last one first.
    void PutBackAtEnd(std::function<void()> putBack) const;
    /// Sets something until then. It may go before.
    template <class T, class V, class F> void Change(T& object, V before, std::type_identity_t<V> now, F set) const {
        std::invoke(set, object, now);
        if (before == now) return;
        PutBackAtEnd([object = engine::Handle<T>(object), before, set] {
            if (object) std::invoke(set, *object, before);
        });
    }
    void SwitchOn(engine::Component& part, bool isOn) const {
        Change(part, part.IsOn(), isOn, &engine::Component::SetOn);
    }
    void SwitchActive(engine::SceneObject& object, bool isActive) const {
        Change(object, object.IsActive(), isActive, &engine::SceneObject::SetActive);
    }

    // Subscriptions of the time in which the step is shown. They end before Release.
    Subscriptions m_shownSubscriptions;
    KeyWatch m_shownKeys;

    ShowSettings m_showAfterTutorialSettings;

private:
    void SetState(States state);
    void OnShowStateChanged(States state);
    void EndHolding();

    float m_showingTime = 0, m_hidingTime = 0;

    States m_state{};
    float m_currentTime = 0; // that is left of showing or hiding
    bool m_isHolding = false;
    std::exception_ptr m_error;
    Subscriptions m_watching;
};

/// Also hides when another step reaches a state.
class TutorialActionWithHideSettings : public TutorialAction {
public:
    void Init() override;
    void DeInit() override;
    /// The moment for which it waits has passed already.
    bool IsAlreadyCompleted() const;
    RECORD(TutorialActionWithHideSettings)

private:
    ShowSettings m_hideAfterTutorialSettings;
    Subscriptions m_watchingEnd;
};

/// Something about the game that decides how a screen goes on.
class TutorialCondition : public engine::Component {
public:
    virtual bool ConditionValue() const = 0;
    RECORD(TutorialCondition)
};

/// Begins one of two steps.
class IfTutorialAction final : public TutorialAction {
    RECORD(IfTutorialAction)

private:
    void OnShown() override;

    engine::Handle<TutorialCondition> _tutorialCondition;
    engine::Handle<TutorialAction> _trueTutorialAction, _falseTutorialAction;
};

/// Goes back to a step when two others have ended in the wrong order.
class WhileTutorialAction final : public TutorialAction {
    RECORD(WhileTutorialAction)

private:
    void OnShown() override;
    void OnEarlierTutorialActionFinished(TutorialAction& action);
    void OnLaterTutorialActionFinished(TutorialAction& action);

    engine::Handle<TutorialAction> m_earlierTutorialAction, m_laterTutorialAction, m_tutorialActionForStart;
    bool m_waitLaterTutorialActionFinished = false;
};
