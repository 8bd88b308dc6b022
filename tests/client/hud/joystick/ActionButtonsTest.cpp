#include "client/hud/ShownBattle.h"
#include "client/hud/effects/EffectIcons.h"
#include "engine/input/Input.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/fatality/Fatality.h"
#include "game/effects/fatality/FatalityController.h"
#include "ui/places/AnchorWithMemoryBehaviour.h"

namespace {

using engine::Key;
using engine::PadPart;

/// The player presses the action buttons with each input device.
struct ActionButtonsTest : ShownBattle {
    InputController& Input = TakeControl();
    engine::SceneObject& Actions = *FindPanel<JoystickPanel>()->GetObject().Find("actions");

    CharacterHuman& Hero() const { return *Input.Player(); }
    bool IsShown(const char* path) const { return Actions.Find(path)->IsActiveInHierarchy(); }
    /// Returns 1 if the ability is ready, and 0 at the beginning of its cooldown.
    float CooldownFill(const char* path) const {
        return Actions.Find(path)->Find("shade")->Get<engine::Image>()->Material->Number("_Cutoff");
    }
    void Press(Key key) {
        engine::Input& devices = engine::Input::Current();
        devices.Report(engine::KeyChange{key, true});
        for (int i = 0; i < 3; i++) Step();
        devices.Report(engine::KeyChange{key, false});
        for (int i = 0; i < 2; i++) Step();
    }
    void Press(PadPart part) {
        engine::Input& devices = engine::Input::Current();
        devices.Report(engine::PadChange{part, 1});
        for (int i = 0; i < 3; i++) Step();
        devices.Report(engine::PadChange{part, 0});
        for (int i = 0; i < 2; i++) Step();
    }
    void TapButton(const char* path) {
        engine::Input& devices = engine::Input::Current();
        const Vector3f position = UIManager::Instance().UICamera()->WorldToScreen(Actions.Find(path)->Position());
        devices.Report(engine::FingerDown{7, {position.X, position.Y}});
        for (int i = 0; i < 3; i++) Step();
        devices.Report(engine::FingerUp{7});
        for (int i = 0; i < 2; i++) Step();
    }
    /// Moves the hero to this position immediately.
    void MoveHeroTo(Vector3f position) {
        Hero().Teleport(position, Quaternion::identity);
        for (int i = 0; i < 10; i++) Step();
    }
    /// Places an object to the right of the hero.
    template <class T> void PlaceObject(T data, const char* name, float distance) {
        data.UID = GameProgram().BattleController()->TargetController->ReserveTargetUID();
        data.Position = Hero().Position() + Vector3f{distance, 0, 0};
        data.ScenarioInteractivePointId = NoUID;
        data.Name = name;
        GameProgram().SceneController()->ScenarioManager()->Listener->OnRespawnInteractivObject(data);
    }
    void PlaceTorch(float distance) {
        TorchRespawnData torch;
        torch.AliveTime = 60;
        PlaceObject(torch, "torch", distance);
    }
    void MoveOthersAhead(float distance) {
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
            if (human.Get() != &Hero()) human->Relocate(Hero().Position() + Vector3f::forward * distance);
    }
};

TEST_F(ActionButtonsTest, AbilitiesRecoverAfterTheirUse) {
    const auto ability = Hero().Abilities[1]; // needs no enemy
    Step();
    EXPECT_EQ(CooldownFill("ability_2"), 1) << "the ability is ready";
    Press(Key::R);
    // Some abilities last for many seconds.
    EXPECT_TRUE(RunUntil(30, [&] { return ability->CooldownLeft() > 0 && !ability->IsAbilityInProcess(); }));
    Step();
    const float fullCooldown =
        ZR_Core::Managers::BalanceManager::Instance().GetAbility(ability->EffectType(), ability->Level)->Cooldown;
    EXPECT_NEAR(CooldownFill("ability_2"), 1 - ability->CooldownLeft() / fullCooldown, 0.02f)
        << "the shade covers the remaining part of the cooldown";
    EXPECT_EQ(CooldownFill("ability_1"), 1) << "the other ability is still ready";
    const auto& time = *Actions.Find("ability_2/time")->Get<ZRText>();
    EXPECT_TRUE(time.GetObject().IsActive());
    EXPECT_NEAR(std::stof(time.Text()), ability->CooldownLeft(), 1.1f);
    EXPECT_TRUE(RunUntil(60, [&] { return ability->CanActivate(); }));
    Step();
    EXPECT_EQ(CooldownFill("ability_2"), 1);
    TapButton("ability_2");
    EXPECT_FALSE(ability->CanActivate());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, ButtonsAreOnlyLargeForFingers) {
    const auto scale = [this] { return Actions.LocalScale().X; };
    Press(Key::R);
    EXPECT_LT(scale(), 0.8f);
    engine::Input::Current().Report(engine::FingerDown{7, {1, 1}});
    RunFrames(5);
    EXPECT_LT(scale(), 0.8f) << "a button must not move away from the finger that presses it";
    engine::Input::Current().Report(engine::FingerUp{7});
    RunFrames(5);
    EXPECT_EQ(scale(), 1);
    Press(PadPart::X);
    EXPECT_LT(scale(), 0.8f);
}

TEST_F(ActionButtonsTest, DevelopersCanMoveTheButtons) {
    const auto& dragMode = ZR_Client::UI::Common::AnchorWithMemoryBehaviour::EventDragActive;
    const engine::SceneObject& block = *Actions.Find("block");
    const auto getPosition = [&] { return UIManager::Instance().UICamera()->WorldToScreen(block.Position()); };
    TapButton("glyph_1"); // the buttons become larger for fingers
    RunFrames(5);
    const Vector3f start = getPosition();
    dragMode.SafeInvoke(true);
    RunFrames(2);
    engine::Input& devices = engine::Input::Current();
    devices.Report(engine::FingerDown{7, {start.X, start.Y}});
    RunFrames(3);
    EXPECT_EQ(Hero().StateController().StateBlock(), 0);
    devices.Report(engine::FingerMove{7, {start.X - 50, start.Y + 20}});
    RunFrames(3);
    devices.Report(engine::FingerUp{7});
    RunFrames(3);
    EXPECT_NEAR(getPosition().X, start.X - 50, 2);
    EXPECT_NEAR(getPosition().Y, start.Y + 20, 2);
    dragMode.SafeInvoke(false);
    devices.Report(engine::FingerDown{7, {start.X - 50, start.Y + 20}});
    RunFrames(5);
    EXPECT_EQ(Hero().StateController().StateBlock(), 1);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, ABlockEndsEvenIfTheKeyIsReleasedWhileAnotherScreenIsOpen) {
    for (const Key screen : {Key::B, Key::M}) { // emotes, map
        engine::Input::Current().Report(engine::KeyChange{Key::K, true});
        RunFrames(5);
        ASSERT_EQ(Hero().StateController().StateBlock(), 1);
        Press(screen);
        RunUntil(1, [] { return false; });
        engine::Input::Current().Report(engine::KeyChange{Key::K, false});
        RunFrames(5);
        Press(screen);
        EXPECT_TRUE(RunUntil(3, [this] { return Hero().StateController().StateBlock() == 0; }))
            << base::EnumText(screen);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, AFinishingMoveIsNotUsedUpWithoutAnEnemyInReach) {
    GameProgram().BattleController()->FatalityController->FatalityEnabled = true;
    Hero().Fatality->SetCooldownStartTime(std::numeric_limits<float>::lowest());
    ASSERT_TRUE(Hero().Fatality->CanActivate());
    MoveOthersAhead(15);
    EXPECT_FALSE(Input.ActivateFatality());
    EXPECT_TRUE(Hero().Fatality->CanActivate()) << "otherwise it would be unavailable for minutes";
    MoveOthersAhead(2);
    EXPECT_TRUE(Input.ActivateFatality());
}

TEST_F(ActionButtonsTest, TheHintForAutomaticAttacksStaysUntilTheHeroAttacks) {
    const engine::SceneObject& hint = *FindPanel<JoystickPanel>()->GetObject().Find("legend/keyboard/aim");
    Hero().SetGodMode(true);
    MoveOthersAhead(9); // the hero turns to an enemy, but doesn't run there
    engine::Input::Current().Report(engine::KeyChange{Key::Tab, true});
    RunFrames(10);
    EXPECT_TRUE(Hero().Locomotion().ModeNormal->GamepadLockActive);
    EXPECT_TRUE(hint.IsActive());
    EXPECT_TRUE(RunUntil(10, [&] {
        MoveOthersAhead(1.5f);
        return !hint.IsActive();
    }));
}

TEST_F(ActionButtonsTest, GlyphsWorkUntilTheirLastCharge) {
    auto& locket = GameProgram().Session()->PlayersGameplayInfo[GameProgram().Session()->AccountID()]->Locket;
    const auto& count = *Actions.Find("glyph_1/count")->Get<ZRText>();
    EXPECT_EQ(count.Text(), base::ToText(locket[0]->GlyphDesc.Count));
    const int32_t charges = locket[0]->GlyphDesc.Count;
    Press(Key::Digit1);
    EXPECT_EQ(locket[0]->GlyphDesc.Count, charges) << "the glyph heals, and the hero isn't hurt";
    Hero().HealthController->SetCurrentHealth(Hero().HealthController->MaxHealth() / 2, 0, nullptr);
    Press(Key::Digit1);
    EXPECT_EQ(locket[0]->GlyphDesc.Count, charges - 1);
    EXPECT_EQ(count.Text(), base::ToText(charges - 1));
    Press(PadPart::Up);
    EXPECT_GT(locket[1]->CooldownLeft(), 0);
    locket[2]->GlyphDesc.Count = 1;
    TapButton("glyph_3");
    EXPECT_EQ(locket[2]->GlyphDesc.Count, 0);
    EXPECT_FALSE(IsShown("glyph_3"));
    // The screen must show the effects on the hero.
    const auto& icons = *FindPanel<JoystickPanel>()->GetObject().Find("effects/effects");
    EXPECT_GE(icons.ChildCount(), 1);
    EXPECT_TRUE(RunUntil(60, [&] { return icons.ChildCount() == 0; }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, AShockIsShownWhileItLasts) {
    const auto& states = *FindPanel<JoystickPanel>()->GetObject().Find("effects/states");
    Step();
    EXPECT_EQ(states.ChildCount(), 0);
    auto& state = *Hero().Locomotion().State;
    state.m_shockTimeStart = TimeManager::BattleHostTime();
    state.m_shockTimeEnd = state.m_shockTimeStart + 1;
    Step();
    EXPECT_EQ(states.ChildCount(), 1);
    EXPECT_TRUE(RunUntil(2, [&] { return states.ChildCount() == 0; }));
}

TEST_F(ActionButtonsTest, TheButtonForObjectsInReachAppearsAndDisappears) {
    const auto& houses = GameProgram().BattleController()->RobBuildingController->RobBuildings();
    ASSERT_FALSE(houses.empty());
    EXPECT_FALSE(IsShown("context/rob"));
    MoveHeroTo(houses[0]->Desc->WayPointPosition());
    EXPECT_TRUE(RunUntil(3, [&] { return IsShown("context/rob"); }));

    const auto isTextShown = [this] { return IsShown("context/rob/word"); };
    const auto& humans = GameProgram().BattleController()->CharacterManager->Humans();
    MoveOthersAhead(30);
    EXPECT_TRUE(RunUntil(3, isTextShown));
    const auto* enemy =
        humans.Find([this](const auto& human) { return human->IsPlayer() && human->TeamUID() != Hero().TeamUID(); });
    (*enemy)->Relocate(Hero().Position() + Vector3f::forward * 3);
    EXPECT_TRUE(RunUntil(1, [&] { return !isTextShown(); })) << "the text must not cover the attacker";
    EXPECT_TRUE(IsShown("context/rob"));
    (*enemy)->Relocate(Hero().Position() + Vector3f::forward * 30);
    Press(Key::F);
    const auto& mode = *Hero().Locomotion().ModeNormal;
    EXPECT_TRUE(RunUntil(15, [&] { return mode.StateBetweenRobbingStartAndHouseLeave(); }));
    EXPECT_FALSE(IsShown("context/rob"));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, ATorchBearerHasOtherButtons) {
    using ZR_Core::Interactive::Fireplace;
    const auto fires = GameProgram().BattleController()->InteractivObjectManager->GetObjects<Fireplace>();
    const auto* burning = fires.Find([](const auto& fire) { return fire->IsBurning; });
    ASSERT_TRUE(burning);
    MoveHeroTo((*burning)->Position() + Vector3f{1.5f, 0, 0});
    EXPECT_TRUE(RunUntil(3, [&] { return IsShown("context/fire"); }));
    Press(PadPart::A);
    EXPECT_TRUE(RunUntil(10, [&] { return Hero().HasTorch(); }));
    Step();
    EXPECT_FALSE(IsShown("ability_1") || IsShown("ability_2"));
    EXPECT_TRUE(IsShown("throw_fire") && IsShown("drop_fire"));
    const auto isGrey = [&] { return bool(Actions.Find("throw/icon")->Get<engine::Image>()->Material); };
    MoveOthersAhead(30);
    EXPECT_TRUE(RunUntil(3, isGrey)) << "no enemy is in reach";
    MoveOthersAhead(13);
    RunFrames(3);
    EXPECT_TRUE(isGrey()) << "the torch only flies 12 m";
    MoveOthersAhead(6);
    EXPECT_TRUE(RunUntil(3, [&] { return !isGrey(); }));
    Press(PadPart::Down);
    EXPECT_TRUE(RunUntil(5, [&] { return !Hero().HasTorch(); }));
    Step();
    EXPECT_TRUE(IsShown("ability_1") && IsShown("ability_2") && !IsShown("throw_fire"));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, ATorchCanBeThrownAtAGateThatIsNotTheTarget) {
    const auto* const gate = GameProgram().BattleController()->BreakableManager->Objects.Find(
        [](const auto& object) { return bool(dynamic_cast<const BreakableGate*>(object.Get())); });
    ASSERT_TRUE(gate);
    MoveHeroTo((*gate)->Position() + Vector3f{0, 0, -4});
    MoveOthersAhead(30);
    PlaceTorch(0.3f);
    ASSERT_TRUE(RunUntil(3, [&] { return IsShown("context/fire"); }));
    Press(Key::F);
    ASSERT_TRUE(RunUntil(10, [&] { return Hero().HasTorch() && !Hero().Locomotion().IsIntercatWithSomeThing(); }));
    RunFrames(3);
    ASSERT_FALSE(Hero().Target());
    EXPECT_FALSE(Actions.Find("throw/icon")->Get<engine::Image>()->Material) << "the button is grey";
    Press(Key::G);
    EXPECT_TRUE(RunUntil(3, [&] { return !Hero().HasTorch(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, TheButtonForThorsHammerShowsWhenItCanBeTaken) {
    MoveOthersAhead(30);
    ThorHammerRespawnData hammer;
    hammer.CooldownTime = 5;
    PlaceObject(hammer, "thor_hammer", 0.3f);
    ASSERT_TRUE(RunUntil(3, [&] { return IsShown("context/hammer"); }));
    EXPECT_TRUE(IsShown("context/hammer/time"));
    EXPECT_THAT(Actions.Find("context/hammer/time")->Get<ZRText>()->Text(), testing::AnyOf("5", "4"));
    LootRespawnData bag;
    bag.SilverCount = 70;
    PlaceObject(bag, "loot", 0.3f);
    EXPECT_TRUE(RunUntil(3, [&] { return IsShown("context/loot"); })) << "the hammer is still hot";
    Press(Key::F);
    EXPECT_TRUE(RunUntil(6, [&] { return IsShown("context/hammer") && !IsShown("context/hammer/time"); }));
    Press(Key::F);
    EXPECT_TRUE(RunUntil(5, [&] { return !IsShown("context/hammer"); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ActionButtonsTest, TheHeroTakesTheNearerOfTwoTorches) {
    using ZR_Core::Interactive::Torch;
    const auto torches = [] { return GameProgram().BattleController()->InteractivObjectManager->GetObjects<Torch>(); };
    for (const auto& [first, second] : {std::pair(0.3f, -0.8f), std::pair(-0.8f, 0.3f)}) {
        MoveOthersAhead(30); // a hit would interrupt the action
        PlaceTorch(first);
        PlaceTorch(second);
        EXPECT_TRUE(RunUntil(3, [&] { return IsShown("context/fire"); }));
        const Vector3f position = Hero().Position();
        Press(Key::F);
        EXPECT_TRUE(RunUntil(10, [&] { return Hero().HasTorch(); }));
        Step();
        ASSERT_EQ(torches().Count(), 1);
        EXPECT_LT(torches()[0]->Position().X, position.X) << "the torch that is farther away is still there";
        torches()[0]->AliveTimeLeft = 0;
        Hero().TryDropFire(/*createTorch*/ false);
        EXPECT_TRUE(RunUntil(5, [&] { return torches().empty(); }));
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
