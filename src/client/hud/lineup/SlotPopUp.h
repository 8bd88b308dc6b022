#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

/// Lets the player select something, in a pop-up over a slot of the lineup. It opens immediately, and closes
/// immediately or after a moment.
class SlotPopUp : public ZR_Client::UI::Common::GamepadBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    RECORD(SlotPopUp)

protected:
    INNER_ENUM(State, int32_t, Shown, Hidden, Hiding)

    bool IsShown() const noexcept { return m_state == State::Shown; }
    /// Does nothing if it is already shown.
    void Show(engine::Animation* animation, const base::Ref<engine::AnimationClip>& opening, SoundItem& sound);
    void Hide(bool isImmediate);

    /// True if the player can't control their hero while it is open.
    virtual bool BlocksSteering() const { return true; }
    virtual void OnShowBegin() = 0;
    virtual void OnHiding() {} // called just before the pop-up disappears
    virtual void OnHideEnded() = 0;

private:
    void FinishHide();

    static inline const SlotPopUp* m_lastShown = nullptr; // the last one that opened: others may still be closing

    float _hideTime = 0.1f; // seconds
    State m_state = State::Hidden;
    float m_hidingTimeLeft = 0;
};
