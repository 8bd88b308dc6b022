#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

/// Something over a slot of the lineup that the player chooses from. It comes at once, and goes at once or after a
/// moment. He can't steer meanwhile.
class SlotPopUp : public ZR_Client::UI::Common::GamepadBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    RECORD(SlotPopUp)

protected:
    INNER_ENUM(State, int32_t, Shown, Hidden, Hiding)

    bool IsShown() const noexcept { return m_state == State::Shown; }
    /// Nothing when it is shown already.
    void Show(engine::Animation* animation, const base::Ref<engine::AnimationClip>& opening, SoundItem& sound);
    void Hide(bool isImmediate);

    virtual void OnShowBegin() = 0;
    virtual void OnHiding() {} // still to be seen
    virtual void OnHideEnded() = 0;

private:
    void FinishHide();

    static inline const SlotPopUp* m_lastShown = nullptr; // that opened: others may still be going

    float _hideTime = 0.1f; // seconds
    State m_state = State::Hidden;
    float m_hidingTimeLeft = 0;
};
