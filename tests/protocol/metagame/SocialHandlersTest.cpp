/*
 * Passes messages from the server to their handlers, and checks how the player's village changes
 * and which calls and events follow, in which order. The fixture itself stands in for the session
 * client and the battle search that the handlers find through singletons. It applies changes to a
 * test village and writes a log, which HandleAndGetLog returns for one message at a time. The last
 * tests do the same for containers, which are dispatched by their class.
 */
#include "protocol/metagame/SocialHandlers.h"

#include "base/RandomValue.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/metagame/ContainerHandlers.h"
#include "protocol/metagame/IVillageSessionClient.h"
#include "village/TestVillage.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Core::SingletonManual;

constexpr int32_t Me = 10001, Ann = 20001, Bob = 20002;

/// The village of a player who is searching for a battle.
class SocialHandlersTest : public testing::Test, IVillageSessionClient, IBattleSearch {
protected:
    SocialHandlersTest() {
        // The handlers get no reference to the fixture, so it has to be registered before the
        // first of them runs.
        SingletonManual<IVillageSessionClient>::SetInstance(this);
        SingletonManual<IBattleSearch>::SetInstance(this);
        Village.PlayerDesc.AccountID = Village.AccountID = Me;
        Village.BattleGroup.BattleGroupID = 5;
        Village.BattleGroup.AdminPlayerID = Ann;
        // All three members start out ready. The group is led by Ann and not by the player, which
        // matters when somebody leaves.
        for (const int32_t account : {Me, Ann, Bob}) Village.JoinBattleGroup({account, true});
    }
    ~SocialHandlersTest() override {
        // The singletons hold plain pointers to this fixture, which would outlive it otherwise.
        SingletonManual<IVillageSessionClient>::SetInstance(nullptr);
        SingletonManual<IBattleSearch>::SetInstance(nullptr);
    }

    /// Returns the calls that the message causes. "Event" is the event of its handler.
    template <class H, class F> std::string HandleAndGetLog(F fill) {
        // Each call starts with an empty log, but the village keeps its changes, so a second call
        // shows how a repeated message is treated.
        m_log.clear();
        H handler;
        handler.Desc = CmdDesc::Get<typename H::Message>();
        fill(*handler.Desc);
        // Local, so that the subscription ends with this call and the next one doesn't log each
        // event twice.
        BX::Core::Subscriptions subscriptions;
        // Handlers without this event are run too, and then just the calls are logged.
        if constexpr (requires { H::EventExecute; })
            subscriptions.Add(H::EventExecute, [this](const auto&) { m_log += "Event "; });
        // Runs before Execute, as for a received message. An exception from either goes on to the
        // test.
        handler.Validate();
        handler.Execute();
        return m_log;
    }
    std::string GetReadyStates() const {
        std::string ready;
        for (const auto& [account, player] : Village.BattleGroup.Players)
            if (player.ReadyForBattle) ready += std::to_string(account) + " ";
        return ready;
    }

    TestVillage Village;

private:
    // Through this, the handlers work on the village that the test inspects.
    VillageSessionBase& Session() override { return Village; }
    void RemoveCharacterFromClient(int32_t dbid) override { m_log += base::Format("RemoveHero{0} ", dbid); }
    void AddFriendFromServer(int32_t accountID) override { Village.AddFriend(accountID); }
    void RemoveFriendFromServer(int32_t accountID) override { Village.RemoveFriend(accountID); }
    // Both changes the village and logs the name, so a test can tell whether the handler passed
    // the invitation on or dropped it as a duplicate.
    void AddInviteInBattleGroup(int32_t initiator, int32_t invited, int32_t group, const std::string& name) override {
        Village.AddInviteInBattleGroup(initiator, invited, group);
        m_log += name + " invites ";
    }
    void AcceptInviteInBattleGroup(const ZR_Core::BattleGroupDesc& group) override { Village.SetBattleGroup(group); }

    // The answers here are fixed: there is always a search to stop and a queue to leave. Whether
    // "StopSearch" or "LeaveQueue" is logged thus depends on the handler and its message.
    bool IsSearchingForBattle() const override { return true; }
    bool IsBattleStarting() const override { return false; }
    void StopSearchForBattle() override { m_log += "StopSearch "; }
    bool IsAnyControllerInProcess() const override { return true; }
    void LeaveAnyBattleQueue() override { m_log += "LeaveQueue "; }
    void StartBattleLobby() override { m_log += "StartLobby "; }
    void StopBattleGroupReadyControllerTry() override {}

    std::string m_log;
};

TEST_F(SocialHandlersTest, FriendsAreAddedAndRemovedOnce) {
    const auto add = [](auto& message) { message.FriendAccountID = Ann; };
    const auto remove = [](auto& message) { message.FriendshipRemoveIniciatorAccountID = Ann; };
    EXPECT_EQ(HandleAndGetLog<CmdAddFriendSpecificAccount>(add), "Event ");
    // She is a friend already, so not even the event is raised. The same holds below for the
    // second removal.
    EXPECT_EQ(HandleAndGetLog<CmdAddFriendSpecificAccount>(add), "");
    EXPECT_EQ(HandleAndGetLog<CmdRemoveFriendSpecificAccount>(remove), "Event ");
    EXPECT_EQ(HandleAndGetLog<CmdRemoveFriendSpecificAccount>(remove), "");
}

