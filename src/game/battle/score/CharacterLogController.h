#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"

namespace ZR_Core::Controllers {

/// Whom each hero has hit, for those who help to kill somebody; and the rows of kills and deaths of each account.
class CharacterLogController : public base::Object {
public:
    struct CharacterLogItem {
        int32_t AccountID = -1;
        BXDictionary<uint32_t, float> HitTargets; ///< by the target's uid, the battle time of the last hit
    };
    struct AccountLogItem {
        int32_t KillsWithoutDeath = 0;
        int32_t DeathsWithoutKill = 0;
        int32_t LastKillerAccountID = INT32_MIN; ///< nobody yet
    };

    void Init(BattleController& battleController);
    void DeInit();
    /// Lately enough to have helped with the last blow that the target got.
    bool IsMadeAnyHit(const Character& attacker, const Character& target) const;
    /// True for who carries a torch, and for who has just lost it to a blow: each blow takes it before it can kill.
    bool IsTorchBearer(const Character& character) const;
    void NoteTorchLost(const Character& bearer);
    /// With any hero, whenever.
    bool HasAccountHit(int32_t accountID, const Character& target) const;
    const BXDictionary<int32_t, CharacterLogItem>& CharacterLogs() const { return m_characterLogs; } ///< by DBID
    const BXDictionary<int32_t, AccountLogItem>& AccountLogs() const { return m_accountLogs; }

    // The logs of a battle that we join: the items before its characters are there, then the rest.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID);
    void SyncCharacterLogs(int32_t characterDBID, const BXDictionary<uint32_t, float>& hitTargets);
    void SyncAccountLogs(int32_t accountID, int32_t killsWithoutDeath, int32_t deathsWithoutKill,
                         int32_t lastKillerAccountID);

private:
    void OnCharacterPunch(Character& attacker, Character& target, PunchInfo& punch);
    void OnCharacterDead(Character& character, const PunchInfo& punch);

    BXDictionary<int32_t, CharacterLogItem> m_characterLogs;
    BXDictionary<int32_t, AccountLogItem> m_accountLogs;
    BXDictionary<uint32_t, float> m_lostTorches; // by uid, the battle time of the blow
    Followed<CharacterHuman> m_characters;
    float m_hitValidTime = 0;
    std::unique_ptr<Subscriptions> m_subscriptions;
};

}
