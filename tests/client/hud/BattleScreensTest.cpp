#include "client/hud/ShownBattle.h"
#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/hud/joystick/Joysticks.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "client/hud/minimap/MiniMapSubpanel.h"
#include "client/hud/minimap/UIMinimap.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Control.h"

namespace {

struct BattleScreensTest : ShownBattle {
    using ShownBattle::ShownBattle;
    static MiniMapSubpanel* GetMapPage() {
        auto* const menu = FindPanel<BattleSubpanels>();
        return menu ? menu->GetObject().GetInChildren<MiniMapSubpanel>().Get() : nullptr;
    }
    static Vector2f ScreenPositionOf(const engine::SceneObject& object) {
        const Vector3f point = UIManager::Instance().UICamera()->WorldToScreen(object.Position());
        return {point.X, point.Y};
    }
    void Report(const engine::InputEvent& event) {
        engine::Input::Current().Report(event);
        Step();
        Step();
    }
    /// Returns null if the hero is still alone after half a minute.
    base::Ptr<CharacterHuman> WaitForAllyOf(const CharacterHuman& hero) {
        base::Ptr<CharacterHuman> ally;
        RunUntil(30, [&] {
            for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
                if (human.Get() != &hero && human->TeamUID() == hero.TeamUID()) ally = human;
            return bool(ally);
        });
        return ally;
    }
    static size_t CountMarkers(const char* name) {
        size_t count = 0;
        for (const auto& marker : engine::Scene::FindAll<UIMinimapBase>())
            count += marker->GetObject().Name().starts_with(name) && marker->EnableViewHolder();
        return count;
    }
};

TEST_F(BattleScreensTest, ThePlayerSendsASignalOnTheMap) {
    WaitUntilLoaded();
    const engine::Camera& camera = *UIManager::Instance().MinimapCamera();
    EXPECT_TRUE(RunUntil(LoadingTimeout, [&] { return camera.IsOn(); }));
    EXPECT_TRUE(camera.ViewportCorner.X < 0.1f && camera.ViewportCorner.Y > 0.7f)
        << "the minimap is in its frame from the beginning";
    EXPECT_EQ(CountMarkers("drakar"), 6u) << "each player has a ship";

    Frontend().ShowMiniMap(MapActionType::GetTogether);
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetMapPage() && IsShow(GetMapPage()->State()); }));
    const Vector3f position{3, 0, 10};
    std::vector<Vector3f> signals;
    GameProgram().BattleController()->MapActionController->EventMapActionRegister += [&](MapAction& signal) {
        signals.push_back({signal.Position.X, 0, signal.Position.Z});
    };
    GetMapPage()->GetObject().GetInChildren<PointerClicker>()->EventPointerClick.SafeInvoke(
        camera.WorldToScreen(position), nullptr);
    ASSERT_EQ(signals.size(), 1u);
    EXPECT_LT(Vector3f::Distance(signals[0], position), 0.5f);
    EXPECT_EQ(CountMarkers("get_together_action"), 1u);
    EXPECT_TRUE(RunUntil(LoadingTimeout, [] { return !FindPanel<BattleSubpanels>(); })); // back to the fight
    EXPECT_EQ(CountMarkers("get_together_action"), 1u);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, EscapeLetsThePlayerLeaveTheBattleOrReturn) {
    TakeControl();
    const auto getBoard = [] {
        const auto* const board = dynamic_cast<ZRMessageBoardPanel*>(UIMessageBoard::Instance().CurrentMessage().Get());
        return board ? board->MessageType() : UIMessageBoardType::Default;
    };
    const auto press = [this](engine::Key key) {
        for (const bool isDown : {true, false}) Report(engine::KeyChange{key, isDown});
    };
    const auto hasNoBoard = [&] { return getBoard() == UIMessageBoardType::Default; };

    // The same key opens and closes the question.
    press(engine::Key::Escape);
    EXPECT_EQ(getBoard(), UIMessageBoardType::LeaveBattle);
    press(engine::Key::Escape);
    EXPECT_TRUE(RunUntil(1, hasNoBoard)) << "the second press must close the question, even if it follows immediately";

    // The player surrenders. The menu opens, so that they can change their mind.
    press(engine::Key::Escape);
    RunFrames(20);
    UIMessageBoard::Instance().CurrentMessage()->Buttons()[2]->Control()->EventClick.SafeInvoke();
    EXPECT_TRUE(Session().GetPlayerTeam().Players[Session().AccountID()]->IsSurrendered);
    EXPECT_TRUE(RunUntil(LoadingTimeout, [&] { return hasNoBoard() && Frontend().IsMenuShown(); }));

    // The key closes the menu, and then opens another question. The question disappears when the team has surrendered.
    press(engine::Key::Escape);
    EXPECT_TRUE(RunUntil(LoadingTimeout, [&] { return hasNoBoard() && !Frontend().IsMenuShown(); }));
    RunFrames(20);
    press(engine::Key::Escape);
    EXPECT_EQ(getBoard(), UIMessageBoardType::QuitGame);
    EXPECT_TRUE(RunUntil(30, hasNoBoard));
    EXPECT_TRUE(IsBattleInState(BattleSessionState::BattleFinishing));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, TheMapShowsWhatTheTeamSeesAndWhoCarriesATorch) {
    CharacterHuman& hero = *TakeControl().Player();
    const auto findMarker = [&](const std::string& kind) -> engine::Handle<engine::SceneObject> {
        engine::Handle<engine::SceneObject> found;
        EXPECT_TRUE(RunUntil(30, [&] {
            for (const auto& marker : engine::Scene::FindAll<UIMinimapCharacter>())
                if (marker->GetObject().Name() == kind + "(Clone)") found = marker->GetObject();
            return bool(found);
        }));
        return found;
    };
    const auto enemy = findMarker("enemy_player"), own = findMarker("player");
    std::map<std::string, float> radii; // in metres, whatever the size of the marker
    for (const auto& area : engine::Scene::FindAll<MinimapSightArea>()) {
        const auto marker = area->GetObject().GetInParents<UIMinimapBase>();
        radii[marker->GetObject().Name()] = area->GetObject().Find("border")->Scale().X;
    }
    const auto& settings = *GameProgram().BattleSettings();
    EXPECT_NEAR(radii["player(Clone)"], settings.DetectDistance, 0.1f);
    EXPECT_NEAR(radii["drakar(Clone)"], settings.DrakarDetectDistance, 0.1f);

    EXPECT_FALSE(own->Find("shown/torch")->IsActive());
    const BattleController& battle = *GameProgram().BattleController();
    for (const auto& human : battle.CharacterManager->Humans()) {
        if (!human->IsPlayer()) continue;
        ZR_Core::Interactive::GiveTorch(*human);
        human->ForceDetected = true;
    }
    EXPECT_TRUE(RunUntil(3, [&] { return enemy->Find("shown/torch/alert")->IsActiveInHierarchy(); }));
    const engine::Camera& camera = *UIManager::Instance().MinimapCamera();
    // Wherever the camera looks, the torch is to the upper right of the marker.
    for (const Vector3f side : {Vector3f::forward, Vector3f::right}) {
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(
            hero.Position() + side, 0);
        for (int i = 0; i < 5; i++) Step();
        const Vector3f offset =
            camera.WorldToScreen(own->Find("shown/torch")->Position()) - camera.WorldToScreen(own->Position());
        EXPECT_TRUE(offset.X > 3 && offset.X < 12 && offset.Y > 3 && offset.Y < 12) << offset.X << ", " << offset.Y;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, AFingerSteersTheHero) {
    InputController& input = TakeControl();
    const auto thumb =
        FindPanel<JoystickPanel>()->GetObject().GetInChildren<JoystickThumbDragBehaviour>(engine::Inactive::Included);
    const Vector2f restPosition = ScreenPositionOf(thumb->GetObject());
    Report(engine::FingerDown{3, restPosition});
    Report(engine::FingerMove{3, {restPosition.X + 300, restPosition.Y}}); // far beyond the edge
    EXPECT_TRUE(input.IgnoreTouchesByStick);
    EXPECT_NEAR(thumb->GetObject().Position().X - thumb->GetObject().Parent()->Position().X, 0.7f, 0.01f);
    const Vector3f right = BattleRenderer::Instance().CameraManager().MainCamera->GetObject().Right();
    EXPECT_GT(Vector3f::Dot(input.LastDirection().normalized(), right), 0.95f);
    Report(engine::FingerUp{3});
    EXPECT_EQ(input.LastDirection(), Vector3f());
    EXPECT_FALSE(input.IgnoreTouchesByStick);
    Report(engine::FingerDown{4, restPosition});
    Report(engine::FingerMove{4, {restPosition.X - 300, restPosition.Y}});
    EXPECT_LT(Vector3f::Dot(input.LastDirection().normalized(), right), -0.95f)
        << "another finger can control the hero too";
    Report(engine::FingerUp{4});
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, KeysAndAGamepadOpenTheMapAndTheStatistics) {
    TakeControl();
    const auto getShownPage = [] {
        const auto* const menu = FindPanel<BattleSubpanels>();
        return !menu ? "battle" : menu->IsMapShown() ? "map" : "statistics";
    };
    const auto press = [&](auto down, auto up, const char* expectedPage) {
        Report(down);
        Report(up);
        EXPECT_TRUE(RunUntil(LoadingTimeout, [&] {
            return getShownPage() == std::string(expectedPage) && IsShow(Frontend().CurrentPanel()->State());
        })) << expectedPage;
    };
    for (const char* next : {"statistics", "battle"})
        press(engine::KeyChange{engine::Key::N, true}, engine::KeyChange{engine::Key::N, false}, next);
    EXPECT_EQ(CountMarkers("drakar"), 6u) << "markers of the large map aren't shown on the minimap";
    for (const char* next : {"map", "battle"})
        press(engine::KeyChange{engine::Key::M, true}, engine::KeyChange{engine::Key::M, false}, next);
    for (const char* next : {"map", "statistics", "battle"}) {
        press(engine::PadChange{engine::PadPart::Back, 1}, engine::PadChange{engine::PadPart::Back, 0}, next);
        const bool isMenu = FindPanel<BattleSubpanels>() != nullptr;
        EXPECT_EQ(bool(UIManager::Instance().Processors()->Joystick->CurrentItem()), isMenu) << next;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// A player who presses buttons without looking must always end up in the same place, and never leave the battle.
TEST_F(BattleScreensTest, TheSameGamepadButtonsAlwaysHaveTheSameEffect) {
    TakeControl();
    const auto press = [&](engine::PadPart part, float value = 1) {
        Report(engine::PadChange{part, value});
        Report(engine::PadChange{part, 0});
        RunUntil(1, [] { return false; });
    };
    const auto& items = *UIManager::Instance().Processors()->Joystick;
    for (int round = 0; round < 3; ++round) {
        press(engine::PadPart::Back);
        ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetMapPage() && IsShow(GetMapPage()->State()); }));
        press(engine::PadPart::LeftStickX);
        EXPECT_EQ(dynamic_cast<const SelectableItem*>(items.CurrentItem().Get())->GetObject().Name(), "heroes");
        if (round % 2) press(engine::PadPart::A);
        press(engine::PadPart::B);
        ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return FindPanel<JoystickPanel>() != nullptr; }));
    }
    EXPECT_FALSE(GameProgram().Session()->GetPlayerTeam().IsTeamSurrendered());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, AGamepadSendsASignalToATeammate) {
    TakeControl();
    const auto press = [&](engine::PadPart part, float value = 1) {
        Report(engine::PadChange{part, value});
        Report(engine::PadChange{part, 0});
        RunUntil(0.3, [] { return false; });
    };
    press(engine::PadPart::Back);
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetMapPage() && IsShow(GetMapPage()->State()); }));
    std::vector<std::pair<MapActionType, ZR_Core::MessageIntentKind>> signals;
    GameProgram().BattleController()->MapActionController->EventMapActionRegister += [&](MapAction& signal) {
        signals.push_back({signal.MapActionType, signal.IntentKind});
    };
    const auto& items = *UIManager::Instance().Processors()->Joystick;
    const auto getSelectedName = [&] {
        const auto* const item = dynamic_cast<const SelectableItem*>(items.CurrentItem().Get());
        return item ? item->GetObject().Name() : "";
    };
    const auto moveTo = [&](engine::PadPart part, float value, const char* item) {
        for (int steps = 0; steps < 8 && getSelectedName() != item; ++steps) press(part, value);
        EXPECT_EQ(getSelectedName(), item);
    };
    moveTo(engine::PadPart::LeftStickY, 1, "frame"); // the map
    moveTo(engine::PadPart::LeftStickX, 1, "player2");
    press(engine::PadPart::A);
    moveTo(engine::PadPart::LeftStickX, -1, "get_together");
    press(engine::PadPart::A); // chooses the signal
    press(engine::PadPart::A); // places it on the map
    EXPECT_THAT(signals, testing::ElementsAre(
                             testing::Pair(MapActionType::GetTogether, ZR_Core::MessageIntentKind::OtherPlayer)));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, UpNeverSelectsSurrenderByAccident) {
    TakeControl();
    const auto press = [&](engine::PadPart part) {
        for (const float value : {1.f, 0.f}) Report(engine::PadChange{part, value});
        RunUntil(1, [] { return false; });
    };
    press(engine::PadPart::Back);
    ASSERT_TRUE(RunUntil(LoadingTimeout,
                         [] { return FindPanel<BattleSubpanels>() && GetMapPage() && IsShow(GetMapPage()->State()); }));
    const auto& items = *UIManager::Instance().Processors()->Joystick;
    for (int presses = 0; presses < 5; ++presses) {
        press(engine::PadPart::Up);
        ASSERT_TRUE(items.CurrentItem());
        EXPECT_FALSE(items.CurrentItem()->IsDestructive()) << presses;
    }
    press(engine::PadPart::Right); // from there, the player can still select it deliberately
    for (int presses = 0; presses < 10 && !items.CurrentItem()->IsDestructive(); ++presses) press(engine::PadPart::Up);
    EXPECT_TRUE(items.CurrentItem()->IsDestructive());
}

