#include "FrameCosts.h"
#include "client/battle/WholeBattle.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/app/MainThreadWork.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/Smithy.h"

#include <benchmark/benchmark.h>

// The village as players have it at the end: all buildings at their highest levels, and all smiths at work.

namespace {

using ZR_Core::Managers::BalanceManager;
using Clock = std::chrono::steady_clock;

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

struct Home : PlayedProgram {
    static constexpr double FrameTime = 1.0 / 60;

    Home() : PlayedProgram(Vector2i{1280, 720}) {
        Village.WantsBattles = false;
        Village.Change = [](VillageSessionDesc& village) { Finish(village); };
        WaitForVillage();
        engine::MainThreadWork::IsPunctual = false; // other threads read files, as in the game
    }
    void WaitForVillage() {
        while (!IsHome() && Errors.empty()) Step(FrameTime);
    }
    static VillageBuildingsRenderer& Buildings() { return *VillageRenderer::Instance()->VillageBuildingsRenderer; }

private:
    static void Finish(VillageSessionDesc& session) {
        VillageDesc& village = session.VillageDesc;
        StoredVillage::SetLevels(village, 10);
        const auto& balance = BalanceManager::Instance();
        village.BattlePoints = 1'000'000'000;
        village.SmithyDesc.SmithsCount = balance.SmithCosts.Count();
        for (int32_t smith = 0; smith < village.SmithyDesc.SmithsCount; smith++) {
            SmithingProcessDesc process;
            process.RecipeDescID = balance.CraftingRecipes.begin()->Value->ID;
            process.StartTime = base::Clock::Device().UtcNow();
            process.FinishTime = process.StartTime + base::TimeSpan::FromHours(24);
            village.SmithyDesc.Processes.Add(smith, process);
        }
    }
};

/// From outside, and in two full rooms.
void VillageFrame(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    Home home;
    const auto room = VillageBuildingType(state.range(0));
    state.SetLabel(base::EnumText(room));
    if (room != VillageBuildingType::Undefined) Home::Buildings().ShowVillageBuilding(room);
    for (int i = 0; i < 60; i++) home.Step(Home::FrameTime); // what is seen for the first time is made ready
    FrameCosts::Measure(state, [&] { home.Step(Home::FrameTime); });
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageFrame)
    ->Arg(int64_t(VillageBuildingType::Undefined))
    ->Arg(int64_t(VillageBuildingType::Smithy))
    ->Arg(int64_t(VillageBuildingType::GreatHall))
    ->Iterations(FrameCosts::IsDrawn() ? 30 : 600);

/// The village stands 3 s after a battle at most.
void VillageAfterBattle(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    Home home;
    auto& workflow = MainManager::Instance()->Workflow();
    for (auto _ : state) {
        workflow.LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
        home.WaitUntilLoaded();
        const auto start = Clock::now();
        workflow.LoadVillageAfterTutorial();
        home.Step(Home::FrameTime);
        home.WaitForVillage();
        const double seconds = SecondsSince(start);
        state.SetIterationTime(seconds);
        if (seconds > 3) state.SkipWithError("The village takes too long.");
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageAfterBattle)->Iterations(3)->UseManualTime()->Unit(benchmark::kSecond);

/// A room is there after 0.3 s, also at the first time.
void VillageRoom(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    Home home;
    for (auto _ : state) {
        double longest = 0;
        const auto buildings = Home::Buildings().ExteriorRenderers();
        for (const auto& [room, exterior] : buildings) {
            const auto start = Clock::now();
            Home::Buildings().ShowVillageBuilding(room);
            home.Step(Home::FrameTime);
            longest = std::max(longest, SecondsSince(start));
        }
        Home::Buildings().HideActiveBuilding(true);
        state.SetIterationTime(longest);
        if (longest > 0.3) state.SkipWithError("A room takes too long.");
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageRoom)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

}
