#include "game/battle/Fight.h"

namespace {

TEST(Fight, Begins) {
    Fight fight;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    fight.Run(1);
    hero.StateController().SetNextMove(0, 1, true, false, -1);
    fight.Run(1);
    std::cerr << hero.Position().ToString() << " " << hero.Locomotion().TaskDispatcher().GetCurrentTask()->GetName()
              << "\n";
}

}
