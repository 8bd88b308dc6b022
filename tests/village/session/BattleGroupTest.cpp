/*
 * Tests the state that a village keeps about battle groups and invitations, to groups as well as
 * to friends. The fixture puts two players into a group; the tests then call the village's methods
 * as if news had arrived and check its fields, its answers and the events it raises. Events are
 * collected in one string, so their order and number are checked together with their content.
 */
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"

#include <gtest/gtest.h>

namespace {

using namespace ZR::MetagameService;

class BattleGroupTest : public testing::Test {
protected:
    static constexpr int32_t Ann = 30001, Bob = 30002;

    // Sets up group 5 with Ann ready and Bob not. The ID of each player appears twice, as the key
    // and inside the description, and both must be the same.
    BattleGroupTest() {
        ZR_Core::BattleGroupDesc group;
        group.BattleGroupID = 5;
        group.Players = {{Ann, {Ann, /*ReadyForBattle*/ true}}, {Bob, {Bob, /*ReadyForBattle*/ false}}};
        Village.SetBattleGroup(group);
    }
    /// Changes the state of the group while Ann is ready and Bob isn't. Returns the names of all who are ready
    /// afterwards, including "group" for the group itself.
    std::string ChangeStateAndListReady(BattleGroupReadyState state) {
        // Both flags are set again on each call, so a result doesn't depend on the states tested
        // before. The flag of the group isn't reset.
        Village.BattleGroup.Players[Ann].ReadyForBattle = true;
        Village.BattleGroup.Players[Bob].ReadyForBattle = false;
        Village.SetBattleGroupReadyForBattle(state);
        std::string ready = Village.BattleGroup.ReadyForBattle ? "group " : "";
        // Whoever isn't Ann is written as Bob, so this works only while the group consists of
        // these two.
        for (const auto& [id, player] : Village.BattleGroup.Players)
            if (player.ReadyForBattle) ready += id == Ann ? "Ann " : "Bob ";
        return ready;
    }
    TestVillage Village;
};

// Ready makes everybody ready, even Bob. StartBattle and SomeoneHasBadPings clear all flags, while
// SomeoneDisconnected leaves the players as they were, which is why Ann remains.
TEST_F(BattleGroupTest, GetsReadyTogether) {
    EXPECT_EQ(ChangeStateAndListReady(BattleGroupReadyState::Ready), "group Ann Bob ");
    // The times can be equal only if the clock of the test environment doesn't advance between the
    // two calls.
    EXPECT_EQ(Village.BattleGroup.ReadyForBattleTime, Village.Environment->UtcNow());
    EXPECT_EQ(ChangeStateAndListReady(BattleGroupReadyState::StartBattle), "");
    EXPECT_EQ(ChangeStateAndListReady(BattleGroupReadyState::SomeoneDisconnected), "Ann ");
    EXPECT_EQ(ChangeStateAndListReady(BattleGroupReadyState::SomeoneHasBadPings), "");
    Village.ReadyForBattleInBattleGroup(Bob, BattleGroupPlayerReadyState::Ready);
    EXPECT_TRUE(Village.IsPlayerReadyForBattleInBattleGroup(Bob));
    Village.LeaveBattleGroup(Bob);
    Village.ReadyForBattleInBattleGroup(Bob, BattleGroupPlayerReadyState::Ready); // Bob has already left
    EXPECT_FALSE(Village.IsPlayerInBattleGroup(Bob));
}

TEST_F(BattleGroupTest, InvitesPlayersWhoCanCome) {
    const auto canInvite = [this](int32_t account) {
        // Filled in by the call, but of no interest here.
        base::DateTime time;
        return Village.CanInviteToBattleGroup(account, time);
    };
    Village.PlayerDesc.BlackListedAccountIds = {666};
    // Three different reasons for a refusal: the player's own account, a blocked one and a member
    // of the group.
    for (const int32_t account : {Village.AccountID, 666, Ann}) EXPECT_FALSE(canInvite(account)) << account;
    EXPECT_TRUE(canInvite(3));
    Village.AddOutcomingInviteToBattleGroup(3);
    EXPECT_FALSE(canInvite(3));
    // This question ignores the invitation that is already on its way, unlike the one above.
    EXPECT_TRUE(Village.CanInviteToBattleGroupPotentially(3));
    // Ann, Bob and 4 now make three, so there is no room for 5, although nothing else speaks
    // against that account.
    Village.JoinBattleGroup({4});
    EXPECT_FALSE(canInvite(5)) << "a group that isn't ready has at most three players";

    Village.ClearBattleGroup();
    // -1 stands for having no group.
    EXPECT_EQ(Village.VillageController->BattleGroupID, -1);
    EXPECT_TRUE(canInvite(3)) << "the group's invitations are cleared";
    // Ann was refused above only as a member, which she no longer is.
    EXPECT_TRUE(canInvite(Ann));
}

TEST_F(BattleGroupTest, WithdrawsInvitations) {
    std::string notifications;
    // Raised when an invitation has been removed, so that the player can be invited again.
    Village.EventAllowOutcomingBattleGroupInvite +=
        [&](int32_t account, int32_t group) { notifications += base::Format("removed: {0} to {1}, ", account, group); };
    Village.EventChangedOutcomingInviteState +=
        [&](int32_t account) { notifications += base::Format("changed: {0}, ", account); };
    // Done after the handlers were added: the expected text shows that setting the list raises
    // neither event.
    Village.SetOutcomingBattleGroupInvites({3});
    Village.RemoveOutcomingInvite(4); // wasn't invited
    Village.TryRemoveOutcomingInvite(3);
    // Only account 3 appears, with the group's ID 5 from the fixture, and the removal is reported
    // before the change.
    EXPECT_EQ(notifications, "removed: 3 to 5, changed: 3, ");
}

// The same invitation can be stored twice, and each removal takes away one. After two added and
// one removed, Ann's invitation to group 9 still exists; the second removal ends it.
TEST_F(BattleGroupTest, RemovesOneInvitationAtATime) {
    for (int i = 0; i < 2; ++i) Village.AddInviteInBattleGroup(Ann, Village.AccountID, 9);
    Village.RemoveInviteInBattleGroup(Ann, 9);
    EXPECT_TRUE(Village.IsHaveInviteInBattleGroup(Ann, 9));
    EXPECT_FALSE(Village.IsHaveInviteInBattleGroup(Ann, 8));
    Village.RemoveInviteInBattleGroup(Ann, 9);
    EXPECT_FALSE(Village.IsHaveInviteInBattleGroup(Ann, 9));
}

// A second invitation from the same account is ignored while the first is pending. Once it has
// been removed, a new one is reported again.
TEST(Friends, ARepeatedInvitationIsReportedOnce) {
    constexpr int32_t Ann = 30001;
    TestVillage village;
    std::string notifications;
    village.EventFriendInviteAdded += [&](int32_t, const std::string& name) { notifications += name + ", "; };
    for (int i = 0; i < 2; ++i) village.AddInviteFriendToMe(Ann, "Ann");
    EXPECT_EQ(notifications, "Ann, ");
    village.RemoveInviteFriendToMe(Ann);
    village.AddInviteFriendToMe(Ann, "Ann");
    EXPECT_EQ(notifications, "Ann, Ann, ");
}

}
