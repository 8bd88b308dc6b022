/*
 * Drives a whole battle from one thread. The constructor prepares the balance, the battle and the
 * arena before it opens the port. Each call of Frame then handles what has arrived, advances the
 * engine and the battle, and sends the results. When the session reaches BattleFinishing, the
 * report is built from the battle's statistics and handed to EventDecided. The destructor closes
 * the connections first and then takes the battle apart.
 */
#include "battlehost/HostManager.h"

#include "app/loading/SceneTypeUtils.h"
#include "app/streaming/ZRStreamingManager.h"
#include "base/StackTrace.h"
#include "base/ThreadPool.h"
#include "engine/app/Application.h"
#include "engine/device/Folders.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Scenes.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/score/BattleResultCalculator.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "logging/AotLog.h"

using Aldermoor::Logging::AotLog;
using ZR_Core::Managers::BalanceManager;

// ---- Starting

HostManager::HostManager(BattleSetup setup, engine::Application& application, const BattlePort& port,
                         const std::filesystem::path& balance)
    : m_setup(std::move(setup)), m_application(application), m_clients(base::Make<BattleClients>(m_setup)),
      m_streaming(ZRStreamingManager::Instance()), m_registeredBridge(m_bridge) {
    // Loads the debug information in advance: otherwise the battle would freeze at the first error.
    base::ThreadPool::Post([] { base::StackTrace::Capture().ToString(); });
    StartServices();
    // The balance has to be loaded before the battle is created, because HostedBattle's
    // constructor already reads its settings from it.
    BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                    balance.empty() ? engine::Folders::Content / "balance" : balance);
    m_battle = base::Make<HostedBattle>(m_setup, m_clients);
    m_battle->EventSessionStateChanged += Method<&HostManager::OnSessionStateChanged>(this);
    m_battle->Init();
    LoadArena();
    m_battle->BattleLevelLoaded();
    // The port opens last, so nobody can join before the arena is loaded.
    m_url = m_clients->Open(port);
}

// Reads the exception that is being handled, so it has to be called while one is caught.
static void LogFailure() { AotLog::Error(std::current_exception(), "An error occurred. The battle continues."); }

HostManager::~HostManager() {
    try {
        // The connections are closed while the battle still exists, since the message handlers and
        // EventDisconnected call into it.
        m_thread->RunTask([this] { return m_clients->CloseAsync(); }, &LogFailure);
    } catch (const Duskel::Async::InvokeCallbackException&) {
        // An exception that left the destructor would end the process, so it is logged and the
        // teardown goes on.
        LogFailure();
    }
    m_battle->DeInit();
    m_battle = nullptr;
    // Runs the work that is still queued for this thread before the services end.
    m_thread->Tick(&LogFailure);
    EndServices();
}

void HostManager::LoadArena() const {
    const std::string scene = SceneTypeUtils::ToSceneName(m_setup.ArenaType);
    // The scene can only be loaded while its archive is open.
    const auto archive = engine::Archive::Open(engine::Folders::StreamingAssets() / "scenes" / scene);
    // Loading takes several steps of the application, so the loop runs them until it is done. The
    // battle's own Tick isn't called meanwhile.
    const auto load = engine::Scenes::LoadAsync(scene);
    while (!load->IsDone()) m_application.Step(FrameTime);
    // The end of loading isn't taken as success: the current scene must also have the expected
    // name.
    if (engine::Scene::Name() != scene) throw base::Exception("The arena '" + scene + "' can't be loaded.");
}

// ---- Frames

void HostManager::Frame(double seconds) {
    // The order matters. Messages are handled first so that this frame's battle step can use them,
    // and Flush comes last so that their results leave in the same frame.
    m_thread->Tick(&LogFailure);
    m_application.Step(seconds);
    Tick();
    LateTick();
    m_clients->Flush();
}

void HostManager::Tick() {
    // The battle's time is copied from the engine's, so the application must have made its step
    // before.
    TimeManager::DeltaTime = engine::Time::FrameTime();
    TimeManager::Time = float(engine::Time::Game());
    m_battle->Tick();
}
void HostManager::LateTick() { m_battle->LateTick(); }

// ---- The current battle

base::Ptr<::BattleController> HostManager::BattleController() const { return m_battle->BattleController; }
base::Ptr<ISceneController> HostManager::SceneController() const { return m_battle->SceneController; }
base::Ptr<const ZR_Core::BattleSettingsDesc> HostManager::BattleSettings() const { return &m_battle->BattleSettings(); }

void HostManager::SaveClientCrashLog(const std::string& log) { AotLog::Error("{Log}", log); }

// ---- The result

void HostManager::OnSessionStateChanged(BattleSessionState state) {
    if (state != BattleSessionState::BattleFinishing) return;
    AotLog::Information("The battle is decided.");
    // The report is stored before the event is raised, so listeners can already get it from
    // Report.
    EventDecided.SafeInvoke(m_report.emplace(MakeReport()));
}

/// Returns the glyphs that a player has used.
static base::Ref<ZR_Core::VillageActionBattleUsedData> GetUsedGlyphs(const AccountGameplayInfo& player,
                                                                     int32_t battleID) {
    const auto used = base::Make<ZR_Core::VillageActionBattleUsedData>();
    used->BattleID = battleID;
    // Empty places in the locket are skipped. A glyph with 5 pieces at the start and 3 now is
    // reported as 2 used, and an untouched one isn't reported.
    for (const auto& glyph : player.Locket)
        if (glyph && glyph->GlyphDesc.Count < glyph->InitialCount)
            used->UsedGlyphs.Add({glyph->InitialCount - glyph->GlyphDesc.Count, glyph->GlyphDesc.BalanceID});
    return used;
}

BattleReport HostManager::MakeReport() const {
    ZR_Core::Analytics::BattleResultCalculator results(*m_battle, *m_battle->BattleController->StatisticsController,
                                                       /*isBattleWithRewards*/ true, m_setup.VictoriesToday);
    results.GenerateBattleResult(m_setup.BattleID, m_setup.BalanceVersion, BX::Network::CmdDesc::Version);
    results.GeneratePlayersResults();
    BattleReport report{.BattleID = m_setup.BattleID, .Result = results.BattleResultDesc};
    for (auto& [account, action] : results.BattleEndActions) {
        const auto used = GetUsedGlyphs(*m_battle->PlayersGameplayInfo[account], m_setup.BattleID);
        // A player who has used no glyphs gets no action for them. Otherwise, it precedes the same
        // player's battle end action.
        if (!used->IsEmpty()) report.Actions.Add({account, used});
        // The cast isn't checked at run time, so BattleEndActions may only contain actions with
        // this type of data.
        auto& battleEnd = static_cast<ZR_Core::VillageActionBattleEndData&>(*action.Data);
        battleEnd.BattleID = m_setup.BattleID;
        // Bots have a list of their own in the setup, so one player against bots gives false.
        battleEnd.AgainstPlayers = m_setup.Players.Count() > 1;
        // Only winners are given medals here. For the others, the value from the calculator stays.
        if (battleEnd.BattleRewardDesc.IsWon)
            battleEnd.BattleRewardDesc.BattleReward.Medals =
                BalanceManager::Instance().BattlePass->BattleVictoryMedalCount;
        report.Actions.Add(action);
        report.PlayerResults.Add(results.PlayerData[account].Result);
    }
    return report;
}

// Contains what has been recorded up to now, so a call during the battle returns a replay that
// ends there.
base::Bytes HostManager::Replay() const { return ZR_Core::ReplayUtils::SerializeReplay(m_clients->Replay()); }
