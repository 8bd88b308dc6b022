#include "standin/village/Realm.h"

#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "logging/AotLog.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/contests/ChallengeController.h"
#include "village/contests/ChallengeSeasons.h"
#include "village/session/GameTime.h"

namespace StandIn {

using namespace ZR_MultiplayerCore;
using namespace BX::Challenges::Core;
using base::Make;
using base::Ref;

Realm::Realm(Ref<StandIn::Accounts> accounts, Ref<StandIn::Friends> friends, Ref<StandIn::Clans> clans,
             Ref<StandIn::Players> players, Ref<StandIn::Villages> villages)
    : Accounts(std::move(accounts)), Friends(std::move(friends)), Clans(std::move(clans)), Players(std::move(players)),
      Ratings(Make<StandIn::Ratings>(Players, Clans)), Villages(std::move(villages)),
      Contests(Make<StandIn::Contests>(Accounts->Store, Players)), Chats(Make<StandIn::Chats>(Accounts->Store)),
      m_notes(Accounts->Store, "host notes"), m_clock([realm = base::Weak(this)] {
          if (const auto known = realm.Lock())
              known->Accounts->Store->Thread->Post([realm] {
                  const auto here = realm.Lock();
                  if (!here) return;
                  here->m_clock.Start(std::chrono::seconds(1)); // also when the turn comes to nothing
                  Store::Turn turn(*here->Accounts->Store);
                  here->Tick();
                  turn.Keep();
              });
      }) {
    // What a village was in a turn that came to nothing, it never was.
    m_subscriptions.Add(Accounts->Store->EventUndone, [this] { m_open.clear(); });
    m_subscriptions.Add(Contests->EventChanged, Method<&Realm::OnContestChanged>(this));
    m_subscriptions.Add(Clans->EventUpdated, Method<&Realm::OnClanUpdated>(this));
    m_subscriptions.Add(Clans->EventMemberChanged, [this](const Clan& clan, int32_t account) {
        TellReaders(StandIn::Chats::FirstOfClans + clan.Info.Id, account);
    });
    m_subscriptions.Add(Clans->EventNews, Method<&Realm::OnClanNews>(this));
    m_subscriptions.Add(Chats->EventWritten, [this](const ChatRecords::ChatMessageDto& message) {
        for (const int32_t reader : ReadersOf(message.ChannelId)) TellMessage(reader, message);
    });
    Clans->ChangeResource = [realm = base::Weak(this)](int32_t account, ResourceType type, int32_t count) {
        const auto here = realm.Lock();
        return !here || !HasRules() || here->ChangeResource(account, type, count);
    };
}
Realm::~Realm() = default;

bool Realm::HasRules() {
    return !ZR_Core::Managers::BalanceManager::Instance().PlayerLevels.empty() &&
           BX::Core::SingletonManual<ITimeController>::Instance();
}

// ---- Villages

Ref<HostVillage> Realm::Open(int32_t account) {
    if (const auto known = m_open.find(account); known != m_open.end()) return known->second;
    return Begin(account, Villages->Load(account), m_notes.Find(account).value_or(HostNotes()));
}

Ref<HostVillage> Realm::Begin(int32_t account, VillageSessionDesc desc, HostNotes notes) {
    desc.ChallengesInitDesc = Contests->Of(account);
    desc.ChallengesInitDesc.ChallengesToTakeReward.Clear(); // he takes them when he comes
    const auto newId = [this] { return static_cast<int32_t>(Villages->NewId()); };
    const auto place = [this, account](ChallengeSeasonType season, int32_t year) {
        return Contests->PlaceIn(season, year, account);
    };
    const auto village = Make<HostVillage>(desc, std::move(notes), newId, place);
    village->Season->PlaceAtEnd = [this, account] {
        for (const auto& best : Ratings->BestPlayers(account, true, true))
            if (best.BaseInfo.AccountId == account) return best.CurrentPosition;
        return 0;
    };
    if (IsHere(account)) village->Client = [this, account](auto message) { Send(account, std::move(message)); };
    m_open[account] = village;
    return village;
}

Ref<HostVillage> Realm::Today(int32_t account) {
    const Ref<HostVillage> village = Open(account);
    const DayEnds before = village->Ends();
    village->Tick();
    if (IsHere(account) && village->Ends() != before) // the disk still has it as it was
        m_lastDays[account] = {GameTime(), before, village->Ends(), Villages->Load(account)};
    return village;
}

namespace {
/// While it lives, the game's time is that of a client whose clock is ahead of ours.
class HastyTime final : public ITimeController {
public:
    HastyTime() { GameClock::SetInstance(this); }
    ~HastyTime() override { GameClock::SetInstance(m_ours.Get()); }
    base::DateTime UtcNow() const override { return m_ours->UtcNow() + LongestLead; }

private:
    static constexpr std::chrono::seconds LongestLead{5};
    using GameClock = BX::Core::SingletonManual<ITimeController>;
    const base::Ptr<ITimeController> m_ours = GameClock::Instance();
};
}

void Realm::InHisTime(int32_t account, const std::function<void(HostVillage&)>& deed) {
    Ref<HostVillage> village = Today(account);
    LastDay day = m_lastDays[account];
    const bool hasJustEnded = GameTime() < day.End + LongestWay;
    const auto swap = [&] {
        if (!hasJustEnded) return;
        VillageSessionDesc desc = village->Packed();
        day.SwapWith(desc);
        village = Begin(account, std::move(desc), village->Notes);
        village->TellChests(); // or his client wouldn't understand the answers
        village->TellStoreCards();
    };
    swap();
    {
        const HastyTime time;
        village->VillageController->VillageBuildingsController->Tick();
        deed(*village);
    }
    swap();
    Save(account, *village);
    m_lastDays[account] = std::move(day);
}

void Realm::Save(int32_t account, HostVillage& village) {
    village.TellCounts();
    if (Accounts->Find(account).value_or(Account()).Info.IsCleared) return; // he is only leaving yet
    Villages->Save(account, village.Packed());
    m_notes.Put(account, village.Notes);
}

/// Who comes on another day than the last one gets another reward.
static void CountDay(DailyRewardsDesc& daily, base::DateTime now) {
    if (daily.LastDate.Date() == now.Date()) return;
    daily.LastDate = now;
    if (daily.DaysPassed != daily.RewardsTaken) return;
    const int32_t days = ZR_Core::Managers::BalanceManager::Instance().DailyRewards->Rewards.Count();
    if (daily.RewardsTaken >= days) daily.RewardsTaken = 0;
    daily.DaysPassed = daily.RewardsTaken + 1;
}

/// He was away for long.
static bool IsBlessingDue(const HostVillage& village) {
    const int32_t days = ZR_Core::Managers::BalanceManager::Instance().GeneralSettings->FreeBlessingStartDay;
    return (GameTime() - village.PrevLastLogin).Days() >= days;
}

void Realm::Enter(int32_t account, CmdGetVillageAnswerDesc& answer) {
    m_lastDays.erase(account);
    m_present.erase(account); // until he has got his village, nobody tells him of changes
    m_open.erase(account);
    Contests->Tick(); // nobody may have been here when they ended
    In(account, [&](HostVillage& village) {
        RenewAdverts(village);
        for (const auto& reward : std::exchange(village.Notes.LeagueRewards, {})) // he has gone without them
            village.VillageController->ApplyLeagueReward(reward, {});
        CountDay(village.PlayerDesc.DailyRewardsDesc, GameTime());
        village.Notes.ContestSeason = village.ContestSeason.SeasonType;
        village.Notes.ContestYear = village.ContestSeason.SeasonYear();
        static_cast<VillageSessionDesc&>(answer) = village.Packed();
        if (IsBlessingDue(village)) answer.VillageDesc.FreeBlessingStarted = false; // his client offers it, and says so
        answer.InvitedSocialFriendsCount = village.Notes.InvitedOutside.Count();
        answer.LobbyPunishmentTime = village.Notes.PunishedUntil;
        village.PrevLastLogin = GameTime();
    });
    const auto group = Groups->FindOf(account);
    answer.BattleGroup = group ? group->Desc : BattleGroupDesc();
    answer.OutcomingBattleGroupInvites = group ? group->Invited : BXList<int32_t>();
    answer.VillageDesc.BattleGroupID = answer.BattleGroup.BattleGroupID;
    answer.ChallengesInitDesc.ChallengesToTakeReward = Contests->Of(account).ChallengesToTakeReward;
    answer.Channels = ChannelsOf(account);
    answer.RegionChannel = StandIn::Chats::Channel(StandIn::Chats::Region);
}

void Realm::BeginToTell(int32_t account) {
    m_present.insert(account);
    // First of all, since what time brings is told as well.
    Open(account)->Client = [this, account](auto message) { Send(account, std::move(message)); };
    In(account, [&](HostVillage& village) {
        for (auto& removed : Contests->Of(account).ChallengesToTakeReward) { // his client does the same
            village.TakeReward(removed.Result);
            Contests->Forget(account, removed.Result.ChallengeID);
        }
        for (const VillageActionDesc& action : std::exchange(village.Notes.Actions, {})) BookIn(village, action);
        for (const auto& mail : std::exchange(village.Notes.Mails, {}))
            village.Tell<CmdReceiveContainerDesc>([&](auto& message) {
                auto container = Make<ZR::MetagameService::IncomingMailContainer>();
                container->AccountID = account;
                container->Data = mail;
                message.Container = std::move(container);
            });
    });
    TellGroupOf(account, ZR::MetagameService::SessionState::Online);
    TellCount(CmdPlayersCountChangedDesc::ChangeType::Host, m_present.size());
    m_clock.Start(std::chrono::seconds(1));
}

void Realm::Leave(int32_t account) {
    if (m_present.erase(account) == 0) return;
    m_open.erase(account);
    m_lastDays.erase(account);
    TellGroupOf(account, ZR::MetagameService::SessionState::Offline);
    TellCount(CmdPlayersCountChangedDesc::ChangeType::Host, m_present.size());
}

void Realm::TellCount(CmdPlayersCountChangedDesc::ChangeType of, size_t count) const {
    for (const int32_t account : m_present)
        Tell<CmdPlayersCountChangedDesc>(account, [&](auto& message) {
            message.Where = of;
            message.Count = static_cast<uint32_t>(count);
        });
}

void Realm::TellGroupOf(int32_t account, ZR::MetagameService::SessionState state) const {
    const auto group = Groups->FindOf(account);
    if (!group) return;
    for (const int32_t member : group->Desc.Players.Keys())
        if (member != account)
            Tell<CmdReceiveContainerDesc>(member, [&](auto& message) {
                auto container = Make<ZR::MetagameService::SessionStateContainer>();
                container->AccountId = account;
                container->State = state;
                message.Container = std::move(container);
            });
}

void Realm::Tick() {
    if (!HasRules()) return;
    Contests->Tick();
    Clans->BeginSeason(HostSeason::Now());
    for (const int32_t account : std::set(m_present)) try {
            In(account, [&](HostVillage& village) { TellSeasonOfContests(village); });
        } catch (const std::exception&) {
            Aldermoor::Logging::AotLog::Error(std::current_exception(), "The village of {Account} stands still.",
                                              account);
            m_open.erase(account);
        }
    EventTicked.SafeInvoke();
}

// ---- Battles, and what others decide

void Realm::BookIn(HostVillage& village, const VillageActionDesc& action) {
    village.Book(action);
    const auto* battle = dynamic_cast<const VillageActionBattleEndData*>(action.Data.Get());
    if (!battle) return;
    const auto results = Contests->AddBattle(village.AccountID, battle->BattleRewardDesc);
    for (const auto& result : results) village.ChallengeController->UpdateChallengeResult(result);
    if (!results.empty())
        village.Tell<CmdUpdateChallengesResultsDesc>([&](auto& message) { message.ChallengesResultsDescs = results; });
}

void Realm::Book(const VillageActionDesc& action) {
    In(action.AccountID, [&](HostVillage& village) {
        if (IsHere(action.AccountID))
            BookIn(village, action);
        else
            village.Notes.Actions.Add(action);
    });
}

/// What a player pays, his client has taken off already. What he gets, it hears of.
bool Realm::ChangeResource(int32_t account, ResourceType type, int32_t count) {
    if (count >= 0) {
        const auto gift = Make<VillageActionSendResourceData>();
        gift->ResourceType = type;
        gift->Amount = count;
        gift->ResourceChangeReason = ResourceChangeReason::Clan;
        Book({account, gift});
        return true;
    }
    return In(account, [&](HostVillage& village) {
        VillageController& owner = *village.VillageController;
        return owner.HasResourceCount(type, -count) &&
               owner.ChangeResourceCount(type, count, ResourceChangeReason::Clan);
    });
}

// ---- Challenges

void Realm::OnContestChanged(const ChallengeDesc& challenge, bool isNew) {
    for (const int32_t account : std::set(m_present))
        In(account, [&](HostVillage& village) {
            ChallengeController& challenges = *village.ChallengeController;
            if (isNew) {
                if (!challenges.Challenges().ContainsKey(challenge.ID)) // or it was opened just now
                    challenges.AddChallenge(challenge);
                return village.Tell<CmdAddChallengeDesc>([&](auto& message) { message.ChallengeDesc = challenge; });
            }
            if (!challenges.Challenges().ContainsKey(challenge.ID)) return;
            if (const auto* joined = challenges.ChallengesResults().Find(challenge.ID);
                joined && challenge.Status == ChallengeStatus::Closed) {
                // Who has won knows it before the end.
                for (const auto& known : Contests->Of(account).Challenges)
                    if (known.ChallengeDesc.ID == challenge.ID && known.Result)
                        challenges.UpdateChallengeResult(*known.Result);
                const auto result = challenges.GetChallengeResultDesc(challenge.ID);
                village.Tell<CmdUpdateChallengesResultsDesc>(
                    [&](auto& message) { message.ChallengesResultsDescs.Add(result); });
            }
            challenges.ChangeChallengeStatus(challenge.ID, challenge.Status, {challenge.Champions});
            if (challenge.Status == ChallengeStatus::Removed) Contests->Forget(account, challenge.ID);
            village.Tell<CmdChangeChallengeStatusDesc>([&](auto& message) {
                message.ChallengeID = challenge.ID;
                message.ChallengeStatus = challenge.Status;
                message.AdditionalData = {challenge.Champions};
            });
        });
}

/// The village and its client hear of it each when it hasn't begun in the new season already: the host may have opened
/// it again at that moment.
void Realm::TellSeasonOfContests(HostVillage& village) const {
    const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
    const auto placeIn = [&](ChallengeSeasonType season, int32_t year) {
        return Contests->PlaceIn(season, year, village.AccountID);
    };
    const ChallengeSeasonDesc ended = std::exchange(village.ContestSeason, now);
    if (ended.SeasonType != now.SeasonType)
        village.ChallengeController->EventSeasonFinished.SafeInvoke(ended.SeasonYear(), ended.SeasonType,
                                                                    placeIn(ended.SeasonType, ended.SeasonYear()));
    const auto last = std::exchange(village.Notes.ContestSeason, now.SeasonType);
    const int32_t year = std::exchange(village.Notes.ContestYear, now.SeasonYear());
    if (last == now.SeasonType || last == ChallengeSeasonType::Default) return;
    const int32_t place = placeIn(last, year);
    village.Tell<CmdChallengeSeasonFinishedClientDesc>([&](auto& message) {
        message.Year = year;
        message.SeasonType = last;
        message.Place = place;
    });
}

// ---- Clans and chats

void Realm::OnClanUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account) {
    std::set<int32_t> members{account};
    for (const auto& member : clan.Members) members.insert(member.AccountId);
    for (const int32_t member : members)
        Tell<CmdUpdateClanDesc>(member, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.UpdateKind = kind;
            message.InitiatorAccountId = account;
        });
}

