#pragma once

#include "UnhandledErrors.h"
#include "base/Describe.h"
#include "engine/Offscreen.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"

#include <gtest/gtest.h>

namespace engine {

/// Records what components did, in order.
struct CallLog {
    static void Add(std::string line) { Lines().push_back(std::move(line)); }
    /// Returns the lines since the last call.
    static std::vector<std::string> PopLines() { return std::exchange(Lines(), {}); }

private:
    static std::vector<std::string>& Lines() {
        static std::vector<std::string> lines;
        return lines;
    }
};

/// A running application without a window, and the errors that callbacks didn't handle. With TESTS_DRAW in the
/// environment, it has a window and draws, which mustn't change any result; TESTS_DRAW=960x720 sets the window's size.
struct Headless : testing::Test {
    Headless() {
        CallLog::PopLines();
        if (const char* draw = std::getenv("TESTS_DRAW")) {
            Vector2i size;
            if (std::sscanf(draw, "%dx%d", &size.X, &size.Y) != 2) size = {1280, 720};
            Offscreen::Start(App, size);
        }
        if (!App) App.emplace(ApplicationOptions{.IsHeadless = true});
    }

    UnhandledErrors Errors{base::ErrorMessage};
    std::optional<Application> App;
};

}
