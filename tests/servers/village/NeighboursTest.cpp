/*
 * Runs two logged-in players, Ann and Bob, against test servers and checks what they can do to and
 * with each other: chat, battle groups, friendship, mail, clans, bans, passwords and account
 * deletion. The fixture opens a connection for both and collects the chat texts that reach Bob. A
 * test acts either as a client, by sending commands through a connection, or directly on the
 * server objects under Servers, and then compares the messages received with the state that the
 * servers hold. Messages arrive asynchronously, so a handler has to be registered before the
 * action that causes its message, and a check has to follow a Sync, a RunUntil or a request that
 * waits for its answer. Tests about limits and seasons move time forward with AdvanceTime instead
 * of sleeping.
 */
#include "base/Limits.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/MailCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "servers/village/HostClient.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace ZR_MultiplayerCore;
using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// The servers are a base class, so they are constructed before the members that log in and connect
// to them, and destroyed after them. The logins must stay above the connections, which are built
// from them.
struct NeighboursTest : testing::Test, TestServers {
    const Accounts::Login m_ann = AddPlayer("Ann"), m_bob = AddPlayer("Bob");
    ServerConnection m_annConnection{*this, m_ann}, m_bobConnection{*this, m_bob};
    // Bob's handler holds a second reference to this list. Members are destroyed in reverse order,
    // so the list's own pointer goes before m_bobConnection, and a message handled in between
    // still finds a valid vector.
    const std::shared_ptr<std::vector<std::string>> m_bobMessages = std::make_shared<std::vector<std::string>>();

    NeighboursTest() {
        m_annConnection.HandleMessages<CmdReceiveContainerDesc>([](auto&) {});
        // Containers also carry other things, such as mails. The cast gives null for those and
        // they are skipped. A chat message without a text is recorded as an empty string, which
        // the test about ranks relies on.
        m_bobConnection.HandleMessages<CmdReceiveContainerDesc>([messages = m_bobMessages](auto& message) {
            if (const auto* chat =
                    dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
                messages->push_back(chat->Message.Text.value_or(""));
        });
    }
    /// Sends a text of Ann's. Returns true if Bob receives it.
    bool SendToBob(const std::string& text, int32_t channel) {
        // The text must be one that Bob hasn't received since his list was last cleared. Otherwise
        // the wait ends at once and the result says nothing about this message.
        m_annConnection.Send<CmdSendChannelChatMessageDesc>([&](auto& request) {
            request.ChannelID = channel;
            request.Text = text;
        });
        // A closed connection ends the wait too, because the text could no longer arrive.
        RunUntil([&] {
            return testing::Value(*m_bobMessages, Contains(text)) || !m_bobConnection.IsOpen() ||
                   !m_annConnection.IsOpen();
        });
        // The list is searched again because the wait may have ended with a closed connection
        // rather than with the message.
        return testing::Value(*m_bobMessages, Contains(text));
    }
    /// Returns the first message of this type that the connection receives after the action.
    template <class M> base::Ref<M> WaitForMessage(ServerConnection& connection, const std::function<void()>& action) {
        // The handler outlives this call, so it shares ownership of the result. A reference to a
        // local variable would dangle as soon as another message of this type arrived.
        const auto received = std::make_shared<base::Ref<M>>(); // the handler stays
        connection.HandleMessages<M>([received](M& message) { *received = base::Ref(&message); });
        // The action comes after the registration because it often waits for an answer itself, and
        // the expected message may arrive during that wait.
        action();
        // If the connection closes first, the expectation fails with the reason for the
        // disconnection, and the returned reference is empty.
        RunUntil([&] { return *received || !connection.IsOpen(); });
        EXPECT_TRUE(*received) << *connection.DisconnectReason;
        return *received;
    }
    /// Connects a player whose game is still loading, and who hasn't got the village yet.
    static void ConnectWithoutVillage(ServerConnection& connection, const Accounts::Login& player) {
        // This is just the first step of a login: the host accepts the account and its token, but
        // the village isn't requested. The connection must be one that was constructed with a URL
        // and a path, as those leave this step to the caller.
        connection.SendAndWait<CmdConnectHostAnswerDesc, CmdCanConnectHostDesc>([&](auto& request) {
            request.ProtocolVersion = CmdDesc::Version;
            request.AccountID = player.Info.ID;
            request.Token = player.Info.Token;
        });
    }
    /// Forms a group of both players, and returns its ID.
    int32_t FormGroup(ServerConnection& leadersConnection, const Accounts::Login& leader,
                      const Accounts::Login& other) {
        // Forming a group sends both players notifications that the callers don't look at.
        for (ServerConnection* connection : {&m_annConnection, &m_bobConnection}) connection->IgnoreOtherMessages();
        const int32_t group =
            leadersConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
                ->BattleGroup.BattleGroupID;
        // Only the creation goes through a client. The invitation and the joining are done
        // directly on the servers, in this order, since the other player joins on the strength of
        // the invitation.
        Servers->Realm->Groups->Invite(leader.Info.ID, other.Info.ID);
        Servers->Realm->Groups->Join(other.Info.ID, group);
        return group;
    }
    static void SendReady(ServerConnection& connection, int32_t group) {
        connection.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([=](auto& request) {
            request.BattleGroupID = group;
            request.IsReady = BattleGroupPlayerReadyState::Ready;
        });
        // Waits until the host has handled the command, so that callers can look at the group or
        // at Bob's messages right after this call.
        connection.Sync();
    }
    void BecomeFriends() {
        // Each half waits for two things: the answer to the player who sends the command, and the
        // notification to the other one. The acceptance is sent after Bob has been told of the
        // request, so both clients have seen the whole exchange when this returns.
        WaitForMessage<CmdInviteFriendSpecificAccountDesc>(m_bobConnection, [&] {
            m_annConnection.SendAndWait<CmdFriendOperationAnswerDesc, CmdInviteFriendDesc>(
                [&](auto& request) { request.AccountID = m_bob.Info.ID; });
        });
        WaitForMessage<CmdAddFriendSpecificAccountDesc>(m_annConnection, [&] {
            m_bobConnection.SendAndWait<CmdFriendOperationAnswerDesc, CmdAddFriendDesc>(
                [&](auto& request) { request.AccountID = m_ann.Info.ID; });
        });
    }
    /// Creates a clan with both players.
    int32_t CreateClan() {
        Servers->Realm->Villages->Modify(m_ann.Info.ID, [](HostVillage& village) {
            village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
        });
        // Founding and joining send these notifications. The empty handlers accept them, as most
        // callers don't need their contents.
        m_annConnection.HandleMessages<CmdUpdateClanDesc>([](auto&) {});
        m_bobConnection.HandleMessages<CmdInviteToClanDesc>([](auto&) {});
        m_bobConnection.HandleMessages<CmdUpdateClanDesc>([](auto&) {});
        const auto clan = Servers->Clans->Create(m_ann.Info.ID, {.Name = "Riders", .CountryCode = "gb"});
        Servers->Clans->Invite(m_ann.Info.ID, m_bob.Info.ID);
        // Joining by invitation needs the ID of the invitation, which is looked up in Bob's list.
        // Taking the first entry assumes that he has no other invitation.
        Servers->Clans->Join(m_bob.Info.ID,
                             {.ClanId = clan.Info.Id, .InviteId = Servers->Clans->InvitationsTo(m_bob.Info.ID)[0].Id});
        return clan.Info.Id;
    }
    // Asks the servers rather than a client, so tests see the friendships that are really in
    // force.
    BXList<int32_t> GetFriends(const Accounts::Login& player) const {
        return Servers->Friends->GetFriendships(player.Info.ID).Friends.FriendIds;
    }
};

TEST_F(NeighboursTest, BecomeFriendsAndTalkInABattleGroup) {
    BecomeFriends();
    EXPECT_THAT(GetFriends(m_ann), ElementsAre(m_bob.Info.ID));
    const auto founded =
        m_annConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {});
    ASSERT_TRUE(founded) << *m_annConnection.DisconnectReason;
    // The invitation is kept because Bob's client learns the ID of the group from it, and sends
    // that ID back when he accepts.
    const auto invitation = WaitForMessage<CmdInviteInBattleGroupSpecificAccountDesc>(m_bobConnection, [&] {
        const auto answer = m_annConnection.SendRequest<CmdInviteInBattleGroupDesc>(
            [&](auto& request) { request.AccountID = m_bob.Info.ID; });
        EXPECT_EQ(answer->AnswerType, BattleGroupInviteAnswerType::Success);
    });
    const auto joined = WaitForMessage<CmdAcceptInviteInBattleGroupSpecificAccountDesc>(m_annConnection, [&] {
        const auto answer = m_bobConnection.SendRequest<CmdAcceptInviteInBattleGroupDesc>([&](auto& request) {
            request.IniciatorInviteAccountID = m_ann.Info.ID;
            request.BattleGroupID = invitation->BattleGroupID;
        });
        // A failed assertion leaves only this lambda, not the test. It does keep the next line
        // from reading a group that a failed answer may not contain.
        ASSERT_EQ(answer->AnswerType, AcceptInviteAnswerType::Success);
        EXPECT_EQ(answer->BattleGroup->Players.Count(), 2);
    });
    EXPECT_EQ(joined->InvitePlayerDesc.AccountID, m_bob.Info.ID);
    // Ann writes to the channel named in the answer to her founding. That Bob receives the text
    // shows that joining has also given him access to the chat.
    EXPECT_TRUE(SendToBob("To the ships!", founded->BattleGroup.ChannelID));
}

