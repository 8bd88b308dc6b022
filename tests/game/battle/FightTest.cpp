/*
 * Plays short duels and compares them with recorded results. Duel sets up two characters,
 * subscribes to the enemy's events and writes them with their times to a log. The table pairs a
 * scripted course of play with the log it must produce, and the first test runs each entry in a
 * new Duel. The second test compares final positions digit by digit to detect differences in the
 * float arithmetic.
 */
#include "game/battle/Fight.h"

#include "base/Text.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAreArray;

/// Two swordsmen who face each other. Records what happens to the enemy, and when, in seconds.
struct Duel {
    explicit Duel(float damage)
        : Hero(Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward, damage)),
          Enemy(Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 1.2f}, -Vector3f::forward)) {
        // Makes a handler for events with different parameters: it ignores them and logs the text.
        // It keeps just the pointer, which is fine for string literals.
        const auto note = [this](const char* what) { return [this, what](auto&&...) { LogEvent(what); }; };
        auto& death = *Enemy.Locomotion().ModeDead;
        Enemy.EventCharacterPunched += [this](Character&, Character&, PunchInfo& hit) {
            LogEvent((hit.m_beBlocked ? "blocks all but " : "is hit for ") + base::ToText(hit.m_damageDone));
        };
        Enemy.Locomotion().EventTaskStarted +=
            [this](CharacterHuman&, CharacterTask& task) { LogEvent(task.GetName()); };
        Enemy.EventDead += note("is dead");
        death.EventDropGold += note("drops the gold");
        death.EventEnableRagdoll += note("goes limp");
        death.EventMrkLeftWeaponDrop += note("drops the shield");
        death.EventMrkRightWeaponDrop += note("drops the sword");
        Enemy.EventCharacterDeInit += note("is gone");
        // The characters settle for six steps before the clock of the log starts, so that the
        // times count from the first input.
        Field.Run(0.1f);
        m_start = Field.Now;
    }
    void Press(CharacterAction action, bool pressed = true) { Hero.StateController().SetState(action, pressed); }
    /// Presses the attack button repeatedly.
    void Attack(float seconds) {
        // One press and one step per round, so the button is pressed again in each frame and a
        // combo can continue as soon as the hero is ready.
        for (const float end = Field.Now + seconds; Field.Now < end;) {
            Press(CharacterAction::Attack1);
            Field.Run(Fight::Step);
        }
    }
    // The times are multiples of 1/60 s, rounded to two decimals: step 1 is 0.02 and step 24 is
    // 0.40.
    void LogEvent(const std::string& what) { EventLog.push_back(base::ToText(Field.Now - m_start, "F2") + " " + what); }

    // The log is declared before the field, so it still exists if an event occurs while the field
    // is destroyed. The field must precede the two references, which are initialized by adding
    // characters to it.
    std::vector<std::string> EventLog;
    Fight Field;
    CharacterHuman& Hero;
    CharacterHuman& Enemy;

private:
    float m_start = 0;
};

struct ExpectedFight {
    const char* Name;
    float Damage;
    std::function<void(Duel&)> Play;
    std::vector<std::string> EnemyEvents;
};

