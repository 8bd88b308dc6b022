#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"

namespace ZR_Core::Controllers {

/// Records which targets each character has hit, to find out who assisted in a kill. Also records the kill and death
/// streaks of each account.
class CharacterLogController : public base::Object {
public:
    struct CharacterLogItem {
        int32_t AccountID = -1;
        BXDictionary<uint32_t, float> HitTargets; ///< the battle time of the last hit, by UID of the target
    };
    struct AccountLogItem {
        int32_t KillsWithoutDeath = 0;
        int32_t DeathsWithoutKill = 0;
        int32_t LastKillerAccountID = INT32_MIN; ///< no killer yet
    };

    void Init(BattleController& battleController);
    void DeInit();
    /// For a target that has just died: true if the attacker hit it recently enough for an assist.
    bool IsMadeAnyHit(const Character& attacker, const Character& target) const;
    /// True if the character carries a torch or has just lost it to a hit. Used for kills: the victim usually loses the
    /// torch before dying.
    bool IsTorchBearer(const Character& character) const;
    void RecordTorchLost(const Character& bearer);
    /// True if any character of the account has ever hit the target.
    bool HasAccountHit(int32_t accountID, const Character& target) const;
    const BXDictionary<int32_t, CharacterLogItem>& CharacterLogs() const { return m_characterLogs; } ///< by DBID
    const BXDictionary<int32_t, AccountLogItem>& AccountLogs() const { return m_accountLogs; }

    // Restores the logs of a battle that the player joins. SyncCreateItems must be called first: it creates a
    // character's log.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID);
    void SyncCharacterLogs(int32_t characterDBID, const BXDictionary<uint32_t, float>& hitTargets);
    void SyncAccountLogs(int32_t accountID, int32_t killsWithoutDeath, int32_t deathsWithoutKill,
                         int32_t lastKillerAccountID);

private:
    void OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch);
    void OnCharacterDead(Character& character, const PunchInfo& punch);

    BXDictionary<int32_t, CharacterLogItem> m_characterLogs;
    BXDictionary<int32_t, AccountLogItem> m_accountLogs;
    BXDictionary<uint32_t, float> m_lostTorches; // the battle time of the hit, by UID of the bearer
    RegistrySubscriber<CharacterHuman> m_characters;
    float m_hitValidTime = 0;
    std::unique_ptr<Subscriptions> m_subscriptions;
};

}
