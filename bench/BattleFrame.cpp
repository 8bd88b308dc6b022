#include "Allocations.h"
#include "Clocks.h"
#include "arena/scenario/RespawnPoint.h"
#include "arena/scenario/ScenarioManager.h"
#include "client/battle/WholeBattle.h"
#include "client/battle/session/SingleBattleSession.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/utils/RandomUtils.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"

#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

// The battle as players have it, with its picture, its screen and its sounds.

namespace {

int64_t DrawCalls = 0;

/// Lets each use of a function of OpenGL count.
template <auto& Function> void Count() {
    static auto function = Function;
    Function = [](auto... values) {
        ++DrawCalls;
        function(values...);
    };
}
/// From now on they are counted. One may draw several meshes, or one at several places.
void CountDrawCalls() {
    static bool areCounted = false;
    if (std::exchange(areCounted, true)) return;
    Count<epoxy_glDrawElements>();
    Count<epoxy_glDrawElementsInstanced>();
    Count<epoxy_glMultiDrawElements>();
    Count<epoxy_glDrawArrays>();
}

bool IsDrawn() {
    const char* noop = std::getenv("GALLIUM_NOOP");
    return noop && noop == std::string_view("0");
}

/// Breendalen, with people among the heroes until there are as many fighters as wanted.
struct Arena : PlayedProgram {
    static constexpr double FrameTime = 1.0 / 60;

    explicit Arena(int64_t fighters) : PlayedProgram(Vector2i{1280, 720}) {
        BX::Core::RandomUtils::Seed(1);
        WaitUntilLoaded();
        BattleRenderer::Instance().IsCutscene = true; // nobody looks yet
        const int32_t me = Main().Session()->GetLocalPlayerSessionInfo().AccountID;
        Main().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(me); // he fights by himself
        RunUntil(30, [] { return IsIn(BattleSessionState::Battle); });
        RunUntil(10, [] { return false; }); // they meet
        while (Living() < fighters) AddFighter();
        for (const auto& human : Main().BattleController()->CharacterManager->Humans()) human->SetGodMode(true);
        RunUntil(4, [] { return false; });
        BattleRenderer::Instance().IsCutscene = false;
        for (int i = 0; i < 30; i++) Step(FrameTime); // what is seen for the first time is made ready
        CountDrawCalls();
        engine::MainThreadWork::IsPunctual = false; // other threads read files, as in the game
    }
    static int64_t Living() {
        return std::ranges::count_if(Main().BattleController()->CharacterManager->Humans(),
                                     [](const auto& human) { return human->Alive && !human->Dead(); });
    }

private:
    /// Where the scenario lets people come, one after another.
    void AddFighter() {
        std::vector<RespawnPoint*> points;
        for (const auto& point : Vevozu::Engine::ScenarioSettings::Active->_respawnPoints)
            if (!point->IsForPlayers()) points.push_back(point.Get());
        ZR_Core::CharacterRespawnData data = points[m_next++ % points.size()]->ToRespawnData();
        Main().Session()->RespawnControllerServer()->RespawnNPC(data);
        Step();
    }
    size_t m_next = 0;
};

/// That of so many in a hundred is no higher.
template <class T> T Share(std::vector<T> values, size_t percent) {
    std::ranges::sort(values);
    return values[(values.size() - 1) * percent / 100];
}

/// A frame may take 4 ms of the main thread with a driver that does nothing, 300 draw calls, and memory only for what
/// happens: somebody strikes, is hit, says something. GALLIUM_NOOP=0 in the environment measures drawing by software,
/// and ALLOCATIONS=1 prints who takes memory.
void BattleFrame(benchmark::State& state) {
    setenv("GALLIUM_NOOP", "1", 0);
    setenv("GALLIUM_THREAD", "0", 1); // nobody waits for a thread of the driver
    Arena arena(state.range(0));
    std::vector<double> times; // in milliseconds
    std::vector<uint64_t> allocations;
    std::vector<int64_t> draws;
    std::optional<AllocationPlaces> places;
    if (std::getenv("ALLOCATIONS")) places.emplace();
    for (auto _ : state) {
        const double start = OwnSeconds();
        const uint64_t allocated = Allocations();
        const int64_t drawn = DrawCalls;
        arena.Step(Arena::FrameTime);
        allocations.push_back(Allocations() - allocated);
        times.push_back((OwnSeconds() - start) * 1000);
        draws.push_back(DrawCalls - drawn);
    }
    places.reset();
    for (const size_t percent : {10, 50, 99})
        std::printf("%zu of 100 frames: %.2f ms, %ld draw calls, %lu allocations\n", percent, Share(times, percent),
                    long(Share(draws, percent)), Share(allocations, percent));
    if (!arena.Errors.empty()) return state.SkipWithError(arena.Errors[0].c_str());
    if (Arena::Living() < state.range(0)) return state.SkipWithError("Somebody is missing.");
    if (IsDrawn()) return;
    if (Share(times, 50) > 4) state.SkipWithError("Frames take too long.");
    if (Share(draws, 99) > 300) state.SkipWithError("Frames take too many draw calls.");
    if (Share(allocations, 50) > 0) state.SkipWithError("Frames take memory.");
}
BENCHMARK(BattleFrame)->Arg(40)->Iterations(IsDrawn() ? 30 : 600);

}