TEST_F(SocialHandlersTest, AnInvitationCountsOnce) {
    const auto invite = [](auto& message) {
        message.InitiatorInviteAccountID = 3;
        message.InitiatorInviteName = "Cat";
        message.BattleGroupID = 8;
    };
    EXPECT_EQ(HandleAndGetLog<CmdInviteInBattleGroupSpecificAccount>(invite), "Cat invites ");
    // The same player and group again: the invitation is still open, so the client isn't told a
    // second time.
    EXPECT_EQ(HandleAndGetLog<CmdInviteInBattleGroupSpecificAccount>(invite), "");
    const auto recall = [](auto& message) { message.InitiatorAccountId = 3, message.BattleGroupId = 8; };
    EXPECT_EQ(HandleAndGetLog<CmdRecallBattleGroupInvite>(recall), "Event ");
    EXPECT_FALSE(Village.IsHaveInviteInBattleGroup(3, 8));
}

TEST_F(SocialHandlersTest, AcceptingAnInvitationReplacesTheGroup) {
    using enum AcceptInviteAnswerType;
    // A refusal raises the event but leaves both the group and the search alone.
    EXPECT_EQ(HandleAndGetLog<CmdAcceptInviteInGroupAnswer>([](auto& answer) { answer.AnswerType = GroupFull; }),
              "Event ");
    EXPECT_EQ(Village.BattleGroup.BattleGroupID, 5);
    // The search belonged to the old group, so it is stopped, and this happens before listeners
    // hear of the new group.
    EXPECT_EQ(HandleAndGetLog<CmdAcceptInviteInGroupAnswer>([](auto& answer) {
                  answer.AnswerType = Success;
                  answer.BattleGroup.emplace().BattleGroupID = 6;
              }),
              "StopSearch Event ");
    EXPECT_EQ(Village.BattleGroup.BattleGroupID, 6);
    EXPECT_THROW(HandleAndGetLog<CmdAcceptInviteInGroupAnswer>([](auto&) {}), base::NotImplementedException)
        << "the answer has no type";
}

TEST_F(SocialHandlersTest, MembersJoinAndLeave) {
    // Recorded first, so that the test can show that the invitation is gone once the player has
    // joined.
    Village.AddOutcomingInviteToBattleGroup(3);
    EXPECT_EQ(
        HandleAndGetLog<CmdAcceptInviteInBattleGroupSpecificAccount>([](auto& m) { m.InvitePlayerDesc.AccountID = 3; }),
        "LeaveQueue Event ");
    EXPECT_TRUE(Village.IsPlayerInBattleGroup(3));
    EXPECT_FALSE(Village.HasOutcomingInviteToBattleGroup(3));

    using enum CmdLeaveBattleGroupAnswerDesc::LeaveBattleGroupAnswerType;
    for (const auto answer : {BattleGroupReady, Allow}) {
        // Checked before each answer: in the second round, it proves that the answer
        // BattleGroupReady removed nobody. The answer Allow then does.
        EXPECT_TRUE(Village.IsPlayerInBattleGroup(3));
        HandleAndGetLog<CmdLeaveBattleGroupAnswer>([&](auto& m) { m.AnswerType = answer, m.LeavingAccountId = 3; });
    }
    EXPECT_FALSE(Village.IsPlayerInBattleGroup(3));
    // The leader leaves, and the message names the successor, whom the group must take over.
    HandleAndGetLog<CmdLeaveBattleGroupSpecificAccount>([](auto& m) { m.LeaveAccountID = Ann, m.AdminPlayerID = Bob; });
    EXPECT_EQ(Village.BattleGroup.AdminPlayerID, Bob);
}

TEST_F(SocialHandlersTest, NoMemberIsReadyWithoutTheLeader) {
    const auto leave = [this](int32_t account) {
        return HandleAndGetLog<CmdPlayerReadyForBattleInBattleGroupSpecificAccount>(
            [&](auto& m) { m.AccountID = account, m.IsReady = BattleGroupPlayerReadyState::Leave; });
    };
    // A member who isn't the leader loses just his own readiness, so the player and Ann stay
    // ready.
    EXPECT_EQ(leave(Bob), "Event ");
    EXPECT_EQ(GetReadyStates(), "10001 20001 ");
    EXPECT_EQ(leave(3), "Event ") << "the player has already left the group";
    // Ann leads the group, so her leaving also ends the readiness of the player, who did nothing.
    EXPECT_EQ(leave(Ann), "Event ");
    EXPECT_EQ(GetReadyStates(), "");
}

