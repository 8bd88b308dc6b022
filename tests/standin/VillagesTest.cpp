/*
 * Checks that a village comes back from the store as it was saved, and that one unreadable record
 * costs nobody else anything. Both tests register a player with Accounts first, since Villages
 * loads and saves by account ID. Part of what a load returns comes from the account and not from
 * the saved village.
 */
#include "standin/village/Villages.h"

#include "../base/RandomValue.h"
#include "core/utils/DefaultCrypter.h"

#include <gmock/gmock.h>

namespace StandIn {
namespace {

struct VillagesTest : testing::Test {
    VillagesTest() { BX::Core::DefaultCrypter::Install(); }
    int32_t Join(const std::string& name) { return Players->Register({.Name = name, .Password = "secret"}).Info.ID; }
    // The 50 gold show in a test that a village was made from this template and not read from the
    // store.
    static VillageSessionDesc Rich() {
        VillageSessionDesc village;
        village.VillageDesc.Gold = 50;
        return village;
    }

    const base::Ref<Accounts> Players =
        base::Make<Accounts>(base::Make<Store>(), Accounts::Settings{.HashIterations = 1});
    const base::Ref<Villages> All = base::Make<Villages>(Players, Rich());
};

TEST_F(VillagesTest, GoOnAsTheyWereLeft) {
    for (uint32_t seed = 0; seed < 5; ++seed) {
        // The name repeats, but each round expects the untouched 50 gold and so needs a new
        // account.
        const int32_t ann = Join("Ann");
        VillageSessionDesc village = All->Load(ann);
        EXPECT_EQ(village.VillageDesc.Gold, 50);
        // A field with its default value would look equal even if the store had lost it, so the
        // filler avoids defaults.
        base::tests::RandomFiller(seed, base::tests::Values::NeverDefault)
            .Fill(base::RecordTypeOf<VillageSessionDesc>(), &village);
        village.VillageDesc.BattlePoints = 0; // without a balance nobody has a level
        All->Save(ann, village);
        const VillageSessionDesc again = All->Load(ann);
        village.AccountInfo = again.AccountInfo; // the accounts have these two
        village.PlayerInfo = again.PlayerInfo;
        // The owner's ID takes the place of the random ones when a village is loaded.
        village.VillageDesc.AccountID = village.Friends.AccountID = village.Invites.AccountID = ann;
        for (auto& package : village.TutorialData) package.AccountID = ann;
        EXPECT_TRUE(base::AreEqual(base::RecordAccess::Of(again), base::RecordAccess::Of(village)));
        EXPECT_EQ(Players->Find(ann)->Metascore, village.VillageDesc.Metascore);
    }
}

TEST_F(VillagesTest, ADamagedOneHurtsNobodyElse) {
    const int32_t ann = Join("Ann"), bob = Join("Bob");
    for (const int32_t player : {ann, bob}) {
        VillageSessionDesc village = All->Load(player);
        village.VillageDesc.Gold = 7;
        All->Save(player, village);
    }
    // Gold that is text can't be read, so Ann gets the template's 50 instead of her 7.
    Players->Store->Put("villages", ann, "", R"({"VillageDesc": {"Gold": "much"}})");
    EXPECT_EQ(All->Load(ann).VillageDesc.Gold, 50);
    EXPECT_EQ(All->Load(bob).VillageDesc.Gold, 7);
}

}
}