TEST_F(NeighboursTest, SeeInTheGroupChatWhyTheyAreAloneAgain) {
    BXList<std::string> readMessages;
    m_annConnection.HandleMessages<CmdReceiveContainerDesc>([&](auto& message) {
        // Joins the name of the sender and the text, as a reader would see them: "Bob" and "has
        // left the group." become "Bob has left the group."
        if (const auto* chat = dynamic_cast<const ZR::MetagameService::ChatMessageContainer*>(message.Container.Get()))
            readMessages.Add(chat->Message.Sender.PlayerName + " " + chat->Message.Text.value_or(""));
    });
    m_annConnection.IgnoreOtherMessages();
    m_bobConnection.IgnoreOtherMessages();
    // Ann ends up alone in two ways: first Bob declines the invitation, then he accepts the next
    // one and leaves again.
    for (const bool accepts : {false, true}) {
        const int32_t group =
            m_annConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
                ->BattleGroup.BattleGroupID;
        m_annConnection.SendRequest<CmdInviteInBattleGroupDesc>(
            [&](auto& request) { request.AccountID = m_bob.Info.ID; });
        if (accepts)
            m_bobConnection.SendRequest<CmdAcceptInviteInBattleGroupDesc>(
                [&](auto& request) { request.BattleGroupID = group; });
        // When only Ann is left, the host dissolves the group. She gets this answer without having asked to leave.
        WaitForMessage<CmdLeaveBattleGroupAnswerDesc>(m_annConnection, [&] {
            // Both branches of a conditional expression need the same type, so the result of
            // Decline is cast to void to match Send.
            accepts ? m_bobConnection.Send<CmdLeaveBattleGroupDesc>()
                    : void(Servers->Realm->GroupActions->Decline(m_bob.Info.ID, group));
        });
        EXPECT_FALSE(Servers->Realm->Groups->Find(group));
    }
    // The match is exact, so this also checks the order and that neither message arrives twice.
    EXPECT_THAT(readMessages, ElementsAre("Bob isn't coming with you now.", "Bob has left the group."));
    // The searched words occur in "Bob has left the group." but not in the message about
    // declining, so this looks for what the second group left behind in the store.
    EXPECT_FALSE(std::ranges::any_of(Servers->Store->Find("messages"), [](const auto& message) {
        return message.Text.find("the group.") != std::string::npos;
    })) << "the chat of a group must be deleted with it";
}

