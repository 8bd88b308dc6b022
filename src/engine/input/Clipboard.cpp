#include "engine/input/Clipboard.h"

#include <SDL.h>

namespace engine {

static std::string s_ownText;

std::string Clipboard::Text() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return s_ownText;
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void Clipboard::Set(const std::string& text) {
    s_ownText = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}
