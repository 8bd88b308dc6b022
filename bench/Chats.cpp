#include "Clocks.h"
#include "FrameCosts.h"
#include "Row.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/village/CommunicationControllerClient.h"
#include "screens/FilledVillageTest.h"
#include "screens/chat/CommunicationsPanel.h"

#include <benchmark/benchmark.h>

namespace {

/// The regional chat is open and receives many messages. There is a window, but its driver draws nothing.
struct BusyChat : FilledVillageTest {
    static constexpr int32_t FramesToShow = 60;

    BusyChat() {
        MultiPlayerManager::Instance().CommunicationServerAvailable = true;
        ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        Write(30, "Hail!"); // prepares glyphs and rows
        for (int i = 0; i < FramesToShow; ++i) Frame();
    }
    void Write(int32_t count, const std::string& text) {
        for (int32_t i = 0; i < count; ++i)
            Session->CommunicationController->OnReceiveChannelMessage(
                {.Id = ++m_lastId,
                 .ChannelId = Session->CommunicationController->GetRegionChannelId(),
                 .Sender = {.AccountId = 100 + i, .PlayerName = "Ragnhild of Hrafnsta"},
                 .Timestamp = Environment->Clock.UtcNow(),
                 .Text = text});
    }
    /// Runs a frame and returns the CPU time of the main thread in seconds.
    double Frame() {
        const double start = ThreadCpuSeconds();
        StepUntil([hasStepped = false]() mutable { return std::exchange(hasStepped, true); });
        return ThreadCpuSeconds() - start;
    }

private:
    void TestBody() override {}

    int32_t m_lastId = 0;
};

/// Measures the longest frame after messages arrive, including the time to receive them.
void ChatReceives(benchmark::State& state, int32_t count, const std::string& text) {
    Row::LimitTime(state, 0.008);
    FrameCosts::ChooseDriver();
    setenv("TESTS_DRAW", "1280x720", 1);
    for (auto _ : state) {
        BusyChat chat;
        const double start = ThreadCpuSeconds();
        chat.Write(count, text);
        const double receiveTime = ThreadCpuSeconds() - start;
        double longest = receiveTime + chat.Frame();
        for (int i = 0; i < BusyChat::FramesToShow; ++i) longest = std::max(longest, chat.Frame());
        state.SetIterationTime(longest);
        Row::Add(state, "ms to receive them", receiveTime * 1000);
    }
}
BENCHMARK_CAPTURE(ChatReceives, AThousandMessages, 1000, "Who joins us for the next battle?")
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChatReceives, AVeryLongMessage, 1, std::string(10'000, 'W'))
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}
