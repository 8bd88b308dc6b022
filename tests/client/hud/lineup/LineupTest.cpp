#include "client/hud/ShownBattle.h"
#include "core/storage/ILocalPrefs.h"
#include "engine/input/Input.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"

namespace {

struct LineupTest : ShownBattle {
    LineupTest() {
        WaitUntilLoaded();
        const int32_t account = Main().Session()->AccountID();
        if (const auto bots = Main().SceneController()->BehaviourManager(); bots->IsBotEnabled(account))
            bots->ForceSwitchBotBehaviour(account);
        EXPECT_TRUE(
            RunUntil(LoadingTime, [] { return Shown<JoystickPanel>() && IsShow(Shown<JoystickPanel>()->State()); }));
    }

    static engine::SceneObject& At(const std::string& place) {
        return *Shown<JoystickPanel>()->GetObject().Find("lineup/" + place);
    }
    static BattleCharacterSlotBehaviour& Slot(int32_t number) {
        return *At("slot" + base::ToText(number)).Get<BattleCharacterSlotBehaviour>();
    }
    static BXList<engine::Handle<BattleCharacterScrollItem>> Heroes(int32_t slot) {
        return At("slot" + base::ToText(slot) + "/heroes").GetAllBelow<BattleCharacterScrollItem>();
    }
    void Steps(int count) {
        while (count-- > 0) Step();
    }
    void Hold(const engine::SceneObject& object, int steps) {
        engine::Input& devices = engine::Input::Current();
        const Vector3f at = UIManager::Instance().UICamera()->WorldToScreen(object.Position());
        devices.Report(engine::FingerDown{1, {at.X, at.Y}});
        Steps(steps);
        devices.Report(engine::FingerUp{1});
        Steps(2);
    }
    void Tap(const engine::SceneObject& object) { Hold(object, 2); }
};

TEST_F(LineupTest, APlayerSendsHisHeroesAndChangesBetweenThem) {
    InputController& input = *MainManager::Instance()->InputController();
    ASSERT_TRUE(RunUntil(20, [] { return Slot(1).ChoiceListShown(); })) << "it opens by itself";
    EXPECT_TRUE(input.AISelection());
    Tap(At("slot1"));
    EXPECT_FALSE(Slot(1).AnySelectorShown()) << "no row beyond the window is touched";
    EXPECT_FALSE(input.AISelection());
    Tap(At("slot1"));
    ASSERT_TRUE(Slot(1).ChoiceListShown());
    Steps(10);
    const auto heroes = Heroes(1);
    ASSERT_GT(heroes.Count(), 2);
    EXPECT_GE(heroes[0]->Desc()->Level(), heroes[1]->Desc()->Level()) << "the strongest first";
    const int32_t first = heroes[0]->Desc()->DBID();
    Tap(heroes[0]->GetObject());
    EXPECT_TRUE(RunUntil(1, [&] { return !Slot(1).AnySelectorShown() && !input.AISelection(); }));
    ASSERT_TRUE(RunUntil(30, [&] { return input.Player() && Slot(1).Character() == input.Player(); }));
    EXPECT_EQ(input.Player()->DBID, first);

    Tap(At("slot2"));
    ASSERT_TRUE(Slot(2).ChoiceListShown());
    Steps(10);
    const int32_t second = Heroes(2)[0]->Desc()->DBID();
    EXPECT_NE(second, first);
    Tap(Heroes(2)[0]->GetObject());
    ASSERT_TRUE(RunUntil(30, [] { return Slot(2).Character(); }));
    EXPECT_EQ(input.Player()->DBID, first);

    Steps(10);
    auto& souls = *Main().BattleController()->ChangeSoulController;
    EXPECT_TRUE(RunUntil(30, [&] { return souls.IsCharacterValidToChangeSoul(*Slot(2).Character()); }));
    Tap(At("slot2")); // the player becomes his companion
    EXPECT_TRUE(RunUntil(2, [&] { return input.Player() && input.Player()->DBID == second; }));
    Steps(2);
    EXPECT_TRUE(At("slot1/body/time").IsActive()) << "he can't change again at once";
    Hold(At("slot1"), 30);
    EXPECT_FALSE(Slot(1).AnySelectorShown()) << "nobody is commanded in a training";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, ThePlayerCommandsHisCompanions) {
    ASSERT_TRUE(RunUntil(20, [] { return Slot(1).ChoiceListShown(); }));
    Steps(10);
    Tap(Heroes(1)[0]->GetObject());
    ASSERT_TRUE(RunUntil(30, [] { return Slot(1).Character(); }));
    BX::Core::Engine::LocalPrefs().DeleteKey(UIBattlePlayerAIModeHint::AlreadyHandledHintPref);

    BattleCharacterSlotBehaviour& slot = Slot(1);
    slot.CanUsePlayerAIModes = true; // as in a battle against others
    Hold(slot.GetObject(), 30);
    ASSERT_TRUE(slot.ModeSelectorShown());
    EXPECT_EQ(BX::Core::Engine::LocalPrefs().GetInt(UIBattlePlayerAIModeHint::AlreadyHandledHintPref), 1);
    Tap(At("slot1/modes/defensive"));
    EXPECT_EQ(slot.Character()->CompanionMode, CompanionMode::Defensive);
    EXPECT_TRUE(RunUntil(1, [&] { return !slot.AnySelectorShown(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
