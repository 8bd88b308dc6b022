#include "app/texts/Numbers.h"
#include "app/texts/TextManager.h"
#include "base/File.h"
#include "battlehost/BattleClient.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestSetup.h"
#include "client/ShortBattles.h"
#include "client/battle/WholeBattle.h"
#include "client/hud/minimap/MinimapMarkers.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/FightingCommands.h"
#include "protocol/battle/ReplayRecorder.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
#include "screens/LayoutFaultFinder.h"
#include "screens/replays/ReplayMainPanel.h"
#include "screens/replays/ReplaySubpanels.h"
#include "screens/replays/UIReplayFrontend.h"
#include "ui/touch/Control.h"

namespace {

/// Records a battle of bots and a player who does nothing. The other tests start this in a separate process, since a
/// battle host and the complete game can't share one.
TEST(ReplayTest, DISABLED_IsRecorded) {
    std::optional<ShortBattles> shortBattles;
    if (const int seconds = EnvironmentNumber("BATTLE_SECONDS", 0)) shortBattles.emplace(seconds);
    base::ManualClock clock;
    Program<PlainLauncher> program;
    ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                       engine::Folders::Content / "balance");
    HostManager host(
        MakeTestSetup(/*players*/ 1, ArenaType(EnvironmentNumber("BATTLE_ARENA", int(ArenaType::Breendalen)))),
        *program.Application);
    const ZR_MultiplayerCore::BattleClient player(host.Url(), 20001, "in 1"); // the ID and key from MakeTestSetup
    while (!host.IsOver()) {
        if (!player.IsPlaying()) base::Thread::Sleep(std::chrono::milliseconds(10)); // the network runs in real time
        clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        host.Frame(HostManager::FrameTime);
    }
    host.Report()->Write(std::getenv("BATTLE_FOLDER"));
    BattleReport::WriteReplay(std::getenv("BATTLE_FOLDER"), host.Replay());
    std::fflush(stdout);
    _exit(0);
}

/// If `seconds` is 0, records the full battle time of the arena.
void RecordBattle(const std::string& folder, ArenaType arena, int seconds) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    // The shard variables let the new process run this test, even if this process only runs a share of all tests.
    ASSERT_EQ(std::system(base::Format("GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 BATTLE_FOLDER={0} BATTLE_ARENA={1} "
                                       "BATTLE_SECONDS={2} {3} --gtest_also_run_disabled_tests "
                                       "--gtest_filter=ReplayTest.DISABLED_IsRecorded >{0}/log 2>&1",
                                       folder, int(arena), seconds, program)
                              .c_str()),
              0);
}
void WatchReplay(ClientProgram& client, const std::string& folder) {
    client.Village.StartsBattles = false;
    ASSERT_TRUE(client.RunUntil(60, ClientProgram::IsVillageShown));
    // The IDs of the battle and its player come from MakeTestSetup.
    MainManager::Instance()->Workflow().LoadReplayBattle(
        7, ZR_Core::ReplayUtils::DeserializeReplay(base::ReadFile(folder + "/replay")), 20001);
    ASSERT_TRUE(client.RunUntil(600, [] { return ClientProgram::IsBattleInState(BattleSessionState::Battle); }))
        << testing::PrintToString(client.Errors);
}

template <class P> P* FindPanel() { return dynamic_cast<P*>(ReplayFrontend()->CurrentPanel().Get()); }
void Press(BX::Core::Engine::UILegacy::Control& control) {
    control.Down();
    control.ClickAndRelease();
}
void Press(const engine::SceneObject& panel, const char* button) {
    ASSERT_TRUE(panel.Find(button)->IsActiveInHierarchy()) << button;
    Press(*panel.Find(button)->Get<BX::Core::Engine::UILegacy::Control>());
}
void Wait(ClientProgram& client, double seconds) {
    client.RunUntil(seconds, [] { return false; });
}

/// Checks the layout on all displays, and in both languages.
void ExpectScreensFit(ClientProgram& client) {
    for (const char* language : {"russian", "english"}) {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(language);
        EXPECT_THAT(LayoutFaultFinder::FindOnAllDisplays([&] { Wait(client, 0.1); }), testing::IsEmpty()) << language;
    }
}

