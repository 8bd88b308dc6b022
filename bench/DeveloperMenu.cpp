#include "Clocks.h"
#include "FrameCosts.h"
#include "Row.h"
#include "client/battle/WholeBattle.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "ui/diagnostics/IDeveloperMenu.h"

#include <benchmark/benchmark.h>

namespace {

using MenuItems = BXList<base::Ref<BX::Core::Engine::DebugMenuItem>>;

/// Returns the time that the developer tools add to a frame, in milliseconds: the median of many frames.
double MeasureCost() {
    std::vector<double> times(101);
    for (double& time : times) {
        const double start = ThreadCpuSeconds();
        engine::DevGui::Current().Run();
        time = (ThreadCpuSeconds() - start) * 1000;
    }
    std::ranges::nth_element(times, times.begin() + 50);
    return times[50];
}

/// Measures a menu and all its submenus, each in the state after opening it.
std::vector<std::pair<double, std::string>> MeasureMenus(const MenuItems& items, const std::string& name) {
    std::vector<std::pair<double, std::string>> costs{{MeasureCost(), name}};
    for (const auto& item : items) {
        auto* const menu = dynamic_cast<DebugSubMenu*>(item.Get());
        if (!menu || (menu->Validator && !menu->Validator())) continue;
        menu->OnAction();
        for (auto& cost : MeasureMenus(BXList(menu->Elements), name + "/" + menu->Name))
            costs.push_back(std::move(cost));
        menu->Parent.PopMenu();
    }
    return costs;
}

/// The developer menu costs nothing when closed, and at most 0.5 ms per frame when open, whatever it shows. The most
/// expensive menus are printed.
void DeveloperMenu(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    ClientProgram program(Vector2i{1280, 720});
    program.Village.StartsBattles = state.range(0) == 1;
    if (program.Village.StartsBattles)
        program.WaitUntilLoaded();
    else
        program.RunUntil(60, &ClientProgram::IsVillageShown);
    const double costWithoutMenu = MeasureCost();
    CallIfRegistered(&IDeveloperMenu::OnLogin, /*isDeveloper*/ true);
    program.Step();
    const double costWhenClosed = MeasureCost();
    ZRDebugMenu& menu = ZRDebugMenu::Instance();
    menu.Enable();
    auto costs = MeasureMenus(BXList(menu.CurrentMenu().Elements), "");
    std::ranges::sort(costs, std::greater());
    for (size_t i = 0; i < std::min<size_t>(costs.size(), 10); ++i)
        std::printf("%.3f ms %s\n", costs[i].first, costs[i].second.c_str());
    Row::Add(state, "ms when it is closed", costWhenClosed - costWithoutMenu, 0.001);
    Row::LimitTime(state, 0.0005);
    for (auto _ : state) state.SetIterationTime(costs[0].first / 1000);
}
BENCHMARK(DeveloperMenu)->Arg(0)->Arg(1)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}
