#include "client/hud/ShownBattle.h"
#include "client/hud/heroes/BattleCharactersSubpanel.h"
#include "client/hud/heroes/CharacterRows.h"
#include "engine/input/Input.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "game/characters/respawn/RespawnController.h"
#include "ui/measures/Screen.h"

namespace {

struct HeroesTest : ShownBattle {
    static BattleSubpanels* Menu() { return FindPanel<BattleSubpanels>(); }
    /// Returns a widget of the heroes page.
    static engine::SceneObject& GetWidget(const std::string& path) {
        return *Menu()->GetObject().Find("holder/heroes")->Find(path);
    }
    void OpenHeroesPage() {
        Frontend().ShowBattleCharactersPanel(/*delay*/ 0);
        ASSERT_TRUE(
            RunUntil(LoadingTimeout, [] { return Menu() && IsShow(Menu()->State()) && Frontend().IsMenuShown(); }));
        RunFrames(10);
    }
    /// Moves a finger across the widget, and lifts it while it's still moving.
    void Flick(const engine::SceneObject& widget) {
        engine::Input& devices = engine::Input::Current();
        Vector3f position = UIManager::Instance().UICamera()->WorldToScreen(widget.Position());
        devices.Report(engine::FingerDown{1, {position.X, position.Y}});
        for (int i = 0; i < 3; ++i) {
            RunFrames(1);
            position.X += 20;
            devices.Report(engine::FingerMove{1, {position.X, position.Y}});
        }
        RunFrames(1);
        devices.Report(engine::FingerUp{1});
        RunFrames(1);
    }
    void MovePad(engine::PadPart part, float value = 1) {
        for (const float now : {value, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, now});
            RunFrames(3);
        }
    }
    /// Returns the lower and upper edge of any widget in the menu.
    static std::pair<float, float> GetVerticalRange(const std::string& path) {
        const auto corners = Menu()->GetObject().Find(path)->Get<engine::Rectangle>()->WorldCorners();
        const auto [lowest, highest] = std::ranges::minmax(corners, {}, &Vector3f::Y);
        return {lowest.Y, highest.Y};
    }
    /// The figurehead increases the heroes' figures by fractions.
    InputController& TakeControlWithFigurehead() {
        Village.ChangeVillage = [](VillageSessionDesc& village) {
            village.VillageDesc.DrakkarDesc.CurrentHeadType = DrakkarHeadType::Damage;
        };
        return TakeControl();
    }
    InputController& Input = TakeControlWithFigurehead();
};

TEST_F(HeroesTest, ThePlayerLooksAtTheirHeroes) {
    OpenHeroesPage();
    const auto& tab = *Menu()->GetObject().GetInChildren<BattleCharactersSubpanel>();
    const auto heroes = GetWidget("all/list").GetAllInChildren<BattleCharacterScrollItem>();
    ASSERT_GT(heroes.Count(), 2);
    EXPECT_EQ(tab.SelectedCharacter()->DBID(), Input.Player()->DBID) << "the controlled hero is selected first";
    const auto other = heroes[0]->Desc()->DBID() == Input.Player()->DBID ? heroes[1] : heroes[0];
    const auto rig = engine::Scene::FindFirst<CameraVillageCharacter>();
    Flick(GetWidget("one/looks"));
    EXPECT_TRUE(rig->IsInertiaRemaining(PanelSide::Right)) << "the hero keeps turning";
    Tap(other->GetObject());
    EXPECT_EQ(tab.SelectedCharacter(), other->Desc());
    EXPECT_FALSE(rig->IsInertiaRemaining(PanelSide::Right)) << "the next hero doesn't turn by itself";

    Tap(GetWidget("one/tabs/figures"));
    const auto figures = GetWidget("one/figures/list").GetAllInChildren<BattleCharacterStatScrollItem>();
    EXPECT_EQ(figures.Count(), 4) << "health, damage and two abilities";
    for (const auto& figure : figures)
        for (const auto& text : figure->GetObject().GetAllInChildren<ZRText>())
            EXPECT_THAT(text->Text(), testing::Not(testing::ContainsRegex("[.][0-9][0-9]"))) << "not rounded";
    Tap(GetWidget("one/tabs/abilities"));
    EXPECT_EQ(GetWidget("one/abilities/list").GetAllInChildren<BattleCharacterAbilityScrollItem>().Count(), 2);
    EXPECT_FALSE(GetWidget("one/figures").IsActive());

    Frontend().ShowMainHUD();
    EXPECT_TRUE(RunUntil(LoadingTimeout,
                         [] { return FindPanel<JoystickPanel>() && IsShow(FindPanel<JoystickPanel>()->State()); }));
}