TEST_F(SocialHandlersTest, MembersWhoAreStillReadyContinueToWait) {
    const auto changeState = [this](BattleGroupReadyState state) {
        return HandleAndGetLog<CmdBattleGroupReadyForBattle>([&](auto& message) { message.State = state; });
    };
    // The order of these calls matters, because each starts from the readiness that the one before
    // has left.
    EXPECT_EQ(changeState(BattleGroupReadyState::Ready), "Event ");
    // The player is still ready here, so after the search is stopped, the lobby is started again
    // for the wait.
    EXPECT_EQ(changeState(BattleGroupReadyState::SomeoneDisconnected), "StopSearch Event StartLobby ");
    EXPECT_EQ(changeState(BattleGroupReadyState::SomeoneHasBadPings), "StopSearch Event "); // nobody stays ready
    EXPECT_EQ(changeState(BattleGroupReadyState::SomeoneCancelBattle), "StopSearch Event ")
        << "the player isn't ready any more";
}

TEST_F(SocialHandlersTest, EachRemovedHeroIsReported) {
    // The event is raised once for each hero, directly after its removal, and not once for the
    // whole message.
    EXPECT_EQ(HandleAndGetLog<CmdRemoveCharacters>([](auto& message) {
                  message.CharactersIDs = {1, 2};
              }),
              "RemoveHero1 Event RemoveHero2 Event ");
}

TEST_F(SocialHandlersTest, AnAnswerReachesItsRequester) {
    std::string notifications;
    BX::Core::Subscriptions subscriptions;
    // The event is kept separately for each type of list. Two types are subscribed here, to show
    // that just the one named in the answer is notified.
    for (const auto type : {FriendListType::Friends, FriendListType::Search})
        subscriptions.Add(CmdGetAdditionalInfoFriendAnswer::EventExecute[type],
                          [&notifications, type](const auto&) { notifications += base::EnumText(type) + " "; });
    CmdGetAdditionalInfoFriendAnswer handler;
    handler.Desc = CmdDesc::Get<CmdGetAdditionalInfoFriendAnswerDesc>();
    handler.Desc->ListType = FriendListType::Search;
    handler.Execute();
    EXPECT_EQ(notifications, "Search ");
    // No event is kept for this number, so the lookup throws instead of dropping the answer
    // silently.
    handler.Desc->ListType = FriendListType(9);
    EXPECT_THROW(handler.Execute(), base::KeyNotFoundException);
}

// ---- Containers

using namespace ZR::MetagameService;

TEST_F(SocialHandlersTest, AContainerReachesItsListeners) {
    const auto& handler = RetranslateContainers::DefaultHandler();
    ChangeBattleGroupSettingsContainer settings;
    settings.ArenaTypes = {ArenaType::Ting};
    settings.BattleMode = BattleMode::Rating;
    // This call changes the village, while CallEvent below notifies listeners. They are separate
    // steps, and neither does the work of the other.
    handler.CallSessionEvent(settings, Village);
    EXPECT_EQ(Village.BattleGroup.ArenaTypes[0], ArenaType::Ting);

    std::string notifications;
    IContainerEvents events;
    events.EventAccountContainerRecieved += [&](const AccountContainer&) { notifications += "account "; };
    events.EventMulticastContainerRecieved += [&](const MulticastAccountContainer&) { notifications += "accounts "; };
    // The settings go to several accounts and the mail to one, so they reach different events, in
    // the order of the calls.
    handler.CallEvent(settings, events);
    handler.CallEvent(IncomingMailContainer(), events);
    handler.CallEvent(SessionStateContainer(), events); // has no event
    EXPECT_EQ(notifications, "accounts account ");
}

TEST_F(SocialHandlersTest, AllContainersAreKnown) {
    const std::set<std::string_view> bases = {"AccountContainer", "MulticastAccountContainer", "ChatChannelContainer"};
    int count = 0;
    // Goes through the registered record types, so a new container is tested without being listed
    // here.
    for (const base::RecordType* type : base::RecordType::All()) {
        if (!type->Name().starts_with("ZR.MetagameService.") || !type->Name().ends_with("Container")) continue;
        // These are the classes from which the others derive, and they have no handler of their
        // own.
        if (bases.contains(type->SimpleName())) continue;
        const auto record = base::tests::NewRecord(*type);
        // The cast isn't checked at run time. It relies on the filter by name above to let through
        // just classes derived from BaseContainer.
        const auto* container = static_cast<const BaseContainer*>(record.get());
        EXPECT_NO_THROW(RetranslateContainers::DefaultHandler().CallSessionEvent(*container, Village)) << type->Name();
        ++count;
    }
    // Guards against a filter that matches too little, in which case the loop would pass without
    // testing much. It has to be raised with each new container.
    EXPECT_EQ(count, 28);
    const CompositeRetranslateContainerHandler noHandlers;
    // Add returns a new handler and leaves the old one as it was, which is why `noHandlers` still
    // throws below. The nullptr registers a container that is known but needs no action, so it is
    // accepted silently.
    const auto oneHandler = noHandlers.Add<AddFriendContainer, nullptr>();
    oneHandler.CallSessionEvent(AddFriendContainer(), Village);
    EXPECT_THROW(noHandlers.CallSessionEvent(AddFriendContainer(), Village), base::InvalidOperationException);
    // A second entry for the same container is an error, rather than a replacement of the first.
    EXPECT_THROW((oneHandler.Add<AddFriendContainer, nullptr>()), base::ArgumentException);
}

}
}