TEST_F(NeighboursTest, AreNotInvitedAgainAndAgain) {
    BattleGroups& groups = *Servers->Realm->Groups;
    const int32_t group = groups.Create(m_ann.Info.ID, {}, {}).Desc.BattleGroupID;
    const auto invite = [&] { // Bob declines
        // The result is saved before the invitation is removed. Without the removal, the next call
        // would meet an invitation that is still open, and would not test the limit on repeated
        // ones.
        const auto result = groups.Invite(m_ann.Info.ID, m_bob.Info.ID);
        groups.RemoveInvitation(m_bob.Info.ID, group);
        return result;
    };
    // Three invitations in a row succeed and the fourth is refused. Five seconds later at least
    // one more is possible, so the refusal is temporary.
    for (int32_t i = 0; i < 3; ++i) EXPECT_EQ(invite(), BattleGroupInviteAnswerType::Success);
    EXPECT_EQ(invite(), BattleGroupInviteAnswerType::TooManyInvitesToPlayer);
    AdvanceTime(5s);
    EXPECT_EQ(invite(), BattleGroupInviteAnswerType::Success);
}

TEST_F(NeighboursTest, FightTogetherOnlyInBattlesThatAllHaveAccepted) {
    const int32_t group = FormGroup(m_annConnection, m_ann, m_bob);
    const auto choose = [&](ArenaType arena) {
        m_annConnection.Send<CmdChangeSettingsBattleGroupDesc>([&](auto& request) { request.ArenaTypes = {arena}; });
        m_annConnection.Sync();
    };
    // Returns whether the whole group is ready, not whether this player is. The group is looked up
    // anew each time because the commands may have changed it.
    const auto makesGroupReady = [&](ServerConnection& connection) {
        SendReady(connection, group);
        return Servers->Realm->Groups->Find(group)->Desc.ReadyForBattle;
    };
    // Bob accepts Trollheim, but Ann hasn't. The change to Nemeton must cancel his acceptance: if
    // it still counted, Ann's would make the group ready two lines later. Choosing Nemeton once
    // more must keep hers, so that Bob's completes the group.
    choose(ArenaType::Trollheim);
    EXPECT_FALSE(makesGroupReady(m_bobConnection));
    choose(ArenaType::Nemeton);
    EXPECT_FALSE(makesGroupReady(m_annConnection));
    choose(ArenaType::Nemeton); // choosing the same arena again changes nothing
    EXPECT_TRUE(makesGroupReady(m_bobConnection));
    // Leaves an invitation open, so that the restart below has one to discard.
    Servers->Realm->Groups->Invite(m_bob.Info.ID, 77);

    // The servers are killed, and start again.
    const GameServers::BattleGroups afterCrash(Servers->Store, Servers->Players);
    // The second object works on the same store as the first one, which goes on existing. The
    // group itself must survive, as Find has to return it here, while its readiness and its open
    // invitations must not.
    EXPECT_FALSE(afterCrash.Find(group)->Desc.ReadyForBattle) << "otherwise players could never leave the group";
    EXPECT_THAT(afterCrash.Find(group)->InvitedBy(m_bob.Info.ID), IsEmpty())
        << "the invited player could never be invited again";
}

TEST_F(NeighboursTest, SeeWhoCannotJoinTheLeadersBattle) {
    const int32_t group = FormGroup(m_bobConnection, m_bob, m_ann);
    // The check at the start of the second pass covers the first: Breendalen must not have caused
    // a message. The message expected after the loop therefore comes from Nemeton.
    for (const ArenaType arena : {ArenaType::Breendalen, ArenaType::Nemeton}) {
        EXPECT_THAT(*m_bobMessages, IsEmpty()) << "Ann can fight in Breendalen";
        m_bobConnection.Send<CmdChangeSettingsBattleGroupDesc>([=](auto& request) { request.ArenaTypes = {arena}; });
        SendReady(m_bobConnection, group);
    }
    EXPECT_THAT(*m_bobMessages, ElementsAre("can't fight in this arena yet."));
    // Trying again tells Bob a second time, so he has two messages, but the stored chat of the
    // group keeps one.
    SendReady(m_bobConnection, group);
    EXPECT_EQ(m_bobMessages->size(), 2u);
    const auto chat = Servers->Realm->Chats->GetMessages(Chats::FirstGroupChannel + group);
    ASSERT_EQ(chat.Count(), 1) << "repeated messages must not fill the chat";
    EXPECT_EQ(chat[0].Sender.Type, ChatRecords::ChatMessageSenderDto::Kind::ClanMember)
        << "the group's screen shows no other kind of message";
}

