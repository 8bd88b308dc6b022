/*
 * Handles how players enter, rise in and leave clans, including invitations, join requests and the
 * replacement of an absent leader. The public methods check a copy of the clan and pass it to
 * helpers that change it. AddMember and RemoveMember save the copy themselves, whereas SetLeader
 * and RemoveInvalidInvitations leave that to their caller. Chat news follows the save, so
 * listeners who load the clan find the new state. New invitations, new requests and leader
 * warnings are saved with Put and so don't raise EventUpdated themselves.
 */
#include "base/Clock.h"
#include "base/Limits.h"
#include "servers/Refusal.h"
#include "servers/accounts/Clans.h"
#include "village/session/Calendar.h"

// Clan members: joining, ranks and leaving.

namespace GameServers {

using namespace ClanRecords;
namespace ChatRecords = ZR::MetagameService::Chats;

/// Adds an event to the clan's chat: one player has done something to another.
template <class E> void Clans::RaiseNews(const Clan& clan, int32_t actor, int32_t target, E event) {
    // The event comes by value, so a caller can fill in its own fields first, as ChangeRank does
    // with the two ranks. The names are those at the time of the event.
    event.ActorId = actor;
    event.ActorName = NameOf(actor);
    event.TargetId = target;
    event.TargetName = NameOf(target);
    EventNews.SafeInvoke(clan, base::Make<E>(std::move(event)));
}

template <class E> static base::Ref<E> MakeMemberNews(int32_t account, std::string name) {
    auto news = base::Make<E>();
    news->MemberId = account;
    news->MemberName = std::move(name);
    return news;
}

// ---- Members

void Clans::RemoveApplications(int32_t account) {
    // All returns copies, so saving inside the loop doesn't disturb it. Clans without an
    // application of this player are neither saved nor announced.
    for (Clan& clan : All())
        if (RemoveApplications(clan, account)) Update(clan, ClanUpdateKind::Members, /*account*/ 0);
}
bool Clans::RemoveApplications(Clan& clan, int32_t account) {
    const auto isOwn = [=](const auto& entry) { return entry.AccountId == account; };
    // Answered requests stay, because GetAnswer still reports them and RequestToJoin uses declined
    // ones for the waiting time.
    const auto isUnanswered = [=](const ClanJoinRequest& request) { return isOwn(request) && !request.Accepted; };
    // The counts are added rather than joined with ||, which would skip the requests as soon as an
    // invitation had been removed.
    return clan.Invitations.RemoveAll(isOwn) + clan.Requests.RemoveAll(isUnanswered) > 0;
}

void Clans::AddMember(Clan& clan, int32_t account, ClanRankType rank) {
    // The first call cleans the stored clans, the second the copy in hand. Without the second,
    // saving the copy would bring back the invitation that the player has just used.
    RemoveApplications(account);
    RemoveApplications(clan, account); // `clan` is a copy, which is saved below
    clan.Members.Add({account, clan.Info.Id, rank});
    // Listeners hear of the change to the clan first, then of the new member, and the chat last.
    Update(clan, ClanUpdateKind::Members, account);
    EventMemberChanged.SafeInvoke(clan, account);
    EventNews.SafeInvoke(clan, MakeMemberNews<ChatRecords::ClanMemberJoined>(account, NameOf(account)));
}

void Clans::RemoveMember(Clan& clan, int32_t account) {
    clan.Members.RemoveAll([&](const auto& member) { return member.AccountId == account; });
    // Removing the account before adding it moves it to the end without a duplicate, so trimming
    // drops whoever left longest ago.
    clan.Former.Remove(account);
    clan.Former.Add(account);
    TrimList(clan.Former);
    // Has to come after the removal from Members, so that the invitations by the leaving player
    // count as invalid.
    RemoveInvalidInvitations(clan);
    // The last member takes the clan with them, including its bank and open requests. The event
    // below is still raised, with an empty member list.
    if (clan.Members.empty())
        m_clans.Remove(clan.Info.Id);
    else
        Update(clan, ClanUpdateKind::Members, account);
    EventMemberChanged.SafeInvoke(clan, account);
}

/// Removes the invitations by members who have left or may no longer invite others.
void Clans::RemoveInvalidInvitations(Clan& clan) const {
    // Looks at the present members and ranks, so it must run after they have changed and before
    // the clan is saved.
    clan.Invitations.RemoveAll([&](const ClanInvitation& invitation) {
        const ClanMemberDto* const inviter = clan.Find(invitation.InviterId);
        return !inviter || !Configuration.HasRole(inviter->Rank, ClanMemberRole::Invite);
    });
}

// The account must belong to a member, since the result of Find is used without a check. The old
// leader is demoted first; in the reverse order, the loop would demote the new one too.
void Clans::SetLeader(Clan& clan, int32_t account) {
    for (ClanMemberDto& member : clan.Members)
        if (member.Rank == ClanRankType::Leader) member.Rank = ClanRankType::CoLeader;
    clan.Find(account)->Rank = ClanRankType::Leader;
    // A warning concerns the previous leader. If it stayed, its waiting time would count against
    // the new one.
    clan.LeaderWarning = {};
}

static double DaysAway(const PlayerCard& player) {
    // LastOnline can lie far back for a player who is online now, so that case counts as no
    // absence. The result includes fractions of a day.
    return player.IsOnline ? 0 : (base::Clock::Device().UtcNow() - player.LastOnline).TotalDays();
}

/// Warns in the clan's chat that a leader is inactive, and finally makes the next in rank the leader. The time between
/// the two protects leaders if the machine's clock is wrong for a while.
void Clans::ReplaceInactiveLeader(Clan& clan) {
    const ClanMemberDto* member = clan.Members.Find([](auto& member) { return member.Rank == ClanRankType::Leader; });
    const std::optional<PlayerCard> leader = member ? m_players->Find(member->AccountId) : std::nullopt;
    // Without a leader's card there is no absence to measure, and a single member has no
    // successor.
    if (!leader || clan.Members.Count() < 2) return;
    const int32_t warningDays = Configuration.DaysLeaderOfflineWarning,
                  transferDays = Configuration.DaysLeaderOfflineTransfer;
    const double days = DaysAway(*leader);
    const base::DateTime now = base::Clock::Device().UtcNow(), lastWarning = clan.LeaderWarning;
    // If the limits were 7 and 10 days, a leader found to be away for 12 days without a warning
    // would be warned first. The transfer would need another 3 days from that warning, even though
    // the 10 days are over. A warning dated in the future means that the clock has been set back,
    // so the wait starts again from now.
    if (days < warningDays)
        clan.LeaderWarning = {}; // the leader has returned
    else if (lastWarning == base::DateTime() || lastWarning > now)
        clan.LeaderWarning = now;
    else if (days >= transferDays && now >= lastWarning.AddDays(transferDays - warningDays))
        return TransferLeadership(clan, *leader);
    // GetOwn runs this for many requests, so an unchanged warning ends it here without writing to
    // the store or repeating the news.
    if (clan.LeaderWarning == lastWarning) return;
    Put(clan);
    // When the leader has returned, the cleared date is saved without any news.
    if (clan.LeaderWarning == now) WarnLeader(clan, *leader);
}

void Clans::WarnLeader(Clan& clan, const PlayerCard& leader) {
    auto news = base::Make<ChatRecords::ClanLeaderWasNotActive>();
    news->LeaderId = leader.AccountId;
    news->LeaderName = leader.Name;
    news->DaysLeaderOfflineWarning = Configuration.DaysLeaderOfflineWarning;
    news->DaysLeaderOfflineTransfer = Configuration.DaysLeaderOfflineTransfer;
    EventNews.SafeInvoke(clan, std::move(news));
}

/// Neither a bot nor a member who has been away for DaysLeaderOfflineTransfer can become the leader, because the leader
/// controls the clan's bank. If that excludes all members, the leader stays.
void Clans::TransferLeadership(Clan& clan, const PlayerCard& previous) {
    // The previous leader needs no special exclusion: having reached the limit of absence, they
    // fail the same test as other absent members.
    const auto successors = clan.Members.FindAll([&](const ClanMemberDto& member) {
        const auto card = m_players->Find(member.AccountId);
        return card && !ZR_Core::IsBotAccount(member.AccountId) &&
               DaysAway(*card) < Configuration.DaysLeaderOfflineTransfer;
    });
    // The warning date stays as it is, so the next GetOwn tries again and succeeds once a suitable
    // member has been online.
    if (successors.empty()) return;
    // Ranks compare by height. Among members of equal rank, max_element takes the one who comes
    // first in the list.
    const int32_t newLeader = std::ranges::max_element(successors, {}, &ClanMemberDto::Rank)->AccountId;
    SetLeader(clan, newLeader);
    Update(clan, ClanUpdateKind::Members, newLeader);
    auto news = base::Make<ChatRecords::ClanLeaderWasChangedAfterInactivity>();
    news->FromId = previous.AccountId;
    news->FromName = previous.Name;
    news->ToId = newLeader;
    news->ToName = NameOf(newLeader);
    news->DaysLeaderOfflineTransfer = Configuration.DaysLeaderOfflineTransfer;
    EventNews.SafeInvoke(clan, std::move(news));
}

void Clans::CheckCapacity(const Clan& clan) const {
    // Callers check this before adding anyone: with a maximum of 50, a clan of 49 passes and then
    // has 50. Join also checks it before a request is made, so a full clan receives no requests.
    if (clan.Members.Count() >= Configuration.MembersMaxCount) ThrowFailure(Failure::ClanIsFull);
}

bool Clans::Join(int32_t account, const JoinToClanRequest& request) {
    if (FindByMember(account)) ThrowFailure(Failure::PlayerIsAlreadyInClan);
    std::optional<Clan> clan = m_clans.Find(request.ClanId);
    if (!clan) ThrowFailure(Failure::ClanIsNotFound);
    CheckCapacity(*clan);
    // An invitation replaces the clan's own conditions: neither the policy nor the required
    // trophies are looked at, so even a closed clan can be joined.
    if (request.InviteId) {
        const auto matches = [&](auto& invitation) {
            // The account has to match as well, so the ID of someone else's invitation is of no
            // use.
            return invitation.Id == *request.InviteId && invitation.AccountId == account;
        };
        if (!clan->Invitations.Exists(matches)) ThrowFailure(Failure::InviteIsNotFound);
    } else {
        if (clan->Info.InvitePolicy == ClanInvitePolicyDto::Closed) ThrowFailure(Failure::ClanIsClosed);
        if (TrophiesOf(account) < clan->Info.MinTrophies) ThrowFailure(Failure::NotEnoughTrophies);
    }
    // Closed clans were refused above unless there is an invitation, so what remains for a request
    // is a policy that is neither open nor closed.
    const bool isMember = request.InviteId || clan->Info.InvitePolicy == ClanInvitePolicyDto::Open;
    if (isMember)
        AddMember(*clan, account);
    else
        RequestToJoin(*clan, account, base::Limits::Truncate(request.Message.value_or(""), base::Limits::ClanText));
    return isMember;
}

void Clans::RequestToJoin(Clan& clan, int32_t account, const std::string& message) {
    // Players can't repeat an unanswered request during this time. Afterwards, a new request replaces it, also in the
    // clan's chat. Declined players have to wait for the same time, unless they are former members.
    constexpr auto WaitTime = std::chrono::days(1);
    // The time runs from the request, not from the answer. A player who asked at 10:00 and was
    // declined at 18:00 can ask again at 10:00 the next day. Accepted requests don't hold anyone
    // back, so a player who joined and left can ask at once.
    for (const ClanJoinRequest& earlier : clan.Requests) {
        if (earlier.AccountId != account || !IsRecent(earlier.Timestamp, WaitTime, base::Clock::Device().UtcNow()))
            continue;
        if (!earlier.Accepted) ThrowFailure(Failure::JoinRequestUnanswered);
        if (!*earlier.Accepted && !clan.Former.Contains(account)) ThrowFailure(Failure::NeedWait);
    }
    // What is left here from this player without an answer is older than the waiting time.
    // Answered requests are kept.
    clan.Requests.RemoveAll([&](const auto& earlier) { return earlier.AccountId == account && !earlier.Accepted; });
    ClanJoinRequest& request = clan.Requests.Add({});
    // The number comes from a counter in the store rather than from the list, so it isn't reused
    // when entries are removed.
    request.Id = m_store->NewId("join requests", 1);
    request.AccountId = account;
    request.Timestamp = base::Clock::Device().UtcNow();
    auto news = base::Make<ChatRecords::ClanJoinRequest>();
    news->PlayerId = account;
    news->PlayerName = NameOf(account);
    news->JoinRequestId = request.Id;
    // The message travels with the chat news and isn't kept in the clan's request.
    news->Message = message;
    // Trimming waits until the news has been filled, because `request` refers to an entry of this
    // list, and removing the oldest may move it.
    TrimList(clan.Requests);
    Put(clan);
    EventNews.SafeInvoke(clan, std::move(news));
}

bool Clans::CanLeave(const Clan& clan, int32_t account) {
    const auto isLeader = [=](const ClanMemberDto& member) {
        return member.AccountId == account && member.Rank == ClanRankType::Leader;
    };
    // Anyone but the leader may go, including an account that isn't a member. A leader with other
    // players around has to use ChangeLeader first.
    return !clan.Members.Exists(isLeader) || !HasOtherPlayers(clan.Members, account);
}

void Clans::Leave(int32_t account) {
    Clan clan = GetOwn(account);
    if (!CanLeave(clan, account)) ThrowFailure(Failure::ClanIsNotEmpty);
    // CanLeave has shown that a leader who gets here leaves no other players behind. Removing the
    // bots as well empties the clan in RemoveMember, which then deletes it; otherwise the bots
    // would keep a clan without a leader.
    if (clan.Find(account)->Rank == ClanRankType::Leader)
        clan.Members.RemoveAll([=](const auto& member) { return member.AccountId != account; }); // only bots
    RemoveMember(clan, account);
    if (clan.Members.empty()) return; // the clan was deleted, and so was its chat
    EventNews.SafeInvoke(clan, MakeMemberNews<ChatRecords::ClanMemberLeft>(account, NameOf(account)));
}

void Clans::ChangeRank(int32_t account, int32_t member, ClanRankType rank) {
    Clan clan = GetOwnWithRole(account, ClanMemberRole::ChangeMemberRank);
    ClanMemberDto* changed = clan.Find(member);
    if (!changed) throw Refusal(NotFound);
    const ClanRankType ownRank = clan.Find(account)->Rank;
    // The target must rank strictly below the caller, which also rules out changing one's own
    // rank.
    if (changed->Rank >= ownRank) throw Refusal(Forbidden);
    // The new rank must be below the caller's too. A co-leader can therefore appoint no other
    // co-leader, and leadership can't be handed over this way.
    if (rank < ClanRankType::Member || rank >= ownRank) ThrowFailure(Failure::RankIsOutOfRange);
    // `changed` points into the clan, so this assignment changes the copy that is saved below. The
    // old rank is kept for the news.
    const ClanRankType old = std::exchange(changed->Rank, rank);
    // A demoted member may have lost the right to invite, which ends their open invitations.
    RemoveInvalidInvitations(clan);
    Update(clan, ClanUpdateKind::Members, account);
    ChatRecords::ClanMemberRankWasChanged news;
    news.OldRank = old;
    news.NewRank = rank;
    RaiseNews(clan, account, member, std::move(news));
}

void Clans::Expel(int32_t account, int32_t member) {
    Clan clan = GetOwnWithRole(account, ClanMemberRole::ExpelMember);
    const ClanMemberDto* expelled = clan.Find(member);
    if (!expelled) throw Refusal(NotFound);
    // Members of a higher rank have to be demoted with ChangeRank before they can be expelled.
    if (expelled->Rank != ClanRankType::Member || member == account) throw Refusal(Forbidden);
    // This also lists the expelled player as a former member, so a declined request later doesn't
    // make them wait. The caller remains, so the clan still exists for the news.
    RemoveMember(clan, member);
    RaiseNews(clan, account, member, ChatRecords::ClanMemberWasExpelled());
}

void Clans::ChangeLeader(int32_t account, int32_t member) {
    Clan clan = GetOwn(account);
    const ClanMemberDto* next = clan.Find(member);
    if (!next) ThrowFailure(Failure::PlayerIsNotInClan);
    // The rank is read after GetOwn, so a leader who has just been replaced for inactivity is
    // refused here. The successor must already be a co-leader, and the old leader becomes one in
    // SetLeader.
    if (clan.Find(account)->Rank != ClanRankType::Leader || next->Rank != ClanRankType::CoLeader ||
        ZR_Core::IsBotAccount(member))
        throw Refusal(Forbidden);
    SetLeader(clan, member);
    Update(clan, ClanUpdateKind::Members, account);
    auto news = base::Make<ChatRecords::ClanLeaderWasChanged>();
    news->ToId = member;
    news->ToName = NameOf(member);
    EventNews.SafeInvoke(clan, std::move(news));
}

// ---- Invitations and requests

static ClanInvitation WithClanInfo(const Clan& clan, const ClanInvitation& invitation) {
    // Stored invitations don't carry the clan's details. They are filled in on reading, so the
    // invited player sees the present name and emblem even if these have changed since.
    ClanInvitation copy = invitation;
    copy.Clan = clan.Info;
    return copy;
}

BXList<ClanInvitation> Clans::InvitationsTo(int32_t account) const {
    // Invitations are stored with the clan that sent them, so finding those to one player means
    // going through the clans.
    BXList<ClanInvitation> invitations;
    for (const Clan& clan : All())
        for (const ClanInvitation& invitation : clan.Invitations)
            if (invitation.AccountId == account) invitations.Add(WithClanInfo(clan, invitation));
    return invitations;
}

void Clans::Invite(int32_t account, int32_t invited) {
    Clan clan = GetOwnWithRole(account, ClanMemberRole::Invite);
    if (!m_players->Find(invited)) ThrowFailure(Failure::PlayerIsNotFound);
    if (FindByMember(invited)) ThrowFailure(Failure::PlayerIsAlreadyInClan);
    if (m_players->HasBlocked(invited, account)) ThrowFailure(Failure::Blocked);
    CheckCapacity(clan);
    // One open invitation per player and clan, whoever sent it. Other clans may invite the same
    // player, and AddMember clears those invitations when the player joins one.
    if (clan.Invitations.Find([&](auto& existing) { return existing.AccountId == invited; }))
        ThrowFailure(Failure::InviteAlreadyExists);
    ClanInvitation& invitation = clan.Invitations.Add({});
    // The counter is shared by the clans, which lets RemoveInvitation find an invitation by its ID
    // alone.
    invitation.Id = m_store->NewId("invitations", 1);
    invitation.Timestamp = base::Clock::Device().UtcNow();
    invitation.InviterId = account;
    invitation.InviterName = NameOf(account);
    invitation.AccountId = invited;
    TrimList(clan.Invitations);
    Put(clan);
    RaiseNews(clan, account, invited, ChatRecords::ClanInvite());
}

BXList<ClanInvitation> Clans::OwnInvitations(int32_t account) {
    const Clan clan = GetOwnWithRole(account, ClanMemberRole::Invite);
    BXList<ClanInvitation> invitations;
    for (const ClanInvitation& invitation : clan.Invitations) invitations.Add(WithClanInfo(clan, invitation));
    return invitations;
}

void Clans::RemoveInvitation(int32_t account, int64_t id) {
    const auto matches = [&](const ClanInvitation& invitation) { return invitation.Id == id; };
    for (Clan& clan : All()) {
        if (!clan.Invitations.Exists(matches)) continue;
        // A copy, because the entry is gone from the list by the time the news needs its inviter.
        const ClanInvitation removed = *clan.Invitations.Find(matches);
        const bool isDeclined = removed.AccountId == account;
        // The invited player needs no right to decline. Anyone else must belong to the inviting
        // clan and be allowed to invite; their withdrawal is saved without news.
        if (!isDeclined) Require(clan, account, ClanMemberRole::Invite);
        clan.Invitations.RemoveAll(matches);
        Put(clan);
        // The target of this event is the player who has declined.
        if (isDeclined) RaiseNews(clan, removed.InviterId, account, ChatRecords::ClanInviteRequestDeclined());
        return;
    }
    throw Refusal(NotFound);
}

void Clans::AnswerRequest(int32_t account, int64_t id, bool isAccepted) {
    Clan clan = GetOwnWithRole(account, ClanMemberRole::HandleJoinRequest);
    // Leaving out answered requests means that the first answer stands: a second member who
    // answers gets a failure.
    ClanJoinRequest* request =
        clan.Requests.Find([&](auto& candidate) { return candidate.Id == id && !candidate.Accepted; });
    if (!request) ThrowFailure(Failure::InviteIsNotFound);
    // Copied because `request` points into the list, from which AddMember may remove entries.
    const int32_t applicant = request->AccountId;
    // This check and the next apply to acceptance alone, so a request can be declined even if the
    // clan is full or the applicant has joined another one.
    if (isAccepted && FindByMember(applicant)) ThrowFailure(Failure::PlayerIsAlreadyInClan);
    if (isAccepted) CheckCapacity(clan);
    // Must be set before AddMember, which removes the applicant's unanswered requests from this
    // copy. Otherwise the request would vanish, and GetAnswer couldn't report who accepted it.
    request->Accepted = isAccepted;
    request->ActorName = NameOf(account);
    if (isAccepted) {
        AddMember(clan, applicant);
        RaiseNews(clan, account, applicant, ChatRecords::ClanJoinRequestAccepted());
    } else {
        Update(clan, ClanUpdateKind::Members, applicant); // also notifies the applicant, who waits for the answer
        RaiseNews(clan, account, applicant, ChatRecords::ClanJoinRequestDeclined());
    }
}

ClanJoinRequestResponseDto Clans::GetAnswer(int32_t account, int64_t id) {
    Clan clan = GetOwn(account);
    const ClanJoinRequest* request = clan.Requests.Find([&](auto& candidate) { return candidate.Id == id; });
    if (!request) throw Refusal(Forbidden); // it belongs to another clan, or was removed
    if (!request->Accepted) throw Refusal(NotFound);
    // The applicant's name is looked up now, while the name of the member who answered is the one
    // stored at that time.
    return {*request->Accepted, id, NameOf(request->AccountId), request->AccountId, request->ActorName};
}

}