void Realm::OnClanNews(const Clan& clan, Ref<ChatRecords::ChatMediaContentDto> news) {
    if (const auto* invite = dynamic_cast<const ChatRecords::ClanInvite*>(news.Get()))
        Tell<CmdInviteToClanDesc>(invite->TargetId, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.ClanName = clan.Info.Name;
            message.InviterAccountId = invite->ActorId;
            message.InviterPlayerName = invite->ActorName;
        });
    if (!HasRules()) return;
    ChatRecords::ChatMessageDto message;
    message.ChannelId = StandIn::Chats::FirstOfClans + clan.Info.Id;
    message.Sender.Type = ChatRecords::ChatMessageSenderDto::Kind::ClanMember;
    message.Sender.Id = clan.Info.Id;
    message.Sender.Name = clan.Info.Name;
    if (const auto* request = dynamic_cast<const ChatRecords::ClanJoinRequest*>(news.Get())) {
        message.Sender.AccountId = request->PlayerId;
        message.Sender.PlayerName = request->PlayerName;
        message.Sender.RingType = Players->Find(request->PlayerId).value_or(PlayerCard()).CurrentRingType;
    }
    message.MediaContent = std::move(news);
    Chats->Write(std::move(message));
}

void Realm::TellReaders(int32_t channel, int32_t account) const {
    using namespace ZR::MetagameService;
    BXList<int32_t> readers = ReadersOf(channel);
    const bool isReader = readers.Contains(account);
    if (!isReader) readers.Add(account);
    for (const int32_t reader : readers)
        Tell<CmdReceiveContainerDesc>(reader, [&](auto& message) {
            if (isReader && reader == account) {
                auto container = Make<AddPlayerToChannelContainer>();
                container->AccountID = account;
                container->Channel = StandIn::Chats::Channel(channel);
                message.Container = std::move(container);
            } else if (isReader) {
                auto container = Make<PlayerAddedToChannelContainer>();
                container->ChannelId = channel;
                container->Channel = StandIn::Chats::Channel(channel);
                container->AccountId = account;
                message.Container = std::move(container);
            } else {
                auto container = Make<PlayerRemovedFromChannelContainer>();
                container->ChannelId = channel;
                container->AccountId = account;
                message.Container = std::move(container);
            }
        });
    if (!isReader) return;
    for (const auto& written : Chats->Last(channel)) TellMessage(account, written);
}

