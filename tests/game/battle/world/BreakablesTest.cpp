#include "game/battle/Fight.h"
#include "game/battle/Hurdle.h"

#include <gtest/gtest.h>

namespace ZR_Core::World {
namespace {

TEST(Breakables, AHeroBreaksTheOneBeforeHimOnly) {
    Fight field;
    BreakableManager& breakables = *field.Battle().BreakableManager;
    Hurdle far(BreakableViewType::Gate, TeamType::Team2, {20, 0, 0}), near(far.Type, far.Team, {0, 0, 1});
    Subscriptions makers;
    makers.Add(BreakableBase::CreateControllerFunc, [](BreakableBase& breakable, IBreakablePoint& point) {
        breakable.Controller = &static_cast<Hurdle&>(point);
    });
    makers.Add(BreakableBase::DestroyControllerFunc, [](BreakableBase&) {});
    for (Hurdle* hurdle : {&far, &near})
        breakables.Create(*hurdle)->EventMPTakeHit += [](Punchable& hit, PunchInfo& punch) { hit.TakeHit(punch); };
    BreakableBase& gate = *breakables.Objects[1];

    CharacterHuman& hero = field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    field.Battle().LockManager->Lock(hero, base::Ref<ITarget>(&gate));
    while (!gate.IsDestroy() && field.Now < 20) {
        hero.StateController().SetState(CharacterAction::Attack1, true);
        field.Run(Fight::Step);
    }
    EXPECT_TRUE(gate.IsDestroy());
    EXPECT_EQ(breakables.Objects[0]->Durability, 3);
    breakables.DeInit();
}

}
}
