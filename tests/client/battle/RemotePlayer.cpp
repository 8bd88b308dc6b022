#include "UnhandledErrors.h"
#include "app/Program.h"
#include "app/profile/Profile.h"
#include "app/sound/NarrationItem.h"
#include "arena/bridge/IBattleView.h"
#include "base/File.h"
#include "client/IMainManagerClient.h"
#include "client/battle/BattleState.h"
#include "client/battle/BattleTrack.h"
#include "client/battle/FramePacer.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/hud/feed/HUDMessageContainer.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/records/BattleHostRecords.h"
#include "logging/Debug.h"
#include "protocol/services/VoiceCommands.h"

#include <fstream>

#include <gtest/gtest.h>

namespace {
using namespace ZR_MultiplayerCore;
using BX::Core::RandomUtils;

std::string GetEnvironment(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : "";
}

/// The client of one player, who presses random buttons. HostedBattleTest starts it in its own process.
struct RemotePlayer {
    RemotePlayer() {
        RandomUtils::Seed(uint32_t(Account));
        BattleHost::Simulation = {.Loss = 0.05f, .MinimumLatency = std::chrono::milliseconds(100)};
        ZR_Client::ClientWorkflow::LogIn = [this](ZR_Client::ClientWorkflow&) {
            // After the player has left a battle, the next login sends a token that lets them join another one.
            // This process saves the token for HostedBattleTest, and ends.
            if (const std::string& exitToken = Profile::Instance().AuthenticationSettings.BattleExitToken;
                !exitToken.empty()) {
                base::WriteFile(Folder + "/left-" + std::to_string(Account), base::AsBytes(exitToken));
                _exit(0);
            }
            ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                               engine::Folders::Content / "balance");
            Profile::Instance().AuthenticationSettings.PlayerID = Account;
            ZR_Core::ClientBattleInfo battle;
            battle.IpAddres = BX::Network::IpAddress::Parse("127.0.0.1");
            battle.Port = uint16_t(std::stoi(GetEnvironment("BATTLE_PORT")));
            battle.SecretKey = GetEnvironment("BATTLE_KEY");
            battle.ArenaType = ArenaType::Breendalen;
            battle.EndTime = Time.Clock.UtcNow().AddHours(1);
            MultiPlayerManager& servers = MultiPlayerManager::Instance();
            servers.EventDisconnectedFromBattleHost +=
                [this] { base::WriteFile(Folder + "/lost-" + std::to_string(Account), {}); };
            servers.BattleHost()->StartBattle(battle, /*updateBattleInfo*/ true);
        };
        // HostedBattleTest sends its commands in this message.
        CmdVivoxLoginTokenAnswer::EventExecute += [this](const auto& answer) {
            if (answer->Token == "restart")
                ZRApplication::BeginRestart();
            else if (answer->Token.starts_with("strike"))
                StrikeTime = answer->Token;
            else if (answer->Token == "leave")
                BattleClient().LeaveBattle(Session().GetLocalPlayerSessionInfo());
            else
                WriteState(answer->Token);
        };
        Program.Start();
    }

    /// Saves the client's state of the battle.
    void WriteState(const std::string& name) const {
        const auto state = CmdDesc::Get<CmdStartGameDesc>();
        state->Populate(Account);
        base::WriteFile(Folder + "/" + name + "-" + std::to_string(Account), Serialize(*state));
    }

    void Play() {
        while (Errors.empty()) {
            Program.Application->Step(Time.WaitForFrame());
            if (!ZRApplication::Launched()) continue;
            const bool isInBattle = GameProgram().CurrentGameState() == GameState::MPBattle && GameProgram().Session();
            if (isInBattle && GameProgram().Session()->SessionState() == BattleSessionState::BattleFinished)
                return WriteState("end");
            if (isInBattle) RecordNews();
            if (!isInBattle || GameProgram().Session()->SessionState() != BattleSessionState::Battle) continue;
            BattleTrack::Write(TrackFile, PositionTrack.Add());
            PressRandomButton();
        }
    }

