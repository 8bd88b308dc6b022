#include "Clocks.h"
#include "FrameCosts.h"
#include "Row.h"
#include "engine/ui/ScrollView.h"
#include "screens/FilledVillageTest.h"
#include "screens/rankings/LeaderboardsPanel.h"

#include <benchmark/benchmark.h>

namespace {

/// A player opens the rankings for the first time. There is a window, but its driver draws nothing.
struct Ranking : FilledVillageTest {
    static constexpr int32_t RowCount = 60, FramesToOpen = 100;

    void Open() {
        ShowSubpanel<LeaderboardsPanel>(PanelType::LeaderboardsPanel).ForceShow(LeaderboardType::PlayerByTrophies);
    }
    /// Runs a frame and returns the CPU time of the main thread in seconds.
    double Frame() {
        const double start = ThreadCpuSeconds();
        StepUntil([hasStepped = false]() mutable { return std::exchange(hasStepped, true); });
        const double time = ThreadCpuSeconds() - start;
        for (const std::string& message : Host->PopMessages()) AnswerRequest(message, RowCount);
        return time;
    }
    static engine::ScrollView& View() {
        return *Subpanels().CurrentPanel()->GetObject().Find("window/trophies/ranking/list")->Get<engine::ScrollView>();
    }

private:
    void TestBody() override {}
};

/// Measures the longest frame while the screen opens. This includes preparing new letters, pictures and rows.
void RankingOpens(benchmark::State& state) {
    Row::LimitTime(state, 0.008);
    FrameCosts::ChooseDriver();
    setenv("TESTS_DRAW", "1280x720", 1);
    for (auto _ : state) {
        Ranking ranking;
        ranking.Open();
        double longest = 0;
        for (int i = 0; i < Ranking::FramesToOpen; ++i) longest = std::max(longest, ranking.Frame());
        state.SetIterationTime(longest);
    }
}
BENCHMARK(RankingOpens)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void RankingScrolls(benchmark::State& state) {
    Row::LimitTime(state, 0.004);
    FrameCosts::ChooseDriver();
    setenv("TESTS_DRAW", "1280x720", 1);
    Ranking ranking;
    ranking.Open();
    for (int i = 0; i < Ranking::FramesToOpen; ++i) ranking.Frame();
    float scrollPosition = 1;
    for (auto _ : state) {
        scrollPosition = scrollPosition > 0.01f ? scrollPosition - 0.01f : 1;
        Ranking::View().SetVerticalPosition(scrollPosition);
        state.SetIterationTime(ranking.Frame());
    }
}
BENCHMARK(RankingScrolls)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

}