void OpenAndCloseMap(ClientProgram& client) {
    Press(FindPanel<ReplayMainPanel>()->GetObject(), "map");
    ASSERT_TRUE(client.RunUntil(5, [] { return FindPanel<ReplaySubpanels>(); }));
    EXPECT_FALSE(FindPanel<ReplaySubpanels>()->GetObject().Find("village")->IsActive()); // shown at the end
    ASSERT_TRUE(client.RunUntil(5, [] { return IsShow(FindPanel<ReplaySubpanels>()->State()); }));
    ExpectScreensFit(client);
    Press(FindPanel<ReplaySubpanels>()->GetObject(), "holder/map/close");
    ASSERT_TRUE(client.RunUntil(5, [] { return FindPanel<ReplayMainPanel>(); }));
}

/// The key that opens a screen must also close it.
void OpenAndCloseByKeys(ClientProgram& client) {
    const auto press = [&](engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            Wait(client, 0.1);
        }
    };
    const auto isShown = [](const Panel* panel) { return panel && IsShow(panel->State()); };
    for (const engine::Key key : {engine::Key::M, engine::Key::N}) {
        press(key);
        ASSERT_TRUE(client.RunUntil(5, [&] { return isShown(FindPanel<ReplaySubpanels>()); }));
        press(key);
        ASSERT_TRUE(client.RunUntil(5, [&] { return isShown(FindPanel<ReplayMainPanel>()); }));
    }
}

/// Pauses the replay and opens its menu, then tries each speed, then watches each player.
void TryViewerControls(ClientProgram& client) {
    const engine::SceneObject& panel = FindPanel<ReplayMainPanel>()->GetObject();
    ExpectScreensFit(client);
    const auto measureBattleTime = [&client](double seconds) {
        const float start = Battle().CurrBattleTime();
        Wait(client, seconds);
        return Battle().CurrBattleTime() - start;
    };
    Press(panel, "pause");
    EXPECT_EQ(measureBattleTime(2), 0);
    OpenAndCloseMap(client);
    OpenAndCloseByKeys(client);
    Press(*FindPanel<ReplayMainPanel>()->GetObject().GetInChildren<ScoreBehaviour>()->Control());
    ASSERT_TRUE(client.RunUntil(5, [] { return FindPanel<ReplaySubpanels>(); }));
    ASSERT_TRUE(client.RunUntil(5, [] { return IsShow(FindPanel<ReplaySubpanels>()->State()); }));
    FindPanel<ReplaySubpanels>()->GetObject().GetInChildren<StatisticsSubpanel>()->OnClosePanelColliderClick();
    ASSERT_TRUE(client.RunUntil(5, [] { return FindPanel<ReplayMainPanel>(); }));
    EXPECT_EQ(measureBattleTime(1), 0);
    Press(panel, "pause");
    for (const auto& [name, factor] : {std::pair("X2", 2), {"X4", 4}, {"X1", 1}, {"X2", 2}, {"X4", 4}}) {
        Press(panel, "speed");
        EXPECT_EQ(panel.Find("speed/text")->Get<ZRText>()->Text(), name);
        EXPECT_NEAR(measureBattleTime(2), 2 * factor, 0.3);
    }
    const int32_t firstAccount = Session().AccountID();
    std::set<int32_t> watchedAccounts;
    for (size_t i = 0; i < size_t(Session().SessionInfoPlayers.Count()); ++i) {
        Press(panel, "watched/next");
        watchedAccounts.insert(Session().AccountID());
        EXPECT_EQ(panel.Find("watched/next/name")->Get<ZRText>()->Text(), Session().GetLocalPlayerSessionInfo().Name());
        const int32_t valor = Battle().ScoreController->GetScoresByTeam(Session().GetPlayerTeam().TeamUID);
        EXPECT_EQ(panel.GetInChildren<ScoreBehaviour>()->ValorAllyTeam()->Text(), Numbers::FormatGrouped(valor));
        Wait(client, 1);
    }
    EXPECT_EQ(watchedAccounts.size(), size_t(Session().SessionInfoPlayers.Count()));
    EXPECT_EQ(Session().AccountID(), firstAccount);

    Press(panel, "map"); // the map stays open until the result replaces it
}

/// Must be called before the battle is decided, because no ship catches fire afterwards.
void SetFireToShip() {
    PunchInfo fire;
    fire.m_bleedingPower = 1; // a ship that bleeds is on fire
    fire.m_bleedingTime = 60;
    Battle().DrakarManager->Objects[0]->TakeHit(fire);
}