/// Bob continues on another device, while the first one is still connected.
TEST_F(NeighboursTest, SendNothingToANewDeviceBeforeItHasTheVillage) {
    m_bobConnection.IgnoreOtherMessages();
    m_annConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {});
    m_annConnection.SendRequest<CmdInviteInBattleGroupDesc>([&](auto& request) { request.AccountID = m_bob.Info.ID; });
    // Given a URL and a path, this connection doesn't log in by itself. That leaves room to look
    // at the time between the connecting and the loading of the village.
    ServerConnection newDevice(*this, Servers->Url(), m_bob, VillageServer::Path);
    int32_t friendInvitationCount = 0;
    newDevice.HandleMessages<CmdInviteFriendSpecificAccountDesc>([&](auto&) { ++friendInvitationCount; });
    // Nobody presses a button here. The connecting of the new device alone makes the host decline
    // the open invitation on Bob's behalf, and Ann is told.
    const auto declined = WaitForMessage<CmdRejectBattleGroupInviteDesc>(
        m_annConnection, [&] { ConnectWithoutVillage(newDevice, m_bob); });
    EXPECT_EQ(declined->AccountId, m_bob.Info.ID)
        << "the new device doesn't know of the invitation, so nobody could answer it";
    m_annConnection.SendAndWait<CmdFriendOperationAnswerDesc, CmdInviteFriendDesc>(
        [&](auto& request) { request.AccountID = m_bob.Info.ID; });
    // Anything the host had sent to the new device because of the friend request would have
    // arrived by the end of this Sync, so a count of zero is meaningful.
    newDevice.Sync();
    EXPECT_EQ(friendInvitationCount, 0);
}

/// For example after a battle. Later they only see the request in their list.
TEST_F(NeighboursTest, LearnOfFriendRequestsAndNewFriendsWhenTheyReturn) {
    // Takes Bob out of the village on the servers while his connection stays open, so he can
    // return later by requesting the village again.
    Servers->Realm->Leave(m_bob.Info.ID);
    m_annConnection.SendAndWait<CmdFriendOperationAnswerDesc, CmdInviteFriendDesc>(
        [&](auto& request) { request.AccountID = m_bob.Info.ID; });
    // The village is requested without waiting for its answer, since the wait is for the separate
    // message about the friend request.
    const auto request = WaitForMessage<CmdInviteFriendSpecificAccountDesc>(
        m_bobConnection, [&] { m_bobConnection.Send<CmdGetVillageDesc>([](auto&) {}); });
    EXPECT_EQ(request->FriendshipInitiatorAccountID, m_ann.Info.ID);
    EXPECT_EQ(request->FriendshipInitiatorName, m_ann.Player.Name);
    EXPECT_THAT(m_bobConnection.Village->Invites.Invites, IsEmpty()) << "the client ignores requests that it knows";
    // From here on the request must come as part of the village. A second notification would fail
    // the test, and the Sync below gives one time to arrive.
    m_bobConnection.HandleMessages<CmdInviteFriendSpecificAccountDesc>([](auto&) { ADD_FAILURE(); });
    m_bobConnection.SendAndWait<CmdGetVillageAnswerDesc, CmdGetVillageDesc>([](auto&) {});
    m_bobConnection.Sync();
    EXPECT_EQ(m_bobConnection.Village->Invites.Invites.Count(), 1u);

    // The same in the other direction: Ann is away while Bob accepts, and learns of it when she
    // requests her village.
    Servers->Realm->Leave(m_ann.Info.ID);
    m_bobConnection.SendAndWait<CmdFriendOperationAnswerDesc, CmdAddFriendDesc>(
        [&](auto& acceptance) { acceptance.AccountID = m_ann.Info.ID; });
    const auto news = WaitForMessage<CmdAddFriendSpecificAccountDesc>(
        m_annConnection, [&] { m_annConnection.Send<CmdGetVillageDesc>([](auto&) {}); });
    EXPECT_EQ(news->FriendAccountID, m_bob.Info.ID);
    EXPECT_EQ(news->FriendName, m_bob.Player.Name);
    EXPECT_THAT(m_annConnection.Village->Friends.FriendIds, IsEmpty()) << "the client adds the new friend itself";
}

TEST_F(NeighboursTest, ContinueWithoutALeaderWhoClosesTheGameWhileItLoads) {
    const int32_t group = FormGroup(m_annConnection, m_ann, m_bob);
    // The optional makes it possible to destroy the connection in the middle of the test, which is
    // what closing the game looks like to the host.
    std::optional<ServerConnection> loading(std::in_place, *this, Servers->Url(), m_ann, VillageServer::Path);
    ConnectWithoutVillage(*loading, m_ann);
    loading.reset();
    // Ann's first connection still exists, but the host must go by the newer one that has just
    // closed, and hand the group to Bob.
    RunUntil([&] { return Servers->Realm->Groups->Find(group)->Desc.AdminPlayerID == m_bob.Info.ID; });
}

TEST_F(NeighboursTest, LeadAGroupWhoseMembersHaveAllClosedTheGame) {
    m_bobConnection.IgnoreOtherMessages();
    std::optional<ServerConnection> game(std::in_place, *this, m_ann);
    const int32_t group = game->SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
                              ->BattleGroup.BattleGroupID;
    game->SendRequest<CmdInviteInBattleGroupDesc>([&](auto& request) { request.AccountID = m_bob.Info.ID; });
    game.reset();
    // The host notices the closed connection with a delay. Bob must not accept before that, or Ann
    // would still count as present and could remain the leader.
    RunUntil([&] { return !Servers->Realm->OnlinePlayers->IsInVillage(m_ann.Info.ID); });
    const auto joined = m_bobConnection.SendRequest<CmdAcceptInviteInBattleGroupDesc>(
        [&](auto& request) { request.BattleGroupID = group; });
    ASSERT_EQ(joined->AnswerType, AcceptInviteAnswerType::Success);
    EXPECT_EQ(joined->BattleGroup->AdminPlayerID, m_bob.Info.ID) << "otherwise nobody could choose a battle";
}

