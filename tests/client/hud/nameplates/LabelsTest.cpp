#include "client/hud/ShownBattle.h"
#include "client/hud/health/HealthBars.h"
#include "client/hud/health/HealthChangePlate.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/battle/session/SessionController.h"
#include "game/characters/CharacterManager.h"

namespace {

/// The labels must be readable, however many characters fight.
TEST_F(ShownBattle, OnlyHeroAndOpponentAndDamagedObjectsHaveLabels) {
    CharacterHuman& hero = *TakeControl().Player();
    const auto countTexts = [](const CharacterHuman* character) { // null: of all characters
        int32_t count = 0;
        for (const auto& text : engine::Scene::FindAll<HealthChangePlate>()) {
            const auto renderer = text->GetObject().GetInParents<CharacterRenderer>();
            count += renderer && (!character || &renderer->Character() == character);
        }
        return count;
    };
    const auto forEachOther = [&](auto action) {
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
            if (human.Get() != &hero && human->Alive) action(*human);
    };
    forEachOther([&](CharacterHuman& human) { human.Relocate(hero.Position() + Vector3f::forward * 2); });
    RunFrames(10);
    EXPECT_TRUE(RunUntil(5, [&] { return countTexts(nullptr) == 0; }));
    for (int i = 0; i < 3; i++) hero.HealthController->DecreaseHealth(1, nullptr);
    forEachOther([](CharacterHuman& human) { human.HealthController->DecreaseHealth(1, nullptr); });
    EXPECT_EQ(countTexts(&hero), 1);
    EXPECT_EQ(countTexts(nullptr), 2);

    const auto countObjectBars = [] {
        return std::ranges::count_if(engine::Scene::FindAll<BreakableHealthBarBehaviour>(),
                                     [](const auto& bar) { return bar->GetObject().IsActiveInHierarchy(); });
    };
    EXPECT_EQ(countObjectBars(), 0) << "all objects are intact";
    const auto& breakables = GameProgram().BattleController()->BreakableManager->Objects;
    const auto barrel = std::ranges::find_if(
        breakables, [](const auto& breakable) { return !dynamic_cast<BreakableGate*>(breakable.Get()); });
    (*barrel)->Durability--;
    RunFrames(2);
    EXPECT_EQ(countObjectBars(), 1);
    GameProgram().Session()->SessionController->SetTeamWin(hero.TeamUID(), BattleEndReason::AllDrakarsDead);
    RunFrames(2);
    EXPECT_EQ(countTexts(nullptr), 0) << "after the battle, only its outcome is shown";
    EXPECT_EQ(countObjectBars(), 0);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