/// Drops a torch. It must burn down in a replay, too, like the ship.
void ExpectFiresBurn(ClientProgram& client) {
    ZR_Core::Interactive::TorchRespawnData data;
    data.UID = NoUID;
    data.Name = "torch";
    data.AliveTime = 3;
    const InteractiveObject& torch = *Battle().InteractivObjectManager->Create(data);
    Wait(client, 2);
    const auto find = [](const ISceneObject& object, const char* part) {
        return BattleRenderer::Instance().TryGetRenderer<RendererObject>(object)->GetObject().FindInChildren(part);
    };
    const auto* const dissolved = find(*Battle().DrakarManager->Objects[0], "hull")
                                      ->Get<engine::Renderer>()
                                      ->Block()
                                      .Find<float>("_DissolveValue");
    EXPECT_TRUE(dissolved && *dissolved > 0);
    EXPECT_LT(find(torch, "time")->Get<engine::Image>()->Fill, 0.5f);
}

TEST(ReplayTest, EndsLikeItsBattle) {
    const TempFolder folder;
    RecordBattle(folder.Path, ArenaType::Breendalen, 0);
    const BattleReport report = BattleReport::Read(folder.Path).value();

    ClientProgram client;
    WatchReplay(client, folder.Path);
    TryViewerControls(client);
    SetFireToShip();
    ASSERT_TRUE(client.RunUntil(600, [] { return ClientProgram::IsBattleInState(BattleSessionState::BattleFinished); }))
        << testing::PrintToString(client.Errors);
    const auto& scores = *Battle().ScoreController;
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team1), report.Result.Team1TotalScore);
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team2), report.Result.Team2TotalScore);
    EXPECT_EQ(Session().Team1->IsTeamWin, report.Result.Team1Win);
    EXPECT_EQ(Session().Team2->IsTeamWin, report.Result.Team2Win);
    EXPECT_EQ(Session().SessionController->EndReason, report.Result.EndReason);
    ExpectFiresBurn(client);

    const engine::SceneObject& menu = FindPanel<ReplaySubpanels>()->GetObject();
    EXPECT_TRUE(client.RunUntil(10, [&] { return IsShow(menu.Find("holder/statistics")->Get<Subpanel>()->State()); }));
    EXPECT_FALSE(menu.Find("holder/map")->IsActive());
    Wait(client, 3); // the result has stopped moving
    ExpectScreensFit(client);
    EXPECT_EQ(Battle().Speed(), ReplaySpeed::X1); // X4 until the battle ended
    Press(menu, "village");
    EXPECT_TRUE(client.RunUntil(60, ClientProgram::IsVillageShown));
    EXPECT_THAT(client.Errors, testing::IsEmpty());
}

/// Checks that the host only sends the state of a control point if it has changed. Also prints the number of all
/// messages per second.
void ExpectNoRepeatedStates(const std::string& folder) {
    const auto replay = ZR_Core::ReplayUtils::DeserializeReplay(base::ReadFile(folder + "/replay"));
    std::map<int32_t, std::string> lastStates;
    for (const auto& command : replay.CmdDescs) {
        const auto message = BX::Network::NetMessageModule::TryDeserializeNetMessage(command.DescData);
        const auto* change = dynamic_cast<const ZR_MultiplayerCore::CmdControlPointStateChangedDesc*>(message.Get());
        if (!change) continue;
        base::BinaryWriter state;
        change->SyncData.WriteTo(state);
        std::string text(base::AsText(state.Written()));
        EXPECT_NE(std::exchange(lastStates[change->SyncData.Id], text), text) << command.CmdTime;
    }
    const float seconds = replay.CmdDescs[replay.CmdDescs.Count() - 1].CmdTime;
    std::printf("%.0f messages per second\n", double(replay.CmdDescs.Count()) / seconds);
}

