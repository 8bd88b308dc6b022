#pragma once

#include "tutorial/steps/TutorialAction.h"

// What most steps derive from: a step is then its fields and a few lines.
//
// The others derive from TutorialAction, or from TutorialActionWithHideSettings when another step ends them. What they
// wait for is an event, to which they subscribe in OnShown with m_shownSubscriptions, or a widget: m_shownKeys.

/// Does something, and is done.
class InstantStep : public TutorialAction {
public:
    RECORD(InstantStep)

protected:
    /// Nothing, for a step that acts in OnShowing already, or only answers IsScreenFinished.
    virtual void Do() {}

private:
    void OnShown() final;
};

/// Waits until something is so.
class UntilStep : public TutorialAction {
public:
    RECORD(UntilStep)

protected:
    /// Is asked in each frame while the step is shown.
    virtual bool IsDone() = 0;

private:
    void TickShown() final {
        if (IsDone()) StartHide();
    }
};

/// Something is different until another step ends this one.
class HoldStep : public TutorialActionWithHideSettings {
public:
    RECORD(HoldStep)

protected:
    virtual void Hold() = 0;
    /// Puts everything back as it was. Comes once for each Hold, however the step ends, and never without one.
    virtual void LetGo() = 0;

private:
    void OnShown() final;
    void Release() final;

    bool m_isHeld = false;
};
