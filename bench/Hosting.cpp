#include "AllocationTracker.h"
#include "Clocks.h"
#include "Row.h"
#include "app/Program.h"
#include "arena/scenario/RespawnPoint.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/ManualClock.h"
#include "battlehost/BattleClient.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestSetup.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"

#include <benchmark/benchmark.h>

// What it costs a battle host to send the state of the battle to the players.

namespace {
using namespace ZR_MultiplayerCore;

/// Counts the bytes that all players receive, including network headers.
struct Traffic : BX::Network::INetTrafficConsumer {
    static constexpr int64_t Headers = 20 + 8 + 12; // of IP, UDP and ENet
    static inline std::atomic<int64_t> Bytes = 0;
    void OnMessageReceived(const BX::Network::NetMessageTypeInfo&, int64_t size) override { Bytes += size + Headers; }
};

/// Six players with two heroes each, and 40 NPCs. The clients run in this process, too, so their work is part of the
/// measured times.
struct FullBattle {
    static constexpr int32_t Players = 6, Fighters = 52;

    FullBattle() {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        Host.emplace(MakeTestSetup(Players), *Program.Application);
        for (int32_t i = 1; i <= Players; ++i) { // with the accounts and keys of the test setup
            Clients.emplace_back(Host->Url(), 20000 + i, "in " + std::to_string(i));
            Clients.back().Connection->TrafficConsumer = std::make_unique<Traffic>();
        }
        while (!std::ranges::all_of(Clients, &BattleClient::IsPlaying)) Frame();
        Run(30);
        while (LivingFighterCount() < Fighters) AddFighter();
        Run(3);
    }
    ~FullBattle() {
        Clients.clear();
        Host.reset();
        Clock.RestoreDeviceClock();
        BX::Network::NetworkThread::Instance()->Send([] {}); // waits until the network thread no longer uses the clock
    }
    /// Sleeps briefly, so that the network thread can keep up.
    void Frame() {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        Host->Frame(HostManager::FrameTime);
        for (const auto& human : Battle().CharacterManager->Humans()) human->SetGodMode(true);
    }
    void Run(double seconds) {
        for (; seconds > 0; seconds -= HostManager::FrameTime) Frame();
    }
    static int64_t LivingFighterCount() {
        return std::ranges::count_if(Battle().CharacterManager->Humans(),
                                     [](const auto& human) { return human->Alive; });
    }
    void AddFighter() {
        std::vector<RespawnPoint*> points;
        for (const auto& point : Vevozu::Engine::ScenarioSettings::Active->_respawnPoints)
            if (!point->IsForPlayers()) points.push_back(point.Get());
        ZR_Core::CharacterRespawnData data = points[m_next++ % points.size()]->ToRespawnData();
        Session().RespawnControllerServer()->RespawnNPC(data);
        Run(0.5);
    }

    base::ManualClock Clock;
    ::Program<PlainLauncher> Program;
    std::optional<HostManager> Host;
    std::deque<BattleClient> Clients;

private:
    size_t m_next = 0;
};

/// Measures the snapshots that a host sends 10 times per second, with all characters visible to everybody. The limits
/// are 2 % of a core, and 8 KB/s per player. Only the recording of the replay may allocate.
void HostedSnapshots(benchmark::State& state) {
    FullBattle battle;
    if (FullBattle::LivingFighterCount() < FullBattle::Fighters)
        return state.SkipWithError("There are too few fighters.");
    const auto cpu = [] { return ReadClock(CLOCK_PROCESS_CPUTIME_ID); };
    const auto settle = [] { // lets the clients handle what they have received
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
        dynamic_cast<Duskel::Async::ThreadSyncContext&>(*base::SyncContext::Current()).Tick();
    };
    const auto sendSnapshot = [&] {
        for (const auto& human : Battle().CharacterManager->Objects)
            human->SetDetected(TeamType::Team1 | TeamType::Team2);
        TimeManager::DeltaTime = 0.1f;
        battle.Host->Battle().LateTick();
        battle.Host->Clients().Flush();
        settle();
    };
    for (int i = 0; i < 50; ++i) sendSnapshot(); // fills the pools
    Traffic::Bytes = 0;
    const uint64_t allocations = ProcessAllocations();
    std::chrono::nanoseconds total{};
    for (auto _ : state) { // subtracts the cost of the same work without sending
        const auto start = cpu();
        battle.Host->Battle().LocalBattleSession::LateTick();
        settle();
        const auto middle = cpu();
        sendSnapshot();
        const auto cost = (cpu() - middle) - (middle - start);
        total += cost;
        state.SetIterationTime(std::chrono::duration<double>(cost).count());
    }
    const auto count = double(state.iterations());
    const double percent = std::chrono::duration<double>(total).count() / count * 10 * 100;
    const double kilobytes = double(Traffic::Bytes) / FullBattle::Players / count * 10 / 1000;
    const double allocationsPerUpdate = double(ProcessAllocations() - allocations) / count;
    Row::Add(state, "% of a core", percent, 2);
    Row::Add(state, "KB/s for each player", kilobytes, 8);
    Row::Add(state, "allocations", allocationsPerUpdate, 2);
}
BENCHMARK(HostedSnapshots)->Iterations(1000)->UseManualTime();

/// All traffic of a real fight.
void HostedSecond(benchmark::State& state) {
    FullBattle battle;
    Traffic::Bytes = 0;
    for (auto _ : state) battle.Run(1);
    Row::Add(state, "KB/s for each player",
             double(Traffic::Bytes) / FullBattle::Players / double(state.iterations()) / 1000);
}
BENCHMARK(HostedSecond)->Iterations(60)->UseRealTime();

}
