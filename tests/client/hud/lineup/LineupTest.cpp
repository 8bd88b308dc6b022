#include "client/battle/LocalHeroTracker.h"
#include "client/hud/ShownBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/storage/ILocalPrefs.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/Kill.h"
#include "ui/touch/Control.h"

namespace {

/// The player and a companion are already fighting.
struct LineupTest : ShownBattle {
    LineupTest() {
        EXPECT_TRUE(RunUntil(LoadingTimeout, [] { return Slot(1).Character() && Slot(2).Character(); }));
        RunFrames(10);
    }

    static engine::SceneObject& GetWidget(const std::string& path) {
        return *FindPanel<JoystickPanel>()->GetObject().Find("lineup/" + path);
    }
    static BattleCharacterSlotBehaviour& Slot(int32_t number) {
        return *GetWidget("slot" + base::ToText(number)).Get<BattleCharacterSlotBehaviour>();
    }
    static BXList<engine::Handle<BattleCharacterScrollItem>> Heroes(int32_t slot) {
        return GetWidget("slot" + base::ToText(slot) + "/heroes").GetAllInChildren<BattleCharacterScrollItem>();
    }
    /// The slot numbers of the player's hero and of the companion.
    int32_t PlayerSlotNumber() const { return Slot(1).Character() == Input.Player() ? 1 : 2; }
    int32_t CompanionSlotNumber() const { return 3 - PlayerSlotNumber(); }

    void Hold(const engine::SceneObject& object, int frames) {
        engine::Input& devices = engine::Input::Current();
        const Vector3f position = UIManager::Instance().UICamera()->WorldToScreen(object.Position());
        devices.Report(engine::FingerDown{1, {position.X, position.Y}});
        RunFrames(frames);
        devices.Report(engine::FingerUp{1});
        RunFrames(2);
    }
    void Tap(const engine::SceneObject& object) { Hold(object, 2); }