void Realm::TellMessage(int32_t reader, const ChatRecords::ChatMessageDto& written) const {
    Tell<CmdReceiveContainerDesc>(reader, [&](auto& message) {
        auto container = Make<ZR::MetagameService::ChatMessageContainer>();
        container->ChannelId = written.ChannelId;
        container->Message = written;
        message.Container = std::move(container);
    });
}

BXList<int32_t> Realm::ReadersOf(int32_t channel) const {
    BXList<int32_t> readers;
    if (channel >= StandIn::Chats::FirstOfGroups) {
        if (const auto group = Groups->Find(channel - StandIn::Chats::FirstOfGroups))
            readers = group->Desc.Players.Keys();
    } else if (channel >= StandIn::Chats::FirstOfClans) {
        for (const Clan& clan : Clans->All())
            if (clan.Info.Id == channel - StandIn::Chats::FirstOfClans)
                for (const auto& member : clan.Members) readers.Add(member.AccountId);
    } else if (channel == StandIn::Chats::Region)
        for (const int32_t account : m_present) readers.Add(account);
    return readers;
}
bool Realm::CanRead(int32_t account, int32_t channel) const { return ReadersOf(channel).Contains(account); }

BXList<ChannelWithAccounts> Realm::ChannelsOf(int32_t account) const {
    BXList<ChannelWithAccounts> channels;
    const auto add = [&](int32_t channel) {
        ChannelWithAccounts& added = channels.Add({.Channel = StandIn::Chats::Channel(channel), .Accounts = {}});
        if (channel == StandIn::Chats::Region) return; // nobody lists everybody
        for (const int32_t reader : ReadersOf(channel)) added.Accounts.Add({channel, reader});
    };
    add(StandIn::Chats::Region);
    if (const auto clan = Clans->FindOf(account)) add(StandIn::Chats::FirstOfClans + clan->Info.Id);
    if (const auto group = Groups->FindOf(account)) add(group->Desc.ChannelID);
    return channels;
}

