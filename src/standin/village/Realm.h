#pragma once

#include "base/Timer.h"
#include "protocol/metagame/VillageData.h"
#include "standin/village/ClanNews.h"
#include "standin/village/Companions.h"
#include "standin/village/ContestNews.h"
#include "standin/village/LessonDice.h"
#include "standin/village/Mails.h"
#include "standin/village/Replays.h"

namespace StandIn {

/// All that players have in common, each subject in a class of its own. Here they come and go, and time passes for all.
class Realm : public base::Object {
public:
    Realm(base::Ref<Accounts> accounts, base::Ref<Friends> friends, base::Ref<Clans> clans, base::Ref<Players> players,
          const base::Ref<StoredVillages>& villages);
    ~Realm() override;

    const base::Ref<StandIn::Accounts> Accounts;
    const base::Ref<StandIn::Friends> Friends;
    const base::Ref<StandIn::Clans> Clans;
    const base::Ref<StandIn::Players> Players;
    const base::Ref<StandIn::Ratings> Ratings = base::Make<StandIn::Ratings>(Players, Clans);
    const base::Ref<StandIn::Contests> Contests = base::Make<StandIn::Contests>(Accounts->Store, Players);
    const base::Ref<StandIn::Chats> Chats = base::Make<StandIn::Chats>(Accounts->Store);
    const base::Ref<BattleGroups> Groups = base::Make<BattleGroups>(Accounts->Store, Players);
    const base::Ref<StandIn::Clients> Clients = base::Make<StandIn::Clients>();
    const base::Ref<OpenVillages> Villages;
    const base::Ref<StandIn::Channels> Channels = base::Make<StandIn::Channels>(Chats, Clans, Groups, Clients);
    const base::Ref<StandIn::Companions> Companions =
        base::Make<StandIn::Companions>(Groups, Players, Channels, Clients);
    const base::Ref<StandIn::Mails> Mails = base::Make<StandIn::Mails>(Accounts, Villages, Clients);
    StandIn::Replays Replays{Accounts->Store, "replays"};
    StandIn::LessonDice LessonDice;

    /// How many fight now. Without a lobby nobody can.
    std::optional<uint32_t> PlayersInBattles;

    /// What the client of a player begins with.
    void Enter(int32_t account, ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);
    /// A player has got his village, and hears of all that happens from now on.
    void BeginToTell(int32_t account);
    void Leave(int32_t account);
    /// Nobody knows him any more. False when his clan still needs him.
    bool DeleteAccount(int32_t account);

    /// What time brings to all. Each second by itself, from the first player on.
    void Tick();
    ActionNative<> EventTicked;

private:
    const base::Ref<ContestNews> m_contestNews = base::Make<ContestNews>(Contests, Villages, Clients, Friends, Players);
    const base::Ref<ClanNews> m_clanNews = base::Make<ClanNews>(Clans, Players, Chats, Clients);
    void PassTime(int32_t account);
    bool HasCalendarJumped();

    base::DateTime m_startOfCalendar;
    std::set<int32_t> m_waiting; // players in whose villages this second is still to pass
    base::Timer m_clock;
};

}
