/*
 * Checks raids, which the host fights while the player is in a battle. Fight applies a lost battle
 * to the village and reads the raid's result from the same battle data, so a raid must have been
 * selected and begun beforehand. Winning depends on luck, so both tests repeat the raid up to 200
 * times and check the rules for defeats on the way. One test compares rewards, survivors and
 * valor, and the other lets a day end between the start of a raid and its fight.
 */
#include "servers/village/HostClient.h"
#include "village/TestBattle.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/Arsenal.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

struct RaidsTest : testing::Test, TestServers {
    ZR_Core::RaidRewardDesc Fight(const Accounts::Login& player) const {
        const TestBattle lostBattle(/*isWon*/ false);
        // ApplyAction writes the raid's result into the object that End points to, which is why it
        // can be read from there afterwards.
        Servers->Realm->Villages->ApplyAction({player.Info.ID, lostBattle.End});
        return lostBattle.End->BattleRewardDesc.RaidReward;
    }
    // Returns the action's result by value, so a test can keep a snapshot while the village
    // changes.
    template <class F> auto ChangeVillage(const Accounts::Login& player, F action) const {
        return Servers->Realm->Villages->Modify(player.Info.ID, action);
    }
};

TEST_F(RaidsTest, AreFoughtWhileThePlayerIsInBattle) {
    const auto ann = AddPlayer("Ann");
    const ServerConnection connection(*this, ann); // otherwise, the raid would only be fought when she returns
    EXPECT_FALSE(Fight(ann).Played);               // no raid was selected
    ChangeVillage(ann, [](HostVillage& village) {
        village.SetCurrentRaidProgress(1);
        // There are far more defenders than raiders, so that a wrong number of survivors is noticed. They are weak, so
        // that the player can still win.
        for (auto& raid : village.RaidController->ProgressDesc.RaidProgressDescs)
            for (int32_t i = 0; i < 200; ++i) raid.RaidCharacters.Add({.Metascore = 1});
        for (const auto& [id, hero] : village.VillageController->Arsenal().RaidCharacters()) { // cards for more valor
            const auto card = base::Make<ZR_Core::CardFastExpirience>();
            card->ID = village.NewId();
            card->SettingsID = 4;
            card->Quality = CardQuality::Legendary;
            card->FinishTime = GameTime() + std::chrono::minutes(1);
            card->ApplyData.CharacterDBID = id;
            village.CardsController().Activate(card);
        }
        // Begins the raid last, when the defenders and the cards are in place.
        BeginRaid(village);
    });
    const auto getCurrentRaid = [&] {
        return ChangeVillage(ann, [](HostVillage& village) { return village.RaidController->GetProgressByDescID(1); });
    };
    const auto raid = getCurrentRaid();
    for (const auto& defender : raid.RaidCharacters) EXPECT_GT(defender.Metascore, 0);
    const int32_t previousSilver = GetVillage(ann).VillageDesc.Silver;
    ZR_Core::RaidRewardDesc result;
    for (int tries = 0; !result.IsWon; ++tries) {
        ASSERT_LT(tries, 200);
        EXPECT_EQ(GetVillage(ann).VillageDesc.Silver, previousSilver); // a lost raid brings nothing, and costs nothing
        result = Fight(ann);
        EXPECT_TRUE(result.Played);
        EXPECT_GT(result.CharactersLeft, 0);
        // The survivors belong to the side that won. After a defeat, up to all defenders may be
        // left, which is far more than the number of raiders.
        EXPECT_LE(result.CharactersLeft, result.IsWon ? result.PlayerCharacterCount : result.EnemyCharactersCount);
    }
    EXPECT_GT(raid.Reward.Silver, 0);
    EXPECT_GT(raid.Reward.Valor, 0);
    ASSERT_FALSE(result.CharactersValor.empty());
    for (const auto& [hero, valor] : result.CharactersValor) {
        EXPECT_GE(
            ChangeVillage(
                ann, [&](auto& village) { return village.VillageController->Arsenal().Characters()[hero]->Valor; }),
            valor.BaseValor);
        // Find returns null for a hero who burnt no valor, which counts as 0. The cards add half
        // of the reward, rounded down: for a raid worth 25 valor, the kept and burnt parts must
        // add up to 25 + 12 = 37.
        const auto* const burnt = result.BurntValor.Find(hero);
        EXPECT_EQ(valor.BaseValor + (burnt ? burnt->BaseValor : 0), raid.Reward.Valor + raid.Reward.Valor / 2);
    }
    EXPECT_EQ(GetVillage(ann).VillageDesc.Silver, previousSilver + raid.Reward.Silver);
    EXPECT_NE(base::ToJson(getCurrentRaid()), base::ToJson(raid)) << "there must be a new raid after a victory";
}

TEST_F(RaidsTest, ContinueWhenADayEndsDuringTheBattle) {
    const auto ann = AddPlayer("Ann");
    ChangeVillage(ann, [](HostVillage& village) { village.SetCurrentRaidProgress(1); });
    const auto raidOf = [](HostVillage& village) { return village.RaidController->GetProgressByDescID(1); };
    for (int tries = 0, isWon = 0; !isWon; ++tries) {
        ASSERT_LT(tries, 200);
        // Remembers the silver of the raid that was begun, because the village shows another raid
        // after the day has changed.
        const int32_t silver = ChangeVillage(ann, [&](HostVillage& village) {
            BeginRaid(village);
            return raidOf(village).Reward.Silver;
        });
        AdvanceTime(std::chrono::hours(24));
        // Reading the raid after midnight gives the one of the new day. Its JSON is kept to prove
        // that the fight below leaves it untouched.
        const std::string today = base::ToJson(ChangeVillage(ann, raidOf));
        const ZR_Core::RaidRewardDesc result =
            ChangeVillage(ann, [](HostVillage& village) { return FightRaid(village); });
        isWon = result.IsWon;
        // A victory pays what was promised when the raid began. After a defeat, the loop begins
        // the new day's raid and crosses another midnight.
        if (isWon) EXPECT_EQ(result.BattleReward.Silver, silver);
        EXPECT_EQ(base::ToJson(ChangeVillage(ann, raidOf)), today) << "the raid of the new day hasn't been fought yet";
    }
}

}
}
