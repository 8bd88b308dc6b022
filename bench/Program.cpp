#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

namespace {

/// Runs the whole program from start to exit. Its data is in a folder of the build.
void Run(benchmark::State& state, std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "build/release/rimehold");
    arguments.push_back(nullptr);
    const char* const environment[] = {"XDG_DATA_HOME=build/release/data", nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (const int output : {1, 2}) posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
    for (auto _ : state) {
        pid_t program = 0;
        const int error = posix_spawn(&program, arguments[0], &actions, nullptr, const_cast<char**>(arguments.data()),
                                      const_cast<char**>(environment));
        if (error || waitpid(program, nullptr, 0) != program) state.SkipWithError("The program doesn't start.");
    }
    posix_spawn_file_actions_destroy(&actions);
}

/// Compared to a start that exits immediately, since no start can be faster.
void FirstFrame(benchmark::State& state) { Run(state, {"--headless", "--frames", "1"}); }
void FirstFrame_vs_process(benchmark::State& state) { Run(state, {"--help"}); }
BENCHMARK(FirstFrame)->UseRealTime();
BENCHMARK(FirstFrame_vs_process)->UseRealTime();

}