    void PressRandomButton() {
        if (--NextPressFrames > 0) return;
        NextPressFrames = 8;
        InputController& input = PlayerInput();
        SessionInfoPlayer& me = Session().GetLocalPlayerSessionInfo();
        const auto& respawns = BattleClient().RespawnControllerClient();
        // A slot stays reserved until the player is notified that its respawn timer has finished.
        for (int32_t i = 0; i < me.CharacterSlotCount(); ++i)
            if (respawns.HasDeathTimer(Account, i) && respawns.GetRemainingRespawnTime(Account, i) <= 0 &&
                respawns.IsSlotReserved(i))
                Errors.push_back("The player isn't told that their next hero can spawn.");
        if (!input.Player() || input.Player()->Dead()) {
            if (Session().IsAnyRespawnSlotAvailable(Account))
                for (const auto& hero : Battle().DrakarManager->GetCharacterDrakar(Account)->Characters)
                    if (hero->State() == DrakarCharacterState::Wait)
                        return input.SetNextPlayerToSpawn(me, *hero, Session().GetFreeRespawnSlot(Account),
                                                          /*fromBot*/ false,
                                                          /*changeSoulIfNeeded*/ true);
            return;
        }
        if (!StrikeTime.empty()) return UseAbilitiesAndStrike(*input.Player());
        switch (RandomUtils::GetRandomNumber(0, 6)) {
        case 0:
            return input.SetMove(RandomUtils::GetRandomNumber(-1.0f, 1.0f), RandomUtils::GetRandomNumber(-1.0f, 1.0f));
        case 1: return (void)input.SetState(CharacterAction::Attack1, 1);
        case 2: return input.SetMove(0, 0);
        case 3: return input.SetPointTarget(RandomPositionNear(*input.Player()), /*spawnTerrainFlag*/ false);
        case 4: return TapAnEnemy(*input.Player());
        }
    }
    /// Uses abilities, and presses the strong attack only while it has to wait for the end of their animation, or after
    /// the animation while the host hasn't reported the end yet.
    void UseAbilitiesAndStrike(const CharacterHuman& hero) {
        NextPressFrames = 2; // the time after the animation is short
        for (const auto& ability : hero.Abilities)
            if (PlayerInput().WantActivateAbility(*ability)) return;
        const bool isAnimated = hero.IsAnimatedAbilityAnimate();
        HasSeenAbility = isAnimated || (HasSeenAbility && hero.IsAnimatedAbilityInProcess());
        if (HasSeenAbility && isAnimated == (StrikeTime == "strike during abilities") &&
            !hero.CanSetState(CharacterAction::Attack2, 1))
            PlayerInput().SetState(CharacterAction::Attack2, 1);
    }
    static Vector3f RandomPositionNear(const CharacterHuman& hero) {
        const auto randomOffset = [] { return RandomUtils::GetRandomNumber(-8.0f, 8.0f); };
        return hero.Position() + Vector3f(randomOffset(), 0, randomOffset());
    }
    static void TapAnEnemy(CharacterHuman& hero) {
        for (const auto& other : Battle().CharacterManager->Humans())
            if (!other->Dead() && HasAnyFlag(other->Detected(), hero.TeamUID()) && hero.IsCanAttack(other))
                if (const auto renderer = CallIfRegistered(&IBattleView::RendererOf, *other))
                    return PlayerInput().LockOnTargetRenderer(*renderer, other->Position());
    }

    /// Records which messages and narrations start, and when.
    void RecordNews() {
        std::set<std::string> news;
        for (const auto& container : engine::Scene::FindAll<HUDMessageContainer>())
            if (const auto message = container->CurrentMessage()) news.insert(base::EnumText(message->MessageType()));
        if (engine::Resources::Load<NarrationItem>("settings/narration/welcome")->NarrationState() ==
            NarrationItem::State::Playing)
            news.insert("welcome");
        for (const std::string& text : news)
            if (!CurrentNews.contains(text)) NewsFile << text << " " << Battle().CurrBattleTime() << std::endl;
        CurrentNews = std::move(news);
    }

    const int32_t Account = std::stoi(GetEnvironment("BATTLE_ACCOUNT"));
    const std::string Folder = GetEnvironment("BATTLE_FOLDER");
    FramePacer Time{std::stod(GetEnvironment("BATTLE_SPEED"))};
    int NextPressFrames = 0;
    std::string StrikeTime;      // "strike during abilities" or "strike after abilities"; empty for random buttons
    bool HasSeenAbility = false; // the animation of the current ability
    BattleTrack PositionTrack;
    std::ofstream TrackFile{Folder + "/track-" + std::to_string(getpid())};
    std::set<std::string> CurrentNews; // the messages and narrations of the last frame
    std::ofstream NewsFile{Folder + "/news-" + std::to_string(Account), std::ios::app};
    Program<ZR_EngineLauncher::Client::LauncherClient> Program;
    UnhandledErrors Errors;
};

TEST(RemotePlayer, DISABLED_Plays) {
    RemotePlayer player;
    try {
        player.Play();
    } catch (...) { // the program can't shut down in the middle of a battle
        player.Errors.push_back(base::ErrorText(std::current_exception()));
    }
    for (const std::string& error : player.Errors) std::fprintf(stderr, "%s\n", error.c_str());
    std::fflush(stderr);
    _exit(player.Errors.empty() ? 0 : 1);
}

}