/// The viewer can watch any player. So the replay needs even the positions of heroes whom the recorded player's team
/// didn't see.
void ExpectPositionsOfAllHeroes(const std::string& folder) {
    const auto replay = ZR_Core::ReplayUtils::DeserializeReplay(base::ReadFile(folder + "/replay"));
    std::map<uint32_t, float> lastTimes; // of living heroes
    float longestGap = 0;
    for (const auto& command : replay.CmdDescs) {
        const auto update = [&](uint32_t uid) {
            const auto last = lastTimes.find(uid);
            if (last != lastTimes.end())
                longestGap = std::max(longestGap, command.CmdTime - std::exchange(last->second, command.CmdTime));
        };
        using namespace ZR_MultiplayerCore;
        const auto message = BX::Network::NetMessageModule::TryDeserializeNetMessage(command.DescData);
        if (const auto* coming = dynamic_cast<const CmdPrepareResourcesDesc*>(message.Get())) {
            if (coming->RespawnData.ControlType != CharacterControlType::NPC)
                lastTimes[coming->RespawnData.UID] = command.CmdTime;
        } else if (const auto* positions = dynamic_cast<const CmdCharacterSynchDesc*>(message.Get())) {
            for (const auto& data : positions->Data) update(data.CharacterUID);
        } else if (const auto* dead = dynamic_cast<const CmdCharacterDeadDesc*>(message.Get())) {
            update(dead->CharacterUID);
            lastTimes.erase(dead->CharacterUID);
        }
    }
    EXPECT_LT(longestGap, 3) << "seconds without a hero's position"; // a hero takes up to 2 seconds to appear
}

/// The colours of control points depend on the team of the watched player. Does nothing on arenas without them.
void ExpectControlPointsFollowTheViewer(ClientProgram& client) {
    for (const auto& renderer : BattleRenderer::Instance().ControlPointRenderers) {
        const auto isBlue = [&] { return renderer->CurrentColor().Blue > renderer->CurrentColor().Red; };
        const TeamType team = Session().GetPlayerTeam().TeamUID;
        renderer->GetObject().Get<Vevozu::Engine::ControlPoint>()->Capture(team);
        Wait(client, 0.1);
        EXPECT_TRUE(isBlue());
        EXPECT_TRUE(client.RunUntil(5, [&] {
            if (Session().GetPlayerTeam().TeamUID != team) return true;
            Press(FindPanel<ReplayMainPanel>()->GetObject(), "watched/next");
            return false;
        }));
        EXPECT_FALSE(isBlue()) << "the point belongs to the enemies of the player who is watched now";
    }
}

/// The map shows the watched player's team, even if the replay was recorded for a player of the other team.
void ExpectTeamsAreOnTheMap(ClientProgram& client) {
    const auto hasHeroes = [](TeamType team) {
        return Battle().CharacterManager->Humans().Exists([=](const auto& hero) { return hero->TeamUID() == team; });
    };
    ASSERT_TRUE(client.RunUntil(10, [&] { return hasHeroes(TeamType::Team1) && hasHeroes(TeamType::Team2); }));
    for (int32_t i = 0; i < Session().SessionInfoPlayers.Count(); i++) {
        Press(FindPanel<ReplayMainPanel>()->GetObject(), "watched/next");
        EXPECT_TRUE(client.RunUntil(1, [] {
            return std::ranges::all_of(Battle().CharacterManager->Humans(), [](const auto& hero) {
                const TeamType team = Session().GetPlayerTeam().TeamUID;
                return hero->TeamUID() != team || hero->Dead() || HasAnyFlag(hero->Detected(), team);
            });
        }));
    }
}

/// Viewers also see heroes who use Stealth.
void ExpectHiddenHeroesAreVisible() {
    for (const auto& hero : Battle().CharacterManager->Humans()) {
        if (hero->IsNPC()) continue;
        hero->ModifyInvisibilityState(InvisibilityState::Invisible, InvisibilityChangeReason::Detection);
        EXPECT_GT(CharactersRenderer::Instance()->GetRenderer<CharacterRenderer>(*hero)->TargetInvisibilityAlpha, 0);
    }
}

/// Returns a player's current hero who is alive, but whom the camera doesn't show.
CharacterHuman& FindHeroOutOfSight() {
    for (const auto& player : Session().SessionInfoPlayers)
        if (const auto hero = Battle().CharacterManager->TryGetCharacterHuman(player->CharacterUID());
            hero && !hero->Dead() && !hero->RenderVisible())
            return *hero;
    throw base::Exception("All heroes are visible or dead.");
}

void ExpectTheCameraFindsThePlaceOfDeath() {
    CharacterHuman& hero = FindHeroOutOfSight();
    const Vector3f place = hero.HostPosition();
    const int32_t account = hero.AccountID();
    hero.OnDead({}); // as the host's message does
    do Press(FindPanel<ReplayMainPanel>()->GetObject(), "watched/next");
    while (Session().AccountID() != account);
    const auto& camera = *BattleRenderer::Instance().CameraManager().IntellectualCameraController();
    EXPECT_LT(Vector3f::Distance(camera.CameraTarget()->Position(), place), 0.1f);
}

