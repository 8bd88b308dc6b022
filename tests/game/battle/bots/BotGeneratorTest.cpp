/*
 * Checks the two things that bots need to join a battle: account IDs that stay in their own range
 * even if several threads request them, and complete characters. The second test creates bots in
 * each way that it knows, from a level, from settings and as a copy of another bot, and then
 * inspects the session that they were added to.
 */
#include "game/battle/bots/BotGenerator.h"

#include "game/battle/Fight.h"
#include "game/battle/combat/IHealthCalculator.h"
#include "game/battle/world/Drakar.h"
#include "game/data/kinds/PlayerLooks.h"

#include <thread>

#include <gtest/gtest.h>

namespace ZR_Core {
namespace {

/// IDs outside of the range could belong to players.
TEST(GeneratedIds, NeverLeaveTheirRange) {
    GeneratedIds ids;
    std::atomic<int> invalidCount = 0;
    std::vector<std::jthread> threads;
    // Four threads draw 80,000 IDs in total from the same generator.
    for (int i = 0; i < 4; i++)
        threads.emplace_back([&] {
            for (int n = 0; n < 20'000; n++) {
                const int32_t id = ids.Next();
                // Start itself is not a valid ID, but End is.
                if (id <= GeneratedIds::Start || id > GeneratedIds::End) invalidCount++;
            }
        });
    // Destroying a jthread joins it, so the count is final before it is read.
    threads.clear();
    EXPECT_EQ(invalidCount, 0);
    EXPECT_THROW(GeneratedIds::ValidatePlayerId(9999), base::Exception);
    EXPECT_NO_THROW(GeneratedIds::ValidatePlayerId(10000));
}

TEST(BotGenerator, CreatesBotsThatCanFight) {
    Fight fight;
    // Both the generator and the characters built below work with the loaded balance.
    Managers::BalanceManager::Instance().Load(GameSettingsLoader(), "content/balance");
    BotGenerator generator(100); // in season 100, bots may have all premium characters
    BotGenerationDifficultyDesc::GenerationSettings settings;
    settings.CharacterCount = 12;
    settings.PremiumChancePerCharacter = 0.5f;
    generator.CreateSessionInfoBot(TeamType::Team1, /*maxSlots*/ 2, /*drakkarLevel*/ 1);
    generator.CreateSessionInfoBot(TeamType::Team1, settings, AvatarType::Default1, /*maxSlots*/ 2, /*drakkarLevel*/ 5);
    generator.CreateSessionInfoBot(TeamType::Team2, /*maxSlots*/ 2, /*drakkarLevel*/ 1000); // above the highest level
    const BattleSessionBase& session = *fight.Session();
    // The accounts of the bots start at 1001, so this copies the second one.
    generator.CreateMirrorBot(TeamType::Team2, AvatarType::Default2, *session.PlayersGameplayInfo[1002],
                              /*maxSlots*/ 2);

    // Three generated bots and one mirror bot. The test stops here if one is missing, because the
    // last check looks up account 1004.
    ASSERT_EQ(session.SessionInfoPlayers.Count(), 4);
    for (const auto& [account, info] : session.PlayersGameplayInfo) {
        EXPECT_TRUE(session.GetSessionInfoPlayerByAccount(account)->IsBotHACK());
        EXPECT_GE(info->Characters.Count(), 12);
        EXPECT_EQ(info->Locket.Count(), 3);
        for (const CharacterDesc& hero : info->Characters) {
            // The equipment is kept apart from the description, in three collections with the
            // hero's DBID as the key.
            const World::DrakarCharacter character(hero, info->CharactersEquipment[hero.DBID],
                                                   info->CharactersDefaultEquipment[hero.DBID],
                                                   info->CharactersEquippedItems[hero.DBID], nullptr);
            EXPECT_GT(character.HealthCalculator->TotalHealth(), 0);
            EXPECT_GT(character.DamageCalculator->TotalDamage(), 0);
        }
    }
    // The mirror bot was created last, so it has the fourth account.
    EXPECT_EQ(session.PlayersGameplayInfo[1004]->Metascore, session.PlayersGameplayInfo[1002]->Metascore);
}

}
}