TEST_F(NeighboursTest, CanAskPlayersInABattleToBeFriends) {
    // Marks Bob as fighting without starting a battle, as the answer is based on this table.
    Servers->Accounts->PlayersInBattle[m_bob.Info.ID] = ArenaType::Nemeton;
    const auto answer =
        m_annConnection.SendAndWait<CmdGetAdditionalInfoFriendAnswerDesc, CmdGetAdditionalInfoFriendDesc>(
            [&](auto& request) { request.AccountIDs = {m_bob.Info.ID}; });
    EXPECT_TRUE(answer->Infos[0].IsInBattle);
    EXPECT_TRUE(answer->Infos[0].CanBeInvited);
}

/// Checking a password is slow on purpose.
TEST_F(NeighboursTest, DoNotWaitForPlayersWhoChangeTheirPassword) {
    // So many iterations make the check of the password take longer than the Sync below. With a
    // quick check the answer might come first, and the test couldn't tell whether the host had
    // been blocked.
    Servers->Accounts->Change(m_ann.Info.ID, [](Account& account) { account.Password.HashIterations = 200'000; });
    std::optional<TextMessage> answer;
    m_annConnection.HandleMessages<CmdChangePasswordAnswerDesc>([&](auto& message) { answer = message.Answer; });
    m_annConnection.Send<CmdChangePasswordDesc>();
    m_annConnection.Sync();
    EXPECT_FALSE(answer) << "the host must serve other requests in the meantime";
    RunUntil([&] { return answer.has_value(); });
    EXPECT_EQ(answer, TextMessage::WrongOldPassword);
}

TEST_F(NeighboursTest, DisconnectDevicesWithTheOldPassword) {
    // The last argument is the device from which the password is changed. That device stays
    // connected, and 0 stands for none of the player's devices.
    const auto change = [this](const char* from, const char* to, int64_t device) {
        return Servers->Accounts->ChangePassword(m_ann.Info.ID, from, to, to, {}, device);
    };
    const int64_t device = Servers->Village->DeviceOf(m_ann.Info.ID);
    EXPECT_EQ(device, Servers->Accounts->DeviceOf(m_ann.Info.ID, m_ann.Info.Token));
    EXPECT_EQ(change("longship", "drakkar", device), TextMessage::None);
    // Gives a disconnection time to arrive, so that the next line doesn't pass merely because it
    // looked too early.
    m_annConnection.Sync();
    EXPECT_TRUE(m_annConnection.IsOpen());
    // The old password is now the one set by the first call. As no device is named this time,
    // Ann's connection must close too.
    EXPECT_EQ(change("drakkar", "longhall", 0), TextMessage::None); // not on this device
    RunUntil([&] { return !m_annConnection.IsOpen(); });
    EXPECT_EQ(*m_annConnection.DisconnectReason, "NeedRelogin");
}

/// The intruder's client may send messages before it receives the disconnection, or ignore it.
TEST_F(NeighboursTest, IgnoreMessagesOfDevicesWithTheOldPassword) {
    // No Sync follows, so the host hasn't necessarily handled this message when the password
    // changes directly on the servers. The two commands sent afterwards come over the same
    // outdated connection.
    m_annConnection.Send<CmdChangeNameDesc>([](auto& request) { request.NewName = "Thief"; });
    Servers->Accounts->ChangePassword(m_ann.Info.ID, "longship", "drakkar", "drakkar");
    m_annConnection.Send<CmdSendMailDesc>([&](auto& request) { request.Recipients = {m_bob.Info.ID}; });
    m_annConnection.Send<CmdDeleteAccountDesc>();
    RunUntil([&] { return !m_annConnection.IsOpen(); });
    // The name shows that the first command was ignored, and that the account is still found shows
    // the same for the deletion.
    EXPECT_EQ(Servers->Accounts->Find(m_ann.Info.ID)->Player.Name, "Ann");
    EXPECT_THAT(Servers->Realm->Villages->GetServerData(m_bob.Info.ID).Mails, IsEmpty());
}

TEST_F(NeighboursTest, ReadEachMailOnceAndAreNotFlooded) {
    int32_t mailCount = 0;
    m_bobConnection.HandleMessages<CmdReceiveContainerDesc>([&](auto& message) {
        // Adds one for a mail and zero for other containers, as a bool converts to 1 or 0.
        mailCount +=
            dynamic_cast<const ZR::MetagameService::IncomingMailContainer*>(message.Container.Get()) != nullptr;
    });
    m_annConnection.Send<CmdSendMailDesc>([&](auto& request) { request.Recipients = {m_bob.Info.ID, m_bob.Info.ID}; });
    // The order matters: Ann's Sync makes sure that the host has handled the mail, and Bob's that
    // he has received what the host sent him.
    m_annConnection.Sync();
    m_bobConnection.Sync();
    EXPECT_EQ(mailCount, 1) << "even if the mail names Bob twice";
    // A hundred mails at once must cost the sender the connection, not just the surplus mails.
    const auto flood = [&](ServerConnection& connection) {
        for (int i = 0; i < 100; ++i)
            connection.Send<CmdSendMailDesc>([&](auto& request) { request.Recipients = {m_bob.Info.ID}; });
        connection.Sync();
        EXPECT_FALSE(connection.IsOpen());
    };
    flood(m_annConnection);
    // Ann returns five times and floods again. Together with the first flood that makes 600 mails,
    // of which fewer than 40 may reach Bob, so the limit has to belong to the account.
    for (int i = 0; i < 5; ++i) {
        ServerConnection next(*this, m_ann);
        flood(next);
    }
    m_bobConnection.Sync();
    EXPECT_LT(mailCount, 40) << "a new connection must not reset the limit";
}

TEST_F(NeighboursTest, GetTheirMailAfterALostConnection) {
    const auto eve = AddPlayer("Eve");
    int32_t mailCount = 0;
    const auto connectEve = [&] {
        // The handler is set up by a callback of the constructor, because waiting mails may arrive
        // while the connection is still being established.
        return std::make_unique<ServerConnection>(*this, eve, [&](ServerConnection& connection) {
            connection.HandleMessages<CmdReceiveContainerDesc>([&](auto& message) {
                mailCount +=
                    dynamic_cast<const ZR::MetagameService::IncomingMailContainer*>(message.Container.Get()) != nullptr;
            });
        });
    };
    const auto write = [&] {
        m_annConnection.Send<CmdSendMailDesc>([&](auto& request) { request.Recipients = {eve.Info.ID}; });
        m_annConnection.Sync();
    };
    write();
    // The temporary is destroyed at the end of this statement. The mail must not count as
    // delivered because of it.
    ServerConnection(*this, eve); // disconnects before it receives anything
    auto connection = connectEve();
    connection->Sync();
    // Reading the counter also resets it, so each check counts only what has arrived since the
    // previous one.
    EXPECT_EQ(std::exchange(mailCount, 0), 1);
    write(); // the servers still use her old connection, which may be broken
    // The new connection is established before the assignment destroys the old one. Both add to
    // the same counter, so the mail may be counted twice, and the check below asks for at least
    // one.
    connection = connectEve();
    connection->Sync();
    EXPECT_GE(std::exchange(mailCount, 0), 1);
    for (const bool mayBeLost : {true, false}) {
        // In the first pass the request comes too early and the mail is sent again to the next
        // connection. In the second it comes after eleven seconds, so the mail is deleted and the
        // next connection receives nothing.
        if (!mayBeLost) AdvanceTime(11s);
        // The host deletes mails at the first request about the village that comes over ten seconds after it sent them.
        // A ping isn't enough.
        connection->SendAndWait<CmdGetBlackListAnswerDesc, CmdGetBlackListDesc>([](auto&) {});
        connection = connectEve();
        connection->Sync();
        EXPECT_EQ(std::exchange(mailCount, 0) > 0, mayBeLost)
            << "mails are sent again unless the client was still there after ten seconds";
    }
}

TEST_F(NeighboursTest, CannotFillTheMailboxOfAbsentPlayers) {
    const auto eve = AddPlayer("Eve");
    int32_t recipientCount = 0;
    m_annConnection.HandleMessages<CmdReceiveContainerDesc>([&](auto& message) {
        // The sender gets a copy of each mail that lists its recipients. Adding them up shows how
        // many mails were really addressed to Eve.
        if (const auto* sent = dynamic_cast<const ZR::MetagameService::OutgoingMailContainer*>(message.Container.Get()))
            recipientCount += sent->Data.Recipients.Count();
    });
    const auto write = [&](ServerConnection& connection) {
        for (int i = 0; i < 25; ++i)
            connection.Send<CmdSendMailDesc>([&](auto& request) {
                request.Subject = "Ships";
                request.Recipients = {eve.Info.ID};
            });
        connection.Sync();
    };
    // Both write 25 mails, five more than may reach an absent player from one sender. Bob gets his
    // full 20 although Ann has used up hers, so the limit counts per sender.
    write(m_annConnection);
    write(m_bobConnection);
    EXPECT_EQ(recipientCount, 20);
    const auto countOf = [&](const std::string& sender) {
        return Servers->Realm->Villages->Modify(eve.Info.ID, [&](HostVillage& village) {
            return std::ranges::count_if(village.ServerData.Mails,
                                         [&](const auto& mail) { return mail.Sender.AccountName == sender; });
        });
    };
    EXPECT_EQ(countOf("Ann"), 20);
    EXPECT_EQ(countOf("Bob"), 20);
    // Five senders have written before Gil, with 25 attempts each. His mails must still find room,
    // so a full mailbox can't simply refuse newcomers.
    for (const std::string name : {"Cid", "Dan", "Fay", "Gil"}) {
        ServerConnection other(*this, AddPlayer(name));
        write(other);
    }
    EXPECT_GT(countOf("Gil"), 10) << "players must be able to write, even if others have filled the mailbox";
}

TEST_F(NeighboursTest, CanChatAlthoughAPlayerWritesAllTheTime) {
    // The chat of a clan has the clan's ID added to a fixed base as its channel number. Other
    // tests subtract the base to get the ID back.
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    int32_t rejectedCount = 0;
    // The host reports a rejected message as an action on Ann's village, not as an answer to her
    // command.
    m_annConnection.HandleMessages<CmdProcessVillageActionDesc>([&](auto& message) {
        for (const VillageActionDesc& action : message.Actions)
            rejectedCount += dynamic_cast<const VillageActionBanChatData*>(action.Data.Get()) != nullptr;
    });
    for (int i = 0; i < 100; ++i)
        m_annConnection.Send<CmdSendChannelChatMessageDesc>([=](auto& request) {
            request.ChannelID = channel;
            request.Text = "Hear me!";
        });
    m_annConnection.Sync();
    EXPECT_TRUE(m_annConnection.IsOpen());
    m_bobConnection.Sync();
    EXPECT_LT(std::ranges::count(*m_bobMessages, "Hear me!"), 50) << "most of so many messages must be rejected";
    EXPECT_THAT(*m_bobMessages, Contains("Hear me!"));
    // No message may vanish silently: if Bob has received 30, for instance, Ann must have been
    // told of 70. Both connections have been synchronized before, so neither count is still
    // growing.
    EXPECT_EQ(rejectedCount + std::ranges::count(*m_bobMessages, "Hear me!"), 100)
        << "Ann must be notified of each rejected message";

    rejectedCount = 0;
    // This starts right after the burst, so the limit must have recovered enough after one second.
    // The Sync in each pass makes the host handle the message at its own time, instead of many at
    // once.
    for (int i = 0; i < 60; ++i) {
        AdvanceTime(std::chrono::seconds(1));
        m_annConnection.Send<CmdSendChannelChatMessageDesc>([=](auto& request) {
            request.ChannelID = channel;
            request.Text = "I have a lot to say.";
        });
        m_annConnection.Sync();
    }
    EXPECT_EQ(rejectedCount, 0) << "a message per second must be accepted";
}

TEST_F(NeighboursTest, TalkInTheirClan) {
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    EXPECT_TRUE(SendToBob("To the ships!", channel)) << *m_bobConnection.DisconnectReason;
    const auto loaded =
        m_bobConnection.SendRequest<CmdLoadChannelChatDesc>([=](auto& request) { request.ChannelID = channel; });
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->Messages.Last().Text, "To the ships!");

    const int32_t clan = channel - Chats::FirstClanChannel, stranger = AddPlayer("Eve").Info.ID;
    // In an open clan the stranger can join without an invitation, which the loop below depends
    // on.
    Servers->Clans->Modify(m_ann.Info.ID, {.InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open});
    for (int i = 0; i < 30; ++i) {
        // The names run from "Evea" to "Evez" and start again at "Evea" when i is 26. News that is
        // merged by name would therefore still pile up, so it has to be recognized by the account.
        Servers->Accounts->ChangeName(stranger, "Eve" + std::string(1, char('a' + i % 26)));
        Servers->Clans->Join(stranger, {.ClanId = clan});
        Servers->Clans->Leave(stranger);
    }
    const auto messages = Servers->Realm->Chats->GetMessages(channel);
    EXPECT_TRUE(messages.Exists([](const auto& message) { return message.Text == "To the ships!"; }))
        << "the news of a stranger who comes and goes under new names must not displace messages";
    // The last entry must be the stranger's latest departure, which shows that such news is still
    // recorded and not just suppressed.
    EXPECT_TRUE(dynamic_cast<const ChatRecords::ClanMemberLeft*>(messages.Last().MediaContent.Get()));
}

TEST_F(NeighboursTest, AcceptNobodyWhoHasJoinedAnotherClanOrDeletedTheirAccount) {
    const int32_t clan = CreateClan();
    // With this policy, joining only leaves a request that the clan has to answer.
    Servers->Clans->Modify(m_ann.Info.ID, {.InvitePolicy = ClanRecords::ClanInvitePolicyDto::UseJoinRequests});
    const int32_t eve = AddPlayer("Eve").Info.ID, dan = AddPlayer("Dan").Info.ID;
    const auto isRequestWithdrawn = [&](int32_t player, const std::function<void()>& action) {
        Servers->Clans->Join(player, {.ClanId = clan});
        // The request is made before the action, and the action must both withdraw it and send Ann
        // an update of the clan.
        WaitForMessage<CmdUpdateClanDesc>(m_annConnection, action); // her chat then hides the request
        return Servers->Clans->Get(clan).Requests.empty();
    };
    EXPECT_TRUE(isRequestWithdrawn(eve, [&] { Servers->Clans->Join(eve, {.ClanId = 1}); }));
    EXPECT_TRUE(isRequestWithdrawn(dan, [&] { Servers->Realm->DeleteAccount(dan); }));
}

TEST_F(NeighboursTest, TheMessagesOfAClanAreDeletedWithItsLastMember) {
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    for (ServerConnection* connection : {&m_annConnection, &m_bobConnection}) connection->IgnoreOtherMessages();
    // The order of the deletions is the point: the leader can't go while Bob is a member, the
    // messages outlast Bob, and Ann can go once she is alone.
    EXPECT_FALSE(Servers->Realm->DeleteAccount(m_ann.Info.ID)) << "the clan needs its leader";
    EXPECT_TRUE(Servers->Realm->DeleteAccount(m_bob.Info.ID));
    // Also proves that there are messages at all, without which the last check would pass for
    // nothing.
    EXPECT_FALSE(Servers->Realm->Chats->GetMessages(channel).empty());
    EXPECT_TRUE(Servers->Realm->DeleteAccount(m_ann.Info.ID));
    EXPECT_TRUE(Servers->Realm->Chats->GetMessages(channel).empty());
}

TEST_F(NeighboursTest, CanBeMutedByAModerator) {
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    Servers->Realm->Villages->Modify(m_bob.Info.ID, [](auto& village) { village.PlayerDesc.IsModerator = true; });
    // A negative number of days puts the end of the ban into the past, which lifts it.
    const auto banAnn = [&](ServerConnection& sender, double days) {
        sender.Send<CmdBanPlayerDesc>([&](auto& request) {
            request.AccountID = m_ann.Info.ID;
            request.BanEndDate = GameTime().AddDays(days);
        });
        sender.Sync();
    };
    banAnn(m_bobConnection, 1);
    banAnn(m_annConnection, -1); // Ann can't shorten her own ban
    m_annConnection.Send<CmdSendChannelChatMessageDesc>([&](auto& request) {
        request.ChannelID = channel;
        request.Text = "Fools!";
    });
    m_annConnection.Sync();
    banAnn(m_bobConnection, -1);
    // "Sorry." is sent later to the same channel. Once Bob has it, "Fools!" would have reached him
    // too if it had been accepted, so the next check isn't premature.
    EXPECT_TRUE(SendToBob("Sorry.", channel));
    EXPECT_THAT(*m_bobMessages, Not(Contains("Fools!")));
}

TEST_F(NeighboursTest, SeeBattlesSharedByAModerator) {
    const auto battle = base::Make<VillageActionBattleEndData>();
    battle->BattleID = battle->ReplayInfoDesc.BattleId = 7;
    // The battle is recorded in Ann's village, yet Bob shares it, so a moderator isn't limited to
    // battles of their own.
    Servers->Realm->Villages->ApplyAction({m_ann.Info.ID, battle});
    const auto share = [&](int32_t id) {
        const auto answer = m_bobConnection.SendRequest<CmdShareReplayRegionChatRequestDesc>([=](auto& request) {
            request.BattleID = id;
            request.Message = "Look!";
        });
        // True only if the answer sets a cooldown that ends in the future. An attempt that fails
        // must not use up the moderator's turn.
        return answer && answer->ReplayRegionChatTimeout > GameTime();
    };
    Servers->Realm->Villages->Modify(m_bob.Info.ID, [](HostVillage& village) {
        village.PlayerDesc.IsModerator = true;
        village.VillageController->AddBattlePoints(100'000); // beginners can't write in the region's chat
    });
    m_bobConnection.IgnoreOtherMessages();
    EXPECT_FALSE(share(8)) << "battle 8 doesn't exist, so no cooldown must start";
    EXPECT_TRUE(share(7));
    EXPECT_EQ(Servers->Realm->Chats->GetMessages(Chats::Region).Last().Text, "Look!");
}

/// New members receive the earlier messages, but don't receive them again when their rank changes.
TEST_F(NeighboursTest, SeeThePreviousMessagesOfTheirClan) {
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    // Uses a text of exactly the permitted length, so the longest possible message has to survive
    // being stored and sent again.
    EXPECT_TRUE(SendToBob(std::string(base::Limits::ChatText, 'x'), channel));
    Servers->Clans->Leave(m_bob.Info.ID);
    EXPECT_FALSE(Servers->Realm->Channels->CanRead(m_bob.Info.ID, channel));
    // Without this, the text that Bob received as a member the first time would satisfy the check
    // after his return.
    m_bobMessages->clear();
    Servers->Clans->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Clans->Join(m_bob.Info.ID, {.ClanId = channel - Chats::FirstClanChannel,
                                         .InviteId = Servers->Clans->InvitationsTo(m_bob.Info.ID)[0].Id});
    m_bobConnection.Sync();
    EXPECT_THAT(*m_bobMessages, Contains(std::string(base::Limits::ChatText, 'x')));
    m_bobMessages->clear();
    Servers->Clans->ChangeRank(m_ann.Info.ID, m_bob.Info.ID, ClanRankType::Elder);
    m_bobConnection.Sync();
    // The handler of the fixture turns the missing text into an empty string. The exact match also
    // rules out that the old message has been sent again.
    EXPECT_THAT(*m_bobMessages, ElementsAre("")) << "only the news of the new rank, which has no text";
}

TEST_F(NeighboursTest, GetGoldForTheirClanWhenASeasonEnds) {
    const int32_t clan = CreateClan();
    // The first tick takes place before any time has passed, and must not pay anything.
    Servers->Realm->Tick();
    EXPECT_EQ(Servers->Clans->Get(clan).Bank.Balance, 0);
    for (int i = 0; i < 2; ++i) {
        AdvanceTime(std::chrono::days(31));
        // Several ticks follow each jump in time, but the end of a season must be paid once: the
        // balance is 100 after the first pass and 200 after the second.
        for (int j = 0; j < 3; ++j) Servers->Realm->Tick();
        EXPECT_EQ(Servers->Clans->Get(clan).Bank.Balance, 100 * (i + 1));
    }
    EXPECT_EQ(Servers->Clans->Get(clan).Bank.Transfers.Last().Type, ClanRecords::ClanBankTransferType::SeasonEndAward);
}

TEST_F(NeighboursTest, ForgetPlayersWhoDeleteTheirAccount) {
    BecomeFriends();
    const int32_t eve = AddPlayer("Eve").Info.ID;
    // Eve's request is still open when her account is deleted. Ann must be told that it is gone,
    // or her client would go on showing it.
    WaitForMessage<CmdRejectFriendSpecificAccountDesc>(m_annConnection, [&] {
        Servers->Friends->Invite(eve, m_ann.Info.ID);
        Servers->Realm->DeleteAccount(eve);
    });
    const int32_t channel = Chats::FirstClanChannel + CreateClan();
    m_bobConnection.Send<CmdSendChannelChatMessageDesc>([=](auto& request) {
        request.ChannelID = channel;
        request.Text = "Farewell!";
    });
    // Waits until Bob's own message has come back to him, which means that the chat holds
    // something of his to remove. SendToBob doesn't help here, because it writes as Ann.
    RunUntil([&] { return testing::Value(*m_bobMessages, Contains("Farewell!")) || !m_bobConnection.IsOpen(); });
    // Bob deletes his account through his client, unlike Eve, and Ann's client has to be told to
    // remove him from her friends.
    WaitForMessage<CmdRemoveFriendSpecificAccountDesc>(m_annConnection, [&] {
        m_bobConnection.SendAndWait<CmdDeleteAccountAnswerDesc, CmdDeleteAccountDesc>([](auto&) {});
    });
    EXPECT_THAT(GetFriends(m_ann), IsEmpty());
    EXPECT_EQ(Servers->Clans->GetOwn(m_ann.Info.ID).Members.Count(), 1);
    EXPECT_FALSE(Servers->Accounts->FindByToken(m_bob.Info.Token));
    // The message was written to a clan that still exists with Ann in it, so it must disappear
    // because of its author and not together with the channel.
    for (const auto& message : Servers->Realm->Chats->GetMessages(channel))
        EXPECT_NE(message.Sender.AccountId, m_bob.Info.ID) << message.Text.value_or("");
}

}
}
