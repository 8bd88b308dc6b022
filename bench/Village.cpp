/*
 * Times the village as a player meets it: its frames, the return from a battle, the first look
 * into each room, opening screens, reading a story, and unpacking sacks and chests. Each benchmark
 * chooses a driver and then makes a Home, which starts the client, fills the village and waits
 * until it is shown. Some results are wall-clock time, so that waiting for files counts, and
 * others are the main thread's CPU time, so that it doesn't. Errors that Home has collected by the
 * end fail the benchmark.
 */
#include "Clocks.h"
#include "FrameCosts.h"
#include "Row.h"
#include "client/battle/WholeBattle.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/PlayersVillage.h"
#include "client/village/ScreenActions.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/routine/MainThreadWork.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/Arenas.h"
#include "screens/shared/SubpanelsContainer.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/StoryServer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Smithy.h"

#include <fstream>

#include <benchmark/benchmark.h>

// A village at the end of the game: all buildings at their highest levels, all smiths working, and a hero of each type.

namespace {

using ZR_Core::Managers::BalanceManager;
using Clock = std::chrono::steady_clock;
using BX::Core::Engine::UILegacy::Control;

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

struct Home : ClientProgram {
    static constexpr double FrameTime = 1.0 / 60;

    Home() : ClientProgram(Vector2i{1280, 720}) {
        // These settings must come before WaitForVillage, whose frames load the village.
        Village.StartsBattles = false;
        Village.ChangeVillage = [](VillageSessionDesc& village) { CompleteVillage(village); };
        WaitForVillage();
        engine::MainThreadWork::IsDeterministic = false; // files are read on other threads, as in the game
    }
    // Also ends at the first error, so that a village which fails to load doesn't hang the
    // benchmark. Callers have to look at Errors afterwards.
    void WaitForVillage() {
        while (!IsVillageShown() && Errors.empty()) Step(FrameTime);
    }
    /// Runs a frame at the pace of the game, so that other threads can read files meanwhile. Returns the CPU time of
    /// the main thread.
    template <class F> static double RunAtGamePace(F runFrame) {
        // CPU time leaves out waiting for other threads. At 60 frames per second a frame has 16.7
        // ms: after 5 ms of work it sleeps for 11.7 ms, and after 20 ms not at all.
        const double start = ThreadCpuSeconds();
        runFrame();
        const double seconds = ThreadCpuSeconds() - start;
        base::Thread::Sleep(base::TimeSpan::FromSeconds(std::max(FrameTime - seconds, 0.0)));
        return seconds;
    }
    static VillageBuildingsRenderer& Buildings() { return *VillageRenderer::Instance()->VillageBuildingsRenderer; }

private:
    static void CompleteVillage(VillageSessionDesc& session) {
        VillageDesc& village = session.VillageDesc;
        StoredVillage::SetLevels(village, 10);
        const auto& balance = BalanceManager::Instance();
        village.BattlePoints = 1'000'000'000;
        // There is one smith for each entry of the costs, and below one job for each smith, so
        // nobody is idle. All forge the first recipe, so there must be at least one.
        village.SmithyDesc.SmithsCount = balance.SmithCosts.Count();
        for (int32_t smith = 0; smith < village.SmithyDesc.SmithsCount; smith++) {
            SmithingProcessDesc process;
            process.RecipeDescID = balance.CraftingRecipes.begin()->Value->ID;
            process.StartTime = base::Clock::Device().UtcNow();
            // Far enough ahead that no job finishes during a benchmark.
            process.FinishTime = process.StartTime + base::TimeSpan::FromHours(24);
            village.SmithyDesc.Processes.Add(smith, process);
        }
        for (const PremiumCharacterType type : base::EnumValues<PremiumCharacterType>())
            Hire(session, ToCharacterViewType(ToCharacterType(type)));
    }
    // Adds a hero of this type as a copy of the session's first character, which must exist, and
    // then replaces what has to differ. The hero gets an item for each slot that some recipe fits.
    static void Hire(VillageSessionDesc& session, CharacterViewType type) {
        // Heroes and items share this counter, and it goes on between calls, so no ID is given out
        // twice: the first hero gets 50,001 and its first item 50,002.
        static int32_t id = 50'000;
        ZR_Core::CharacterDesc hero = session.Characters[0];
        hero.DBID = ++id;
        hero.Type = type;
        hero.OnDrakkar = false;
        ZR_Core::CharacterDefaultEquipmentDesc equipment;
        equipment.CharacterID = hero.DBID;
        for (const CharacterSlotType slot : base::EnumValues<CharacterSlotType>())
            for (const auto& [recipe, desc] : BalanceManager::Instance().AllRecipes) {
                // An ID of 0 means that the slot is still empty. Once a recipe fits, the slot has
                // an ID and the remaining recipes are skipped, so the first match wins.
                if (equipment.GetSlotItemDBID(slot) != 0 || !CanContainItem(slot, desc->ItemType) ||
                    !HasAnyFlag(desc->CharacterViewTypes, ToCharacterViewTypeFlag(type)))
                    continue;
                const auto item = base::Make<ZR_Core::EquipmentItemDesc>();
                item->DBID = ++id;
                item->BalanceID = recipe;
                session.PlayerCharactersEquipmentItems.Add(item);
                equipment.SetSlotItemDBID(slot, item->DBID);
            }
        session.Characters.Add(hero);
        session.PlayerCharactersEquipment.Add(equipment);
        session.PlayerCharactersDefaultEquipment.Add(equipment);
    }
};

/// Shows the village from outside, or one of two crowded rooms.
void VillageFrame(benchmark::State& state) {
    FrameCosts::ChooseDriver();
    Home home;
    FrameCosts::ChooseQuality();
    const auto room = VillageBuildingType(state.range(0));
    state.SetLabel(base::EnumText(room));
    if (room != VillageBuildingType::Undefined) Home::Buildings().ShowVillageBuilding(room);
    for (int i = 0; i < 60; i++) home.Step(Home::FrameTime); // prepares everything that is visible for the first time
    FrameCosts::Measure(state, [&] { home.Step(Home::FrameTime); });
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageFrame)
    ->Arg(int64_t(VillageBuildingType::Undefined))
    ->Arg(int64_t(VillageBuildingType::Smithy))
    ->Arg(int64_t(VillageBuildingType::GreatHall))
    ->Iterations(FrameCosts::IsDrawn() ? 30 : 600);

/// Measures the time from the end of a battle until the village is loaded.
void VillageAfterBattle(benchmark::State& state) {
    Row::LimitTime(state, 3);
    FrameCosts::ChooseDriver();
    Home home;
    auto& workflow = MainManager::Instance()->Workflow();
    for (auto _ : state) {
        workflow.LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen);
        home.WaitUntilLoaded();
        const auto start = Clock::now();
        workflow.LoadVillageAfterTutorial();
        // One frame runs in any case, even if the village should already count as shown and
        // WaitForVillage return at once.
        home.Step(Home::FrameTime);
        home.WaitForVillage();
        state.SetIterationTime(SecondsSince(start));
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageAfterBattle)->Iterations(3)->UseManualTime()->Unit(benchmark::kSecond);

/// Measures the time until a room is shown for the first time. The slowest room counts.
void VillageRoom(benchmark::State& state) {
    Row::LimitTime(state, 0.3);
    FrameCosts::ChooseDriver();
    Home home;
    for (auto _ : state) {
        double longest = 0;
        const auto buildings = Home::Buildings().ExteriorRenderers();
        for (const auto& [room, exterior] : buildings) {
            // Each room is timed alone, by the wall clock and including its first frame. For rooms
            // that take 0.1, 0.25 and 0.2 s the result is 0.25 s, which is within the limit of 0.3
            // s.
            const auto start = Clock::now();
            Home::Buildings().ShowVillageBuilding(room);
            home.Step(Home::FrameTime);
            longest = std::max(longest, SecondsSince(start));
        }
        Home::Buildings().HideActiveBuilding(/*switchToMainCamera*/ true);
        state.SetIterationTime(longest);
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
// A second iteration would find rooms that have been shown before, so there is just one.
BENCHMARK(VillageRoom)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void ShowItem() {
    VillageSubpanels::OpenIn(VillageBuildingType::Smithy, [](VillageSubpanels& subpanels) {
        const auto& hero = *Village().Arsenal().Characters().begin()->Value;
        subpanels.ShowEquipmentInfo(
            {.Item = Village().InventoryEquip->GetEquippedItem(hero.DBID, CharacterSlotType::Chest)}, PanelSide::Left);
    });
}
/// Shows the message board with the materials of a destroyed item.
void ShowMaterialsOfDestroyedItem() {
    const BXList<ZR_Core::MaterialDesc> materials{{MaterialType::Metal, MaterialQuality::Trash, 5},
                                                  {MaterialType::Wood, MaterialQuality::Trash, 3}};
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::MaterialsReceivedAfterItemDestroy,
        {.Args = {CraftingResourceType::Material, materials, ResourceType::Silver, 100, std::string("Axe")}});
}

/// Opens the screens for forging, enchanting and managing heroes.
void VillageScreen(benchmark::State& state) {
    // The benchmark's argument is an index into this table, so the range from 0 to 10 at its
    // registration has to grow with it.
    static constexpr std::pair<const char*, void (*)()> Screens[] = {
        {"smithy", OpenBuilding<VillageBuildingType::Smithy>},
        {"forge", OpenSmithy},
        {"shrine", OpenBuilding<VillageBuildingType::Shrine>},
        {"an item", ShowItem},
        {"a destroyed item", ShowMaterialsOfDestroyedItem},
        {"great hall", OpenBuilding<VillageBuildingType::GreatHall>},
        {"heroes", OpenHeroes},
        {"armoury", OpenArmoury},
        {"a hero", OpenHero},
        {"heroes for hire", OpenPanel<PanelType::CharactersPanel>},
        {"a hero for hire", OpenHiring},
    };
    FrameCosts::ChooseDriver();
    Home home;
    const auto& [name, open] = Screens[state.range(0)];
    state.SetLabel(name);
    // The call itself isn't measured, but the 180 frames after it are, which is three seconds of
    // the game. They run at the game's pace, because files arrive from other threads meanwhile.
    open();
    double longest = 0;
    for (int i = 0; i < 180; i++) longest = std::max(longest, Home::RunAtGamePace([&] { home.Step(Home::FrameTime); }));
    if (!FrameCosts::IsDrawn()) Row::Add(state, "ms while it opens", longest * 1000, 50);
    FrameCosts::Measure(state, [&] { home.Step(Home::FrameTime); });
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(VillageScreen)->DenseRange(0, 10)->Repetitions(3)->Iterations(FrameCosts::IsDrawn() ? 30 : 300);

/// Measures the longest frame while the player reads a story. Each page must appear within a second.
void StoryPages(benchmark::State& state) {
    Row::LimitTime(state, 0.05);
    FrameCosts::ChooseDriver();
    Home home;
    const StoryServer storyServer;
    double longest = 0, longestWait = 0;
    // Keeps the longest frame by CPU time, whereas longestWait goes by the wall clock and so
    // includes the sleep between frames.
    const auto measure = [&](auto work) { longest = std::max(longest, Home::RunAtGamePace(work)); };
    // The press is part of the first measured frame, so work done directly in its handler counts.
    // isShown is asked after that frame at the earliest, so that the press can take effect, and
    // frames go on until it is true.
    const auto openPage = [&](auto press, auto isShown) {
        const auto start = Clock::now();
        measure([&] {
            press();
            home.Step(Home::FrameTime);
        });
        while (!isShown()) measure([&] { home.Step(Home::FrameTime); });
        longestWait = std::max(longestWait, SecondsSince(start));
    };
    for (auto _ : state) {
        UIManager::Instance().ShowComicsContainer();
        ComicsContainer& container = *ComicsContainer::Current();
        // Not measured, since it is slowed down by logging that there is no host.
        container.ShowComicsEpisode(int32_t(state.range(0)), /*showAllComics*/ false);
        openPage([] {}, [&] { return container.CurrentPanel() && !UIManager::IsUIBlock(); });
        Row::Add(state, "s until the first page", longestWait, 1);
        // Otherwise the wait for the first page would also count for the pages after it.
        longestWait = 0;
        ComicsControlWidget& controls = *dynamic_cast<const ComicsPanel&>(*container.CurrentPanel()).ControlWidget();
        controls.SetPauseMode();
        // Six presses go forward and six back. At two presses a page, that turns three pages each
        // way.
        for (const auto press : {&ComicsControlWidget::OnNextScreenClick, &ComicsControlWidget::OnPrevScreenClick})
            for (int i = 0; i < 6; ++i) // the first press completes the page, the next one turns it
                openPage([&] { (controls.*press)(); }, [] { return !UIManager::IsUIBlock(); });
        Row::Add(state, "s until another page", longestWait, 1);
        ComicsContainer::Close();
        state.SetIterationTime(longest);
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(StoryPages)->DenseRange(1, 4)->Repetitions(3)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Opens sacks and chests, whose contents are animated. No frame may be too long, and no memory may leak.
struct SackAndChestOpener : Home {
    // The member Village hides the function of the same name, hence the colons. There must be a
    // sack for each opening, or the last ones would have nothing to open.
    SackAndChestOpener() { ::Village().Knorr().SetMaterialsSackCount(Count); }
    static constexpr int32_t Count = 102; ///< memory is measured after the first 2

    // Runs about 60 frames for each second, without sleeping between them, and keeps the longest
    // by CPU time. Watch(FrameTime) is exactly one frame.
    void Watch(double seconds) {
        for (int frame = 0; frame < seconds / FrameTime; ++frame) {
            const double start = ThreadCpuSeconds();
            Step(FrameTime);
            Longest = std::max(Longest, ThreadCpuSeconds() - start);
        }
    }
    static void Press(const engine::SceneObject& button) {
        button.Get<Control>()->Down();
        button.Get<Control>()->ClickAndRelease();
    }
    // Takes one sack through all its steps: open it, hand over the materials, watch them and
    // confirm. The panel must be shown already, and the next sack uses it again.
    void OpenSack() {
        const engine::Handle<Panel>& screen = SubpanelsContainer::Current()->CurrentPanel();
        Press(*screen->GetObject().Find("window/opening/open"));
        Watch(0.2);
        BXList<ZR_Core::MaterialDesc> materials;
        // Goes through types and qualities: i = 4 gives type 1, quality 1 and an amount of 5. The
        // last three entries repeat the first three pairs with the amounts 10 to 12.
        for (int32_t i = 0; i < 12; ++i) materials.Add({MaterialType(i % 3), MaterialQuality(i / 3 % 3), i + 1});
        VillageSession().EventMaterialsUnpacked.SafeInvoke(materials); // instead of the host's answer
        Watch(WatchTime);
        Press(*screen->GetObject().Find("window/finished/done"));
        Watch(0.5); // until the next sack appears
    }
    void OpenChest() {
        auto& boards = UIMessageBoard::Instance();
        const ZR_Core::VidezevudChest chest{
            .MaterialsSackCount = 2, .RunesSackCount = 1, .Silver = 1000, .Gold = 5, .Level = 2};
        boards.ShowMessage(UIMessageBoardType::ChestReward, {.Args = {chest}});
        while (!boards.CurrentMessage()) Step(FrameTime);
        Watch(0.5);
        Press(*boards.CurrentMessage()->GetObject().Find("window/open"));
        Watch(WatchTime);
        // Waiting below until the message is gone keeps the next call from taking the old chest
        // for its own. Those frames are measured as well.
        boards.HidePanel();
        while (boards.CurrentMessage()) Watch(FrameTime);
    }

    double Longest = 0;   ///< the longest frame in seconds
    double WatchTime = 2; ///< seconds for watching the animation
};

void SacksAndChests(benchmark::State& state) {
    Row::LimitTime(state, 0.016);
    FrameCosts::ChooseDriver();
    SackAndChestOpener home;
    const bool areSacks = state.range(0) == 0;
    state.SetLabel(areSacks ? "sacks" : "chests");
    if (areSacks) {
        SubpanelsContainer::Current()->ShowPanel(PanelType::KnorrPackagesSubpanel);
        while (!SubpanelsContainer::Current()->CurrentPanel()) home.Step(Home::FrameTime);
    }
    const auto openAndGetMemory = [&](int32_t count) {
        for (int32_t i = 0; i < count; ++i) areSacks ? home.OpenSack() : home.OpenChest();
        int64_t all = 0, resident = 0; // in pages of 4 KB
        std::ifstream("/proc/self/statm") >> all >> resident;
        // Converts pages to megabytes: 50,000 pages are 204.8 MB.
        return double(resident) * 4096 / 1e6;
    };
    for (auto _ : state) {
        // What the first two openings load and keep doesn't count as growth. They also show the
        // animation for the full 2 s, while the later ones are cut to 0.5 s.
        const double before = openAndGetMemory(2);
        home.WatchTime = 0.5;
        const double half = openAndGetMemory(SackAndChestOpener::Count / 2 - 2);
        // 2 + 49 + 51 openings use up all 102. Comparing the growth with that of the first half
        // tells a leak from a cache: 4 of 8 MB in the first half suggests steady growth, 7 of 8 MB
        // memory that is filled once and kept. Only the whole growth has a limit.
        const double growth = openAndGetMemory(SackAndChestOpener::Count / 2) - before;
        Row::Add(state, "MB not freed", growth, 10);
        Row::Add(state, "MB not freed in the first half", half - before);
        state.SetIterationTime(home.Longest);
    }
    if (!home.Errors.empty()) state.SkipWithError(home.Errors[0].c_str());
}
BENCHMARK(SacksAndChests)->Arg(0)->Arg(1)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}
