#pragma once

#include <string>

namespace engine {

/// The text that programs exchange by copy and paste. Without a window, it isn't shared with other programs.
struct Clipboard {
    static std::string Text();
    static void Set(const std::string& text);
};

}
