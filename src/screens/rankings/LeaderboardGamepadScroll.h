#pragma once

#include "engine/ui/ScrollView.h"
#include "ui/navigation/InputableButton.h"

/// Scrolls the ranking with the secondary stick. The other stick selects rows.
class LeaderboardGamepadScroll final : public ZR_Client::UI::Common::InputableElement,
                                       public IInputableGamepadReactionListener {
public:
    void Tick() override;
    void StartReaction(JoystickInputController&) override { m_isReact = true; }
    void StopReaction(JoystickInputController&) override { m_isReact = false; }
    bool IsCanReact() const override;
    RECORD(LeaderboardGamepadScroll)

private:
    engine::Handle<engine::ScrollView> m_scroll;
    float m_sensitivity = 1200; // in units per second
    bool m_isReact = false;
};