/// Escape closes the menu, and the player presses M up to three frames later. This must not open anything invisible,
/// and M must still work afterwards.
TEST_F(BattleScreensTest, NoTabOpensInAMenuThatIsClosing) {
    TakeControl();
    const auto press = [&](engine::Key key) {
        Report(engine::KeyChange{key, true});
        Report(engine::KeyChange{key, false});
    };
    const auto isBattle = [] { return FindPanel<JoystickPanel>() && IsShow(FindPanel<JoystickPanel>()->State()); };
    const auto isMenu = [] { return FindPanel<BattleSubpanels>() && IsShow(FindPanel<BattleSubpanels>()->State()); };
    const auto changeKey = [](engine::Key key, bool isDown) { // runs no frames, unlike Report
        engine::Input::Current().Report(engine::KeyChange{key, isDown});
    };
    for (int frames = 0; frames < 4; frames++) {
        press(engine::Key::N);
        ASSERT_TRUE(RunUntil(5, isMenu));
        changeKey(engine::Key::Escape, true);
        for (int i = 0; i < frames; i++) Step();
        changeKey(engine::Key::M, true);
        Step();
        changeKey(engine::Key::Escape, false);
        changeKey(engine::Key::M, false);
        RunUntil(2, [] { return false; });
        if (isMenu()) press(engine::Key::Escape);
        ASSERT_TRUE(RunUntil(5, isBattle)) << frames;
        press(engine::Key::M);
        ASSERT_TRUE(RunUntil(5, [&] { return isMenu() && FindPanel<BattleSubpanels>()->IsMapShown(); })) << frames;
        press(engine::Key::M);
        ASSERT_TRUE(RunUntil(5, isBattle)) << frames;
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, TheKeyThatOpensTheMapClosesItWhileItIsStillOpening) {
    TakeControl();
    const auto press = [&](engine::Key key) {
        Report(engine::KeyChange{key, true});
        Report(engine::KeyChange{key, false});
    };
    for (const engine::Key back : {engine::Key::M, engine::Key::Escape}) {
        press(engine::Key::M);
        ASSERT_TRUE(RunUntil(5, [] { return FindPanel<BattleSubpanels>(); }));
        press(back);
        EXPECT_FALSE(UIMessageBoard::Instance().CurrentMessage());
        EXPECT_TRUE(
            RunUntil(5, [] { return FindPanel<JoystickPanel>() && IsShow(FindPanel<JoystickPanel>()->State()); }));
    }
}

TEST_F(BattleScreensTest, TheMenuOpensWhenThePlayerHasNoHeroesLeft) {
    CharacterHuman& hero = *TakeControl().Player();
    const int32_t account = hero.AccountID();
    for (const auto& character :
         GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(account)->Characters)
        if (character->State() == DrakarCharacterState::Wait) character->SetState(DrakarCharacterState::Dead);
    for (const auto& human : BXList(GameProgram().BattleController()->CharacterManager->Humans()))
        if (human->AccountID() == account) Kill(*human);
    ASSERT_TRUE(RunUntil(1, [&] { return FindPanel<BattleSubpanels>(); }));
    // Keys that the player presses before the menu appears are ignored.
    for (const auto key : {engine::Key::N, engine::Key::M, engine::Key::N}) {
        Report(engine::KeyChange{key, true});
        Report(engine::KeyChange{key, false});
    }
    EXPECT_FALSE(IsShow(FindPanel<BattleSubpanels>()->State()))
        << "the menu waits until the player has seen the death of the last hero";
    ASSERT_TRUE(
        RunUntil(5, [&] { return FindPanel<BattleSubpanels>() && IsShow(FindPanel<BattleSubpanels>()->State()); }));
    const engine::SceneObject& menu = FindPanel<BattleSubpanels>()->GetObject();
    EXPECT_TRUE(RunUntil(5, [&] { return IsShow(menu.Find("holder/statistics")->Get<Subpanel>()->State()); }));
    EXPECT_TRUE(menu.Find("ways_out/leave")->IsActive());
    EXPECT_FALSE(menu.Find("ways_out/surrender")->IsActive());
    EXPECT_THAT(menu.Find("info/text")->Get<ZRText>()->Text(), testing::HasSubstr("Escape"));
    for (const bool isDown : {true, false}) Report(engine::KeyChange{engine::Key::Escape, isDown});
    EXPECT_TRUE(RunUntil(5, [] { return !FindPanel<BattleSubpanels>(); }))
        << "the player can watch the rest of the battle";
    // For other players, a broken gate changes the objective.
    PunchInfo hit;
    hit.m_damageDone = 1;
    BreakableBase& gate =
        *GameProgram().BattleController()->BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0];
    while (!gate.IsDestroy()) gate.TakeHit(hit);
    const auto objective = UIManager::UIBattleHeader.Instance()->CurrentPanel()->GetObject().Find("task/line");
    EXPECT_FALSE(RunUntil(1, [&] { return objective->IsActive(); })) << "a player without heroes has no objective";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// The death of the player's last hero opens the menu. While it is opening, the battle may be decided.
TEST_F(BattleScreensTest, TheMenuDoesNotCoverTheFinalPicture) {
    const CharacterHuman& player = *TakeControl().Player();
    const TeamType team = player.TeamUID();
    const int32_t account = player.AccountID();
    const BattleController& battle = *GameProgram().BattleController();
    for (const auto& ship : battle.DrakarManager->GetTeamDrakars(team))
        for (const auto& hero : ship->Characters)
            if (hero->State() == DrakarCharacterState::Wait) hero->SetState(DrakarCharacterState::Dead);
    const auto killHeroes = [&](bool areOwn) {
        for (const auto& human : BXList(battle.CharacterManager->Humans()))
            if (human->TeamUID() == team && (human->AccountID() == account) == areOwn) Kill(*human);
    };
    killHeroes(/*areOwn*/ true);
    RunUntil(1, [] { return false; });
    for (const auto& human : battle.CharacterManager->Humans()) human->InvisibilityRangeModifier = 0; // all hide
    killHeroes(/*areOwn*/ false);
    ASSERT_TRUE(RunUntil(5, [] { return IsBattleInState(BattleSessionState::BattleFinishing); }));
    const auto isMenuVisible = [] {
        return FindPanel<BattleSubpanels>() && FindPanel<BattleSubpanels>()->GetObject().IsActiveInHierarchy();
    };
    while (IsBattleInState(BattleSessionState::BattleFinishing)) {
        EXPECT_FALSE(isMenuVisible());
        Step();
    }
    const auto shown = BattleRenderer::Instance().CameraManager().IntellectualCameraController()->RenderPlayer();
    EXPECT_TRUE(shown->IsRenderVisible() && shown->Character().TeamUID() != team) << "an enemy cheers";
    EXPECT_TRUE(RunUntil(5, isMenuVisible)) << "then it shows the result";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, ButtonsWorkAndPremiumNamesHaveAGradient) {
    InputController& input = TakeControl();
    engine::SceneObject& panel = FindPanel<JoystickPanel>()->GetObject();
    const auto isOverUI = [&](const char* path) { return IBattleView::IsOverUI(ScreenPositionOf(*panel.Find(path))); };
    EXPECT_TRUE(isOverUI("actions/block"));
    EXPECT_FALSE(isOverUI("joystick/stick_area")) << "a short tap there goes to the battlefield";
    const auto button = [&](const char* path) -> auto& {
        return *panel.Find(path)->Get<BX::Core::Engine::UILegacy::Control>();
    };
    const auto isBlocking = [&] { return input.Player()->StateController().StateBlock() > 0; };
    button("actions/block").Down();
    EXPECT_TRUE(RunUntil(1, isBlocking));
    button("actions/block").Release();
    EXPECT_TRUE(RunUntil(1, [&] { return !isBlocking(); }));
    EXPECT_FALSE(panel.Find("actions/drop_fire")->IsActive()); // the hero has no torch

    const auto renderer =
        BattleRenderer::Instance().CharactersRenderer->GetRenderer<CharacterRenderer>(*input.Player());
    const auto& name =
        *renderer->TagHealthBar->GetInChildren<CharacterHealthBarBehaviour>(engine::Inactive::Included)->NameText();
    // The names of players with a premium season pass have a colour gradient.
    for (const bool isPremium : {true, false}) {
        GameProgram().Session()->GetLocalPlayerSessionInfo().IsBattlePassPremium = isPremium;
        GameProgram().Session()->EventLocalSessionInfoChanged.SafeInvoke();
        EXPECT_EQ(name.Style().LowerColor.has_value(), isPremium);
    }

    const Vector2f map = ScreenPositionOf(*panel.Find("open_map"));
    Report(engine::FingerDown{1, map});
    Report(engine::FingerUp{1});
    EXPECT_TRUE(RunUntil(LoadingTimeout, [] { return GetMapPage() && IsShow(GetMapPage()->State()); }));
    EXPECT_TRUE(IBattleView::IsOverUI({})) << "the map covers the battlefield";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, AfterAVictoryTheCameraShowsTheWinnersFace) {
    CharacterHuman& hero = *TakeControl().Player();
    auto& session = *GameProgram().Session();
    base::Ptr<CharacterHuman> enemy;
    EXPECT_TRUE(RunUntil(10, [&] {
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
            if (human->TeamUID() == session.GetEnemyTeam().TeamUID) enemy = human;
        return enemy;
    }));
    enemy->HealthController->GodMode = true;
    enemy->Relocate(hero.Position() + hero.Direction() * 1.5f);
    GameProgram().BattleController()->LockManager->Lock(hero, base::Ref<ITarget>(enemy.Get()));
    EXPECT_TRUE(RunUntil(2, [&] { return hero.StateIsAttacking(); })) << "automatic attacks, which must end";
    session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    EXPECT_EQ(FindPanel<JoystickPanel>()->GetObject().Get<engine::CanvasGroup>()->Opacity, 0)
        << "the buttons are hidden";
    Report(engine::KeyChange{engine::Key::W, true});
    const Vector3f position = hero.Position();
    RunUntil(2.5, [] { return false; });
    Report(engine::KeyChange{engine::Key::W, false});
    EXPECT_LT(Vector3f::Distance(hero.Position(), position), 3) << "only the last blow moves the hero";

    BattleRenderer& battleRenderer = BattleRenderer::Instance();
    const auto renderer = battleRenderer.CharactersRenderer->GetRenderer<CharacterRenderer>(hero);
    const Vector3f offset =
        battleRenderer.CameraManager().MainCamera->GetObject().Position() - renderer->GetActualPosition();
    EXPECT_LT(Vector3f(offset.X, 0, offset.Z).magnitude(), 4);
    EXPECT_LT(Vector3f::Angle(renderer->GetDirection(), {offset.X, 0, offset.Z}), 10);
    EXPECT_TRUE(renderer->Animation()->IsPlaying("victory"));
    EXPECT_FALSE(battleRenderer.CharactersRenderer->GetRenderer<CharacterRenderer>(*enemy)->IsRenderVisible())
        << "enemies in front of the winner are hidden";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, AfterAVictoryAnAllyCheersForADeadHero) {
    CharacterHuman& hero = *TakeControl().Player();
    auto& session = *GameProgram().Session();
    const auto ally = WaitForAllyOf(hero);
    ASSERT_TRUE(ally);
    ally->HealthController->GodMode = hero.HealthController->GodMode = true;
    const Vector3f place = hero.Position();
    const CharactersRenderer& fighters = *BattleRenderer::Instance().CharactersRenderer;
    const auto isNear = [&](const engine::SceneObject& object) {
        return Vector3f::Distance(object.Position(), place) < 2.5f;
    };
    const auto isDisappearing = [&](const auto& body) { return body->Disappearing() && isNear(*body->TagTarget); };
    const auto isDead = [&](const auto& body) {
        return body->Character().Dead() && body->IsRenderVisible() && isNear(*body->TagTarget);
    };
    const auto hasWeapon = [&] {
        return std::ranges::any_of(engine::Scene::FindAll<WeaponRenderer>(), [&](const auto& weapon) {
            return !weapon->GetObject().template GetInParents<CharacterRenderer>() && isNear(weapon->GetObject());
        });
    };
    QualityManager& quality = QualityManager::Instance();
    quality.SetPendingSettings(quality.AvailableSettings()[0]); // few bodies stay, and all others disappear
    quality.ApplyPendingSettings();
    // A copy, since the dead are removed.
    const auto others = GameProgram().BattleController()->CharacterManager->Humans();
    int32_t killed = 0;
    for (int32_t i = 0; i < others.Count() && killed < quality.Settings().DeadPoolSize + 2; i++) {
        if (others[i]->TeamUID() == hero.TeamUID() || others[i]->Dead()) continue;
        others[i]->Relocate(place + Quaternion::AngleAxis(60.0f * killed++, Vector3f::up) * Vector3f::forward * 1.5f);
        Kill(*others[i]);
    }
    ASSERT_TRUE(RunUntil(10, [&] { return fighters.ExistsAmongAll(isDisappearing); }));
    hero.HealthController->GodMode = false;
    Kill(hero);
    ASSERT_TRUE(RunUntil(3, hasWeapon));
    ally->Relocate(place);
    session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    RunFrames(10);
    EXPECT_FALSE(hasWeapon());
    RunUntil(3, [] { return false; });
    const auto victor = fighters.GetRenderer<CharacterRenderer>(*ally);
    EXPECT_EQ(BattleRenderer::Instance().CameraManager().IntellectualCameraController()->RenderPlayer().Get(),
              static_cast<ICharacterView*>(victor.Get()));
    EXPECT_TRUE(victor->Animation()->IsPlaying("victory")) << "although its clip is loaded in the background";
    EXPECT_TRUE(std::ranges::any_of(victor->GetObject().GetAllInChildren<EffectInfo>(),
                                    [](const auto& effect) { return effect->EffectName() == "victors_rays"; }));
    EXPECT_FALSE(fighters.ExistsAmongAll(isDead));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// The hero is inside the house, and the camera in front of it.
TEST_F(BattleScreensTest, AfterAVictoryARobberComesOutAndCheers) {
    CharacterHuman& hero = *TakeControl().Player();
    ASSERT_TRUE(WaitForAllyOf(hero));
    auto& session = *GameProgram().Session();
    const CameraManager& cameras = BattleRenderer::Instance().CameraManager();
    session.BattleController->RobBuildingController->RobBuildings()[0]->StartRobbing(hero, nullptr);
    ASSERT_TRUE(cameras.IsMain(CameraManager::CameraType::Robbing));
    session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    EXPECT_TRUE(RunUntil(4, [&] { return hero.IsValid(); }));
    const auto victor = engine::As<CharacterRenderer>(cameras.IntellectualCameraController()->RenderPlayer());
    EXPECT_TRUE(cameras.IsMain(CameraManager::CameraType::Intellectual));
    EXPECT_TRUE(victor->IsRenderVisible() && &victor->Character() == &hero);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, AfterADefeatTheHeroStandsAlone) {
    CharacterHuman& hero = *TakeControl().Player();
    const auto friendly = WaitForAllyOf(hero);
    ASSERT_TRUE(friendly);
    auto& session = *GameProgram().Session();
    session.SessionController->SetTeamWin(session.GetEnemyTeam(), BattleEndReason::AllDrakarsDead);
    RunUntil(2, [] { return false; });
    const CharactersRenderer& fighters = *BattleRenderer::Instance().CharactersRenderer;
    const Vector3f behind = -fighters.GetRenderer<CharacterRenderer>(hero)->GetDirection();
    friendly->Relocate(hero.Position() + behind * 5);
    RunFrames(2);
    EXPECT_FALSE(fighters.GetRenderer<CharacterRenderer>(*friendly)->IsRenderVisible());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Keys that the player presses after the battle is decided, but before the result appears.
struct EarlyPresses {
    double Delay; // in seconds; the result appears after 5
    std::vector<engine::Key> Keys;
};
struct ImpatientPlayerTest : BattleScreensTest, testing::WithParamInterface<EarlyPresses> {
    ImpatientPlayerTest() : BattleScreensTest(Vector2i(320, 180)) {} // without a window, the game skips the result
};

TEST_P(ImpatientPlayerTest, StillSeesTheResult) {
    TakeControl();
    const auto press = [this](engine::Key key) {
        Report(engine::KeyChange{key, true});
        Report(engine::KeyChange{key, false});
        RunUntil(0.2, [] { return false; });
    };
    auto& session = *GameProgram().Session();
    session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    RunUntil(GetParam().Delay, [] { return false; });
    for (const auto key : GetParam().Keys) press(key);
    const auto isShown = [] {
        const auto* const menu = FindPanel<BattleSubpanels>();
        const auto result = menu ? menu->GetObject().GetInChildren<StatisticsSubpanel>() : nullptr;
        return result && IsShow(menu->State()) && IsShow(result->State()) &&
               IsBattleInState(BattleSessionState::BattleFinished);
    };
    EXPECT_TRUE(RunUntil(15, isShown));
    for (int presses = 0; presses < 2; ++presses) // for the battle, which has just ended
        for (const float value : {1, 0}) {
            Report(engine::PadChange{engine::PadPart::A, value});
            RunUntil(0.1, [] { return false; });
        }
    EXPECT_TRUE(isShown());
    for (const auto key : {engine::Key::N, engine::Key::Escape, engine::Key::M}) press(key);
    EXPECT_TRUE(isShown()) << "this panel can't be closed";
    EXPECT_THAT(Errors, testing::IsEmpty());
}
using enum engine::Key;
INSTANTIATE_TEST_SUITE_P(All, ImpatientPlayerTest,
                         testing::Values(EarlyPresses{2.5, {N, Escape}}, EarlyPresses{4.4, {N, N}}));

TEST_F(BattleScreensTest, PlayersWhoseHeroDiedSeeHowTheBattleEnds) {
    const base::Ptr<CharacterHuman> hero = TakeControl().Player();
    Kill(*hero);
    ASSERT_TRUE(RunUntil(60, [&] { return !hero->IsRegistered(); }));
    for (const bool isDown : {true, false}) {
        Report(engine::KeyChange{B, isDown});
        RunFrames(3);
    }
    EXPECT_TRUE(PlayerInput().BattleSmileyBoardVisible());
    auto& session = *GameProgram().Session();
    session.SessionController->SetTeamWin(session.GetEnemyTeam(), BattleEndReason::AllDrakarsDead);
    EXPECT_FALSE(PlayerInput().BattleSmileyBoardVisible()) << "emotes would cover the end";
    EXPECT_EQ(FindPanel<JoystickPanel>()->GetObject().Get<engine::CanvasGroup>()->Opacity, 0)
        << "the player can't choose a hero any more";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BattleScreensTest, TreesAndRocksInFrontOfTheHeroFade) {
    CharacterHuman& hero = *TakeControl().Player();
    for (const char* name : {"/land/cover_8", "/land/cover_64"}) { // a tree and a rock
        SCOPED_TRACE(name);
        const auto cover = engine::Scene::Find(name);
        const auto isSeen = [renderer = cover->Find("whole")->Get<engine::Renderer>()] {
            const float* const dissolveValue = renderer->Block().Find<float>("_DissolveValue");
            return !dissolveValue || *dissolveValue == 0;
        };
        EXPECT_TRUE(isSeen());
        const Vector3f position = cover->Position(), inwards = Vector3f{-position.X, 0, 10 - position.Z}.normalized();
        hero.Relocate(position + inwards * 3 + Vector3f::up);
        Step();
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(
            hero.Position() + inwards, 0);
        EXPECT_TRUE(RunUntil(3, [&] { return !isSeen(); }));
        hero.Relocate(position + inwards * 20);
        EXPECT_TRUE(RunUntil(3, isSeen));
    }
}

}
