#include "servers/village/StoredVillages.h"

#include "base/RandomValue.h"
#include "core/utils/DefaultCrypter.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

struct StoredVillagesTest : testing::Test {
    StoredVillagesTest() { BX::Core::DefaultCrypter::Install(); }
    int32_t Register(const std::string& name) {
        return PlayerAccounts->Register({.Name = name, .Password = "secret"}).Info.ID;
    }
    static VillageSessionDesc MakeVillageWithGold() {
        VillageSessionDesc village;
        village.VillageDesc.Gold = 50;
        return village;
    }

    const base::Ref<Accounts> PlayerAccounts =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const base::Ref<Friends> FriendLists =
        base::Make<Friends>(PlayerAccounts, base::Make<GameServers::Players>(PlayerAccounts));
    const base::Ref<StoredVillages> Villages = base::Make<StoredVillages>(
        PlayerAccounts, FriendLists,
        base::Make<Clans>(PlayerAccounts->Store, base::Make<GameServers::Players>(PlayerAccounts)),
        MakeVillageWithGold());
};

TEST_F(StoredVillagesTest, ContinueAsTheyWereSaved) {
    for (uint32_t seed = 0; seed < 5; ++seed) {
        const int32_t ann = Register("Ann");
        VillageSessionDesc village = Villages->Load(ann);
        EXPECT_EQ(village.VillageDesc.Gold, 50);
        EXPECT_EQ(village.VillageDesc.FreeRenameCount, 1);
        base::tests::RandomFiller(seed, base::tests::Values::NeverDefault)
            .Fill(base::RecordTypeOf<VillageSessionDesc>(), &village);
        village.VillageDesc.BattlePoints = 0; // fits level 1, which all players have without a balance
        Villages->Save(ann, village);
        const VillageSessionDesc reloaded = Villages->Load(ann);
        // Load takes these from the accounts, friends and clans.
        village.AccountInfo = reloaded.AccountInfo;
        village.PlayerInfo = reloaded.PlayerInfo;
        village.Friends = reloaded.Friends;
        village.Invites = reloaded.Invites;
        village.ClanInvites = reloaded.ClanInvites;
        village.VillageDesc.AccountID = ann;
        for (auto& package : village.TutorialData) package.AccountID = ann;
        EXPECT_TRUE(base::AreEqual(base::RecordAccess::Of(reloaded), base::RecordAccess::Of(village)));
        EXPECT_EQ(PlayerAccounts->Find(ann)->Metascore, village.VillageDesc.Metascore);
    }
}

TEST_F(StoredVillagesTest, IncludeCurrentFriendsAndInvitations) {
    using enum Friends::Result;
    const int32_t ann = Register("Ann"), bob = Register("Bob"), cid = Register("Cid");
    EXPECT_EQ(FriendLists->Accept(bob, ann), GeneralError); // there was no request
    EXPECT_EQ(FriendLists->Invite(ann, bob), Success);
    EXPECT_EQ(FriendLists->Invite(ann, bob), TooManyInvitesToPlayer);
    EXPECT_TRUE(Villages->Load(bob).Invites.Invites.ContainsKey(ann));
    EXPECT_EQ(FriendLists->Accept(bob, ann), Success);
    EXPECT_THAT(Villages->Load(ann).Friends.FriendIds, testing::ElementsAre(bob));
    EXPECT_FALSE(Villages->Load(bob).Invites.Invites.ContainsKey(ann));

    EXPECT_EQ(FriendLists->Invite(cid, ann), Success);
    FriendLists->Reject(ann, cid);
    EXPECT_FALSE(Villages->Load(cid).Invites.InvitesFromMe.ContainsKey(ann));
    EXPECT_EQ(FriendLists->Invite(cid, bob), Success);
    EXPECT_EQ(FriendLists->Invite(bob, cid), Success); // both have invited each other
    EXPECT_THAT(Villages->Load(cid).Friends.FriendIds, testing::ElementsAre(bob));
    FriendLists->Remove(cid, bob);
    EXPECT_THAT(Villages->Load(bob).Friends.FriendIds, testing::ElementsAre(ann));
    PlayerAccounts->Change(ann, [&](Account& account) { account.Player.BlackListedAccountIds.Add(cid); });
    EXPECT_EQ(FriendLists->Invite(cid, ann), Blacklisted);
}

TEST_F(StoredVillagesTest, RejectingOrRemovingAStrangerStoresNothing) {
    constexpr int32_t Stranger = 4711;
    const int32_t ann = Register("Ann");
    const auto countRecords = [&] { return PlayerAccounts->Store->Find("friendships").size(); };
    FriendLists->Reject(ann, Stranger);
    EXPECT_EQ(countRecords(), 0);
    FriendLists->Remove(ann, Stranger);
    EXPECT_EQ(countRecords(), 0);
    FriendLists->Invite(ann, Register("Bob"));
    EXPECT_EQ(countRecords(), 2); // one for each player
}

TEST_F(StoredVillagesTest, HaveALimitedNumberOfFriends) {
    using enum Friends::Result;
    const int32_t ann = Register("Ann"), bob = Register("Bob");
    EXPECT_EQ(FriendLists->Invite(bob, ann), Success);
    for (int i = 0; i < ZR_Core::GeneralSettingsDesc::MaxFriends; ++i) {
        const int32_t newFriend = Register("Friend");
        EXPECT_EQ(FriendLists->Invite(newFriend, ann), Success);
        EXPECT_EQ(FriendLists->Accept(ann, newFriend), Success);
    }
    EXPECT_EQ(FriendLists->Accept(ann, bob), TooManyFriends);
    EXPECT_EQ(FriendLists->Invite(Register("Cid"), ann), TargetPlayerHasTooManyFriends);
}

TEST_F(StoredVillagesTest, ADamagedVillageDoesNotAffectOthers) {
    const int32_t ann = Register("Ann"), bob = Register("Bob");
    for (const int32_t player : {ann, bob}) {
        VillageSessionDesc village = Villages->Load(player);
        village.VillageDesc.Gold = 7;
        Villages->Save(player, village);
    }
    PlayerAccounts->Store->Put("villages", ann, "", R"({"VillageDesc": {"Gold": "much"}})");
    EXPECT_EQ(Villages->Load(ann).VillageDesc.Gold, 50);
    EXPECT_EQ(Villages->Load(bob).VillageDesc.Gold, 7);
}

}
}
