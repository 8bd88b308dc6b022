#pragma once

#include "engine/app/Application.h"

#include <dlfcn.h>

namespace engine {

/// An application with a window that needs no display. It draws by software, so that all machines draw the same.
struct Offscreen {
    explicit Offscreen(Vector2i size) { Start(App, size); }
    static void Start(std::optional<Application>& app, Vector2i size, Speakers::Kind speakers = Speakers::Kind::None) {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        setenv("LP_NUM_THREADS", "0", 0); // other tests need the cores
        app.emplace(ApplicationOptions{.Size = size, .Speakers = speakers});
        // What the driver keeps until the end is no leak; but unloaded, nobody could tell whose it was.
        for (const char* driver : {"libgallium_dri.so", "swrast_dri.so"})
            dlopen(driver, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
    }
    std::optional<Application> App;
};

}
