#pragma once

#include "tutorial/steps/TutorialAction.h"

// Base classes for most steps, which then consist only of their fields and a few lines.
//
// Other steps derive from TutorialAction, or from TutorialActionWithHideSettings if another step ends them. To wait for
// an event, subscribe to it in OnShown with m_shownSubscriptions; to wait for a widget, use m_shownKeys.

/// Does something and ends immediately.
class InstantStep : public TutorialAction {
public:
    RECORD(InstantStep)

protected:
    /// Not needed by steps that act in OnShowing or only implement IsScreenFinished.
    virtual void Do() {}

private:
    void OnShown() final;
};

/// Waits for a condition.
class WaitUntilStep : public TutorialAction {
public:
    RECORD(WaitUntilStep)

protected:
    /// Called every frame while the step is shown.
    virtual bool IsDone() = 0;

private:
    void TickShown() final {
        if (IsDone()) StartHide();
    }
};

/// Changes something until another step ends this one.
class OverrideStep : public TutorialActionWithHideSettings {
public:
    RECORD(OverrideStep)

protected:
    virtual void Apply() = 0;
    /// Restores the previous state. Called exactly once for each change, however the step ends.
    virtual void Revert() = 0;

private:
    void OnShown() final;
    void Release() final;

    bool m_isApplied = false;
};
