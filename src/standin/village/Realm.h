#pragma once

#include "base/Timer.h"
#include "protocol/lobby/OnlineCommands.h"
#include "protocol/metagame/VillageData.h"
#include "standin/accounts/Ratings.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Chats.h"
#include "standin/village/Contests.h"
#include "standin/village/HostVillage.h"
#include "standin/village/LessonDice.h"
#include "standin/village/Replays.h"
#include "standin/village/Villages.h"

namespace StandIn {

/// All villages at work, and what their players have in common. Whoever changes a village does it here: what comes of
/// it is kept together with all else of the turn, and when the turn comes to nothing, so does that.
class Realm : public base::Object {
public:
    Realm(base::Ref<Accounts> accounts, base::Ref<Friends> friends, base::Ref<Clans> clans, base::Ref<Players> players,
          base::Ref<Villages> villages);
    ~Realm() override;

    const base::Ref<StandIn::Accounts> Accounts;
    const base::Ref<StandIn::Friends> Friends;
    const base::Ref<StandIn::Clans> Clans;
    const base::Ref<StandIn::Players> Players;
    const base::Ref<StandIn::Ratings> Ratings;
    const base::Ref<StandIn::Villages> Villages;
    const base::Ref<StandIn::Contests> Contests;
    const base::Ref<StandIn::Chats> Chats;
    const base::Ref<BattleGroups> Groups = base::Make<BattleGroups>(Accounts->Store);
    StandIn::Replays Replays{Accounts->Store, "replays"};
    StandIn::LessonDice LessonDice;

    /// Sends something to the client of a player who is connected.
    std::function<void(int32_t account, base::Ref<BX::Network::CmdDesc>)> Send = [](auto...) {};
    template <class M, class F> void Tell(int32_t account, F fill) const {
        if (!m_present.contains(account)) return;
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        Send(account, std::move(message));
    }

    /// How many fight now. Without a lobby nobody can.
    std::optional<uint32_t> PlayersInBattles;
    /// To all who are here.
    void TellCount(ZR_MultiplayerCore::CmdPlayersCountChangedDesc::ChangeType of, size_t count) const;

    /// Without a balance there are no rules, and villages can only be looked at.
    static bool HasRules();

    // ---- A player comes, and goes

    /// What his client begins with.
    void Enter(int32_t account, ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);
    /// He has got it, and hears of all that happens from now on.
    void BeginToTell(int32_t account);
    void Leave(int32_t account);
    bool IsHere(int32_t account) const { return m_present.contains(account); }
    const std::set<int32_t>& Present() const { return m_present; }

    // ---- What is done in a village

    /// Lets the time of the village pass, calls `deed` with it as it is now, and keeps what has become of it. Also of
    /// players who aren't here.
    template <class F> auto In(int32_t account, F deed) {
        const base::Ref<HostVillage> village = Today(account);
        if constexpr (std::is_void_v<std::invoke_result_t<F, HostVillage&>>) {
            deed(*village);
            Save(account, *village);
        } else {
            auto result = deed(*village);
            Save(account, *village);
            return result;
        }
    }
    /// The same by the clock of an honest client. It may be a little ahead. And what a player said at 23:59:59 is about
    /// the goods of that day, though it comes when the trader has others.
    void InHisTime(int32_t account, const std::function<void(HostVillage&)>& deed);
    /// A battle has ended, or others have decided something for him: he hears of it at once, or when he comes.
    void Book(const ZR_Core::VillageActionDesc& action);
    /// Gives or takes silver and gold. False when he has too little.
    bool ChangeResource(int32_t account, ResourceType type, int32_t count);
    /// Nobody knows him any more. False when his clan still needs him.
    bool DeleteAccount(int32_t account);
    /// The others hear of it. He leaves the group where he was.
    ZR_MultiplayerCore::AcceptInviteAnswerType JoinGroup(int32_t account, int32_t id, int32_t inviter);
    /// The same. When they have waited for him alone, they are ready now.
    void LeaveGroup(int32_t account);
    void TellGroupReady(const ZR_Core::BattleGroupDesc& group, ZR::MetagameService::BattleGroupReadyState state) const;

    /// What time brings to all. Each second by itself, from the first player on.
    void Tick();
    ActionNative<> EventTicked;

    // ---- What players think of each other, and write

    /// False when he has said it before, or the other one has no village.
    bool AddRating(const ZR::MetagameService::RateInfo& rating);
    int32_t LikesOf(int32_t account) const;
    void Mail(int32_t account, const std::string& name, const std::string& subject, const std::string& body,
              const BXList<int32_t>& recipients);

    /// They are friends now, since the second one has said yes.
    void TellNewFriend(int32_t inviter, int32_t account, const std::string& name) const;
    /// That he reads it from now on, with what was written before, or doesn't any more. Clients know nothing of
    /// channels that they weren't told of, and can't take a message from there.
    void TellReaders(int32_t channel, int32_t account) const;
    BXList<int32_t> ReadersOf(int32_t channel) const;
    bool CanRead(int32_t account, int32_t channel) const;
    BXList<ChannelWithAccounts> ChannelsOf(int32_t account) const;

private:
    base::Ref<HostVillage> Open(int32_t account);
    base::Ref<HostVillage> Begin(int32_t account, VillageSessionDesc desc, HostNotes notes);
    base::Ref<HostVillage> Today(int32_t account);
    void Save(int32_t account, HostVillage& village);
    void BookIn(HostVillage& village, const ZR_Core::VillageActionDesc& action);
    void TellGroupOf(int32_t account, ZR::MetagameService::SessionState state) const;
    void OnContestChanged(const ZR_Core::ChallengeDesc& challenge, bool isNew);
    void TellSeasonOfContests(HostVillage& village) const;
    void OnClanUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account);
    void OnClanNews(const Clan& clan, base::Ref<ChatRecords::ChatMediaContentDto> news);
    void TellMessage(int32_t reader, const ChatRecords::ChatMessageDto& message) const;

    Records<HostNotes> m_notes;
    std::map<int32_t, base::Ref<HostVillage>> m_open; // as they are on the disk, or will be at the end of the turn
    std::set<int32_t> m_present;
    std::map<int32_t, LastDay> m_lastDays; // of those who are here
    base::Timer m_clock;
    Subscriptions m_subscriptions;
};

}