    InputController& Input = TakeControl();
};

TEST_F(LineupTest, ThePlayerSendsTheirHeroesAndSwitchesBetweenThem) {
    const int32_t number = CompanionSlotNumber();
    BattleCharacterSlotBehaviour& slot = Slot(number);
    const auto& plate = slot.GetObject().Find("body/plate")->Get<engine::Image>();
    const auto alivePicture = plate->Sprite;
    Kill(*slot.Character());
    RunFrames(5);
    EXPECT_FALSE(slot.Character());
    EXPECT_NE(plate->Sprite, alivePicture) << "the slot shows that the hero is dead";
    Tap(slot.GetObject());
    EXPECT_FALSE(slot.AnySelectorShown()) << "the hero's slot isn't free yet";
    ASSERT_TRUE(RunUntil(60, [&] { return !slot.GetObject().Find("body/time")->IsActive(); }));

    Tap(slot.GetObject());
    ASSERT_TRUE(slot.ChoiceListShown());
    EXPECT_TRUE(Input.AISelection()) << "the player is choosing a hero";
    RunFrames(5);
    const auto& list = *slot.GetObject().Find("heroes");
    const engine::Camera& camera = *BattleRenderer::Instance().CameraManager().MainCamera;
    EXPECT_LT(UIManager::Instance().UICamera()->WorldToScreen(list.Find("title")->Position()).Y,
              camera.WorldToScreen(Input.Player()->Position() + Vector3f::up).Y)
        << "the list must not cover the player's hero";
    Tap(slot.GetObject());
    EXPECT_FALSE(slot.AnySelectorShown()) << "hidden heroes of the list must not catch the tap";
    EXPECT_FALSE(Input.AISelection());
    Tap(slot.GetObject());
    RunFrames(10);
    const auto heroes = Heroes(number);
    ASSERT_GT(heroes.Count(), 2);
    EXPECT_GE(heroes[0]->Desc()->Level(), heroes[1]->Desc()->Level()) << "the strongest first";
    const auto strongest = heroes[0]->Desc();
    strongest->SetState(DrakarCharacterState::Dead);
    EXPECT_NE(heroes[0]->Desc(), strongest);
    strongest->SetState(DrakarCharacterState::Wait);
    EXPECT_EQ(heroes[0]->Desc(), strongest) << "the open list adds heroes that become available";
    const int32_t chosen = strongest->DBID();
    Tap(heroes[0]->GetObject());
    ASSERT_TRUE(RunUntil(30, [&] { return slot.Character(); }));
    EXPECT_EQ(slot.Character()->DBID, chosen);
    EXPECT_NE(Input.Player()->DBID, chosen);
    RunFrames(10);

    auto& souls = *GameProgram().BattleController()->ChangeSoulController;
    ASSERT_TRUE(RunUntil(30, [&] { return souls.IsCharacterValidToChangeSoul(*slot.Character()); }));
    Tap(slot.GetObject()); // the player takes control of the companion
    EXPECT_TRUE(RunUntil(2, [&] { return Input.Player() && Input.Player()->DBID == chosen; }));
    RunFrames(2);
    EXPECT_TRUE(slot.GetObject().Find("body/time")->IsActive()) << "the player can't switch again immediately";
    EXPECT_FALSE(slot.GetObject().Find("key")->IsActive()) << "the player controls this hero already";
    EXPECT_TRUE(Slot(CompanionSlotNumber()).GetObject().Find("key")->IsActive());
    Hold(Slot(CompanionSlotNumber()).GetObject(), 30);
    EXPECT_FALSE(Slot(CompanionSlotNumber()).AnySelectorShown()) << "companions get no orders in training battles";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, ThePlayerSeesTheirHeroDieBeforeTheyContinueAsACompanion) {
    const CharacterHuman& companion = *Slot(CompanionSlotNumber()).Character();
    Kill(*Slot(PlayerSlotNumber()).Character());
    RunUntil(0.9, [] { return false; });
    EXPECT_NE(Input.Player(), &companion);
    EXPECT_TRUE(RunUntil(1, [&] { return Input.Player() == &companion; }));
}

TEST_F(LineupTest, TwoHeroesOfOneClassHaveDifferentPortraits) {
    const int32_t me = LocalPlayerInfo().AccountID, unknownId = -7;
    auto& heroes = Session().PlayersGameplayInfo[me]->Characters;
    const CharacterViewType type = heroes[1].Type = heroes[0].Type;
    const std::string face = HeroPortrait(me, heroes[0].DBID, type);
    EXPECT_NE(HeroPortrait(me, heroes[1].DBID, type), face);
    EXPECT_EQ(HeroPortrait(me, unknownId, type), face);
    EXPECT_EQ(HeroPortrait(unknownId, unknownId, type), face);
}

TEST_F(LineupTest, AGamepadSendsAHeroWhenNoneIsFighting) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    for (const int32_t number : {CompanionSlotNumber(), PlayerSlotNumber()}) Kill(*Slot(number).Character());
    const auto getOpenSlot = [] { return Slot(1).ChoiceListShown() ? 1 : Slot(2).ChoiceListShown() ? 2 : 0; };
    ASSERT_TRUE(RunUntil(60, getOpenSlot)) << "the list opens by itself";
    EXPECT_EQ(getOpenSlot(), 1) << "the list opens at slot 1, whichever hero died first";
    const auto press = [this](engine::PadPart part) {
        for (const float value : {1.0f, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, value});
            RunFrames(3);
        }
    };
    const int32_t second = Heroes(getOpenSlot())[1]->Desc()->DBID();
    press(engine::PadPart::LeftStickX);
    press(engine::PadPart::A);
    ASSERT_TRUE(RunUntil(30, [&] { return Input.Player(); }));
    EXPECT_EQ(Input.Player()->DBID, second);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, AKeySendsAHeroFromTheList) {
    for (const int32_t number : {CompanionSlotNumber(), PlayerSlotNumber()}) Kill(*Slot(number).Character());
    Frontend().ShowStatistics(/*force*/ false);
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return Frontend().IsMenuShown(); }));
    RunUntil(15, [] { return false; });
    Frontend().ShowMainHUD();
    const auto getOpenSlot = [] {
        return !FindPanel<JoystickPanel>() ? 0 : Slot(1).ChoiceListShown() ? 1 : Slot(2).ChoiceListShown() ? 2 : 0;
    };
    ASSERT_TRUE(RunUntil(LoadingTimeout, getOpenSlot)) << "the slot became free while the player looked at the score";
    const auto press = [this](engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            RunFrames(3);
        }
    };
    press(engine::Key::Z);
    EXPECT_EQ(getOpenSlot(), 1) << "the player has to choose";
    const engine::SceneObject& team = *FindPanel<JoystickPanel>()->GetObject().Find("spectators/team");
    for (const auto key : {engine::Key::Q, engine::Key::E}) press(key);
    EXPECT_TRUE(team.Find("1/chosen")->IsActive() || team.Find("2/chosen")->IsActive())
        << "the player can watch allies";
    RunUntil(15, [] { return false; });
    EXPECT_EQ(getOpenSlot(), 1) << "the list stays at the same slot, even if another one is free now";
    const int32_t second = Heroes(getOpenSlot())[1]->Desc()->DBID();
    const auto countGlyphs = [] {
        return Session().PlayersGameplayInfo[LocalPlayerInfo().AccountID]->Locket[1]->GlyphDesc.Count;
    };
    const int32_t previousCount = countGlyphs();
    const Vector3f hero =
        UIManager::Instance().UICamera()->WorldToScreen(Heroes(getOpenSlot())[1]->GetObject().Position());
    for (int32_t i = 0; i < 8; ++i) { // the mouse moves meanwhile
        engine::Input::Current().Report(engine::MouseMove{{hero.X - 10.0f * float(i), hero.Y}, {}});
        if (i == 2 || i == 7) engine::Input::Current().Report(engine::KeyChange{engine::Key::Digit2, i == 2});
        RunFrames(1);
    }
    ASSERT_TRUE(RunUntil(30, [&] { return Input.Player(); }));
    EXPECT_EQ(Input.Player()->DBID, second);
    RunFrames(30);
    EXPECT_EQ(countGlyphs(), previousCount) << "in the fight, the same key would use a glyph";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, TheListClosesIfTheShipBurnsBecauseTheNextHeroNeedsLonger) {
    for (const int32_t number : {1, 2}) Kill(*Slot(number).Character());
    const auto isListOpen = [] { return Slot(1).ChoiceListShown() || Slot(2).ChoiceListShown(); };
    ASSERT_TRUE(RunUntil(60, isListOpen));
    Battle().DrakarManager->GetCharacterDrakar(Session().AccountID())->OnBreak({}, /*sync*/ true);
    RunFrames(2);
    EXPECT_FALSE(isListOpen());
    ASSERT_TRUE(RunUntil(20, isListOpen));
    Tap(Heroes(1)[0]->GetObject());
    EXPECT_TRUE(RunUntil(5, [&] { return Input.Player(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, APlayerWhoStillStrikesSendsNobody) {
    const int32_t companion = CompanionSlotNumber();
    Kill(*Slot(companion).Character());
    ASSERT_TRUE(RunUntil(60, [&] { return Slot(companion).CanSendHero(); }));
    Kill(*Slot(3 - companion).Character());
    const engine::SceneObject& youHaveFallen = *FindPanel<JoystickPanel>()->GetObject().Find("lines/large");
    const Vector2i window = engine::Screen::Current().Size();
    engine::Input::Current().Report(engine::MouseMove{{window.X / 2.0f, window.Y * 0.77f}, {}}); // where it appears
    for (int i = 0; i < 20; ++i) {
        engine::Input::Current().Report(engine::MouseClick{engine::MouseButton::Left, i % 2 == 0});
        RunFrames(4);
        EXPECT_EQ(Slot(1).ChoiceListShown(), youHaveFallen.IsActive());
    }
    EXPECT_TRUE(Slot(1).ChoiceListShown());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, TheListOnlyOpensIfAHeroIsWaitingAndAGamepadClosesIt) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    BattleCharacterSlotBehaviour& slot = Slot(CompanionSlotNumber());
    const auto press = [this](engine::PadPart part) {
        for (const float value : {1.0f, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, value});
            RunFrames(3);
        }
    };
    const auto slotButton = slot.Index() == 0 ? engine::PadPart::LeftStick : engine::PadPart::RightStick;
    Kill(*slot.Character());
    ASSERT_TRUE(RunUntil(60, [&] { return slot.CanSendHero(); }));
    const auto waiting =
        GameProgram()
            .BattleController()
            ->DrakarManager->GetCharacterDrakar(Session().AccountID())
            ->Characters.FindAll([](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; });
    for (const auto& hero : waiting) hero->SetState(DrakarCharacterState::Dead);
    press(slotButton);
    EXPECT_FALSE(slot.ChoiceListShown());
    waiting[0]->SetState(DrakarCharacterState::Wait);
    press(slotButton);
    EXPECT_TRUE(slot.ChoiceListShown());
    press(engine::PadPart::B);
    EXPECT_FALSE(slot.ChoiceListShown());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, KeysWorkAfterAClosingListIsOpenedAgain) {
    const int32_t number = CompanionSlotNumber();
    BattleCharacterSlotBehaviour& slot = Slot(number);
    Kill(*slot.Character());
    ASSERT_TRUE(RunUntil(60, [&] { return slot.CanSendHero(); }));
    const auto press = [this](engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            RunFrames(1);
        }
    };
    const engine::Key slotKey = number == 1 ? engine::Key::Z : engine::Key::X;
    press(slotKey);
    ASSERT_TRUE(slot.ChoiceListShown());
    RunFrames(10);
    const auto other = Heroes(number)[1]->Desc();
    other->SetState(DrakarCharacterState::PreparingToSpawn); // as if it was chosen for another slot
    other->SetState(DrakarCharacterState::Wait);
    EXPECT_FALSE(slot.ChoiceListShown());
    press(slotKey);
    ASSERT_TRUE(slot.ChoiceListShown());
    RunFrames(10);
    press(engine::Key::Digit1);
    ASSERT_TRUE(RunUntil(30, [&] { return slot.Character(); }));
    RunFrames(10);

    const auto& block = *FindPanel<JoystickPanel>()->GetObject().Find("actions/block");
    engine::Input::Current().Report(engine::KeyChange{engine::Key::K, true});
    RunFrames(3);
    EXPECT_TRUE(block.Get<BX::Core::Engine::UILegacy::Control>()->Pressed());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(LineupTest, QuickClicksOnASlowMachineDoNotDelayTheNextHero) {
    const auto pressInOneFrame = [this](const auto& change) {
        for (const bool isDown : {true, false}) engine::Input::Current().Report(change(isDown));
        Step(0.2);
    };
    const auto click = [](bool isDown) { return engine::MouseClick{engine::MouseButton::Left, isDown}; };
    const auto key = [](bool isDown) { return engine::KeyChange{engine::Key::Digit1, isDown}; };
    const auto getOpenSlot = [] { return Slot(1).ChoiceListShown() ? 1 : Slot(2).ChoiceListShown() ? 2 : 0; };
    for (const bool isByKey : {true, false}) {
        for (int32_t i = 0; i < 100; ++i) pressInOneFrame(click); // strikes in the fight
        for (const int32_t number : {1, 2})
            if (Slot(number).Character()) Kill(*Slot(number).Character());
        for (int32_t i = 0; i < 300 && !getOpenSlot(); ++i) pressInOneFrame(click);
        ASSERT_TRUE(getOpenSlot());
        const Vector3f position =
            UIManager::Instance().UICamera()->WorldToScreen(Heroes(getOpenSlot())[0]->GetObject().Position());
        if (!isByKey) engine::Input::Current().Report(engine::MouseMove{{position.X, position.Y}, {}});
        for (int32_t i = 0; i < 20 && !Input.Player(); ++i) isByKey ? pressInOneFrame(key) : pressInOneFrame(click);
        EXPECT_TRUE(Input.Player()) << (isByKey ? "by key" : "by click");
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Enemies don't wait, so the player's own hero has to fight on.
TEST_F(LineupTest, ThePlayerCommandsTheirCompanionsWhileTheyFight) {
    BX::Core::Engine::LocalPrefs().DeleteKey(UIBattlePlayerAIModeHint::AlreadyHandledHintPref);
    BattleCharacterSlotBehaviour& slot = Slot(CompanionSlotNumber());
    slot.CanUsePlayerAIModes = true; // as in a multiplayer battle
    BattleCharacterSlotBehaviour& ownSlot = Slot(PlayerSlotNumber());
    ownSlot.CanUsePlayerAIModes = true;
    Hold(ownSlot.GetObject(), 30);
    EXPECT_FALSE(ownSlot.ModeSelectorShown());
    Hold(slot.GetObject(), 30);
    ASSERT_TRUE(slot.ModeSelectorShown());
    EXPECT_EQ(BX::Core::Engine::LocalPrefs().GetInt(UIBattlePlayerAIModeHint::AlreadyHandledHintPref), 1);
    Tap(*slot.GetObject().Find("modes/defensive"));
    EXPECT_EQ(slot.Character()->CompanionMode, CompanionMode::Defensive);
    EXPECT_TRUE(RunUntil(1, [&] { return !slot.AnySelectorShown(); }));

    using engine::Key, engine::PadPart;
    const auto change = [this](const engine::InputEvent& event, int frames) {
        engine::Input::Current().Report(event);
        RunFrames(frames);
    };
    const auto& strike = *FindPanel<JoystickPanel>()->GetObject().Find("actions/strong_attack");
    const auto command = [&](auto press, auto slotButton, auto move, auto strikeButton) {
        change(press(slotButton, true), 30);
        change(press(slotButton, false), 3);
        ASSERT_TRUE(slot.ModeSelectorShown());
        change(press(move, true), 3);
        EXPECT_NE(Input.LastDirection(), Vector3f());
        change(press(strikeButton, true), 3);
        EXPECT_TRUE(strike.Get<BX::Core::Engine::UILegacy::Control>()->Pressed());
        change(press(strikeButton, false), 3);
        change(press(move, false), 3);
        ASSERT_TRUE(slot.ModeSelectorShown());
        change(press(slotButton, true), 3);
        change(press(slotButton, false), 3);
        EXPECT_TRUE(RunUntil(3, [&] { return !slot.AnySelectorShown(); }));
    };
    const bool isFirst = slot.Index() == 0;
    command(
        [](Key key, bool isDown) {
            return engine::KeyChange{key, isDown};
        },
        isFirst ? Key::Z : Key::X, Key::W, Key::E);
    EXPECT_EQ(slot.Character()->CompanionMode, CompanionMode::Aggressive) << "the mode after the last one";
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    command(
        [](PadPart part, bool isDown) {
            return engine::PadChange{part, isDown ? 1.0f : 0.0f};
        },
        isFirst ? PadPart::LeftStick : PadPart::RightStick, PadPart::LeftStickX, PadPart::RightTrigger);
    EXPECT_EQ(slot.Character()->CompanionMode, CompanionMode::Passive);

    Hold(slot.GetObject(), 30);
    ASSERT_TRUE(slot.ModeSelectorShown());
    Kill(*slot.Character());
    EXPECT_FALSE(slot.ModeSelectorShown());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

struct NewPlayersLineupTest : ShownBattle {
    NewPlayersLineupTest() { SetBattlesPlayed(1); }
};

TEST_F(NewPlayersLineupTest, OnlyNewPlayersSeeWhenTheirSecondHeroUnlocks) {
    TakeControl();
    engine::SceneObject& hint = *FindPanel<JoystickPanel>()->GetObject().Find("lineup/closed");
    const auto isShown = [&] {
        PlayerInput().EventAISelectionChanged.SafeInvoke(true);
        return hint.IsActive();
    };
    EXPECT_TRUE(isShown());
    UIBehaviourBase& behaviour = *hint.Get<UIBehaviourBase>();
    behaviour.DeInit();
    // Now the player is experienced, but has a single slot because another player in the battle is new.
    GameProgram().Session()->LocalPlayerGameplayInfo().PlayerTotalBattles = 40;
    behaviour.Init(*FindPanel<JoystickPanel>());
    EXPECT_FALSE(isShown());
}

}
