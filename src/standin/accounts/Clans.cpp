#include "standin/accounts/Clans.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "game/data/metagame/ClanNames.h"
#include "standin/Refusal.h"

namespace StandIn {

using namespace ClanRecords;
namespace ChatRecords = ZR::MetagameService::Chats;

DESCRIBE(ClanInvitation, Base<ClanInviteOfPlayerDto>, AccountId)
DESCRIBE(ClanJoinRequest, Base<ClanJoinRequestDto>, Accepted, ActorName)
DESCRIBE(Clan, Info, Members, Invitations, Requests, Bank, IsLeaderWarned)

DESCRIBE(ClanSeason, Number)

static constexpr size_t HistorySize = 100; // of transfers, requests and invitations

static base::DateTime UtcNow() { return base::Clock::Device().UtcNow(); }
[[noreturn]] static void Refuse(Failure reason) { throw Refusal(Unprocessable, base::EnumText(reason)); }

template <class T> static void Shorten(BXList<T>& list) {
    if (list.size() > HistorySize) list.RemoveAt(0);
}

ClanMemberDto* Clan::Find(int32_t account) {
    return Members.Find([&](auto& member) { return member.AccountId == account; });
}

Clans::Clans(base::Ref<Store> store, base::Ref<Players> players, ClanConfigurationData configuration,
             const std::vector<Clan>& founded)
    : Configuration(std::move(configuration)), m_store(std::move(store)), m_players(std::move(players)),
      m_clans(m_store, "clans"), m_seasons(m_store, "clan seasons") {
    for (const Clan& clan : founded)
        if (!m_clans.Find(clan.Info.Id)) Put(clan);
}

// ---- What everybody may know

Clan Clans::Get(int32_t id) const {
    std::optional<Clan> clan = m_clans.Find(id);
    if (!clan) throw Refusal(NotFound, base::EnumText(Failure::ClanIsNotFound));
    return *std::move(clan);
}

std::optional<Clan> Clans::FindOf(int32_t account) const {
    for (Clan& clan : All())
        if (clan.Find(account)) return std::move(clan);
    return {};
}

BXList<DetailedClanMemberDto> Clans::DetailedMembers(const Clan& clan) const {
    BXList<DetailedClanMemberDto> members;
    for (const ClanMemberDto& member : clan.Members) {
        const PlayerCard card = m_players->Find(member.AccountId).value_or(PlayerCard());
        DetailedClanMemberDto& detailed = members.Add({});
        static_cast<ClanMemberDto&>(detailed) = member;
        detailed.Metascore = card.Metascore;
        detailed.Trophies = card.Trophies;
        detailed.CharactersCount = card.CharactersCount;
        detailed.LastLoginTimestamp = card.LastOnline;
        detailed.BattlePoints = card.BattlePoints;
        detailed.Name = card.Name;
        detailed.AvatarType = card.AvatarType;
        detailed.AvatarUrl = card.AvatarUrl;
        detailed.CurrentRingType = card.CurrentRingType;
        detailed.IsBattlePassPremium = card.IsBattlePassPremium;
        detailed.IsOnline = card.IsOnline;
    }
    std::ranges::stable_sort(members, std::greater(), &DetailedClanMemberDto::Trophies);
    return members;
}

/// How active a clan is follows from how many of its members were there in the last week.
static ClanActivity ActivityOf(const BXList<DetailedClanMemberDto>& members, const BXList<ClanActivitySpec>& levels) {
    const base::DateTime lastWeek = UtcNow() - std::chrono::days(7);
    const int64_t active =
        std::ranges::count_if(members, [&](const auto& member) { return member.LastLoginTimestamp > lastWeek; });
    for (const ClanActivitySpec& level : levels)
        if (active * 100 >= int64_t(level.MembersPercent) * members.Count()) return level.Activity;
    return ClanActivity::Low;
}

DetailedClanDto Clans::Detailed(const Clan& clan) const {
    DetailedClanDto detailed;
    static_cast<ClanDto&>(detailed) = clan.Info;
    const BXList<DetailedClanMemberDto> members = DetailedMembers(clan);
    detailed.MembersCount = members.Count();
    for (const DetailedClanMemberDto& member : members) {
        detailed.Metascore += member.Metascore;
        detailed.Trophies += member.Trophies;
        detailed.LastTrophies += m_players->Find(member.AccountId).value_or(PlayerCard()).LastTrophies;
    }
    detailed.Activity = ActivityOf(members, Configuration.Activities);
    return detailed;
}

static ClanInvitation Shown(const Clan& clan, const ClanInvitation& invitation) {
    ClanInvitation shown = invitation;
    shown.Clan = clan.Info;
    return shown;
}

BXList<ClanInvitation> Clans::InvitationsTo(int32_t account) const {
    BXList<ClanInvitation> invitations;
    for (const Clan& clan : All())
        for (const ClanInvitation& invitation : clan.Invitations)
            if (invitation.AccountId == account) invitations.Add(Shown(clan, invitation));
    return invitations;
}

int32_t Clans::TrophiesOf(int32_t account) const { return m_players->Find(account).value_or(PlayerCard()).Trophies; }
std::string Clans::NameOf(int32_t account) const { return m_players->Find(account).value_or(PlayerCard()).Name; }

// ---- Rights

Clan Clans::GetOwn(int32_t account) {
    std::optional<Clan> clan = FindOf(account);
    if (!clan) throw Refusal(NotFound, base::EnumText(Failure::PlayerIsNotInClan));
    ReplaceLostLeader(*clan);
    return *std::move(clan);
}

void Clans::Require(Clan& clan, int32_t account, ClanMemberRole role) const {
    const ClanMemberDto* member = clan.Find(account);
    if (!member || !Configuration.HasRole(member->Rank, role)) throw Refusal(Forbidden);
}

Clan Clans::GetOwnFor(int32_t account, ClanMemberRole role) {
    Clan clan = GetOwn(account);
    Require(clan, account, role);
    return clan;
}

void Clans::CheckTexts(const std::string& name, const std::string& welcome, const std::string& country,
                       int32_t minTrophies) const {
    ValidationErrors errors;
    if (ClanNameInvalid(name) || base::Trim(name) != name) errors.Errors.Add("The name can't be used.");
    if (ContainsForbiddenSymbols(welcome)) errors.Errors.Add("The message holds a forbidden symbol.");
    if (welcome.size() > base::Limits::ClanText) errors.Errors.Add("The message is too long.");
    if (country.size() > base::Limits::Language) errors.Errors.Add("There is no such country.");
    if (minTrophies < 0 || minTrophies > Configuration.MinTrophiesMaxCount)
        errors.Errors.Add("Nobody could have so many trophies.");
    if (!errors.Errors.empty()) throw Refusal(BadRequest, base::ToJson(errors, base::CompactJson));
}

/// Nobody can pass for another clan.
void Clans::CheckIsFree(const std::string& name) const {
    const auto has = [&](const Clan& clan) { return base::EqualsIgnoreCase(clan.Info.Name, name); };
    if (std::ranges::any_of(All(), has))
        throw Refusal(BadRequest,
                      base::ToJson(ValidationErrors{.Errors = {"Another clan has the name."}}, base::CompactJson));
}

void Clans::Pay(int32_t account, int32_t resource, int32_t cost) const {
    if (ChangeResource(account, static_cast<ResourceType>(resource), -cost)) return;
    throw Refusal(BadRequest,
                  base::ToJson(ValidationErrors{.Errors = {"There isn't enough gold."}}, base::CompactJson));
}

void Clans::CheckRoom(const Clan& clan) const {
    if (clan.Members.Count() >= Configuration.MembersMaxCount) Refuse(Failure::ClanIsFull);
}

// ---- What others see and hear of it

void Clans::Update(const Clan& clan, ClanUpdateKind kind, int32_t account) {
    Put(clan);
    EventUpdated.SafeInvoke(clan, kind, account);
}

/// Somebody did something to somebody.
template <class E> void Clans::TellOf(const Clan& clan, int32_t actor, int32_t target, E event) {
    event.ActorId = actor;
    event.ActorName = NameOf(actor);
    event.TargetId = target;
    event.TargetName = NameOf(target);
    EventNews.SafeInvoke(clan, base::Make<E>(std::move(event)));
}

template <class E> static base::Ref<E> NewsOfMember(int32_t account, std::string name) {
    auto news = base::Make<E>();
    news->MemberId = account;
    news->MemberName = std::move(name);
    return news;
}

// ---- Members

void Clans::AddMember(Clan& clan, int32_t account, ClanRankType rank) {
    for (Clan& other : All()) { // he has chosen
        const auto isHis = [&](const auto& entry) { return entry.AccountId == account; };
        const auto isOpen = [&](const ClanJoinRequest& request) { return isHis(request) && !request.Accepted; };
        Clan& kept = other.Info.Id == clan.Info.Id ? clan : other;
        if (kept.Invitations.RemoveAll(isHis) + kept.Requests.RemoveAll(isOpen) > 0) Put(kept);
    }
    clan.Members.Add({account, clan.Info.Id, rank});
    Update(clan, ClanUpdateKind::Members, account);
    EventMemberChanged.SafeInvoke(clan, account);
    EventNews.SafeInvoke(clan, NewsOfMember<ChatRecords::ClanMemberJoined>(account, NameOf(account)));
}

void Clans::RemoveMember(Clan& clan, int32_t account) {
    clan.Members.RemoveAll([&](const auto& member) { return member.AccountId == account; });
    if (clan.Members.empty())
        m_clans.Remove(clan.Info.Id);
    else
        Update(clan, ClanUpdateKind::Members, account);
    EventMemberChanged.SafeInvoke(clan, account);
}

void Clans::SetLeader(Clan& clan, int32_t account) {
    for (ClanMemberDto& member : clan.Members)
        if (member.Rank == ClanRankType::Leader) member.Rank = ClanRankType::CoLeader;
    clan.Find(account)->Rank = ClanRankType::Leader;
    clan.IsLeaderWarned = false;
}

/// A leader who stays away is named in the chat, and in the end the next in rank leads the clan.
void Clans::ReplaceLostLeader(Clan& clan) {
    const ClanMemberDto* member = clan.Members.Find([](auto& member) { return member.Rank == ClanRankType::Leader; });
    const std::optional<PlayerCard> leader = member ? m_players->Find(member->AccountId) : std::nullopt;
    if (!leader || leader->IsOnline || clan.Members.Count() < 2) return;
    const double days = (UtcNow() - leader->LastOnline).TotalDays();
    if (days >= Configuration.DaysLeaderOfflineTransfer)
        PassOnLeadership(clan, *leader);
    else if (days >= Configuration.DaysLeaderOfflineWarning && !clan.IsLeaderWarned)
        WarnLeader(clan, *leader);
}

void Clans::WarnLeader(Clan& clan, const PlayerCard& leader) {
    clan.IsLeaderWarned = true;
    Put(clan);
    auto news = base::Make<ChatRecords::ClanLeaderWasNotActive>();
    news->LeaderId = leader.AccountId;
    news->LeaderName = leader.Name;
    news->DaysLeaderOfflineWarning = Configuration.DaysLeaderOfflineWarning;
    news->DaysLeaderOfflineTransfer = Configuration.DaysLeaderOfflineTransfer;
    EventNews.SafeInvoke(clan, std::move(news));
}

void Clans::PassOnLeadership(Clan& clan, const PlayerCard& former) {
    const auto rankOf = [&](const ClanMemberDto& member) {
        return member.AccountId == former.AccountId ? -1 : static_cast<int32_t>(member.Rank);
    };
    const int32_t next = std::ranges::max_element(clan.Members, {}, rankOf)->AccountId;
    SetLeader(clan, next);
    Update(clan, ClanUpdateKind::Members, next);
    auto news = base::Make<ChatRecords::ClanLeaderWasChangedAfterInactivity>();
    news->FromId = former.AccountId;
    news->FromName = former.Name;
    news->ToId = next;
    news->ToName = NameOf(next);
    news->DaysLeaderOfflineTransfer = Configuration.DaysLeaderOfflineTransfer;
    EventNews.SafeInvoke(clan, std::move(news));
}

Clan Clans::Create(int32_t account, const CreateClanRequest& request) {
    if (FindOf(account)) Refuse(Failure::PlayerIsAlreadyInClan);
    CheckTexts(request.Name, request.WelcomeMessage, request.CountryCode, request.MinTrophies);
    CheckIsFree(request.Name);
    Pay(account, Configuration.CreateClanResourceType, Configuration.CreateClanCost);
    constexpr int32_t FirstId = 1001; // the content's have those below
    Clan clan;
    clan.Info = {.Id = int32_t(m_clans.NewId(FirstId)),
                 .Name = request.Name,
                 .EmblemGuid = request.EmblemGuid,
                 .InvitePolicy = request.InvitePolicy,
                 .CountryCode = request.CountryCode,
                 .MinTrophies = request.MinTrophies,
                 .WelcomeMessage = request.WelcomeMessage};
    AddMember(clan, account, ClanRankType::Leader);
    return clan;
}

bool Clans::Join(int32_t account, const JoinToClanRequest& request) {
    if (FindOf(account)) Refuse(Failure::PlayerIsAlreadyInClan);
    std::optional<Clan> clan = m_clans.Find(request.ClanId);
    if (!clan) Refuse(Failure::ClanIsNotFound);
    CheckRoom(*clan);
    if (request.InviteId) {
        const auto isMeant = [&](auto& known) { return known.Id == *request.InviteId && known.AccountId == account; };
        if (!clan->Invitations.Exists(isMeant)) Refuse(Failure::InviteIsNotFound);
    } else {
        if (clan->Info.InvitePolicy == ClanInvitePolicyDto::Closed) Refuse(Failure::ClanIsClosed);
        if (TrophiesOf(account) < clan->Info.MinTrophies) Refuse(Failure::NotEnoughTrophies);
    }
    const bool isMember = request.InviteId || clan->Info.InvitePolicy == ClanInvitePolicyDto::Open;
    if (isMember)
        AddMember(*clan, account);
    else
        AskToJoin(*clan, account, base::Limits::Shortened(request.Message.value_or(""), base::Limits::ClanText));
    return isMember;
}

void Clans::AskToJoin(Clan& clan, int32_t account, const std::string& message) {
    constexpr auto Patience = std::chrono::days(1); // between two requests to one clan
    for (const ClanJoinRequest& earlier : clan.Requests)
        if (earlier.AccountId == account && (!earlier.Accepted || earlier.Timestamp + Patience > UtcNow()))
            Refuse(earlier.Accepted ? Failure::NeedWait : Failure::JoinRequestUnanswered);
    ClanJoinRequest& request = clan.Requests.Add({});
    request.Id = m_store->NewId("join requests", 1);
    request.AccountId = account;
    request.Timestamp = UtcNow();
    auto news = base::Make<ChatRecords::ClanJoinRequest>();
    news->PlayerId = account;
    news->PlayerName = NameOf(account);
    news->JoinRequestId = request.Id;
    news->Message = message;
    Shorten(clan.Requests);
    Put(clan);
    EventNews.SafeInvoke(clan, std::move(news));
}

void Clans::Leave(int32_t account) {
    Clan clan = GetOwn(account);
    if (clan.Find(account)->Rank == ClanRankType::Leader && clan.Members.size() > 1) Refuse(Failure::ClanIsNotEmpty);
    RemoveMember(clan, account);
    EventNews.SafeInvoke(clan, NewsOfMember<ChatRecords::ClanMemberLeft>(account, NameOf(account)));
}

void Clans::ChangeRank(int32_t account, int32_t member, ClanRankType rank) {
    Clan clan = GetOwnFor(account, ClanMemberRole::ChangeMemberRank);
    ClanMemberDto* changed = clan.Find(member);
    if (!changed) throw Refusal(NotFound);
    const ClanRankType own = clan.Find(account)->Rank;
    if (changed->Rank >= own) throw Refusal(Forbidden);
    if (rank < ClanRankType::Member || rank >= own) Refuse(Failure::RankIsOutOfRange);
    const ClanRankType old = std::exchange(changed->Rank, rank);
    Update(clan, ClanUpdateKind::Members, account);
    ChatRecords::ClanMemberRankWasChanged news;
    news.OldRank = old;
    news.NewRank = rank;
    TellOf(clan, account, member, std::move(news));
}

void Clans::Expel(int32_t account, int32_t member) {
    Clan clan = GetOwnFor(account, ClanMemberRole::ExpelMember);
    const ClanMemberDto* expelled = clan.Find(member);
    if (!expelled) throw Refusal(NotFound);
    if (expelled->Rank != ClanRankType::Member || member == account) throw Refusal(Forbidden);
    RemoveMember(clan, member);
    TellOf(clan, account, member, ChatRecords::ClanMemberWasExpelled());
}

void Clans::ChangeLeader(int32_t account, int32_t member) {
    Clan clan = GetOwn(account);
    const ClanMemberDto* next = clan.Find(member);
    if (!next) throw Refusal(NotFound);
    if (clan.Find(account)->Rank != ClanRankType::Leader || next->Rank != ClanRankType::CoLeader)
        throw Refusal(Forbidden);
    SetLeader(clan, member);
    Update(clan, ClanUpdateKind::Members, account);
    auto news = base::Make<ChatRecords::ClanLeaderWasChanged>();
    news->ToId = member;
    news->ToName = NameOf(member);
    EventNews.SafeInvoke(clan, std::move(news));
}

// ---- What the clan says of itself

void Clans::Modify(int32_t account, const ModifyClanRequest& request) {
    Clan clan = GetOwn(account);
    const ClanDto old = clan.Info;
    ClanDto& next = clan.Info;
    next.Name = request.Name.value_or(old.Name);
    next.EmblemGuid = request.EmblemGuid.value_or(old.EmblemGuid);
    next.InvitePolicy = request.InvitePolicy.value_or(old.InvitePolicy);
    next.WelcomeMessage = request.WelcomeMessage.value_or(old.WelcomeMessage);
    next.CountryCode = request.CountryCode.value_or(old.CountryCode);
    next.MinTrophies = request.MinTrophies.value_or(old.MinTrophies);

    const bool isRenamed = next.Name != old.Name;
    const auto others = [](const ClanDto& clan) {
        return std::tie(clan.InvitePolicy, clan.WelcomeMessage, clan.CountryCode, clan.MinTrophies);
    };
    if (isRenamed) Require(clan, account, ClanMemberRole::ChangeClanName);
    if (next.EmblemGuid != old.EmblemGuid) Require(clan, account, ClanMemberRole::ChangeClanEmblem);
    if (others(next) != others(old)) Require(clan, account, ClanMemberRole::ChangeClanProperties);
    CheckTexts(next.Name, next.WelcomeMessage, next.CountryCode, next.MinTrophies);
    if (!base::EqualsIgnoreCase(next.Name, old.Name)) CheckIsFree(next.Name);
    if (isRenamed) Pay(account, Configuration.RenameClanResourceType, Configuration.RenameClanCost);
    Update(clan, ClanUpdateKind::Clan, account);

    const auto shown = [](const ClanDto& clan) {
        return ClanModifyEventDto{clan.Name,         clan.WelcomeMessage, clan.EmblemGuid,
                                  clan.InvitePolicy, clan.CountryCode,    clan.MinTrophies};
    };
    auto news = NewsOfMember<ChatRecords::ClanWasChanged>(account, NameOf(account));
    news->Old = shown(old);
    news->New = shown(next);
    EventNews.SafeInvoke(clan, std::move(news));
}

// ---- Invitations and requests

void Clans::Invite(int32_t account, int32_t invited) {
    Clan clan = GetOwnFor(account, ClanMemberRole::Invite);
    if (!m_players->Find(invited)) Refuse(Failure::PlayerIsNotFound);
    if (FindOf(invited)) Refuse(Failure::PlayerIsAlreadyInClan);
    CheckRoom(clan);
    if (clan.Invitations.Find([&](auto& known) { return known.AccountId == invited; }))
        Refuse(Failure::InviteAlreadyExists);
    ClanInvitation& invitation = clan.Invitations.Add({});
    invitation.Id = m_store->NewId("invitations", 1);
    invitation.Timestamp = UtcNow();
    invitation.InviterId = account;
    invitation.InviterName = NameOf(account);
    invitation.AccountId = invited;
    Shorten(clan.Invitations);
    Put(clan);
    TellOf(clan, account, invited, ChatRecords::ClanInvite());
}

BXList<ClanInvitation> Clans::OwnInvitations(int32_t account) {
    const Clan clan = GetOwnFor(account, ClanMemberRole::Invite);
    BXList<ClanInvitation> invitations;
    for (const ClanInvitation& invitation : clan.Invitations) invitations.Add(Shown(clan, invitation));
    return invitations;
}

void Clans::RemoveInvitation(int32_t account, int64_t id) {
    const auto isMeant = [&](const ClanInvitation& invitation) { return invitation.Id == id; };
    for (Clan& clan : All()) {
        if (!clan.Invitations.Exists(isMeant)) continue;
        const ClanInvitation removed = *clan.Invitations.Find(isMeant);
        const bool isDeclined = removed.AccountId == account;
        if (!isDeclined) Require(clan, account, ClanMemberRole::Invite);
        clan.Invitations.RemoveAll(isMeant);
        Put(clan);
        if (isDeclined) TellOf(clan, removed.InviterId, account, ChatRecords::ClanInviteRequestDeclined());
        return;
    }
    throw Refusal(NotFound);
}

void Clans::AnswerRequest(int32_t account, int64_t id, bool isAccepted) {
    Clan clan = GetOwnFor(account, ClanMemberRole::HandleJoinRequest);
    ClanJoinRequest* request = clan.Requests.Find([&](auto& known) { return known.Id == id && !known.Accepted; });
    if (!request) Refuse(Failure::InviteIsNotFound);
    const int32_t asking = request->AccountId;
    if (isAccepted && FindOf(asking)) Refuse(Failure::PlayerIsAlreadyInClan);
    if (isAccepted) CheckRoom(clan);
    request->Accepted = isAccepted;
    request->ActorName = NameOf(account);
    if (isAccepted) {
        AddMember(clan, asking);
        TellOf(clan, account, asking, ChatRecords::ClanJoinRequestAccepted());
    } else {
        Put(clan);
        TellOf(clan, account, asking, ChatRecords::ClanJoinRequestDeclined());
    }
}

ClanJoinRequestResponseDto Clans::GetAnswer(int32_t account, int64_t id) {
    Clan clan = GetOwn(account);
    const ClanJoinRequest* request = clan.Requests.Find([&](auto& known) { return known.Id == id; });
    if (!request) throw Refusal(Forbidden); // it belongs to another clan, or is too old
    if (!request->Accepted) throw Refusal(NotFound);
    return {*request->Accepted, id, NameOf(request->AccountId), request->AccountId, request->ActorName};
}

// ---- The bank

void Clans::Transfer(Clan& clan, std::optional<int32_t> from, std::optional<int32_t> to, int32_t gold) {
    ClanBankTransferDto& transfer = clan.Bank.Transfers.Add({});
    transfer.FromId = from;
    transfer.From = from ? NameOf(*from) : "";
    transfer.ToId = to;
    transfer.To = to ? NameOf(*to) : "";
    transfer.GoldAmount = gold;
    transfer.Type = ClanBankTransferDto::GetTransferType(from, to);
    transfer.Timestamp = UtcNow();
    Shorten(clan.Bank.Transfers);
}

void Clans::Deposit(int32_t account, int32_t gold) {
    Clan clan = GetOwn(account);
    if (gold <= 0 || gold > std::numeric_limits<int32_t>::max() - clan.Bank.Balance) throw Refusal(BadRequest);
    Pay(account, int32_t(ResourceType::Premium), gold);
    clan.Bank.Balance += gold;
    Transfer(clan, account, {}, gold);
    Update(clan, ClanUpdateKind::Bank, account);
}

void Clans::Distribute(int32_t account, const ClanBankTransactionDto& gifts) {
    Clan clan = GetOwnFor(account, ClanMemberRole::HandleBank);
    int64_t sum = 0;
    for (const auto& [member, gold] : gifts.Transfers) {
        if (!clan.Find(member)) throw Refusal(Unprocessable, base::EnumText(Failure::PlayerIsNotInClan));
        sum += gold;
    }
    if (sum > clan.Bank.Balance) throw Refusal(BadRequest);
    for (const auto& [member, gold] : gifts.Transfers) {
        if (gold == 0) continue;
        ChangeResource(member, ResourceType::Premium, int32_t(gold));
        Transfer(clan, account, member, int32_t(gold));
    }
    clan.Bank.Balance -= int32_t(sum);
    Update(clan, ClanUpdateKind::Bank, account);
}

void Clans::BeginSeason(int32_t season) {
    const int32_t last = m_seasons.Find(1).value_or(ClanSeason()).Number;
    if (last == season) return;
    m_seasons.Put(1, {season});
    if (last == 0) return; // the servers are new
    for (Clan& clan : All()) {
        const int32_t trophies = Detailed(clan).Trophies;
        const ClanDivision* const division = Configuration.Divisions.Find(
            [=](const ClanDivision& known) { return known.MinTrophies <= trophies && trophies <= known.MaxTrophies; });
        if (!division || division->BaseValue > std::numeric_limits<int32_t>::max() - clan.Bank.Balance) continue;
        clan.Bank.Balance += division->BaseValue;
        Transfer(clan, {}, {}, division->BaseValue);
        Update(clan, ClanUpdateKind::Bank, 0);
    }
}

}
