#pragma once

#include "core/events/Event.h"
#include "game/data/metagame/ChatMessages.h"
#include "game/data/metagame/ClanRecords.h"
#include "servers/accounts/Players.h"

namespace GameServers {

namespace ClanRecords = ZR::MetagameService::Clans;

struct ClanInvitation : ClanRecords::ClanInviteOfPlayerDto {
    int32_t AccountId = 0; ///< the invited player
    RECORD(ClanInvitation)
};

struct ClanJoinRequest : ClanRecords::ClanJoinRequestDto {
    std::optional<bool> Accepted; ///< not set until a member has answered
    std::string ActorName;        ///< the member who has answered
    RECORD(ClanJoinRequest)
};

/// The stored data of a clan.
struct Clan {
    ClanRecords::ClanDto Info;
    BXList<ClanRecords::ClanMemberDto> Members;
    BXList<ClanInvitation> Invitations;
    BXList<ClanJoinRequest> Requests;
    BXList<int32_t> Former; ///< members who have left
    ClanRecords::ClanBankDto Bank;
    base::DateTime LeaderWarning; ///< when the chat has warned that the leader will be replaced; empty if it hasn't
    RECORD(Clan)

    ClanRecords::ClanMemberDto* Find(int32_t account);
};

/// A season that has started for clans, so the gold for the previous one has been paid.
struct ClanSeason {
    int32_t Number = 0;
    RECORD(ClanSeason)
};

/// The rules of clans: who may do what, and what follows from it. Each request comes from an account, and throws a
/// Refusal if it isn't allowed.
class Clans : public base::Object {
public:
    /// Stores the initial clans, which come with the game, unless they exist already.
    Clans(base::Ref<Store> store, base::Ref<Players> players, ClanRecords::ClanConfigurationData configuration = {},
          const std::vector<Clan>& initialClans = {});

    const ClanRecords::ClanConfigurationData Configuration;

    /// Something that members see has changed. The last argument is the player who has changed it or whom it concerns,
    /// such as one who has left; 0 if there is none.
    ActionNative<const Clan&, ClanRecords::ClanUpdateKind, int32_t> EventUpdated;
    /// A member has joined or left. Raised after EventUpdated, which isn't raised if no members are left.
    ActionNative<const Clan&, int32_t> EventMemberChanged;
    /// There is news for the clan's chat.
    ActionNative<const Clan&, base::Ref<ZR::MetagameService::Chats::ChatMediaContentDto>> EventNews;
    /// Gives a player gold or another resource, or takes it if `count` is negative. Returns false if the player doesn't
    /// have enough.
    std::function<bool(int32_t account, ResourceType type, int32_t count)> ChangeResource = [](auto...) {
        return true;
    };

    // ---- Public information

    std::vector<Clan> All() const { return m_clans.All(); }
    Clan Get(int32_t clan) const;
    /// Returns nullopt if the player isn't in a clan.
    std::optional<Clan> FindByMember(int32_t account) const;
    ClanRecords::DetailedClanDto Detailed(const Clan& clan) const;
    BXList<ClanRecords::DetailedClanMemberDto> DetailedMembers(const Clan& clan) const;
    BXList<ClanInvitation> InvitationsTo(int32_t account) const;
    int32_t TrophiesOf(int32_t account) const;

    // ---- Actions of players

    /// Returns the player's clan. Also warns or replaces its leader if they have been away for too long.
    Clan GetOwn(int32_t account);
    Clan Create(int32_t account, const ClanRecords::CreateClanRequest& request);
    /// Returns true if the player is a member now, and false if the clan has to accept the request first.
    bool Join(int32_t account, const ClanRecords::JoinToClanRequest& request);
    void Leave(int32_t account);
    /// Returns false for the leader if there are other players in the clan. Bots don't count: the clan ends without its
    /// last player.
    static bool CanLeave(const Clan& clan, int32_t account);
    void Modify(int32_t account, const ClanRecords::ModifyClanRequest& request);
    void Invite(int32_t account, int32_t invited);
    /// Returns the invitations by the player's clan.
    BXList<ClanInvitation> OwnInvitations(int32_t account);
    /// Removes the player's invitations and unanswered requests, for example when they delete their account.
    void RemoveApplications(int32_t account);
    /// Called by the invited player to decline, or by a member to withdraw the invitation.
    void RemoveInvitation(int32_t account, int64_t invitation);
    void AnswerRequest(int32_t account, int64_t request, bool isAccepted);
    /// Throws NotFound until a member has answered.
    ClanRecords::ClanJoinRequestResponseDto GetAnswer(int32_t account, int64_t request);
    void ChangeRank(int32_t account, int32_t member, ClanRankType rank);
    void Expel(int32_t account, int32_t member);
    void ChangeLeader(int32_t account, int32_t member);
    /// Transfers gold from a member to the clan's bank.
    void Deposit(int32_t account, int32_t gold);
    void Distribute(int32_t account, const ClanRecords::ClanBankTransactionDto& gifts);

    /// Starts a season, and pays each clan the gold of its division for the previous one.
    void BeginSeason(int32_t season);

private:
    [[noreturn]] static void ThrowFailure(ClanRecords::Failure reason);
    // A role is a right that some ranks have, such as inviting players. Without it, the next two throw a Refusal.
    Clan GetOwnWithRole(int32_t account, ClanRecords::ClanMemberRole role);
    void Require(Clan& clan, int32_t account, ClanRecords::ClanMemberRole role) const;
    void CheckInfo(const std::string& name, const std::string& welcome, const std::string& country,
                   int32_t minTrophies) const;
    void CheckNameIsFree(const std::string& name) const;
    void Pay(int32_t account, int32_t resource, int32_t cost) const;
    void CheckCapacity(const Clan& clan) const;
    static bool RemoveApplications(Clan& clan, int32_t account);
    void AddMember(Clan& clan, int32_t account, ClanRankType rank = ClanRankType::Member);
    void RemoveMember(Clan& clan, int32_t account);
    void RemoveInvalidInvitations(Clan& clan) const;
    void SetLeader(Clan& clan, int32_t account);
    void ReplaceInactiveLeader(Clan& clan);
    void WarnLeader(Clan& clan, const PlayerCard& leader);
    void TransferLeadership(Clan& clan, const PlayerCard& previous);
    void RequestToJoin(Clan& clan, int32_t account, const std::string& message);
    /// Deletes the oldest entry if there are too many.
    template <class T> static void TrimList(BXList<T>& list) {
        constexpr size_t MaxEntries = 100;
        if (list.size() > MaxEntries) list.RemoveAt(0);
    }
    void RecordTransfer(Clan& clan, std::optional<int32_t> from, std::optional<int32_t> to, int32_t gold);

    std::string NameOf(int32_t account) const;
    void Put(const Clan& clan) { m_clans.Put(clan.Info.Id, clan); }
    void Update(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account);
    template <class E> void RaiseNews(const Clan& clan, int32_t actor, int32_t target, E event);

    const base::Ref<Store> m_store;
    const base::Ref<Players> m_players;
    Records<Clan> m_clans;
    Records<ClanSeason> m_seasons; // all seasons, since the clock may go back and forward again
};

}
