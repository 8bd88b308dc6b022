#include "client/hud/ShownBattle.h"
#include "client/hud/health/HealthBars.h"
#include "client/hud/health/HealthChangePlate.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/battle/session/SessionController.h"
#include "game/characters/CharacterManager.h"

namespace {

/// The text must be readable, however many characters fight.
TEST_F(ShownBattle, OnlyTheHeroAndTheirOpponentHaveATextAboveThem) {
    CharacterHuman& hero = *TakeControl().Player();
    const auto wordsOver = [](const CharacterHuman* who) {
        int32_t count = 0;
        for (const auto& word : engine::Scene::FindAll<HealthChangePlate>()) {
            const auto renderer = word->GetObject().GetInParents<CharacterRenderer>();
            count += renderer && (!who || &renderer->Character() == who);
        }
        return count;
    };
    const auto others = [&](auto action) {
        for (const auto& human : GetMainManager().BattleController()->CharacterManager->Humans())
            if (human.Get() != &hero && human->Alive) action(*human);
    };
    others([&](CharacterHuman& human) { human.Relocate(hero.Position() + Vector3f::forward * 2); });
    RunFrames(10);
    EXPECT_TRUE(RunUntil(5, [&] { return wordsOver(nullptr) == 0; }));
    for (int i = 0; i < 3; i++) hero.HealthController->DecreaseHealth(1, nullptr);
    others([](CharacterHuman& human) { human.HealthController->DecreaseHealth(1, nullptr); });
    EXPECT_EQ(wordsOver(&hero), 1);
    EXPECT_EQ(wordsOver(nullptr), 2);

    const auto barsOfThings = [] {
        return std::ranges::count_if(engine::Scene::FindAll<BreakableHealthBarBehaviour>(),
                                     [](const auto& bar) { return bar->GetObject().IsActiveInHierarchy(); });
    };
    EXPECT_EQ(barsOfThings(), 0) << "all objects are intact";
    const auto& things = GetMainManager().BattleController()->BreakableManager->Objects;
    const auto barrel =
        std::ranges::find_if(things, [](const auto& thing) { return !dynamic_cast<BreakableGate*>(thing.Get()); });
    (*barrel)->Durability--;
    RunFrames(2);
    EXPECT_EQ(barsOfThings(), 1);
    GetMainManager().Session()->SessionController->SetTeamWin(hero.TeamUID(), BattleEndReason::AllDrakarsDead);
    RunFrames(2);
    EXPECT_EQ(wordsOver(nullptr), 0) << "only the outcome counts";
    EXPECT_EQ(barsOfThings(), 0);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
