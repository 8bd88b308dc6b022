/*
 * Applies the rules for creating and editing clans, moving gold through their banks and paying
 * them at a season's start. A request loads a copy of the player's clan with GetOwn, checks rights
 * and input, takes any payment, changes the copy and saves it with Update, which then tells the
 * listeners. Until that save the stored clan stays as it was, apart from what GetOwn itself saves
 * about an inactive leader. Payment follows the other checks, because no code here gives gold back
 * after a refusal. Members' names, trophies and login times come from the players' cards when a
 * clan is shown.
 */
#include "servers/accounts/Clans.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "game/data/metagame/ClanNames.h"
#include "servers/Refusal.h"

namespace GameServers {

using namespace ClanRecords;
namespace ChatRecords = ZR::MetagameService::Chats;

DESCRIBE(ClanInvitation, Base<ClanInviteOfPlayerDto>, AccountId)
DESCRIBE(ClanJoinRequest, Base<ClanJoinRequestDto>, Accepted, ActorName)
DESCRIBE(Clan, Info, Members, Invitations, Requests, Former, Bank, LeaderWarning)

DESCRIBE(ClanSeason, Number)

ClanMemberDto* Clan::Find(int32_t account) {
    // The result points into Members and is null for a player who isn't a member. Don't use it
    // after adding or removing members, which can move the entries.
    return Members.Find([&](auto& member) { return member.AccountId == account; });
}

Clans::Clans(base::Ref<Store> store, base::Ref<Players> players, ClanConfigurationData configuration,
             const std::vector<Clan>& initialClans)
    : Configuration(std::move(configuration)), m_store(std::move(store)), m_players(std::move(players)),
      m_clans(m_store, "clans"), m_seasons(m_store, "clan seasons") {
    // A clan that is already stored wins over the initial one, so its members and bank survive a
    // restart. Put raises no event, and no listener can be connected yet.
    for (const Clan& clan : initialClans)
        if (!m_clans.Find(clan.Info.Id)) Put(clan);
}

// ---- Public information

Clan Clans::Get(int32_t id) const {
    // The result is a copy. Changes to it are lost unless they are saved with Put or Update.
    std::optional<Clan> clan = m_clans.Find(id);
    if (!clan) throw Refusal(NotFound, base::EnumText(Failure::ClanIsNotFound));
    return *std::move(clan);
}

std::optional<Clan> Clans::FindByMember(int32_t account) const {
    // There is no index from players to clans, so this loads the clans and searches them in turn.
    // All returns copies, which is why the match can be moved out of the loop.
    for (Clan& clan : All())
        if (clan.Find(account)) return std::move(clan);
    return {};
}

/// SignPosition is the number of places that a member has risen since the last season.
BXList<DetailedClanMemberDto> Clans::DetailedMembers(const Clan& clan) const {
    BXList<DetailedClanMemberDto> members;
    std::map<int32_t, int32_t> lastTrophies; // by account
    for (const ClanMemberDto& member : clan.Members) {
        // A member without a card still gets an entry, filled from a default card, so the list has
        // as many entries as the clan has members.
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
        // Kept by account rather than by index, because the sort below moves the entries.
        lastTrophies[member.AccountId] = card.LastTrophies;
    }
    std::ranges::stable_sort(members, std::greater(), &DetailedClanMemberDto::Trophies);
    const auto hadMoreTrophies = [&](const auto& one, const auto& other) {
        return lastTrophies[one.AccountId] > lastTrophies[other.AccountId];
    };
    // Starting from the present order matters: the stable sort leaves members with equal trophies
    // last season in that order, so a tie alone doesn't make anyone seem to rise or fall.
    BXList<DetailedClanMemberDto> lastSeasonOrder = members; // in the order at the end of the last season
    std::ranges::stable_sort(lastSeasonOrder, hadMoreTrophies);
    for (int32_t index = 0; index < members.Count(); ++index) {
        const auto previous =
            std::ranges::find(lastSeasonOrder, members[index].AccountId, &DetailedClanMemberDto::AccountId);
        // Old index minus new index: a member who was at index 3 and is now at index 1 gets 2, and
        // one who fell from 0 to 2 gets -2.
        members[index].SignPosition = static_cast<int32_t>(previous - lastSeasonOrder.begin()) - index;
    }
    return members;
}

/// A clan's activity depends on how many of its members were online in the last week.
static ClanActivity ActivityOf(const BXList<DetailedClanMemberDto>& members, const BXList<ClanActivitySpec>& levels) {
    const base::DateTime weekAgo = base::Clock::Device().UtcNow() - std::chrono::days(7);
    // The comparison is strict, so a login exactly seven days ago no longer counts.
    const int64_t active =
        std::ranges::count_if(members, [&](const auto& member) { return member.LastLoginTimestamp > weekAgo; });
    // The first level that is reached wins, so the configuration has to list higher percentages
    // before lower ones. Multiplying instead of dividing avoids rounding: with 3 of 10 members
    // active, 300 >= 30 * 10 reaches a level of 30 percent, but not one of 31. A clan below every
    // level is Low.
    for (const ClanActivitySpec& level : levels)
        if (active * 100 >= int64_t(level.MembersPercent) * members.Count()) return level.Activity;
    return ClanActivity::Low;
}

DetailedClanDto Clans::Detailed(const Clan& clan) const {
    DetailedClanDto detailed;
    static_cast<ClanDto&>(detailed) = clan.Info;
    const BXList<DetailedClanMemberDto> members = DetailedMembers(clan);
    detailed.MembersCount = members.Count();
    // The totals are computed anew for each call, so they follow the members who are in the clan
    // now, including what newcomers earned elsewhere.
    for (const DetailedClanMemberDto& member : members) {
        detailed.Metascore += member.Metascore;
        detailed.Trophies += member.Trophies;
        detailed.LastTrophies += m_players->Find(member.AccountId).value_or(PlayerCard()).LastTrophies;
    }
    detailed.Activity = ActivityOf(members, Configuration.Activities);
    return detailed;
}

// An unknown account isn't an error here or in NameOf: both fall back on the values of a default
// card.
int32_t Clans::TrophiesOf(int32_t account) const { return m_players->Find(account).value_or(PlayerCard()).Trophies; }
std::string Clans::NameOf(int32_t account) const { return m_players->Find(account).value_or(PlayerCard()).Name; }

// ---- Rights

void Clans::ThrowFailure(Failure reason) { throw Refusal(Unprocessable, base::EnumText(reason)); }

Clan Clans::GetOwn(int32_t account) {
    std::optional<Clan> clan = FindByMember(account);
    if (!clan) throw Refusal(NotFound, base::EnumText(Failure::PlayerIsNotInClan));
    // This can save the clan and raise events before the caller's own work. It changes the same
    // copy that is returned, so the caller checks rights against the ranks after a replacement.
    ReplaceInactiveLeader(*clan);
    return *std::move(clan);
}

void Clans::Require(Clan& clan, int32_t account, ClanMemberRole role) const {
    const ClanMemberDto* member = clan.Find(account);
    // A player who isn't in the clan is refused in the same way as a member whose rank lacks the
    // role.
    if (!member || !Configuration.HasRole(member->Rank, role)) throw Refusal(Forbidden);
}

Clan Clans::GetOwnWithRole(int32_t account, ClanMemberRole role) {
    Clan clan = GetOwn(account);
    Require(clan, account, role);
    return clan;
}

void Clans::CheckInfo(const std::string& name, const std::string& welcome, const std::string& country,
                      int32_t minTrophies) const {
    // Errors are collected rather than thrown one by one, so the player sees everything that has
    // to be corrected in one answer.
    ValidationErrors errors;
    if (ClanNameInvalid(name) || base::Trim(name) != name) errors.Errors.Add("The name can't be used.");
    if (ContainsForbiddenSymbols(welcome)) errors.Errors.Add("The message contains a forbidden character.");
    // The size is counted in bytes, so text with characters outside ASCII reaches the limit with
    // fewer characters.
    if (welcome.size() > base::Limits::ClanText) errors.Errors.Add("The message is too long.");
    if (country.size() > base::Limits::Language) errors.Errors.Add("Unknown country.");
    if (minTrophies < 0 || minTrophies > Configuration.MinTrophiesMaxCount)
        errors.Errors.Add("The required number of trophies is out of range.");
    if (!errors.Errors.empty()) throw Refusal(BadRequest, base::ToJson(errors, base::CompactJson));
}

/// Names must be unique, so that no clan can pose as another.
void Clans::CheckNameIsFree(const std::string& name) const {
    // This compares with every stored clan, including the one being changed. Modify therefore
    // skips the check when its own name differs in case only.
    const auto hasName = [&](const Clan& clan) { return base::EqualsIgnoreCase(clan.Info.Name, name); };
    if (std::ranges::any_of(All(), hasName))
        throw Refusal(BadRequest, base::ToJson(ValidationErrors{.Errors = {"Another clan already has this name."}},
                                               base::CompactJson));
}

void Clans::Pay(int32_t account, int32_t resource, int32_t cost) const {
    if (ZR_Core::IsBotAccount(account)) return; // bots have no gold
    // The cost is passed as a positive number and negated here, since ChangeResource takes
    // resources away for a negative count.
    if (ChangeResource(account, static_cast<ResourceType>(resource), -cost)) return;
    throw Refusal(BadRequest,
                  base::ToJson(ValidationErrors{.Errors = {"There isn't enough gold."}}, base::CompactJson));
}

// ---- Creating and changing a clan

void Clans::Update(const Clan& clan, ClanUpdateKind kind, int32_t account) {
    // Saved before the event, so that a listener who loads the clan again finds the new state.
    Put(clan);
    EventUpdated.SafeInvoke(clan, kind, account);
}

Clan Clans::Create(int32_t account, const CreateClanRequest& request) {
    if (FindByMember(account)) ThrowFailure(Failure::PlayerIsAlreadyInClan);
    CheckInfo(request.Name, request.WelcomeMessage, request.CountryCode, request.MinTrophies);
    CheckNameIsFree(request.Name);
    // This is the last step that can refuse the request. Any check added later belongs above it,
    // or a refused player would lose the gold.
    Pay(account, Configuration.CreateClanResourceType, Configuration.CreateClanCost);
    constexpr int32_t FirstId = 1001; // clans that come with the game have lower IDs
    Clan clan;
    clan.Info = {.Id = int32_t(m_clans.NewId(FirstId)),
                 .Name = request.Name,
                 .EmblemGuid = request.EmblemGuid,
                 .InvitePolicy = request.InvitePolicy,
                 .CountryCode = request.CountryCode,
                 .MinTrophies = request.MinTrophies,
                 .WelcomeMessage = request.WelcomeMessage};
    // The clan isn't stored until AddMember saves it, so it never exists in the store without its
    // leader.
    AddMember(clan, account, ClanRankType::Leader);
    return clan;
}

void Clans::Modify(int32_t account, const ModifyClanRequest& request) {
    Clan clan = GetOwn(account);
    // A copy, not a reference: `next` changes the same record, and the old values are needed for
    // the comparisons and the news.
    const ClanDto old = clan.Info;
    ClanDto& next = clan.Info;
    next.Name = request.Name.value_or(old.Name);
    next.EmblemGuid = request.EmblemGuid.value_or(old.EmblemGuid);
    next.InvitePolicy = request.InvitePolicy.value_or(old.InvitePolicy);
    next.WelcomeMessage = request.WelcomeMessage.value_or(old.WelcomeMessage);
    next.CountryCode = request.CountryCode.value_or(old.CountryCode);
    next.MinTrophies = request.MinTrophies.value_or(old.MinTrophies);

    const bool isRenamed = next.Name != old.Name;
    const auto getOtherProperties = [](const ClanDto& info) {
        return std::tie(info.InvitePolicy, info.WelcomeMessage, info.CountryCode, info.MinTrophies);
    };
    // Rights depend on what differs, not on what was sent. A member who sends the present emblem
    // along with a new message needs no right to change emblems.
    if (isRenamed) Require(clan, account, ClanMemberRole::ChangeClanName);
    if (next.EmblemGuid != old.EmblemGuid) Require(clan, account, ClanMemberRole::ChangeClanEmblem);
    if (getOtherProperties(next) != getOtherProperties(old))
        Require(clan, account, ClanMemberRole::ChangeClanProperties);
    CheckInfo(next.Name, next.WelcomeMessage, next.CountryCode, next.MinTrophies);
    // Going from "Wolves" to "wolves" is a rename that needs the right and costs gold, but the
    // search would find the clan itself, so it is left out.
    if (!base::EqualsIgnoreCase(next.Name, old.Name)) CheckNameIsFree(next.Name);
    if (isRenamed) Pay(account, Configuration.RenameClanResourceType, Configuration.RenameClanCost);
    Update(clan, ClanUpdateKind::Clan, account);

    const auto getPublicInfo = [](const ClanDto& info) {
        return ClanModifyEventDto{info.Name,         info.WelcomeMessage, info.EmblemGuid,
                                  info.InvitePolicy, info.CountryCode,    info.MinTrophies};
    };
    auto news = base::Make<ChatRecords::ClanWasChanged>();
    news->MemberId = account;
    news->MemberName = NameOf(account);
    news->Old = getPublicInfo(old);
    news->New = getPublicInfo(next);
    EventNews.SafeInvoke(clan, std::move(news));
}

// ---- The bank

void Clans::RecordTransfer(Clan& clan, std::optional<int32_t> from, std::optional<int32_t> to, int32_t gold) {
    ClanBankTransferDto& transfer = clan.Bank.Transfers.Add({});
    transfer.FromId = from;
    // The name is stored as it is at this moment, so later renames don't alter the history. A
    // missing side stays empty: a deposit has no receiver, and a season's payment has neither
    // sender nor receiver.
    transfer.From = from ? NameOf(*from) : "";
    transfer.ToId = to;
    transfer.To = to ? NameOf(*to) : "";
    transfer.GoldAmount = gold;
    transfer.Type = ClanBankTransferDto::GetTransferType(from, to);
    transfer.Timestamp = base::Clock::Device().UtcNow();
    // TrimList removes one entry at most, so it has to follow each addition. It comes last because
    // `transfer` refers to an entry of the list that it shortens. The caller saves the clan.
    TrimList(clan.Bank.Transfers);
}

void Clans::Deposit(int32_t account, int32_t gold) {
    Clan clan = GetOwn(account);
    // Subtracting from the maximum tests for overflow without causing it: with a balance of
    // 2147483600, a deposit of 47 fits and one of 48 is refused.
    if (gold <= 0 || gold > std::numeric_limits<int32_t>::max() - clan.Bank.Balance) throw Refusal(BadRequest);
    Pay(account, int32_t(ResourceType::Premium), gold);
    clan.Bank.Balance += gold;
    RecordTransfer(clan, account, {}, gold);
    Update(clan, ClanUpdateKind::Bank, account);
}

void Clans::Distribute(int32_t account, const ClanBankTransactionDto& gifts) {
    Clan clan = GetOwnWithRole(account, ClanMemberRole::HandleBank);
    int64_t sum = 0;
    for (const auto& [member, gold] : gifts.Transfers) {
        // Recipients are checked in a loop of their own, so that one unknown member stops the
        // request before anyone has been paid.
        if (!clan.Find(member)) ThrowFailure(Failure::PlayerIsNotInClan);
        sum += gold;
    }
    // The sum is compared as a whole: with 100 in the bank, gifts of 60 and 50 are refused
    // together, though each alone would fit.
    if (sum > clan.Bank.Balance) throw Refusal(BadRequest);
    for (const auto& [member, gold] : gifts.Transfers) {
        // An empty gift would otherwise leave an entry in the history and could push out an older
        // one.
        if (gold == 0) continue;
        ChangeResource(member, ResourceType::Premium, int32_t(gold));
        RecordTransfer(clan, account, member, int32_t(gold));
    }
    clan.Bank.Balance -= int32_t(sum);
    Update(clan, ClanUpdateKind::Bank, account);
}

void Clans::BeginSeason(int32_t season) {
    bool isNew = true, isFirst = true;
    // With seasons 5 and 7 stored, season 6 is new but not the first, so it is paid. With only 7
    // stored, season 6 counts as the first and is recorded without payment.
    for (const ClanSeason& stored : m_seasons.All()) {
        if (stored.Number == season) isNew = false;
        if (stored.Number < season) isFirst = false;
    }
    if (!isNew) return;
    // Recorded before the gold is paid, so that calling this again after an interruption can't pay
    // a clan twice.
    m_seasons.Put(m_seasons.NewId(2), {season}); // earlier versions stored a single season, with ID 1
    if (isFirst) return;                         // the servers are new, or their clock was wrong
    for (Clan& clan : All()) {
        const int32_t trophies = Detailed(clan).LastTrophies; // players may have fewer in the new season
        const ClanDivision* const division = Configuration.Divisions.Find([=](const ClanDivision& candidate) {
            // Both bounds belong to the division. A clan whose total lies in no division gets
            // nothing.
            return candidate.MinTrophies <= trophies && trophies <= candidate.MaxTrophies;
        });
        // A payment that would overflow the balance is left out as a whole, not cut down to what
        // fits.
        if (!division || division->BaseValue > std::numeric_limits<int32_t>::max() - clan.Bank.Balance) continue;
        clan.Bank.Balance += division->BaseValue;
        RecordTransfer(clan, {}, {}, division->BaseValue);
        Update(clan, ClanUpdateKind::Bank, /*account*/ 0);
    }
}

}
