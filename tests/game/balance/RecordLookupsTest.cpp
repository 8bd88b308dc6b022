/*
 * Checks that records answer questions by looking up the loaded balance: levels from valor, an
 * item's modifier from its recipe, and a group's player limit from its arenas. A TestBalance
 * supplies the few numbers involved.
 */
#include "TestBalance.h"
#include "base/Errors.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/records/SocialRecords.h"

#include <gtest/gtest.h>

namespace ZR_Core::Managers {
namespace {

TEST(RecordLookups, AskTheBalance) {
    TestBalance balance;
    balance.Load(
        {{"character_levels", R"([{"Level":1},{"Level":2,"NeededValor":100},{"Level":3,"NeededValor":250}])"},
         {"recipes", R"([{"ID":7,"MinStatModifierValue":10,"MaxStatModifierValue":15}])"},
         {"battle_settings", R"([{"ArenaType":"Breendalen"},{"ArenaType":"Nemeton","MaxPlayersPerTeam":5}])"}});

    CharacterDesc character{.Valor = 50};
    std::vector<int32_t> gained;
    character.EventLevelIncreased += [&gained](int32_t levels) { gained.push_back(levels); };
    // Valor goes 50, 99, 299, 99. Level 2 starts at 100 and level 3 at 250, so the second step
    // gains two levels in one event. The loss lowers the level without an event and leaves the two
    // parameter increases.
    for (const int32_t valor : {49, 200, -200}) character.AddValor(valor);
    EXPECT_EQ(gained, std::vector{2});
    EXPECT_EQ(character.Level(), 1);
    EXPECT_EQ(character.CanIncreaseParamsCount, 2);

    EquipmentItemDesc item;
    item.MainMaterial = MaterialQuality::Ordinary;
    EXPECT_THROW(item.GetStatModifier(), base::KeyNotFoundException);
    item.BalanceID = 7;
    EXPECT_EQ(item.GetStatModifier(), 13); // ordinary material: halfway between 10 and 15, rounded up

    BattleGroupDesc group{.ArenaTypes = {ArenaType::Nemeton, ArenaType::Breendalen}};
    EXPECT_EQ(group.MaxPlayers(), 3); // the limit for a group that isn't ready
    group.ReadyForBattle = true;
    EXPECT_EQ(group.MaxPlayers(), 5); // the highest limit of its arenas
}

}
}
