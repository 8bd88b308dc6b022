#pragma once

#include "core/events/Event.h"
#include "game/battle/Forward.h"
#include "game/data/records/BattleMessages.h"

namespace ZR_Core::Controllers {

/// The events for emotes and commands that players send each other during a battle.
class BattleSmileyController : public base::Object {
public:
    ActionNative<const BattleMessageDesc&> EventAddSmiley; ///< an emote or a command to display
    // Somebody has chosen what to send. The IBattleControllerListener delivers it to the recipients, and calls
    // AddSmiley there.
    ActionNative<const BattleSmileyDesc&> EventSelectSmiley;
    ActionNative<const BattleCommandDesc&> EventSelectCommand;

    void Init();
    void DeInit();
    void Tick() {}
    void SelectSmiley(const BattleSmileyDesc& smiley) { Relay(EventSelectSmiley, smiley); }
    void SelectCommand(const BattleCommandDesc& command) { Relay(EventSelectCommand, command); }
    void AddSmiley(const BattleMessageDesc& message) { Relay(EventAddSmiley, message); }

private:
    template <class M> void Relay(const ActionNative<const M&>& event, const M& message) const {
        if (m_isActive) event.SafeInvoke(message);
    }
    void OnSessionStateChanged(BattleSessionState state) {
        if (state == BattleSessionState::BattleFinished) m_isActive = false;
    }

    bool m_isActive = true;
    Subscriptions m_subscriptions;
};

}
