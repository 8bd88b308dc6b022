#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/battle/Forward.h"

namespace ZR_Core::Controllers {

/// Moves a player into the body of one of their companions. The companion takes over the player's previous body.
class ChangeSoulController : public base::Object {
public:
    ActionNative<base::Ptr<CharacterHuman>, CharacterHuman&> EventSoulChanged; ///< the previous and the new body
    ActionNative<int32_t, float> EventChangeSoulTimerSet;                      ///< account and current battle time
    ActionNative<int32_t> EventSoulChangeTimerFinished;

    void Init(BattleController& battleController);
    void DeInit() { m_lastChangeSoulActions.Clear(); }
    void Tick();
    /// Seconds until the account can switch again.
    float GetRemainingChangeSoulTime(int32_t accountID) const;
    void SetChangeSoulTimer(int32_t accountID);
    bool IsCharacterValidToChangeSoul(const CharacterHuman& character) const;
    bool CanChangeSoul(const SessionInfoPlayer& player) const;
    bool CanChangeSoul(const SessionInfoAI& companion) const;
    bool CanChangeSoul(const SessionInfoPlayer& player, const SessionInfoAI& companion) const {
        return CanChangeSoul(player) && CanChangeSoul(companion);
    }
    /// The caller has to check CanChangeSoul. This function does not, because clients must do what the host has
    /// decided.
    void ChangeSoul(SessionInfoPlayer& player, SessionInfoAI& companion);

private:
    base::Ptr<BattleController> m_battleController;
    BXDictionary<int32_t, float> m_lastChangeSoulActions; // the battle time of each account's last change
    float m_changeSoulTime = 0;                           // the minimum time between two changes, in seconds
};

}
