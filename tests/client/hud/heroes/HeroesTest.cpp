#include "client/hud/ShownBattle.h"
#include "client/hud/heroes/BattleCharactersSubpanel.h"
#include "client/hud/heroes/CharacterRows.h"
#include "engine/input/Input.h"
#include "ui/measures/Screen.h"

namespace {

struct HeroesTest : ShownBattle {
    static BattleSubpanels* Menu() { return Shown<BattleSubpanels>(); }
    static engine::SceneObject& At(const std::string& place) {
        return *Menu()->GetObject().Find("holder/heroes")->Find(place);
    }
    void Open() {
        Frontend().ShowBattleCharactersPanel(0);
        ASSERT_TRUE(
            RunUntil(LoadingTime, [] { return Menu() && IsShow(Menu()->State()) && Frontend().IsMenuShown(); }));
        Steps(10);
    }
    void Turn(engine::PadPart part, float value = 1) {
        for (const float now : {value, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, now});
            Steps(3);
        }
    }
    /// Returns the lower and upper edge of a widget.
    static std::pair<float, float> HeightOf(const std::string& place) {
        const auto corners = Menu()->GetObject().Find(place)->Get<engine::Rectangle>()->WorldCorners();
        const auto [lowest, highest] = std::ranges::minmax(corners, {}, &Vector3f::Y);
        return {lowest.Y, highest.Y};
    }
    InputController& Input = BeginToPlay();
};

TEST_F(HeroesTest, ThePlayerLooksAtHisHeroes) {
    Open();
    const auto& tab = *Menu()->GetObject().GetBelow<BattleCharactersSubpanel>();
    const auto heroes = At("all/list").GetAllBelow<BattleCharacterScrollItem>();
    ASSERT_GT(heroes.Count(), 2);
    EXPECT_EQ(tab.SelectedCharacter()->DBID(), Input.Player()->DBID) << "he begins with the one whom he steers";
    const auto other = heroes[0]->Desc()->DBID() == Input.Player()->DBID ? heroes[1] : heroes[0];
    Tap(other->GetObject());
    EXPECT_EQ(tab.SelectedCharacter(), other->Desc());

    Tap(At("one/tabs/figures"));
    const auto figures = At("one/figures/list").GetAllBelow<BattleCharacterStatScrollItem>();
    EXPECT_EQ(figures.Count(), 4) << "health, damage and two abilities";
    Tap(At("one/tabs/abilities"));
    EXPECT_EQ(At("one/abilities/list").GetAllBelow<BattleCharacterAbilityScrollItem>().Count(), 2);
    EXPECT_FALSE(At("one/figures").IsActive());

    Frontend().ShowMainHUD();
    EXPECT_TRUE(
        RunUntil(LoadingTime, [] { return Shown<JoystickPanel>() && IsShow(Shown<JoystickPanel>()->State()); }));
}

TEST_F(HeroesTest, AHeroStandsOnHisPageWhateverTheDisplay) {
    Open();
    const auto rig = engine::Scene::FindFirst<CameraVillageCharacter>();
    const auto& hero = rig->GetObject().GetBelow<engine::Animation>()->GetObject();
    for (const Vector2i size : {Vector2i{720, 1280}, {2560, 1080}, {1280, 720}}) {
        BX::Core::Engine::UILegacy::Screen::SetResolution(size.X, size.Y);
        Steps(3);
        const Vector3f breast = hero.Position() + Vector3f(0, 1.2f, 0);
        const Vector3f seen = rig->GetObject().GetBelow<engine::Camera>()->WorldToScreen(breast);
        const auto corners = At("one/looks").Get<engine::Rectangle>()->WorldCorners();
        const Vector3f low = Menu()->Camera()->WorldToScreen(corners[0]),
                       high = Menu()->Camera()->WorldToScreen(corners[2]);
        EXPECT_NEAR(seen.X, (low.X + high.X) / 2, 5) << size.X;
        EXPECT_TRUE(seen.Y > low.Y && seen.Y < high.Y) << size.X;
    }
}

TEST_F(HeroesTest, WordsOfTheMenuLieBetweenPagesAndButtons) {
    Open();
    const auto [low, high] = HeightOf("info/text");
    EXPECT_GE(low, HeightOf("buttons/battle").second);
    for (const char* page : {"holder/heroes/all", "holder/heroes/one", "holder/map/frame"})
        EXPECT_LE(high, HeightOf(page).first) << page;
}

TEST_F(HeroesTest, AGamepadChoosesHeroesAndPages) {
    using engine::PadPart;
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Steps(3);
    Open();
    const auto& tab = *Menu()->GetObject().GetBelow<BattleCharactersSubpanel>();
    const auto heroes = At("all/list").GetAllBelow<BattleCharacterScrollItem>();
    const auto own = tab.SelectedCharacter();
    EXPECT_TRUE(At("all/chosen").IsActive());
    Turn(PadPart::RightStickY, heroes[0]->Desc() == own ? -1 : 1);
    EXPECT_NE(tab.SelectedCharacter(), own);

    Turn(PadPart::Triggers);
    EXPECT_TRUE(At("one/figures").IsActive());
    EXPECT_TRUE(At("one/figures/chosen").IsActive());
    Turn(PadPart::RightShoulder);
    EXPECT_TRUE(At("all/chosen").IsActive());
    Turn(PadPart::LeftShoulder);
    EXPECT_TRUE(At("one/figures/chosen").IsActive());
    Turn(PadPart::RightShoulder);
    Turn(PadPart::RightStickY, heroes[0]->Desc() == own ? 1 : -1);
    EXPECT_EQ(tab.SelectedCharacter(), own);
    Turn(PadPart::A); // back to the fight as the selected hero
    EXPECT_TRUE(
        RunUntil(LoadingTime, [] { return Shown<JoystickPanel>() && IsShow(Shown<JoystickPanel>()->State()); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
