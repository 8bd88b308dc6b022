#include "game/characters/CharacterContent.h"
#include "game/characters/CharacterHuman.h"

#include <gtest/gtest.h>

namespace {

/// The combos of the game's swordsman.
struct CombosTest : testing::Test {
    CombosTest() {
        Human->ViewType = CharacterViewType::Swordsman;
        Combos.Init(*Human);
    }
    /// Returns the name of the task that an input starts, or an empty text.
    std::string Attack(CharacterAction input) {
        if (!Combos.Process(static_cast<int32_t>(input)) || !Combos.GetNextAction()) return "";
        const auto* cursor = Combos.GoToNextAction(/*force*/ false);
        return NameOf(cursor->m_input->m_tasks[0].m_id);
    }
    static std::string NameOf(int32_t task) {
        return CharacterLocomotionManager::Instance()
            .GetLocomotionDesc(CharacterViewType::Swordsman)
            .GetTasks()[task]
            ->m_name;
    }

    const CharacterContent Files;
    const base::Ref<CharacterHuman> Human = base::Make<CharacterHuman>();
    CharacterComboController& Combos = Human->ComboController();
};

using enum CharacterAction;

TEST_F(CombosTest, ContinueWithThePressedAttack) {
    EXPECT_EQ(Attack(Attack1), "Attack 1");
    EXPECT_EQ(Attack(Attack1), "Attack 2");
    EXPECT_TRUE(Combos.CheckVariability());      // false if the last attack repeats the third-last
    EXPECT_EQ(Attack(Attack2), "Strong Attack"); // of another combo that starts with the same attacks
    EXPECT_EQ(Attack(Attack1), "");              // the combo has ended
    EXPECT_EQ(Combos.GetAttackCount(), 3);

    Combos.ForceReset(/*isPenalty*/ false);
    EXPECT_EQ(Attack(Attack2), "Strong Attack");
    EXPECT_EQ(Attack(Attack1), ""); // the other combos are no longer possible
    Combos.SwichMode(1);
    EXPECT_EQ(Attack(Attack1), "Torch Attack 1");
}

TEST_F(CombosTest, ReportWhetherTheChoiceChanged) {
    const auto process = [this](CharacterAction action) { return Combos.Process(static_cast<int32_t>(action)); };
    EXPECT_TRUE(process(Attack1));
    EXPECT_FALSE(process(Attack1));
    EXPECT_TRUE(process(Attack2));
    EXPECT_TRUE(process(Block)); // no combo continues with a block
    EXPECT_FALSE(Combos.GetNextAction());
    EXPECT_FALSE(process(Block));
}

TEST_F(CombosTest, AreRestoredFromTheirHistory) {
    Attack(Attack1);
    Attack(Attack1);
    BXList<int32_t> history;
    Combos.GetRespawnComboSync(history);
    Combos.ForceReset(/*isPenalty*/ true);
    EXPECT_TRUE(Combos.ApplyRespawnData(history));
    EXPECT_EQ(Attack(Attack1), "Attack 3");
    EXPECT_FALSE(Combos.IsPenalty());
}

}