// ---- What players think of each other, and write

void Realm::TellNewFriend(int32_t inviter, int32_t account, const std::string& name) const {
    Tell<CmdAddFriendSpecificAccountDesc>(inviter, [&](auto& message) {
        message.FriendshipIniciatorAccountID = inviter;
        message.FriendAccountID = account;
        message.FriendName = name;
    });
}

bool Realm::AddRating(const ZR::MetagameService::RateInfo& rating) {
    if (!Players->Find(rating.ReceiverAccountID)) return false;
    return In(rating.ReceiverAccountID, [&](HostVillage& village) {
        const bool isKnown = village.Notes.Ratings.Exists([&](const auto& known) {
            return known.BattleID == rating.BattleID && known.SenderAccountID == rating.SenderAccountID;
        });
        if (isKnown) return false;
        village.Notes.Ratings.Add(rating);
        village.Tell<CmdRateInfoDesc>([&](auto& message) { message.Info.Add(rating); });
        return true;
    });
}
int32_t Realm::LikesOf(int32_t account) const {
    int32_t likes = 0;
    for (const auto& rating : m_notes.Find(account).value_or(HostNotes()).Ratings)
        if (rating.Type >= RateAccountType::LikeStrongPlayer && rating.Type <= RateAccountType::Like) ++likes;
    return likes;
}

