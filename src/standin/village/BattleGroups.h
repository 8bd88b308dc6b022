#pragma once

#include "game/data/records/SocialRecords.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "standin/accounts/Players.h"

namespace StandIn {

struct BattleGroup {
    ZR_Core::BattleGroupDesc Desc;
    BXDictionary<int32_t, int32_t> Inviters; ///< by who is invited; accounts
    BXList<int32_t> Fighters;                ///< who goes, while it is ready: all who were there then
    /// The others go without him.
    bool IsLeftOut(int32_t account) const { return Desc.ReadyForBattle && !Fighters.Contains(account); }
    BXList<int32_t> InvitedBy(int32_t account) const {
        return Inviters.Keys().FindAll([&](int32_t invited) { return *Inviters.Find(invited) == account; });
    }
    RECORD(BattleGroup)
};

/// Players who want to fight together. One of them leads the group: the one who has founded it, and after him another.
/// Who has closed his game keeps his place, and nobody waits for him. Bots who come along are always ready, and go with
/// the last player. Companions changes what players hear of.
class BattleGroups : public base::Object {
public:
    using InviteResult = ZR_MultiplayerCore::BattleGroupInviteAnswerType;
    using AcceptResult = ZR_MultiplayerCore::AcceptInviteAnswerType;
    using PlayerState = ZR::MetagameService::BattleGroupPlayerReadyState;
    using GroupState = ZR::MetagameService::BattleGroupReadyState;

    /// After servers that were killed, nobody searches any more, and no game knows of an invitation.
    BattleGroups(base::Ref<Store> store, base::Ref<Players> players);

    std::optional<BattleGroup> FindOf(int32_t account) const;
    std::optional<BattleGroup> Find(int32_t group) const { return m_groups.Find(group); }
    std::vector<BattleGroup> All() const { return m_groups.All(); }
    /// In his village, or in a battle.
    bool IsThere(int32_t account) const;
    /// Who leads a group next: a player who is there, if anybody is.
    int32_t HeirOf(const BattleGroup& group) const;

    /// Makes the group of a player, who leaves his former one before.
    BattleGroup Create(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode);
    InviteResult Invite(int32_t account, int32_t invited);
    /// Success, or why he can't.
    AcceptResult CanJoin(int32_t account, int32_t group) const;
    /// Takes a player in who has left his former group, and can come.
    BattleGroup Join(int32_t account, int32_t group);
    /// Removes an invitation, for either side, and tells who has sent it. None when there was none.
    std::optional<int32_t> RemoveInvitation(int32_t invited, int32_t group);
    /// What is left of it; none when he was in none, and an empty one when he was the last.
    std::optional<BattleGroup> Leave(int32_t account);
    // Only by who leads it; false for others, and for members that there aren't.
    bool SetLeader(int32_t account, int32_t next);
    bool ChangeSettings(int32_t account, const BXList<ArenaType>& arenas, BattleMode mode);
    bool MayExpel(int32_t account, int32_t member) const;

    /// Notes what a member says of himself. The group is ready when everybody who is there has said so, and nobody is
    /// any more once its leader steps back or goes.
    BattleGroup SetReady(int32_t account, PlayerState state);
    /// From now on no member is ready.
    BattleGroup Stop(int32_t account);
    /// Who has just come isn't ready, whatever the others have done.
    void Greet(int32_t account);

private:
    BattleGroup PutReady(BattleGroup group);
    void Put(const BattleGroup& group) { m_groups.Put(group.Desc.BattleGroupID, group); }
    std::optional<BattleGroup> FindLedBy(int32_t account) const;
    const base::Ref<Players> m_players;
    Records<BattleGroup> m_groups;
};

}
