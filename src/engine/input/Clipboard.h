#pragma once

#include <string>

namespace engine {

/// The text that programs exchange by copying and pasting. Without a window, the program's own.
struct Clipboard {
    static std::string Text();
    static void Set(const std::string& text);
};

}
