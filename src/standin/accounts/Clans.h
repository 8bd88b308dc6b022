#pragma once

#include "core/events/Event.h"
#include "game/data/metagame/ChatMessages.h"
#include "game/data/metagame/ClanRecords.h"
#include "standin/accounts/Players.h"

namespace StandIn {

// The service's names for clans, in the namespace of the servers.
namespace ClanRecords = ZR::MetagameService::Clans;

struct ClanInvitation : ClanRecords::ClanInviteOfPlayerDto {
    int32_t AccountId = 0; ///< who is invited
    RECORD(ClanInvitation)
};

struct ClanJoinRequest : ClanRecords::ClanJoinRequestDto {
    std::optional<bool> Accepted; ///< none until somebody has answered
    std::string ActorName;        ///< who has
    RECORD(ClanJoinRequest)
};

/// All that is kept of a clan.
struct Clan {
    ClanRecords::ClanDto Info;
    BXList<ClanRecords::ClanMemberDto> Members;
    BXList<ClanInvitation> Invitations;
    BXList<ClanJoinRequest> Requests;
    BXList<int32_t> Former; ///< members who have gone: the clan knows them
    ClanRecords::ClanBankDto Bank;
    bool IsLeaderWarned = false; ///< that another will lead the clan
    RECORD(Clan)

    ClanRecords::ClanMemberDto* Find(int32_t account);
};

/// A season that has begun for clans: they have had their gold for the one before.
struct ClanSeason {
    int32_t Number = 0;
    RECORD(ClanSeason)
};

/// The rules of clans: who may do what, and what comes of it. Each question is asked by an account, and throws a
/// Refusal when it can't be.
class Clans : public base::Object {
public:
    /// The clans that the content has are founded unless they were before.
    Clans(base::Ref<Store> store, base::Ref<Players> players, ClanRecords::ClanConfigurationData configuration = {},
          const std::vector<Clan>& founded = {});

    const ClanRecords::ClanConfigurationData Configuration;

    /// Members see something else from now on, by whoever did it.
    ActionNative<const Clan&, ClanRecords::ClanUpdateKind, int32_t> EventUpdated;
    /// A member has come, or gone. Follows EventUpdated, if somebody is left.
    ActionNative<const Clan&, int32_t> EventMemberChanged;
    /// Something has happened that the clan's chat tells.
    ActionNative<const Clan&, base::Ref<ZR::MetagameService::Chats::ChatMediaContentDto>> EventNews;
    /// Gives a player gold or any other resource, or takes it when the number is below 0. False when he has too little.
    std::function<bool(int32_t account, ResourceType type, int32_t count)> ChangeResource = [](auto...) {
        return true;
    };

    // ---- What everybody may know

    std::vector<Clan> All() const { return m_clans.All(); }
    Clan Get(int32_t clan) const;
    /// None for who has no clan.
    std::optional<Clan> FindOf(int32_t account) const;
    ClanRecords::DetailedClanDto Detailed(const Clan& clan) const;
    BXList<ClanRecords::DetailedClanMemberDto> DetailedMembers(const Clan& clan) const;
    BXList<ClanInvitation> InvitationsTo(int32_t account) const;
    int32_t TrophiesOf(int32_t account) const;

    // ---- What players do

    Clan GetOwn(int32_t account);
    Clan Create(int32_t account, const ClanRecords::CreateClanRequest& request);
    /// Whether he is a member now; or else the clan has to answer him.
    bool Join(int32_t account, const ClanRecords::JoinToClanRequest& request);
    void Leave(int32_t account);
    void Modify(int32_t account, const ClanRecords::ModifyClanRequest& request);
    void Invite(int32_t account, int32_t invited);
    BXList<ClanInvitation> OwnInvitations(int32_t account);
    /// Removes an invitation, for who was invited or for the clan.
    void RemoveInvitation(int32_t account, int64_t invitation);
    void AnswerRequest(int32_t account, int64_t request, bool isAccepted);
    /// Throws NotFound while nobody has answered.
    ClanRecords::ClanJoinRequestResponseDto GetAnswer(int32_t account, int64_t request);
    void ChangeRank(int32_t account, int32_t member, ClanRankType rank);
    void Expel(int32_t account, int32_t member);
    void ChangeLeader(int32_t account, int32_t member);
    /// A member gives gold to the clan.
    void Deposit(int32_t account, int32_t gold);
    void Distribute(int32_t account, const ClanRecords::ClanBankTransactionDto& gifts);

    /// Now it is this one. The end of the last has brought each clan as much gold as its division is worth.
    void BeginSeason(int32_t season);

private:
    [[noreturn]] static void Refuse(ClanRecords::Failure reason);
    Clan GetOwnFor(int32_t account, ClanRecords::ClanMemberRole role);
    void Require(Clan& clan, int32_t account, ClanRecords::ClanMemberRole role) const;
    void CheckTexts(const std::string& name, const std::string& welcome, const std::string& country,
                    int32_t minTrophies) const;
    void CheckIsFree(const std::string& name) const;
    void Pay(int32_t account, int32_t resource, int32_t cost) const;
    void CheckRoom(const Clan& clan) const;
    void AddMember(Clan& clan, int32_t account, ClanRankType rank = ClanRankType::Member);
    void RemoveMember(Clan& clan, int32_t account);
    void RecallInvitations(Clan& clan) const;
    void SetLeader(Clan& clan, int32_t account);
    void ReplaceLostLeader(Clan& clan);
    void WarnLeader(Clan& clan, const PlayerCard& leader);
    void PassOnLeadership(Clan& clan, const PlayerCard& former);
    void AskToJoin(Clan& clan, int32_t account, const std::string& message);
    /// Of requests, invitations and transfers the oldest are forgotten.
    template <class T> static void Shorten(BXList<T>& list) {
        constexpr size_t Kept = 100;
        if (list.size() > Kept) list.RemoveAt(0);
    }
    void Transfer(Clan& clan, std::optional<int32_t> from, std::optional<int32_t> to, int32_t gold);

    std::string NameOf(int32_t account) const;
    void Put(const Clan& clan) { m_clans.Put(clan.Info.Id, clan); }
    void Update(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account);
    template <class E> void TellOf(const Clan& clan, int32_t actor, int32_t target, E event);

    const base::Ref<Store> m_store;
    const base::Ref<Players> m_players;
    Records<Clan> m_clans;
    Records<ClanSeason> m_seasons; // all of them, since a clock may go back and come again
};

}