// The order within one moment counts too. In the last case, 1000 health minus two hits of 400
// leaves 200, so the third hit kills; "is dead" comes before the hit itself because the death is
// reported first.
const ExpectedFight ExpectedFights[] = {
    {"a combo against somebody idle",
     100,
     [](Duel& duel) { duel.Attack(2.2f); },
     {"0.40 is hit for 100", "0.42 HIT Front", "0.92 Idle", "1.05 is hit for 100", "1.07 HIT Front", "1.57 Idle",
      "1.88 is hit for 100", "1.90 HIT Front"}},
    {"a strong attack",
     100,
     [](Duel& duel) {
         duel.Press(CharacterAction::Attack2);
         duel.Field.Run(1.5f);
     },
     {"0.55 is hit for 100", "0.57 HIT Front", "1.07 Idle"}},
    {"a strong attack, which a raised shield can't block",
     100,
     [](Duel& duel) {
         // The hit does full damage, but the held shield shortens the reaction: the enemy is back
         // in the block at 0.58, not idle at 1.07 as in the previous case.
         duel.Enemy.StateController().SetState(CharacterAction::Block, true);
         duel.Press(CharacterAction::Attack2);
         duel.Field.Run(0.8f);
     },
     {"0.02 Idle Block", "0.55 is hit for 100", "0.57 HIT Front", "0.58 Idle Block"}},
    {"a block that comes down before the third blow",
     100,
     [](Duel& duel) {
         duel.Enemy.StateController().SetState(CharacterAction::Block, true);
         duel.Attack(1.2f);
         // The release at 1.2 s falls into the reaction to the second blow, which lasts until
         // 1.42. The enemy lowers the shield one step later, so the third blow does 100 instead of
         // 20.
         duel.Enemy.StateController().SetState(CharacterAction::Block, false);
         duel.Attack(0.8f);
     },
     {"0.02 Idle Block", "0.40 blocks all but 20", "0.42 HIT Block", "0.77 Idle Block", "1.05 blocks all but 20",
      "1.07 HIT Block", "1.42 Idle Block", "1.43 Idle", "1.88 is hit for 100", "1.90 HIT Front"}},
    {"a stun of one second",
     0,
     [](Duel& duel) {
         PunchInfo punch;
         punch.m_type = PunchType::Default;
         punch.m_enemy = &duel.Hero;
         punch.m_stunningTime = 1;
         // Delivers the hit directly, without an attack. It is therefore logged at 0.00, while the
         // stun starts with the next step and ends about one second later.
         duel.Enemy.CallEventMPTakeHit(punch);
         duel.Field.Run(1.5f);
     },
     {"0.00 is hit for 0", "0.02 Idle Stunning", "1.03 Idle"}},
    {"a death",
     400,
     [](Duel& duel) { duel.Attack(4); },
     {"0.40 is hit for 400", "0.42 HIT Front", "0.92 Idle", "1.05 is hit for 400", "1.07 HIT Front", "1.57 Idle",
      "1.88 is dead", "1.88 is hit for 400", "1.90 Death", "2.25 goes limp", "2.25 drops the shield",
      "2.25 drops the sword", "2.47 drops the gold", "3.32 is gone"}},
};

TEST(Fight, HasTheExpectedEvents) {
    for (const ExpectedFight& fight : ExpectedFights) {
        // The duel ends with each round, which frees the global objects before the next one claims
        // them.
        Duel duel(fight.Damage);
        fight.Play(duel);
        EXPECT_THAT(duel.EventLog, ElementsAreArray(fight.EnemyEvents)) << fight.Name;
    }
}

/// Players on different devices must see exactly the same fight.
TEST(Fight, IsTheSameInEveryBuild) {
    Duel duel(10);
    // The hero walks diagonally for 0.4 s, then left for 0.3 s, then stops and attacks. This
    // brings movement, rotation and collisions into the result.
    duel.Hero.StateController().SetNextMove(0.6f, 0.8f, /*moveByStick*/ true, /*needResetRunToTarget*/ false,
                                            /*hostTime*/ -1);
    duel.Field.Run(0.4f);
    duel.Hero.StateController().SetNextMove(-1, 0, /*moveByStick*/ true, /*needResetRunToTarget*/ false, -1);
    duel.Field.Run(0.3f);
    duel.Hero.StateController().SetNextMove(0, 0, /*moveByStick*/ true, /*needResetRunToTarget*/ false, -1);
    duel.Attack(3);
    // Nine decimals reveal even a difference in the last bit for the nonzero coordinates here. A
    // change to the movement, the step or the order of calculations can alter these numbers.
    EXPECT_EQ(duel.Hero.Position().ToString("F9") + duel.Enemy.Position().ToString("F9"),
              "(0.020747121, 0.000000000, 1.202154600)(0.000000000, 0.000000000, 0.517780540)");
}

}
