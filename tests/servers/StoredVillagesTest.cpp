#include "servers/village/StoredVillages.h"

#include "../base/RandomValue.h"
#include "core/utils/DefaultCrypter.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

struct StoredVillagesTest : testing::Test {
    StoredVillagesTest() { BX::Core::DefaultCrypter::Install(); }
    int32_t Join(const std::string& name) { return Players->Register({.Name = name, .Password = "secret"}).Info.ID; }
    static VillageSessionDesc Rich() {
        VillageSessionDesc village;
        village.VillageDesc.Gold = 50;
        return village;
    }

    const base::Ref<Accounts> Players =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const base::Ref<Friends> Known = base::Make<Friends>(Players, base::Make<GameServers::Players>(Players));
    const base::Ref<StoredVillages> All = base::Make<StoredVillages>(
        Players, Known, base::Make<Clans>(Players->Store, base::Make<GameServers::Players>(Players)), Rich());
};

TEST_F(StoredVillagesTest, ContinueAsTheyWereSaved) {
    for (uint32_t seed = 0; seed < 5; ++seed) {
        const int32_t ann = Join("Ann");
        VillageSessionDesc village = All->Load(ann);
        EXPECT_EQ(village.VillageDesc.Gold, 50);
        EXPECT_EQ(village.VillageDesc.FreeRenameCount, 1);
        base::tests::RandomFiller(seed, base::tests::Values::NeverDefault)
            .Fill(base::RecordTypeOf<VillageSessionDesc>(), &village);
        village.VillageDesc.BattlePoints = 0; // without a balance, players have no level
        All->Save(ann, village);
        const VillageSessionDesc reloaded = All->Load(ann);
        village.AccountInfo = reloaded.AccountInfo; // other players keep the previous data
        village.PlayerInfo = reloaded.PlayerInfo;
        village.Friends = reloaded.Friends;
        village.Invites = reloaded.Invites;
        village.ClanInvites = reloaded.ClanInvites;
        village.VillageDesc.AccountID = ann;
        for (auto& package : village.TutorialData) package.AccountID = ann;
        EXPECT_TRUE(base::AreEqual(base::RecordAccess::Of(reloaded), base::RecordAccess::Of(village)));
        EXPECT_EQ(Players->Find(ann)->Metascore, village.VillageDesc.Metascore);
    }
}

TEST_F(StoredVillagesTest, IncludeFriendsWhoWereAddedMeanwhile) {
    using enum Friends::Result;
    const int32_t ann = Join("Ann"), bob = Join("Bob"), cid = Join("Cid");
    EXPECT_EQ(Known->Accept(bob, ann), GeneralError); // there was no request
    EXPECT_EQ(Known->Invite(ann, bob), Success);
    EXPECT_EQ(Known->Invite(ann, bob), TooManyInvitesToPlayer);
    EXPECT_TRUE(All->Load(bob).Invites.Invites.ContainsKey(ann));
    EXPECT_EQ(Known->Accept(bob, ann), Success);
    EXPECT_THAT(All->Load(ann).Friends.FriendIds, testing::ElementsAre(bob));
    EXPECT_FALSE(All->Load(bob).Invites.Invites.ContainsKey(ann));

    EXPECT_EQ(Known->Invite(cid, ann), Success);
    Known->Reject(ann, cid);
    EXPECT_FALSE(All->Load(cid).Invites.InvitesFromMe.ContainsKey(ann));
    EXPECT_EQ(Known->Invite(cid, bob), Success);
    EXPECT_EQ(Known->Invite(bob, cid), Success); // both have invited each other
    EXPECT_THAT(All->Load(cid).Friends.FriendIds, testing::ElementsAre(bob));
    Known->Remove(cid, bob);
    EXPECT_THAT(All->Load(bob).Friends.FriendIds, testing::ElementsAre(ann));
    Players->Change(ann, [&](Account& account) { account.Player.BlackListedAccountIds.Add(cid); });
    EXPECT_EQ(Known->Invite(cid, ann), Blacklisted);
}

TEST_F(StoredVillagesTest, HaveALimitedNumberOfFriends) {
    using enum Friends::Result;
    const int32_t ann = Join("Ann"), late = Join("Bob");
    EXPECT_EQ(Known->Invite(late, ann), Success);
    for (int i = 0; i < ZR_Core::GeneralSettingsDesc::MaxFriends; ++i) {
        const int32_t other = Join("Friend");
        EXPECT_EQ(Known->Invite(other, ann), Success);
        EXPECT_EQ(Known->Accept(ann, other), Success);
    }
    EXPECT_EQ(Known->Accept(ann, late), TooManyFriends);
    EXPECT_EQ(Known->Invite(Join("Cid"), ann), TargetPlayerHasTooManyFriends);
}

TEST_F(StoredVillagesTest, ADamagedOneDoesNotAffectOthers) {
    const int32_t ann = Join("Ann"), bob = Join("Bob");
    for (const int32_t player : {ann, bob}) {
        VillageSessionDesc village = All->Load(player);
        village.VillageDesc.Gold = 7;
        All->Save(player, village);
    }
    Players->Store->Put("villages", ann, "", R"({"VillageDesc": {"Gold": "much"}})");
    EXPECT_EQ(All->Load(ann).VillageDesc.Gold, 50);
    EXPECT_EQ(All->Load(bob).VillageDesc.Gold, 7);
}

}
}