TEST_F(HeroesTest, TheCountdownEndsWhenAHeroCanBeSent) {
    const int32_t account = Session().AccountID();
    const auto getFighters = [account] {
        return GameProgram().BattleController()->CharacterManager->Humans().FindAll(
            [account](const auto& human) { return human->AccountID() == account && !human->Dead(); });
    };
    const auto getSecondsLeft = [account] {
        return Session().RespawnController()->GetMinRemainingRespawnTimerTime(account);
    };
    const auto isCounting = [] {
        return GetWidget("all/list").GetAllInChildren<UITimerBehaviour>().Exists([](const auto& timer) {
            return timer->IsShowing();
        });
    };
    ASSERT_TRUE(RunUntil(LoadingTimeout, [&] { return getFighters().Count() == 2; }));
    Kill(*getFighters()[0]);
    ASSERT_TRUE(RunUntil(10, [&] { return getSecondsLeft() > 0; }));
    OpenHeroesPage();
    ASSERT_TRUE(isCounting());
    ASSERT_TRUE(RunUntil(10, [&] { return getSecondsLeft() < 4; }));
    Kill(*getFighters()[0]); // its place in the battle becomes free later than that of the first
    RunFrames(5);
    if (!Frontend().IsMenuShown()) OpenHeroesPage();
    EXPECT_TRUE(isCounting());
    ASSERT_TRUE(RunUntil(10, [&] { return getSecondsLeft() <= 0; }));
    RunUntil(1, [] { return false; }); // gives the rows time to hide the countdown
    EXPECT_FALSE(RunUntil(4, isCounting)) << "a hero can already be sent";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HeroesTest, TheChosenHeroIsKeptWhenTheCurrentOneDies) {
    OpenHeroesPage();
    const auto rows = GetWidget("all/list").GetAllInChildren<BattleCharacterScrollItem>();
    const auto* const waiting =
        rows.Find([](const auto& row) { return row->Desc()->State() == DrakarCharacterState::Wait; });
    ASSERT_TRUE(waiting);
    Tap((*waiting)->GetObject());
    const auto& battleButton = *Menu()->GetObject().Find("buttons/battle")->Get<UIButtonTwoState>();
    EXPECT_FALSE(battleButton.Active()) << "all places in the battle are taken";
    const int32_t chosen = (*waiting)->Desc()->DBID();
    Kill(*Input.Player());
    ASSERT_TRUE(RunUntil(30, [&] { return battleButton.Active(); }));
    Tap(battleButton.GetObject());
    EXPECT_TRUE(RunUntil(30, [&] { return Input.Player() && Input.Player()->DBID == chosen; }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HeroesTest, AHeroStandsOnItsPageOnEveryDisplay) {
    OpenHeroesPage();
    const auto rig = engine::Scene::FindFirst<CameraVillageCharacter>();
    const auto& hero = rig->GetObject().GetInChildren<engine::Animation>()->GetObject();
    for (const Vector2i size : {Vector2i{720, 1280}, {2560, 1080}, {1280, 720}}) {
        BX::Core::Engine::UILegacy::Screen::SetResolution(size.X, size.Y);
        RunFrames(3);
        const Vector3f chest = hero.Position() + Vector3f(0, 1.2f, 0);
        const Vector3f chestOnScreen = rig->GetObject().GetInChildren<engine::Camera>()->WorldToScreen(chest);
        const auto corners = GetWidget("one/looks").Get<engine::Rectangle>()->WorldCorners();
        const Vector3f low = Menu()->Camera()->WorldToScreen(corners[0]),
                       high = Menu()->Camera()->WorldToScreen(corners[2]);
        EXPECT_NEAR(chestOnScreen.X, (low.X + high.X) / 2, 5) << size.X;
        EXPECT_TRUE(chestOnScreen.Y > low.Y && chestOnScreen.Y < high.Y) << size.X;
    }
}

TEST_F(HeroesTest, TheMenusTextsAreBetweenPagesAndButtons) {
    OpenHeroesPage();
    const auto [low, high] = GetVerticalRange("info/text");
    EXPECT_GE(low, GetVerticalRange("buttons/battle").second);
    for (const char* page : {"holder/heroes/all", "holder/heroes/one", "holder/map/frame"})
        EXPECT_LE(high, GetVerticalRange(page).first) << page;
}

TEST_F(HeroesTest, AGamepadChoosesHeroesAndPages) {
    using engine::PadPart;
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(3);
    OpenHeroesPage();
    const auto& tab = *Menu()->GetObject().GetInChildren<BattleCharactersSubpanel>();
    const auto heroes = GetWidget("all/list").GetAllInChildren<BattleCharacterScrollItem>();
    const auto selected = tab.SelectedCharacter();
    EXPECT_TRUE(GetWidget("all/chosen").IsActive());
    MovePad(PadPart::RightStickY, heroes[0]->Desc() == selected ? -1 : 1);
    EXPECT_NE(tab.SelectedCharacter(), selected);

    MovePad(PadPart::Triggers); // the right trigger opens the hero's next page
    EXPECT_TRUE(GetWidget("one/figures").IsActive());
    EXPECT_TRUE(GetWidget("one/figures/chosen").IsActive());
    MovePad(PadPart::RightShoulder); // leads from one half of the screen to the other
    EXPECT_TRUE(GetWidget("all/chosen").IsActive());
    MovePad(PadPart::LeftShoulder);
    EXPECT_TRUE(GetWidget("one/figures/chosen").IsActive());
    MovePad(PadPart::Triggers);
    MovePad(PadPart::RightStickY, -1);
    EXPECT_THAT(GetWidget("one/abilities/list").Get<ZRScrollList>()->Value(),
                testing::AllOf(testing::Gt(0), testing::Lt(0.5f)))
        << "the list scrolls gradually";
    MovePad(PadPart::RightShoulder);
    MovePad(PadPart::RightStickY, heroes[0]->Desc() == selected ? 1 : -1);
    EXPECT_EQ(tab.SelectedCharacter(), selected);
    MovePad(PadPart::A); // back to the fight as the selected hero
    EXPECT_TRUE(RunUntil(LoadingTimeout,
                         [] { return FindPanel<JoystickPanel>() && IsShow(FindPanel<JoystickPanel>()->State()); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
