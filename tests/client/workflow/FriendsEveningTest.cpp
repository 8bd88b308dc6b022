/*
 * Plays an evening of two real games together: both come home to the village, form a group, then
 * chat and fight three times. The same code runs in two processes, and the environment decides who
 * is the host. They meet through files in a shared folder and through the game's own chat. Waits
 * inside the game go through RunUntilDone, which makes real-time frames until a condition holds.
 * The order of steps matters: Chat and Fight need the friend and the group from FormGroup, which
 * needs the session from WaitForVillage.
 */
#include "app/Program.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "base/File.h"
#include "battlehost/TonePlayer.h"
#include "client/IMainManagerClient.h"
#include "client/ShortBattles.h"
#include "client/connection/BattleHost.h"
#include "client/connection/LocalServers.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/ChatActions.h"
#include "client/village/actions/GroupActions.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/records/BattleRecords.h"
#include "services/voice/VivoxVoiceManager.h"

#include <gtest/gtest.h>

// Two friends on two machines, each with the complete game, which runs in real time. tools/friends starts both.

namespace {

using ZR_EngineLauncher::Client::MainManager;

// An unset variable counts as an empty one, since a std::string can't be built from the null that
// getenv returns.
std::string GetEnvironment(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : "";
}

/// One of the two friends: the host, whose game starts the servers, or the guest. The environment has the folder for
/// notes to each other and, for the host, the address of the machine.
struct FriendsEvening {
    FriendsEvening() {
        // Must be set before the game starts. Sound keeps the latest audio, whose heard frames are
        // counted in Fight.
        VivoxVoiceManager::CreateAudio = [this] { return Sound = base::Make<ToneSound>(); };
        if (IsHost) {
            DisableTutorial();
            LocalServers::Instance().FriendsAddress = GetEnvironment("FRIENDS_ADDRESS");
            LocalServers::Instance().EventOpenToFriends += [this](const std::string& link) { WriteNote("link", link); };
        } else {
            // Blocks until the host's servers have opened to friends, because the guest's game
            // needs the link when it starts.
            base::WriteFile(engine::Folders::PersistentData / "link", base::AsBytes(WaitForNote("link")));
        }
        // Any text turns this on, even "0".
        EngineStaticSettings::IsLogInTerminal = !GetEnvironment("FRIENDS_LOG").empty();
        Program.Start();
    }
    // The function captures this object, so it mustn't outlive it.
    ~FriendsEvening() { VivoxVoiceManager::CreateAudio = nullptr; }

    /// Removes the initial data of new players, so that they start without a tutorial.
    void DisableTutorial() const {
        namespace fs = std::filesystem;
        const fs::path server = fs::path(Content.Path) / "server";
        // Removes just the link, not the folder behind it. A real folder takes its place, so that
        // one entry can be left out while the others are linked.
        fs::remove(server); // a link to the whole folder
        fs::create_directory(server);
        // The links get absolute targets, because a relative one would be looked up from the
        // folder of the link.
        for (const auto& part : fs::directory_iterator("content/server"))
            if (part.path().filename() != "newcomer")
                fs::create_symlink(fs::absolute(part.path()), server / part.path().filename());
    }

    // ---- Notes