/// The score and the map show how close torchbearers are to the ships, even if the viewer is watching somebody else.
void ExpectTorchAlertsOutOfSight(ClientProgram& client) {
    BattleRenderer::Instance().CameraManager().MainCamera->GetObject().SetEulerAngles({-90, 0, 0}); // to the sky
    Wait(client, 0.1);
    CharacterHuman& bearer = FindHeroOutOfSight();
    const auto isEnemy = [&](const auto& player) { return player->TeamUID != bearer.TeamUID(); };
    const int32_t watchedAccount = (*Session().SessionInfoPlayers.Find(isEnemy))->AccountID;
    dynamic_cast<ReplayBattleSession&>(Session()).SetAccountID(watchedAccount);
    ZR_Core::Interactive::GiveTorch(bearer);
    const auto ownShip = Battle().DrakarManager->GetTeamDrakars(bearer.TeamUID())[0];
    bearer.SetPosition(ownShip->Position()); // where the bearer was shown last
    std::set<int32_t> levels;
    for (const TeamType shipOwners : {bearer.TeamUID(), Session().GetPlayerTeam().TeamUID}) {
        const Vector3f position = Battle().DrakarManager->GetTeamDrakars(shipOwners)[0]->Position();
        bearer.SetHostPosition(position);
        bearer.HostPositionBlended = position;
        for (int i = 0; i < 30; i++) Battle().FireAlertController->Tick(); // it updates twice per second
        const auto& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
        levels.insert(Battle().FireAlertController->GetZone(bearer.TeamUID()));
        EXPECT_TRUE(levels.contains(zones.GetFireAlarmLevel(position, bearer.TeamUID())));
    }
    EXPECT_EQ(levels.size(), 2u);

    bearer.SetDetected(TeamType::Team1 | TeamType::Team2); // a teammate of the watched player sees the bearer
    FindPanel<ReplaySubpanels>()->ShowMinimapSubpanel();
    Wait(client, 1);
    EXPECT_TRUE(std::ranges::any_of(engine::Scene::FindAll<UIMinimapCharacter>(), [](const auto& mark) {
        const auto alert = mark->GetObject().FindInChildren("alert");
        return alert && alert->IsActiveInHierarchy();
    })) << "the bearer is next to the ships of the watched player's team";
}

struct ArenaReplayTest : testing::TestWithParam<ArenaType>, ShortBattles {
    ArenaReplayTest() : ShortBattles(20) {}
};

TEST_P(ArenaReplayTest, PlaysToItsEnd) {
    const TempFolder folder;
    RecordBattle(folder.Path, GetParam(), 20);
    ExpectNoRepeatedStates(folder.Path);
    ExpectPositionsOfAllHeroes(folder.Path);
    ClientProgram client;
    WatchReplay(client, folder.Path);
    ExpectControlPointsFollowTheViewer(client);
    ExpectTeamsAreOnTheMap(client);
    ExpectHiddenHeroesAreVisible();
    ASSERT_TRUE(
        client.RunUntil(120, [] { return ClientProgram::IsBattleInState(BattleSessionState::BattleFinishing); }));
    const bool isLarge = GetParam() == ArenaType::Lindisfarne; // in small arenas, the camera may show all heroes
    if (isLarge) ExpectTheCameraFindsThePlaceOfDeath();
    ASSERT_TRUE(
        client.RunUntil(120, [] { return ClientProgram::IsBattleInState(BattleSessionState::BattleFinished); }));
    ASSERT_TRUE(client.RunUntil(
        10, [] { return FindPanel<ReplaySubpanels>() && IsShow(FindPanel<ReplaySubpanels>()->State()); }));
    if (isLarge) ExpectTorchAlertsOutOfSight(client);
    Press(FindPanel<ReplaySubpanels>()->GetObject(), "village");
    EXPECT_TRUE(client.RunUntil(60, ClientProgram::IsVillageShown));
    EXPECT_THAT(client.Errors, testing::IsEmpty());
}
using enum ArenaType;
INSTANTIATE_TEST_SUITE_P(From, ArenaReplayTest, testing::Values(Lindisfarne, Paris, Trollheim, Breendalen, Nemeton),
                         [](const auto& arena) { return base::EnumText(arena.param); });

}