/// He gets what waits for him all at once, and nobody fills his box alone.
static bool HasRoomFor(const BXList<ZR::MetagameService::ReceivedMailDesc>& box, int32_t sender) {
    constexpr int32_t Most = 100, MostOfOne = 20;
    const auto isHis = [=](const auto& mail) { return mail.Sender.AccountID == sender; };
    return box.Count() < Most && std::ranges::count_if(box, isHis) < MostOfOne;
}

void Realm::Mail(int32_t account, const std::string& name, const std::string& subject, const std::string& body,
                 const BXList<int32_t>& recipients) {
    ZR::MetagameService::ReceivedMailDesc mail;
    mail.Mail = {.ID = static_cast<int32_t>(Accounts->Store->NewId("mails", 1)),
                 .Subject = subject,
                 .Body = body,
                 .CreateDate = GameTime()};
    mail.Sender = {mail.Mail.ID, account, name};
    auto sent = Make<ZR::MetagameService::OutgoingMailContainer>();
    sent->Data.Mail = mail.Mail;
    for (const int32_t recipient : recipients) {
        const auto known = Accounts->Find(recipient);
        if (!known || known->Info.IsCleared || known->Player.BlackListedAccountIds.Contains(account)) continue;
        const bool isHere = IsHere(recipient);
        if (!isHere && !HasRoomFor(m_notes.Find(recipient).value_or(HostNotes()).Mails, account)) continue;
        sent->Data.Recipients.Add({mail.Mail.ID, recipient, known->Player.Name});
        if (!isHere) {
            In(recipient, [&](HostVillage& village) { village.Notes.Mails.Add(mail); });
            continue;
        }
        Tell<CmdReceiveContainerDesc>(recipient, [&](auto& message) {
            auto container = Make<ZR::MetagameService::IncomingMailContainer>();
            container->AccountID = recipient;
            container->Data = mail;
            message.Container = std::move(container);
        });
    }
    Tell<CmdReceiveContainerDesc>(account, [&](auto& message) { message.Container = sent; });
}

