#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include <spawn.h>
#include <unistd.h>

/// Starts this program again with `--gtest_filter=tests`, for tests that need a second process. Disabled tests run,
/// too, so that a test can be written for the second process only. The given variables, such as "SEED=7", override
/// those of the environment.
inline pid_t StartTestProcess(const std::string& tests, const std::vector<std::string>& variables) {
    std::vector<char*> environment;
    for (const std::string& variable : variables) environment.push_back(const_cast<char*>(variable.c_str()));
    for (char** variable = environ; *variable; ++variable) environment.push_back(*variable);
    environment.push_back(nullptr);
    char program[] = "/proc/self/exe", disabled[] = "--gtest_also_run_disabled_tests";
    std::string filter = "--gtest_filter=" + tests;
    char* const arguments[] = {program, disabled, filter.data(), nullptr};
    pid_t process = 0;
    if (posix_spawn(&process, program, nullptr, nullptr, arguments, environment.data()) != 0)
        throw std::runtime_error("Another process can't be started.");
    return process;
}
