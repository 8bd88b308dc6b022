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

/// Everything that players have in common, with a class for each subject. Handles players who come and go, and the
/// passing of time.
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

    /// The number of players in battles. Not set without a lobby.
    std::optional<uint32_t> PlayersInBattles;

    /// Fills in everything that a player's client starts with.
    void Enter(int32_t account, ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);
    /// Called when the client has received its village. It is notified of all changes from now on.
    void BeginToTell(int32_t account);
    void Leave(int32_t account);
    /// Deletes a player's account and everything that belongs to it. Returns false if the player's clan still needs
    /// them.
    bool DeleteAccount(int32_t account);

    /// Does everything that depends on time. Runs by itself each second, beginning with the first player.
    void Tick();
    ActionNative<> EventTicked;

private:
    const base::Ref<ContestNews> m_contestNews = base::Make<ContestNews>(Contests, Villages, Clients, Friends, Players);
    const base::Ref<ClanNews> m_clanNews = base::Make<ClanNews>(Clans, Players, Chats, Clients);
    void PassTime(int32_t account);
    bool HasCalendarJumped();

    base::DateTime m_startOfCalendar;
    std::set<int32_t> m_waiting; // players whose villages haven't been updated in this second
    base::Timer m_clock;
};

}
