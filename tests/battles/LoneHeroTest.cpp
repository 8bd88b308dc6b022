/*
 * Plays the start of a battle with one invincible hero and checks that he can't end it by fire
 * within two fifths of the battle time. RunUntil calls a lambda again and again, and each call
 * looks at the current state: break the gate, then fetch a torch from a fire, then run to a ship.
 * ChooseNextStep remembers nothing between calls, so a hero without a torch simply turns to the
 * next fire.
 */
#include "arena/session/IInputControllerListener.h"
#include "client/battle/WholeBattle.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"

namespace ZR_EngineLauncher::Client {
namespace {

using ZR_Core::Interactive::Fireplace;
using ZR_Core::World::BreakableGate;

struct LoneHeroTest : WholeBattle {
    // Returns null if no object is wanted. Among equally near objects the first one wins, because
    // a later one must be strictly nearer.
    template <class T, class F>
    static base::Ptr<T> FindNearest(const CharacterHuman& hero, const BXList<base::Ptr<T>>& all, F isWanted) {
        base::Ptr<T> nearest;
        const auto distance = [&](const T& object) { return Vector3f::Distance(object.Position(), hero.Position()); };
        for (const auto& object : all)
            if (isWanted(*object) && (!nearest || distance(*object) < distance(*nearest))) nearest = object;
        return nearest;
    }
    static void RunTo(CharacterHuman& hero, ITarget& target) {
        // The order is given again only if the target has changed or the hero has stopped running,
        // not on each call.
        if (hero.Target() == &target && hero.StateController().IsRunToTarget) return;
        dynamic_cast<IInputControllerListener&>(*GameProgram().Session())
            .OnSetTarget(hero, base::Ref<ITarget>(&target), target.Position(), /*run*/ true);
    }
    /// Chooses the next step towards burning the ships. The hero does nothing else.
    static void ChooseNextStep(CharacterHuman& hero) {
        if (hero.Locomotion().State->IsThrow()) return; // another target would cancel the throw
        const BattleController& battle = *GameProgram().BattleController();
        BreakableGate& gate = *battle.BreakableManager->GetObjects<BreakableGate>()[0];
        if (!gate.IsDestroy()) {
            constexpr float MaxDistance = 3;
            RunTo(hero, gate);
            if (Vector3f::Distance(hero.Position(), gate.Position()) < MaxDistance)
                hero.StateController().SetState(CharacterAction::Attack1, true);
        } else if (hero.HasTorch()) {
            BXList<base::Ptr<Drakar>> ships;
            for (const auto& ship : battle.DrakarManager->GetEnemyDrakars(hero.TeamUID())) ships.Add(ship.Get());
            // A ship that is already under attack is left out, so the hero carries his next torch
            // to another one.
            const auto isWhole = [](const Drakar& ship) { return !ship.IsDestroyed && !ship.IsUnderAttack(); };
            if (const auto ship = FindNearest(hero, ships, isWhole)) RunTo(hero, *ship);
        } else {
            BXList<base::Ptr<Fireplace>> fires;
            for (const auto& fire : battle.InteractivObjectManager->GetObjects<Fireplace>()) fires.Add(fire.Get());
            if (const auto fire =
                    FindNearest(hero, fires, [](const Fireplace& fireplace) { return fireplace.IsBurning; }))
                RunTo(hero, *fire);
        }
    }
};

/// Ships decide a battle, so they mustn't burn right at its start. In 40 battles, burning them all took this hero
/// at least 93 of 210 seconds.
TEST_F(LoneHeroTest, AnInvincibleHeroCannotBurnAllShipsEarly) {
    WaitUntilLoaded();
    SetBotPlaying(false);
    ASSERT_TRUE(RunUntil(30, [] { return IsBattleInState(BattleSessionState::Battle); }));
    // For a battle of 210 seconds, this is 210 * 2 / 5 = 84 seconds.
    const float minSeconds = GameProgram().BattleSettings()->BattleTime * 2 / 5;
    // The result is true only if the battle leaves its state before the time is up. The hero is
    // steered as a side effect of the condition.
    EXPECT_FALSE(RunUntil(minSeconds, [] {
        const auto hero = GameProgram().Session()->GetLocalPlayer();
        if (hero && !hero->Dead()) {
            hero->SetGodMode(true);
            ChooseNextStep(*hero);
        }
        return !IsBattleInState(BattleSessionState::Battle);
    }));
    // Without this check, a hero who gets stuck and burns nothing would pass the test, too.
    EXPECT_GT(GameProgram().BattleController()->StatisticsController->GetTotalStatisticsForAllAccountCharacters(
                  GameProgram().Session()->AccountID(), ZR_Core::StatisticsActionType::TotalDrakarsBurns),
              0);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
