#pragma once

#include "base/Timer.h"
#include "protocol/metagame/VillageData.h"
#include "servers/village/BattleGroupActions.h"
#include "servers/village/ChallengeNotifier.h"
#include "servers/village/ClanNotifier.h"
#include "servers/village/LessonDice.h"
#include "servers/village/Mails.h"
#include "servers/village/Replays.h"

namespace GameServers {

/// Everything that players have in common, with a class for each subject. Handles players who come and go, and the
/// passing of time.
class Realm : public base::Object {
public:
    Realm(base::Ref<Accounts> accounts, base::Ref<Friends> friends, base::Ref<Clans> clans, base::Ref<Players> players,
          const base::Ref<StoredVillages>& villages);
    ~Realm() override;

    const base::Ref<GameServers::Accounts> Accounts;
    const base::Ref<GameServers::Friends> Friends;
    const base::Ref<GameServers::Clans> Clans;
    const base::Ref<GameServers::Players> Players;
    const base::Ref<GameServers::PlayerRankings> Rankings = base::Make<GameServers::PlayerRankings>(Players, Clans);
    const base::Ref<GameServers::ChallengeService> Challenges =
        base::Make<GameServers::ChallengeService>(Accounts->Store, Players);
    const base::Ref<GameServers::Chats> Chats = base::Make<GameServers::Chats>(Accounts->Store);
    const base::Ref<BattleGroups> Groups = base::Make<BattleGroups>(Accounts->Store, Players);
    const base::Ref<GameServers::OnlinePlayers> OnlinePlayers = base::Make<GameServers::OnlinePlayers>();
    const base::Ref<LoadedVillages> Villages;
    const base::Ref<GameServers::Channels> Channels =
        base::Make<GameServers::Channels>(Chats, Clans, Groups, OnlinePlayers);
    const base::Ref<GameServers::BattleGroupActions> GroupActions =
        base::Make<GameServers::BattleGroupActions>(Groups, Players, Channels, OnlinePlayers);
    const base::Ref<GameServers::Mails> Mails = base::Make<GameServers::Mails>(Accounts, Villages, OnlinePlayers);
    GameServers::LessonDice LessonDice;

    /// The number of players in battles. Not set without a lobby.
    std::optional<uint32_t> BattlePlayersCount;
    /// Null without battles.
    base::Ref<GameServers::Replays> Replays;

    /// Fills in everything that a player's client starts with.
    void Enter(int32_t account, ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village);
    /// Called when the client has received its village. It is notified of all changes from now on.
    void StartNotifying(int32_t account);
    /// Notifies the player of new friends and friend requests. Players who aren't in their village learn of them when
    /// they return.
    void AnnounceFriends(int32_t account);
    void Leave(int32_t account);
    /// Deletes a player's account and everything that belongs to it. Returns false if the player leads a clan with
    /// other players.
    bool DeleteAccount(int32_t account);

    /// Does everything that depends on time. Called automatically every second, once the first player has arrived.
    void Tick();
    ActionNative<> EventTicked;

private:
    const base::Ref<ChallengeNotifier> m_challengeNotifier =
        base::Make<ChallengeNotifier>(Challenges, Villages, OnlinePlayers, Friends, Players);
    const base::Ref<ClanNotifier> m_clanNotifier = base::Make<ClanNotifier>(Clans, Players, Chats, OnlinePlayers);
    void PassTime(int32_t account);
    bool HasClockJumped();

    base::DateTime m_uptimeStart;
    std::set<int32_t> m_pendingPlayers; // players whose villages haven't been updated in this second
    base::Timer m_timer;
};

}
