#pragma once

#include "engine/app/Application.h"

#include <dlfcn.h>

namespace engine {

/// An application with a window that needs no display. It uses software rendering, so that the pictures are the same on
/// all machines.
struct Offscreen {
    explicit Offscreen(Vector2i size) { Start(App, size); }
    static void Start(std::optional<Application>& app, Vector2i size, Speakers::Kind speakers = Speakers::Kind::None) {
        // Keeps the driver that tools/frametimes has set, since it needs a real window.
        setenv("SDL_VIDEODRIVER", "offscreen", !std::getenv("FRAMETIMES"));
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        setenv("LP_NUM_THREADS", "0", 0); // leaves the cores to other tests
        app.emplace(ApplicationOptions{.Size = size, .Speakers = speakers});
        // Keeps the driver's libraries loaded until the end. Otherwise, memory that only they still refer to would be
        // reported as the leak of an unknown library.
        for (const char* driver : {"libgallium_dri.so", "swrast_dri.so"})
            dlopen(driver, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
    }
    std::optional<Application> App;
};

}
