#pragma once

#include "core/collections/BXDictionary.h"
#include "game/effects/fatality/Fatality.h"

namespace ZR_Core::Controllers {

/// Lets characters use fatalities. All characters of an account share one cooldown.
class FatalityController : public base::Object {
public:
    bool FatalityEnabled = true;

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    /// Returns null if the character belongs to neither a player nor a bot.
    base::Ref<Fatality> CreateAbility(CharacterHuman& characterHuman);
    /// Takes over the times if `applyTimes` is set. Otherwise, writes the current ones into the dictionary.
    void SyncActivationTimes(BXDictionary<int32_t, float>& activationTimeByAccount, bool applyTimes);

private:
    void OnSessionStateChanged(BattleSessionState state);
    void OnSessionInfoPlayerRegistered(SessionInfoPlayer& sessionInfo);
    void OnSessionInfoPlayerDeregister(SessionInfoPlayer& sessionInfo);
    void OnCharacterRegistered(CharacterHuman& character);
    void OnCharacterDeregister(CharacterHuman& character);

    base::Ptr<BattleController> m_battleController;
    BXDictionary<int32_t, base::Ref<FatalitySessionState>> m_stateByAccountId;
    BXList<base::Ref<FatalitySessionState>> m_removedStates; // abilities can still refer to them
    Subscriptions m_subscriptions;
};

}
