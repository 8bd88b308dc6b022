/*
 * Checks that Screen reports each change of its size once, whether the change comes from the game
 * or from the window. Without a window it keeps the given numbers itself, and with one it follows
 * SDL.
 */
#include "engine/device/Screen.h"

#include <SDL.h>
#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Screen, WithoutAWindowHasTheGivenSize) {
    Screen screen({1280, 720});
    std::vector<Vector2i> changes;
    Subscriptions subscriptions;
    subscriptions.Add(screen.EventSizeChanged, [&](Vector2i size) { changes.push_back(size); });
    screen.SetSize({640, 360}, /*isFullScreen*/ false);
    // Only the mode changes here, so there is no second event.
    screen.SetSize({640, 360}, /*isFullScreen*/ true);
    screen.Update();
    EXPECT_THAT(changes, ElementsAre(Vector2i{640, 360}));
    EXPECT_TRUE(screen.IsFullScreen());
    EXPECT_EQ(screen.SafeArea().Size, (Vector2i{640, 360}));
    EXPECT_EQ(screen.NativeSize(), (Vector2i{1280, 720}));
    EXPECT_THAT(screen.Resolutions(), ElementsAre(Vector2i{1280, 720}));
}

TEST(Screen, FollowsItsWindow) {
    // SDL reads this hint in SDL_Init, so it has to be set before. The dummy driver needs no
    // display.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0) << SDL_GetError();
    SDL_Window* const window = SDL_CreateWindow("", 0, 0, 800, 600, SDL_WINDOW_RESIZABLE);
    {
        Screen screen({800, 600}, window);
        std::vector<Vector2i> changes;
        Subscriptions subscriptions;
        subscriptions.Add(screen.EventSizeChanged, [&](Vector2i size) { changes.push_back(size); });
        screen.SetSize({640, 480}, /*isFullScreen*/ false);
        // This bypasses Screen, which notices the new size only in Update.
        SDL_SetWindowSize(window, 320, 200); // as the user would
        screen.Update();
        screen.SetSize(screen.NativeSize(), /*isFullScreen*/ true);
        EXPECT_THAT(changes, ElementsAre(Vector2i{640, 480}, Vector2i{320, 200}, screen.NativeSize()));
        screen.SetSleepTimeout(Screen::NeverSleep);
        EXPECT_FALSE(SDL_IsScreenSaverEnabled());
        screen.SetSleepTimeout(Screen::SystemSetting);
        EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    }
    // The block above has ended the Screen, which holds a pointer to this window.
    SDL_DestroyWindow(window);
    SDL_Quit();
}

}
}