// ---- Groups, and the end of an account

AcceptInviteAnswerType Realm::JoinGroup(int32_t account, int32_t id, int32_t inviter) {
    const AcceptInviteAnswerType answer = Groups->CanJoin(account, id);
    if (answer != AcceptInviteAnswerType::Success) return answer;
    LeaveGroup(account);
    const BattleGroup group = Groups->Join(account, id);
    TellReaders(group.Desc.ChannelID, account); // his screens look for it when they hear of the group
    for (const int32_t member : group.Desc.Players.Keys())
        if (member != account)
            Tell<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.IniciatorInviteAccountID = inviter;
                message.InvitePlayerDesc = *group.Desc.Players.Find(account);
            });
    return answer;
}

void Realm::LeaveGroup(int32_t account) {
    const auto group = Groups->Leave(account);
    if (!group) return;
    TellReaders(group->Desc.ChannelID, account);
    for (const int32_t member : group->Desc.Players.Keys())
        Tell<CmdLeaveBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
            message.LeaveAccountID = account;
            message.AdminPlayerID = group->Desc.AdminPlayerID;
        });
    if (group->Desc.ReadyForBattle) TellGroupReady(group->Desc, ZR::MetagameService::BattleGroupReadyState::Ready);
}
void Realm::TellGroupReady(const ZR_Core::BattleGroupDesc& group,
                           ZR::MetagameService::BattleGroupReadyState state) const {
    for (const int32_t member : group.Players.Keys())
        Tell<CmdBattleGroupReadyForBattleDesc>(member, [&](auto& message) {
            message.BattleGroupID = group.BattleGroupID;
            message.State = state;
        });
    using ZR::MetagameService::BattleGroupReadyState;
    if (state == BattleGroupReadyState::Ready || state == BattleGroupReadyState::StartBattle) return;
    for (const int32_t bot : group.Players.Keys().FindAll(ZR_Core::IsBotAccount)) // he is ready again at once
        for (const int32_t member : group.Players.Keys())
            Tell<CmdReadyForBattleInBattleGroupSpecificAccountDesc>(member, [&](auto& message) {
                message.AccountID = bot;
                message.IsReady = ZR::MetagameService::BattleGroupPlayerReadyState::Ready;
                message.PlayerName = Players->Find(bot).value_or(PlayerCard()).Name;
            });
}

bool Realm::DeleteAccount(int32_t account) {
    if (const auto clan = Clans->FindOf(account)) {
        const auto* member = clan->Members.Find([&](const auto& known) { return known.AccountId == account; });
        if (member->Rank == ClanRankType::Leader && clan->Members.Count() > 1) return false;
        Clans->Leave(account);
    }
    LeaveGroup(account);
    for (const int32_t id : BXList(Friends->Of(account).Friends.FriendIds)) {
        Friends->Remove(account, id);
        Tell<CmdRemoveFriendSpecificAccountDesc>(id, [&](auto& message) {
            message.FriendshipRemoveIniciatorAccountID = account;
            message.FriendAccountID = id;
        });
    }
    const Friendships known = Friends->Of(account);
    for (const auto* invitations : {&known.Invites.Invites, &known.Invites.InvitesFromMe})
        for (const int32_t id : invitations->Keys()) Friends->Reject(account, id);
    Accounts->Delete(account);
    Villages->Forget(account);
    Chats->Forget(account);
    m_notes.Remove(account);
    return true;
}

}