    void WriteNote(const std::string& name, const std::string& text) const {
        base::WriteFile(Folder / name, base::AsBytes(text));
    }
    // Makes no frames between the checks, so the game stands still until the other has written the
    // note.
    std::string WaitForNote(const std::string& name) {
        WaitUntil([&] { return exists(Folder / name); },
                  [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
        return base::ReadTextFile(Folder / name);
    }

    // ---- Time

    static double Now() {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }
    // Waits until at least this many seconds have passed since the last frame, then advances the
    // game by the real time. For example, with the last frame at 10.000 s and the clock at 10.034
    // s, the step is 0.034 s. After a slow frame the next step is longer, so the game keeps up
    // with the clock.
    void Frame(double atLeast = 1.0 / 30) {
        while (Now() - m_lastFrame < atLeast) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const double now = Now();
        Program.Application->Step(now - std::exchange(m_lastFrame, now));
    }
    template <class F> void RunUntilDone(const std::string& what, F isDone) {
        WaitUntil([&] { return isDone(); }, [&] { Frame(); });
        std::printf("%6.1f s  %s: %s\n", Now() - m_start, IsHost ? "host" : "guest", what.c_str());
        std::fflush(stdout);
    }

    // ---- In the village

    static VillageSessionClient& GetSession() { return *VillageSessionClient::Current(); }
    static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }
    static ZR_Client::ClientWorkflow& Workflow() { return MainManager::Instance().Workflow(); }
    // The order of the checks matters: the workflow is asked only once the game has launched and
    // its main manager exists.
    static bool IsIn(GameState state) {
        return ZRApplication::Launched() && MainManager::Inited() && Workflow().CurrentGameState() == state;
    }
    void WaitForVillage() {
        RunUntilDone("comes home", [] { return IsIn(GameState::Village); });
        // While this is set, the game doesn't start the next battle, as it otherwise does without a window.
        Workflow().LoginResources = base::Make<base::Object>();
        RunUntilDone("is at home", [] { return !Workflow().LevelLoadingTracker.IsTracking(); });
        Workflow().LoginResources = nullptr;
        SoundManager::Instance().SetVoiceIncomingEnabled(true);
        SoundManager::Instance().SetVoiceOutcomingEnabled(true);
        BattleHost::IsUnattended = IsHost; // the guest is controlled by the test
        MultiPlayerManager::Instance().EventTeamsCreated += [](bool areReady) {
            if (!areReady) Search().ReadyForBattle(true);
        };
        // Messages from before don't count. Chat relies on this being done before the friends
        // meet, since the other may write right after that.
        ReceivedMessages.clear();
        GetSession().CommunicationController->EventChannelMessageReceived +=
            [this](const auto& message) { ReceivedMessages.insert(message.Text.value_or("")); };
    }
    // Each friend writes their own ID before waiting for the other's. The other way round, both
    // would wait forever.
    void FormGroup() {
        WriteNote(IsHost ? "host" : "guest", base::ToText(GetSession().AccountID));
        Friend = base::Parse<int32_t>(WaitForNote(IsHost ? "guest" : "host"));
        if (IsHost) {
            PlayerActions::CreateNewBattleGroup();
            RunUntilDone("has a group", [] { return GetSession().BattleGroup.Players.Count() == 1; });
            PlayerActions::InviteToBattleGroup(Friend, "");
        } else {
            GetSession().EventInviteInBattleGroup += [](int32_t inviter, int32_t group, const std::string&) {
                PlayerActions::AcceptInviteInBattleGroup(inviter, group);
            };
        }
        RunUntilDone("is in a group with the other",
                     [&] { return GetSession().BattleGroup.Players.ContainsKey(Friend); });
    }
    /// Waits until both friends have reached this step. In the names of notes and in chat messages, "!" stands for the
    /// host, and "?" for the guest.
    void WaitForFriend(const std::string& step) {
        // The host writes "Battle 0!" and waits for "Battle 0?", and the guest does the reverse.
        // The notes stay in the folder, so each step needs its own name: a repeated one would be
        // met at once.
        WriteNote(step + (IsHost ? "!" : "?"), "");
        RunUntilDone("meets the other", [&] { return exists(Folder / (step + (IsHost ? "?" : "!"))); });
    }
    void Chat(const std::string& text) {
        // Without this, a message could arrive before the other listens in WaitForVillage, and be
        // missed.
        WaitForFriend(text);
        PlayerActions::SendChatMessage(ChatChannelType::BattleGroup, GetSession().BattleGroup.ChannelID,
                                       text + (IsHost ? "!" : "?"));
        RunUntilDone("reads the other", [&] { return ReceivedMessages.contains(text + (IsHost ? "?" : "!")); });
    }

    // ---- In battle

    /// Measures the time from a key press to the host's answer, in milliseconds.
    double MeasureInputLatency() {
        InputController& input = PlayerInput();
        RunUntilDone("has a hero", [&] { return input.Player() && !input.Player()->Dead(); });
        std::vector<double> times;
        for (int i = 0; i < 20; ++i) {
            // Alternates between 1 and 0, so that each press asks for a change.
            const float block = i % 2 == 0 ? 1 : 0;
            const double start = Now();
            // Without a player, this is the wanted value, which ends the wait below.
            const auto state = [&] { return input.Player() ? input.Player()->StateController().StateBlock() : block; };
            if (input.SetState(CharacterAction::Block, block)) {
                while (state() != block && Now() - start < 2) Frame(0.002);
                // If no answer comes, the wait ends after 2 s and about 2000 ms are recorded.
                times.push_back(1000 * (Now() - start));
            }
            for (int frame = 0; frame < 10; ++frame) Frame();
        }
        std::ranges::sort(times);
        // The median, so that a few slow answers hardly matter: of 20 times, the eleventh in
        // order. -1 means that there was nothing to measure.
        return times.empty() ? -1 : times[times.size() / 2];
    }
    void Fight() {
        Workflow().StartBattleLobby();
        RunUntilDone("is in battle", [] { return IsIn(GameState::MPBattle) && GameProgram().Session(); });
        EXPECT_TRUE(GameProgram().Session()->SessionInfoPlayers.Exists([&](const auto& player) {
            return player->AccountID == Friend;
        })) << "the friends should fight in the same battle";
        RunUntilDone("hears the other speak", [&] { return Sound && Sound->FramesHeard > 10; });
        if (!IsHost)
            std::printf("          guest: from a key to the host's answer: %.0f ms, ping: %d ms\n",
                        MeasureInputLatency(), MultiPlayerManager::Instance().BattleHost()->Ping().value_or(-1));
        RunUntilDone("is on the way home", [] { return !IsIn(GameState::MPBattle); });
        WaitForVillage();
        RunUntilDone("sees the result of the battle", [] { return !PlayerBattleResults().empty(); });
    }

    // A process with an address is the host. This and the next two members are initialized before
    // the constructor's body, which uses them.
    const bool IsHost = !GetEnvironment("FRIENDS_ADDRESS").empty();
    const std::filesystem::path Folder = GetEnvironment("FRIENDS_FOLDER");
    const ShortBattles Content{40}; // seconds
    ::Program<ZR_EngineLauncher::Client::LauncherClient> Program;
    base::Ref<ToneSound> Sound;
    std::set<std::string> ReceivedMessages;
    int32_t Friend = 0;

private:
    const double m_start = Now();
    double m_lastFrame = Now();
};

// GoogleTest skips tests with the prefix DISABLED_ unless told otherwise, so this one stays out of
// ordinary runs.
TEST(FriendsEveningTest, DISABLED_Plays) {
    FriendsEvening evening;
    evening.WaitForVillage();
    evening.FormGroup();
    for (int battle = 0; battle < 3; ++battle) {
        evening.Chat("Battle " + base::ToText(battle));
        evening.Fight();
    }
    evening.WaitForFriend("The end"); // the servers end with the host's game
    std::fflush(stdout);
    // Ends the process without running destructors or flushing buffers, hence the flush before it.
    // The exit code carries the result.
    _exit(HasFailure() ? 1 : 0);
}

}
