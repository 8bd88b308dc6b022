#include "app/effects/EffectInfo.h"
#include "app/texts/StringExt.h"
#include "client/hud/ShownBattle.h"
#include "client/hud/nameplates/ScenePlates.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "screens/replays/SpectatorControls.h"
#include "ui/touch/Control.h"

namespace {

struct SpectatorsTest : ShownBattle {
    static engine::SceneObject& GetWidget(const std::string& path) {
        return *FindPanel<JoystickPanel>()->GetObject().Find("spectators/team" + path);
    }
    static bool IsShown(const std::string& path) { return GetWidget(path).IsActiveInHierarchy(); }
    static void Press(const std::string& button) {
        auto& control = *GetWidget(button + "/touch").Get<BX::Core::Engine::UILegacy::Control>();
        control.Down();
        control.ClickAndRelease();
    }
    static const SessionInfoPlayer& PlayerOfButton(const std::string& button) {
        return *GetWidget(button).Get<SpectatorButton>()->Player();
    }
    static CharacterHuman& HeroOfButton(const std::string& button) {
        return *Battle().CharacterManager->TryGetCharacterHuman(PlayerOfButton(button).CharacterUID());
    }
    static void KillAll(bool (*matches)(const CharacterHuman&)) {
        for (const auto& human : BXList(Battle().CharacterManager->Humans()))
            if (!human->Dead() && matches(*human)) Kill(*human);
    }
    static bool IsPlayerHero(const CharacterHuman& hero) { return hero.AccountID() == Session().AccountID(); }
    static int32_t WatchedAccount() {
        const auto& camera = *BattleRenderer::Instance().CameraManager().IntellectualCameraController();
        return camera.CameraTarget()->AccountID();
    }
};

TEST_F(SpectatorsTest, PlayersWithoutAHeroWatchTheirTeam) {
    const int32_t ownAccount = TakeControl().Player()->AccountID();
    EXPECT_FALSE(IsShown(""));
    KillAll(IsPlayerHero);
    ASSERT_TRUE(RunUntil(20, [] { return IsShown(""); }));
    EXPECT_TRUE(IsShown("/1") && IsShown("/2"));
    EXPECT_FALSE(IsShown("/3")) << "there are no more players to watch";

    for (const std::string button : {"/1", "/2"}) {
        ASSERT_TRUE(RunUntil(30, [&] { return IsShown(button + "/touch"); }));
        Press(button);
        EXPECT_EQ(WatchedAccount(), PlayerOfButton(button).AccountID);
        EXPECT_TRUE(IsShown(button + "/chosen"));
    }
    EXPECT_FALSE(IsShown("/1/chosen"));

    Kill(HeroOfButton("/2"));
    ASSERT_TRUE(RunUntil(10, [] { return !IsShown("/2/touch"); }));
    EXPECT_TRUE(IsShown("/2/signs/dead") || IsShown("/2/signs/all_dead"));
    Session().GetPlayerTeam().Players[PlayerOfButton("/1").AccountID]->IsSurrendered = true;
    // Each button checks its own player, whatever account the event names.
    Session().SessionController->EventCharacterSurrenderChange.SafeInvoke(*Session().Team1, ownAccount, true);
    EXPECT_TRUE(IsShown("/1/signs/surrendered"));

    SetBotPlaying(true); // so that it spawns the next hero
    EXPECT_TRUE(RunUntil(60, [] { return !IsShown(""); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// A bot plays for players who have lost their connection, and may lose all their heroes.
TEST_F(SpectatorsTest, PlayersWhoReturnAfterTheirLastHeroHasDiedAreToldSo) {
    TakeControl();
    for (const auto& hero : Battle().DrakarManager->GetCharacterDrakar(Session().AccountID())->Characters)
        hero->SetState(DrakarCharacterState::Dead);
    KillAll(IsPlayerHero);
    ASSERT_TRUE(RunUntil(60, [] { return !Session().GetLocalPlayer(); })) << "the body is still there";
    // The screens are created again, as for a player who returns.
    UIManager::Instance().HideFrontend();
    UIManager::Instance().ShowFrontend();
    RunFrames(2);
    const auto& text = *FindPanel<JoystickPanel>()->GetObject().Find("lines/small")->Get<ZRText>();
    EXPECT_EQ(text.Text(), StringExt::Translate("lbl_all_characters_are_dead"));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(SpectatorsTest, SpectatorsSeeRobberiesThatHaveAlreadyBegun) {
    TakeControl();
    KillAll(IsPlayerHero);
    ASSERT_TRUE(RunUntil(30, [] { return IsShown("/1/touch"); }));
    GameProgram().SceneController()->BehaviourManager()->RemoveListener(); // otherwise bots would interfere
    CharacterHuman& robber = HeroOfButton("/1");
    RobBuilding& house = *Battle().RobBuildingController->RobBuildings()[0];
    robber.TutorialMode = true; // the bot that controls the robber does nothing
    robber.Teleport(house.Desc->WayPointPosition(), house.Desc->WayPointRotation());
    Session().MoveToRobBuilding(robber, house);
    ASSERT_TRUE(RunUntil(20, [&] { return house.CurrentState == ZR_Core::Rob::RobbingState::Robbing; }));
    const auto hasBar = [] { return engine::Scene::FindAll<RobBuildingBarBehaviour>().Count() == 1; };
    const auto hasBubbles = [] {
        return std::ranges::any_of(engine::Scene::FindAll<EffectInfo>(), [](const auto& effect) {
            return effect->EffectName().starts_with("effect_robbing_bubbles");
        });
    };
    EXPECT_FALSE(hasBar() || hasBubbles());
    Press("/1");
    EXPECT_TRUE(hasBar() && hasBubbles());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Bodies are removed if there are too many of them.
TEST_F(SpectatorsTest, ABodyCanDisappearWhileItIsWatched) {
    TakeControl();
    KillAll(IsPlayerHero);
    ASSERT_TRUE(RunUntil(30, [] { return IsShown("/1/touch"); }));
    Press("/1");
    const engine::Handle<CharacterRenderer> body(BattleRenderer::Instance().GetControllerItem(HeroOfButton("/1")));
    Kill(body->Character());
    EXPECT_TRUE(RunUntil(300, [&] {
        KillAll([](const CharacterHuman& hero) { return !IsPlayerHero(hero); });
        return !body;
    }));
    RunUntil(5, [] { return false; });
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
